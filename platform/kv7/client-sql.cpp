// The connection to a database, and the texts that explain an outcome.
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "platform/kv7/client-call.h"

using namespace kv7;

namespace {

const int16_t CONNECTION = 2;
const int16_t NO_DATA = 100;
const int INVALID_HANDLE = -2;

std::map<int32_t, int16_t> handles;  // with their types
// One name for the whole process, whichever connection handle was used; sqlesetc_api and the
// container query read it through connectedDatabase().
std::string database;
// Written by each call that goes through answerSql() and read by SQLGetDiagRec, without regard to
// the handle.
sqlca lastOutcome;

// A handle of another type is refused like an unknown one.
void requireHandle(int32_t handle, int16_t type) {
    const auto known = handles.find(handle);
    if (known == handles.end() || known->second != type)
        throw Refusal("invalid handle", INVALID_HANDLE);
}

int16_t answerSql(const char* entry, const std::string& arguments,
                  const std::function<void(const Instance&)>& work) {
    answer(entry, arguments, &lastOutcome, work);
    // Returns the code itself instead of answer()'s 0 or -1, so an invalid handle reaches the
    // caller as -2 and a warning as a positive number.
    return lastOutcome.sqlcode;
}

// The tokens have no terminating zero, so their length decides. A code of -2 with the tokens of
// SQLDisconnect gives "SQL0002N  SQLDisconnect invalid handle", the separator having become a
// blank.
std::string textOf(const sqlca& status) {
    std::string tokens(status.tokens, status.tokenLength);
    std::replace(tokens.begin(), tokens.end(), '\xff', ' ');
    // Room enough for ten digits: 3 + 10 + 1 characters and the terminating zero make 15.
    char number[16];
    std::snprintf(number, sizeof number, "SQL%04d%c", std::abs(status.sqlcode),
                  status.sqlcode < 0 ? 'N' : 'W');
    return std::string(number) + "  " + tokens;
}

// Gives the length of the text, or -1 when the description lets the call fail.
int answerText(const char* entry, char* buffer, int size, const std::string& text) {
    // A status block of its own, so that asking for a text does not replace the outcome that
    // SQLGetDiagRec tells.
    sqlca outcome;
    const int failed = answer(entry, "", &outcome, [](const Instance&) {});
    // snprintf gives the full length even when the text was cut, so a result of size or more means
    // that the buffer was too small.
    return failed ? failed : std::snprintf(buffer, size, "%s", text.c_str());
}

}  // namespace

namespace kv7 {
const std::string& connectedDatabase() {
    return database;
}
}  // namespace kv7

int16_t SQLAllocHandle(int16_t type, int32_t, int32_t* output) {
    return answerSql("SQLAllocHandle", std::to_string(type), [&](const Instance&) {
        // Numbers only go up, so a freed handle is not handed out again.
        static int32_t last = 0;
        *output = ++last;
        handles[last] = type;
    });
}

int16_t SQLConnect(int32_t connection, const char* name, int16_t, const char*, int16_t, const char*,
                   int16_t) {
    return answerSql("SQLConnect", name, [&](const Instance& instance) {
        requireHandle(connection, CONNECTION);
        require(instance.running, "the instance does not run");
        // Reached only when all checks have passed; a refused connection leaves the former name in
        // place.
        database = instance.database(name).name;
    });
}

// Tells one record: why the last call failed.
int16_t SQLGetDiagRec(int16_t, int32_t, int16_t record, char* state, int32_t* native, char* message,
                      int16_t room, int16_t* length) {
    // Does not go through answerSql(), so the outcome is still there when it is asked for again.
    // Record 2 gives NO_DATA, which ends a caller's loop over the records.
    if (record != 1 || lastOutcome.sqlcode == 0)
        return NO_DATA;
    // The state is five characters without a terminating zero; the precision stops the reading
    // there and the sixth byte takes the zero.
    std::snprintf(state, 6, "%.5s", lastOutcome.sqlstate);
    *native = lastOutcome.sqlcode;
    *length = std::snprintf(message, room, "%s", textOf(lastOutcome).c_str());
    return 0;
}

int16_t SQLDisconnect(int32_t connection) {
    return answerSql("SQLDisconnect", database, [&](const Instance&) {
        // Checked first, so that a wrong handle does not end the connection.
        requireHandle(connection, CONNECTION);
        database.clear();
    });
}

int16_t SQLFreeHandle(int16_t type, int32_t handle) {
    return answerSql("SQLFreeHandle", std::to_string(type), [&](const Instance&) {
        requireHandle(handle, type);
        handles.erase(handle);
    });
}

int sqlaintp_api(char* buffer, int size, int, const char*, const sqlca* status) {
    return answerText("sqlaintp_api", buffer, size, textOf(*status));
}

int sqlogstt(char* buffer, int size, int, const char* sqlstate) {
    // Takes exactly five characters, so the state needs no terminating zero but must not be
    // shorter.
    return answerText("sqlogstt", buffer, size, "SQLSTATE " + std::string(sqlstate, 5));
}
