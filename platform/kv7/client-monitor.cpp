// The database monitor's snapshots and the container query.
//
// A snapshot is a stream of elements: the size of the data (32 bits), type and id (16 bits each),
// then the data. An element of type 1 holds further elements.
#include <cstdlib>
#include <cstring>

#include "platform/kv7/client-call.h"

using namespace kv7;

namespace {

const int VERSION = 9000000;
const int BUFFER_TOO_SMALL = 1606;
const int NO_DATA = 1611;
const int ALL_TABLESPACES = 0xfffe;
const uint32_t DATABASE_SNAPSHOT = 65538;
const uint32_t TABLESPACE_SNAPSHOT = 65549;
const uint16_t GROUP = 1;
const uint16_t VALUE = 2;

enum Element : uint16_t {
    DATABASE_PATH = 322,
    TABLESPACE_NAME = 557,
    TABLESPACE_ID = 690,
    TABLESPACE_TYPE = 691,
    TABLESPACE_CONTENT = 692,
    TABLESPACE_STATE = 693,
    NUMBER_OF_CONTAINERS = 713,
    CONTAINER_ID = 720,
    CONTAINER_ACCESSIBLE = 725,
    CONTAINER_NAME = 726,
    NUMBER_OF_STORAGE_PATHS = 850,
    STORAGE_PATH = 851,
    USES_AUTOMATIC_STORAGE = 858,
};

template <class T>
std::string bytes(T number) {
    return std::string(reinterpret_cast<const char*>(&number), sizeof number);
}

std::string element(uint16_t type, uint16_t id, const std::string& data) {
    return bytes(uint32_t(data.size())) + bytes(type) + bytes(id) + data;
}

std::string value(Element id, const std::string& data) {
    return element(VALUE, id, data);
}

std::string group(const std::string& elements) {
    return element(GROUP, 0, elements);
}

std::string databaseElements(const Database& database) {
    std::string elements =
        value(NUMBER_OF_STORAGE_PATHS, bytes(int64_t(database.storagePaths.size())));
    for (const StoragePath& storage : database.storagePaths)
        elements += group(value(STORAGE_PATH, storage.path));
    if (!database.path.empty())
        elements += value(DATABASE_PATH, database.path);
    return group(elements);
}

std::string tablespaceElements(const Database& database) {
    std::string elements;
    uint32_t id = 0;
    for (const Tablespace& tablespace : database.tablespaces) {
        std::string own =
            value(TABLESPACE_NAME, tablespace.name) + value(TABLESPACE_ID, bytes(id++)) +
            value(TABLESPACE_TYPE, bytes(uint8_t(tablespace.type))) +
            value(TABLESPACE_CONTENT, bytes(uint8_t(tablespace.content))) +
            value(TABLESPACE_STATE, bytes(uint32_t(tablespace.state))) +
            value(NUMBER_OF_CONTAINERS, bytes(uint32_t(tablespace.containers.size()))) +
            value(USES_AUTOMATIC_STORAGE, bytes(uint8_t(tablespace.automatic)));
        uint32_t containerId = 0;
        for (const Container& container : tablespace.containers) {
            own += group(value(CONTAINER_ID, bytes(containerId++)) +
                         value(CONTAINER_ACCESSIBLE, bytes(uint8_t(container.accessible))) +
                         value(CONTAINER_NAME, container.path));
        }
        elements += group(own);
    }
    return elements;
}

// Groups within groups, far deeper than any monitor nests them.
std::string deepNest() {
    const uint32_t depth = 100000;
    std::string nest;
    for (uint32_t inside = depth; inside-- > 0;)
        nest += bytes(inside * 8) + bytes(GROUP) + bytes(uint16_t(0));
    return nest;
}

std::string stream(const Instance& instance, const Database& database, uint32_t type) {
    std::string elements =
        type == DATABASE_SNAPSHOT ? databaseElements(database) : tablespaceElements(database);
    if (instance.damage == "element")  // tells more data than the group around it holds
        elements += bytes(uint32_t(1000)) + bytes(VALUE) + bytes(uint16_t(CONTAINER_NAME)) + "/";
    else if (instance.damage == "short")  // one byte where four belong
        elements += value(TABLESPACE_STATE, "\x01");
    else if (instance.damage == "deep")
        elements += deepNest();
    std::string whole = group(elements);
    if (instance.damage == "whole")  // the outermost group tells more than the buffer holds
        whole.replace(0, 4, bytes(uint32_t(whole.size() + 1000000)));
    return whole;
}

// What kv7AddSnapshotRequest hands out; one block, since the caller frees it.
struct Request {
    uint32_t type;
    char database[256];
};

std::string requestedStream(const Instance& instance, const void* handle) {
    const Request& request = *static_cast<const Request*>(handle);
    const Database& database = instance.database(request.database);
    if (!instance.running || !database.active)
        throw Refusal("the database is not active", NO_DATA);
    return stream(instance, database, request.type);
}

const Database& connected(const Instance& instance) {
    require(!connectedDatabase().empty(), "not connected");
    return instance.database(connectedDatabase());
}

}  // namespace

