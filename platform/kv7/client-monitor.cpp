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
// This code and NO_DATA are positive, so the entry points return 0 with them; a caller has to look
// at sqlcode to know that no snapshot was made.
const int BUFFER_TOO_SMALL = 1606;
const int NO_DATA = 1611;
// The one selector that sqlbotcq accepts.
const int ALL_TABLESPACES = 0xfffe;
const uint32_t DATABASE_SNAPSHOT = 65538;
const uint32_t TABLESPACE_SNAPSHOT = 65549;
const uint16_t GROUP = 1;
const uint16_t VALUE = 2;

// The underlying type is that of the id field in an element's header.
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

// Builds a snapshot front to back in one string, with the numbers in the byte order of the
// machine. Only the sizes of groups are written after the fact.
class Stream {
public:
    // The size is the exact length of the text; no terminating zero is stored.
    void text(Element id, const std::string& data) {
        header(data.size(), VALUE, id);
        mText += data;
    }
    template <class Number>
    void number(Element id, Number value) {
        // The type of the argument decides the size of the data, which is why the callers cast. A
        // uint32_t gives 8 bytes of header and 4 of data, 12 in all.
        header(sizeof value, VALUE, id);
        mText.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    // The given function writes the elements of the group, whose size is known afterwards.
    template <class Elements>
    void group(const Elements& write) {
        // Kept as an offset, not a pointer, because the string may move while the elements are
        // added.
        const size_t begin = mText.size();
        header(0, GROUP, 0);
        const size_t inside = mText.size();
        write();
        // The size leaves out the group's own header. A group around a single uint32_t gets size
        // 12 and takes 20 bytes.
        setSize(begin, mText.size() - inside);
    }

    // Tells the size and type of an element, whatever follows.
    void header(uint32_t size, uint16_t type, uint16_t id) {
        const uint16_t kind[] = {type, id};
        mText.append(reinterpret_cast<const char*>(&size), sizeof size);
        mText.append(reinterpret_cast<const char*>(kind), sizeof kind);
    }
    // The position must be that of an element's first byte, where the size stands.
    void setSize(size_t element, uint32_t size) {
        std::memcpy(&mText[element], &size, sizeof size);
    }

    const std::string& written() const { return mText; }

private:
    std::string mText;
};

void writeDatabase(Stream& stream, const Database& database) {
    // The count is 64 bits wide here, while that of the containers is 32. One group follows for
    // each path.
    stream.number(NUMBER_OF_STORAGE_PATHS, int64_t(database.storagePaths.size()));
    for (const StoragePath& storage : database.storagePaths)
        stream.group([&] { stream.text(STORAGE_PATH, storage.path); });
    if (!database.path.empty())
        stream.text(DATABASE_PATH, database.path);
}

// The id is the tablespace's position in the description, counted from 0 by snapshot().
void writeTablespace(Stream& stream, const Tablespace& tablespace, uint32_t id) {
    stream.text(TABLESPACE_NAME, tablespace.name);
    stream.number(TABLESPACE_ID, id);
    stream.number(TABLESPACE_TYPE, uint8_t(tablespace.type));
    stream.number(TABLESPACE_CONTENT, uint8_t(tablespace.content));
    stream.number(TABLESPACE_STATE, uint32_t(tablespace.state));
    stream.number(NUMBER_OF_CONTAINERS, uint32_t(tablespace.containers.size()));
    stream.number(USES_AUTOMATIC_STORAGE, uint8_t(tablespace.automatic));
    // Starts again at 0 for each tablespace, so a container is known only by both ids together.
    uint32_t containerId = 0;
    for (const Container& container : tablespace.containers)
        stream.group([&] {
            stream.number(CONTAINER_ID, containerId++);
            stream.number(CONTAINER_ACCESSIBLE, uint8_t(container.accessible));
            stream.text(CONTAINER_NAME, container.path);
        });
}

// Groups within groups, far deeper than any monitor nests them.
void writeDeepNest(Stream& stream) {
    const uint32_t depth = 100000;
    // Writes the outermost header first. Each group holds just the headers of those inside it, 8
    // bytes apiece: the first tells 99999 * 8 = 799992 bytes, the last 0. The sizes are thus
    // right, and only the depth is unusual.
    for (uint32_t inside = depth; inside-- > 0;)
        stream.header(inside * 8, GROUP, 0);
}

// One outer group holds everything: a single group for a database snapshot, or one for each
// tablespace. Damage that the description asks for inside the group comes after the regular
// elements, so a reader meets those first.
std::string snapshot(const Instance& instance, const Database& database, uint32_t type) {
    Stream stream;
    stream.group([&] {
        if (type == DATABASE_SNAPSHOT)
            stream.group([&] { writeDatabase(stream, database); });
        uint32_t id = 0;
        if (type == TABLESPACE_SNAPSHOT)
            for (const Tablespace& tablespace : database.tablespaces)
                stream.group([&] { writeTablespace(stream, tablespace, id++); });
        if (instance.damage == "element")  // tells more data than the group around it holds
            stream.header(1000, VALUE, CONTAINER_NAME);
        else if (instance.damage == "short")  // one byte where four belong
            stream.text(TABLESPACE_STATE, "\x01");
        else if (instance.damage == "deep")
            writeDeepNest(stream);
    });
    // Has to wait until the outer group is complete, because group() sets the right size at its
    // end and would overwrite this one. Position 0 is the header of that group.
    if (instance.damage == "whole")  // the outermost group tells more than the buffer holds
        stream.setSize(0, stream.written().size() + 1000000);
    return stream.written();
}

// What kv7AddSnapshotRequest hands out; one block, since the caller frees it.
struct Request {
    // Plain data only, as the block comes from calloc and is released without a destructor.
    uint32_t type;
    char database[256];
};

// Builds the snapshot anew from the description at each call, so the size told earlier and the
// data fetched later can differ when the description has changed in between. An unknown database
// is refused before its activity is looked at.
std::string requestedSnapshot(const Instance& instance, const void* handle) {
    const Request& request = *static_cast<const Request*>(handle);
    const Database& database = instance.database(request.database);
    if (!instance.running || !database.active)
        throw Refusal("the database is not active", NO_DATA);
    return snapshot(instance, database, request.type);
}

// The name was checked when the connection was made, but the description may have changed since; a
// database that is gone is refused here.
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
        // The zeroed block gives the name its terminating zero, since strncpy below leaves the
        // last byte alone. A name keeps at most 255 characters.
        auto* request = static_cast<Request*>(std::calloc(1, sizeof(Request)));
        request->type = added->type;
        std::strncpy(request->database, added->database, sizeof request->database - 1);
        // Written last, so a refused call leaves the caller's field as it was.
        added->request = request;
    });
}

