// Attachment, configuration, client settings and activation.
#include <cstdio>
#include <cstring>

#include "platform/kv7/client-call.h"

using namespace kv7;

namespace {

// kv7CfgGet wants a different version for each kind of request, 9000000 for the instance and
// 8010000 for a database; kv7CfgSet takes only the latter.
const int INSTANCE_VERSION = 9000000;
const int DATABASE_VERSION = 8010000;
const unsigned OF_DATABASE = 1;
const uint16_t PARTITIONED_SERVER = 4;
// One flag for the whole process. While it is set, sqlesetc_api refuses to change the partition.
bool attached = false;

// The configuration parameters of a database, with the room that their callers provide.
const struct {
    uint32_t token;
    // Counts the terminating zero: a room of 243 takes 242 characters.
    size_t room;
    const char* name;
} PARAMETERS[] = {{103, 243, "LOGPATH"}, {822, 252, "LOGARCHMETH1"}, {823, 252, "LOGARCHMETH2"}};

// A text longer than the room is cut, and the terminating zero is still written.
void put(const kv7Parameter& parameter, size_t room, const std::string& text) {
    std::snprintf(parameter.value, room, "%s", text.c_str());
}

void readInstance(const Instance& instance, const kv7Parameter& parameter) {
    const uint16_t type = instance.isPartitioned() ? PARTITIONED_SERVER : 0;
    switch (parameter.token) {
        case 100:
            // The type goes out as two raw bytes, 4 for a partitioned instance and 0 otherwise,
            // while the other parameters are texts.
            std::memcpy(parameter.value, &type, sizeof type);
            return;
        case 24:
            return put(parameter, 15, instance.service);
        case 27:
            return put(parameter, 216, instance.path);
    }
    throw Refusal("unknown instance parameter " + std::to_string(parameter.token));
}

// Returns a reference into the static table, so it outlasts the call. Both reading and setting go
// through here, which limits them to the same tokens.
const auto& databaseParameter(uint32_t token) {
    for (const auto& parameter : PARAMETERS)
        if (parameter.token == token)
            return parameter;
    throw Refusal("unknown database parameter " + std::to_string(token));
}

void readDatabase(const Database& database, const kv7Parameter& parameter) {
    const auto& known = databaseParameter(parameter.token);
    const auto value = database.config.find(known.name);
    // A parameter that the description does not set reads as an empty text; only a token outside
    // the table is refused.
    put(parameter, known.room, value == database.config.end() ? "" : value->second);
}

// Activating and deactivating make the same check, that the database exists and is not waiting to
// be rolled forward. Neither changes its active flag, which comes from the description.
int activation(const char* entry, const char* database, sqlca* status) {
    return answer(entry, database, status,
                  [&](const Instance& instance) { instance.usableDatabase(database); });
}

}  // namespace

// A name that is neither the instance's nor empty must be a catalogued node.
int sqleatin_api(const char* name, const char*, const char*, sqlca* status) {
    // A null name counts as empty and so means the instance itself.
    const std::string wanted = name ? name : "";
    return answer("sqleatin_api", wanted, status, [&](const Instance& instance) {
        bool known = wanted.empty() || wanted == instance.name;
        for (const Node& node : instance.nodes)
            known |= wanted == node.name;
        require(known, "unknown instance or node");
        require(instance.running, "the instance does not run");
        // Set last, so that a refused attachment leaves the flag as it was.
        attached = true;
    });
}

int sqledtin_api(sqlca* status) {
    return answer("sqledtin_api", "", status, [](const Instance&) {
        require(attached, "not attached");
        attached = false;
    });
}

int kv7CfgGet(int version, kv7Configuration* request, sqlca* status) {
    // Settled before answer() is called, because the record needs the name and the request's
    // database is read only when the flags say that there is one.
    const bool ofDatabase = request->flags == OF_DATABASE;
    const std::string what = ofDatabase ? request->database : "instance";
    return answer("kv7CfgGet", what, status, [&](const Instance& instance) {
        require(version == (ofDatabase ? DATABASE_VERSION : INSTANCE_VERSION), "unknown version");
        // The parameters are answered in order. If the third of three is refused, the first two
        // values are already written.
        for (uint32_t i = 0; i < request->count; ++i)
            if (ofDatabase)
                readDatabase(instance.database(what), request->parameters[i]);
            else
                readInstance(instance, request->parameters[i]);
    });
}

int kv7CfgSet(int version, kv7Configuration* request, sqlca* status) {
    return answer("kv7CfgSet", request->database, status, [&](const Instance& instance) {
        require(version == DATABASE_VERSION, "unknown version");
        require(request->flags == OF_DATABASE, "only a database's configuration can be set");
        for (uint32_t i = 0; i < request->count; ++i) {
            const kv7Parameter& parameter = request->parameters[i];
            // Each parameter is a change of its own for the current partition, so those before a
            // refused one stay in place.
            home().configure(instance.database(request->database), currentPartition(),
                             databaseParameter(parameter.token).name, parameter.value);
        }
    });
}

int sqleqryc_api(kv7Setting* settings, int count, sqlca* status) {
    return answer("sqleqryc_api", "", status, [&](const Instance&) {
        for (int i = 0; i < count; ++i)
            settings[i].value = currentPartition();
    });
}

int sqlesetc_api(kv7Setting* settings, int count, sqlca* status) {
    // Only the first value goes into the record, and it is read whatever the count, so the caller
    // must pass at least one setting.
    const std::string partition = std::to_string(settings[0].value);
    return answer("sqlesetc_api", partition, status, [&](const Instance&) {
        require(!attached && connectedDatabase().empty(), "still attached or connected");
        // The last setting wins: values 1 and 2 leave partition 2. The next call then parses the
        // description again, since the partition is part of what currentInstance() compares.
        for (int i = 0; i < count; ++i)
            setCurrentPartition(settings[i].value);
    });
}

int sqle_activate_db_api(const char* database, const char*, const char*, void*, sqlca* status) {
    return activation("sqle_activate_db_api", database, status);
}

int sqle_deactivate_db_api(const char* database, const char*, const char*, void*, sqlca* status) {
    return activation("sqle_deactivate_db_api", database, status);
}