int kv7AddSnapshotRequest(int version, kv7SnapshotRequest* added, sqlca* status) {
    const std::string what = std::to_string(added->type) + ' ' + added->database;
    return answer("kv7AddSnapshotRequest", what, status, [&](const Instance&) {
        require(version == VERSION, "unknown version");
        require(added->type == DATABASE_SNAPSHOT || added->type == TABLESPACE_SNAPSHOT,
                "unknown snapshot");
        auto* request = static_cast<Request*>(std::calloc(1, sizeof(Request)));
        request->type = added->type;
        std::strncpy(request->database, added->database, sizeof request->database - 1);
        added->request = request;
    });
}

int kv7GetSnapshotSize(int version, kv7SnapshotSize* wanted, sqlca* status) {
    return answer("kv7GetSnapshotSize", "", status, [&](const Instance& instance) {
        require(version == VERSION && wanted->request, "no request of this version");
        *wanted->size = instance.estimate >= 0 ? instance.estimate
                                               : requestedStream(instance, wanted->request).size();
    });
}

int kv7GetSnapshot(int version, kv7Snapshot* snapshot, sqlca* status) {
    const std::string room = std::to_string(snapshot->bufferSize);
    return answer("kv7GetSnapshot", room, status, [&](const Instance& instance) {
        require(version == VERSION && snapshot->request, "no request of this version");
        const std::string answered = requestedStream(instance, snapshot->request);
        if (snapshot->bufferSize < 0 || size_t(snapshot->bufferSize) < answered.size())
            throw Refusal("the buffer is too small", BUFFER_TOO_SMALL);
        answered.copy(snapshot->buffer, answered.size());
    });
}

int sqlbotcq(sqlca* status, int tablespace, uint32_t* count) {
    return answer("sqlbotcq", connectedDatabase(), status, [&](const Instance& instance) {
        require(tablespace == ALL_TABLESPACES, "unknown tablespace selector");
        *count = 0;
        for (const Tablespace& known : connected(instance).tablespaces)
            *count += known.containers.size();
    });
}

int sqlbftcq(sqlca* status, uint32_t room, kv7Container* records, uint32_t* fetched) {
    return answer("sqlbftcq", std::to_string(room), status, [&](const Instance& instance) {
        *fetched = 0;
        for (const Tablespace& tablespace : connected(instance).tablespaces) {
            for (const Container& container : tablespace.containers) {
                if (*fetched == room)
                    return;
                kv7Container& record = records[(*fetched)++];
                record = {};
                pad(record.name, container.path);
                record.accessible = container.accessible;
            }
        }
    });
}

int sqlbctcq(sqlca* status) {
    return answer("sqlbctcq", "", status, [](const Instance&) {});
}