int kv7GetSnapshotSize(int version, kv7SnapshotSize* wanted, sqlca* status) {
    return answer("kv7GetSnapshotSize", "", status, [&](const Instance& instance) {
        // An estimate of 0 or more is told as it stands, without looking up the database or
        // whether it is active. kv7GetSnapshot still measures the real data: with an estimate of
        // 100 and a snapshot of 500 bytes, a buffer of 100 is refused with 1606.
        require(version == VERSION && wanted->request, "no request of this version");
        *wanted->size = instance.estimate >= 0
                            ? instance.estimate
                            : requestedSnapshot(instance, wanted->request).size();
    });
}

int kv7GetSnapshot(int version, kv7Snapshot* snapshot, sqlca* status) {
    const std::string room = std::to_string(snapshot->bufferSize);
    return answer("kv7GetSnapshot", room, status, [&](const Instance& instance) {
        require(version == VERSION && snapshot->request, "no request of this version");
        const std::string answered = requestedSnapshot(instance, snapshot->request);
        // The sign is tested first, because a negative size turned into size_t would pass as a
        // huge one. A buffer of exactly the snapshot's size is enough.
        if (snapshot->bufferSize < 0 || size_t(snapshot->bufferSize) < answered.size())
            throw Refusal("the buffer is too small", BUFFER_TOO_SMALL);
        answered.copy(snapshot->buffer, answered.size());
    });
}

int sqlbotcq(sqlca* status, int tablespace, uint32_t* count) {
    return answer("sqlbotcq", connectedDatabase(), status, [&](const Instance& instance) {
        require(tablespace == ALL_TABLESPACES, "unknown tablespace selector");
        *count = 0;
        // Adds up the containers of all tablespaces of the connected database. The count is
        // already 0 when a missing connection is refused.
        for (const Tablespace& known : connected(instance).tablespaces)
            *count += known.containers.size();
    });
}

int sqlbftcq(sqlca* status, uint32_t room, kv7Container* records, uint32_t* fetched) {
    return answer("sqlbftcq", std::to_string(room), status, [&](const Instance& instance) {
        *fetched = 0;
        // Starts at the first container at each call and keeps no position. With five containers
        // and room for three, every call gives the same first three.
        for (const Tablespace& tablespace : connected(instance).tablespaces) {
            for (const Container& container : tablespace.containers) {
                // A full buffer ends the work without a refusal; the caller learns of it only by
                // comparing fetched with the count from sqlbotcq.
                if (*fetched == room)
                    return;
                kv7Container& record = records[(*fetched)++];
                // Clears the fields that are not set below, whatever the caller left in the
                // record.
                record = {};
                pad(record.name, container.path);
                record.accessible = container.accessible;
            }
        }
    });
}

int sqlbctcq(sqlca* status) {
    // No query state is kept, so there is nothing to release; the call is still recorded and can
    // still have a code played.
    return answer("sqlbctcq", "", status, [](const Instance&) {});
}
