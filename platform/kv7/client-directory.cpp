// The directories of nodes and databases.
#include <algorithm>

#include "platform/kv7/client-call.h"

using namespace kv7;

namespace {

const int VERSION = 9000000;
// NODE_MISSING and NO_NODES are positive, so answer() reports them as warnings: the entry point
// returns 0 and only sqlcode tells what happened. ALIAS_EXISTS is negative and makes it return -1.
const int NODE_MISSING = 1100;
const int NO_NODES = 1037;
const int ALIAS_EXISTS = -1005;
const char LOCAL = '0';
const char REMOTE = '1';

// The scans that are open. An entry handed out stays valid until its scan is closed.
template <class Entry>
class Scans {
public:
    // The counter is raised before use, so the first handle is 1.
    uint16_t open(std::vector<Entry> entries) {
        mScans[++mLast] = {std::move(entries), 0};
        return mLast;
    }
    // Hands out a pointer into the scan's own vector. It stays good because that vector does not
    // grow after open() and a std::map does not move its elements when others come or go. Running
    // past the end is a refusal, not a null entry.
    Entry* next(uint16_t handle) {
        Scan& scan = find(handle)->second;
        require(scan.next < scan.entries.size(), "no further entry");
        return &scan.entries[scan.next++];
    }
    void close(uint16_t handle) { mScans.erase(find(handle)); }

private:
    struct Scan {
        std::vector<Entry> entries;
        size_t next = 0;
    };

    // Gives the iterator rather than the scan, so that close() can erase with it; an unknown or
    // closed handle is refused here for both callers.
    auto find(uint16_t handle) {
        const auto scan = mScans.find(handle);
        require(scan != mScans.end(), "unknown scan");
        return scan;
    }

    std::map<uint16_t, Scan> mScans;
    uint16_t mLast = 0;
};

// Nodes and databases are numbered apart, so handle 1 can be open in both at once.
Scans<kv7NodeEntry> nodeScans;
Scans<kv7DatabaseEntry> databaseScans;

}  // namespace

int sqlectnd_api(kv7NodeRecord* node, kv7TcpipRecord* tcpip, sqlca* status) {
    return answer("sqlectnd_api", node->name, status, [&](const Instance&) {
        require(node->id == 0x200 && node->protocol == 3, "no TCP/IP node");
        // The words stand in the order in which Reader::readNode takes them: name, host, service.
        home().change("node " + word(node->name) + ' ' + word(tcpip->host) + ' ' +
                      word(tcpip->service));
    });
}

int sqlecadb_api(const char* database, const char* alias, char type, const char* node,
                 const char* path, const char*, uint16_t, void*, sqlca* status) {
    return answer("sqlecadb_api", alias, status, [&](const Instance& instance) {
        // directory() also lists the catalogued databases under their own names, so an alias may
        // not repeat one of those either.
        for (const Alias& known : instance.directory())
            if (known.alias == alias)
                throw Refusal("the alias exists", ALIAS_EXISTS);
        std::string entry = "alias " + word(alias) + ' ' + word(database);
        if (type == REMOTE) {
            const auto& nodes = instance.nodes;
            // The refusal leaves before home().change(), so nothing is catalogued although the
            // caller gets 0 and a positive sqlcode.
            if (std::none_of(nodes.begin(), nodes.end(),
                             [&](const Node& known) { return known.name == node; }))
                throw Refusal("the node is not catalogued", NODE_MISSING);
            entry += " node " + word(node);
        } else {
            // The path is only checked; the alias line does not carry it.
            require(path && *path, "a local database has a path");
        }
        home().change(entry);
    });
}

int sqlenops_api(uint16_t* handle, uint16_t* count, sqlca* status) {
    return answer("sqlenops_api", "", status, [&](const Instance& instance) {
        // Refused before a scan is opened, so count and handle keep what the caller had in them.
        if (instance.nodes.empty())
            throw Refusal("the node directory is empty", NO_NODES);
        std::vector<kv7NodeEntry> entries(instance.nodes.size());
        for (size_t i = 0; i < entries.size(); ++i) {
            // The names are filled up with blanks and get no terminating zero.
            pad(entries[i].name, instance.nodes[i].name);
            pad(entries[i].host, instance.nodes[i].host);
        }
        *count = entries.size();
        *handle = nodeScans.open(std::move(entries));
    });
}

int sqlengne_api(uint16_t handle, kv7NodeEntry** entry, sqlca* status) {
    return answer("sqlengne_api", "", status,
                  [&](const Instance&) { *entry = nodeScans.next(handle); });
}

int sqlencls_api(uint16_t handle, sqlca* status) {
    return answer("sqlencls_api", "", status, [&](const Instance&) { nodeScans.close(handle); });
}

int kv7DbDirOpenScan(int version, kv7DirectoryOpen* scan, sqlca* status) {
    return answer("kv7DbDirOpenScan", "", status, [&](const Instance& instance) {
        require(version == VERSION, "unknown version");
        // An empty directory is no refusal here, unlike in sqlenops_api: the scan opens with a
        // count of 0 and the first request for an entry is refused.
        std::vector<kv7DatabaseEntry> entries;
        for (const Alias& alias : instance.directory()) {
            kv7DatabaseEntry& entry = entries.emplace_back();
            pad(entry.alias, alias.alias);
            pad(entry.database, alias.database);
            // An entry counts as remote when it names a node; the databases that directory() lists
            // themselves have none and come out as local.
            entry.type = alias.node.empty() ? LOCAL : REMOTE;
        }
        scan->count = entries.size();
        scan->handle = databaseScans.open(std::move(entries));
    });
}

int kv7DbDirGetNextEntry(int version, kv7DirectoryNext* scan, sqlca* status) {
    return answer("kv7DbDirGetNextEntry", "", status, [&](const Instance&) {
        require(version == VERSION, "unknown version");
        scan->entry = databaseScans.next(scan->handle);
    });
}

int kv7DbDirCloseScan(int version, kv7DirectoryClose* scan, sqlca* status) {
    return answer("kv7DbDirCloseScan", "", status, [&](const Instance&) {
        require(version == VERSION, "unknown version");
        databaseScans.close(scan->handle);
    });
}
