// The C interface of the KV7 client library: records, sizes and entry points.
//
// Every call but the SQL ones leaves its outcome in the status block: code 0 is success, a positive
// one a warning, a negative one an error.
#pragma once

#include <cstddef>
#include <cstdint>

#pragma GCC visibility push(default)
extern "C" {

struct sqlca {
    char id[8];
    int32_t length;
    int32_t sqlcode;
    int16_t tokenLength;
    char tokens[70];  // separated by the byte 0xFF
    char product[8];
    int32_t details[6];
    char warnings[11];
    char sqlstate[5];
};
static_assert(sizeof(sqlca) == 136 && offsetof(sqlca, sqlcode) == 12 &&
              offsetof(sqlca, tokens) == 18 && offsetof(sqlca, sqlstate) == 131);

int sqleatin_api(const char* instanceOrNode, const char* user, const char* password, sqlca*);
int sqledtin_api(sqlca*);

struct kv7Parameter {
    uint32_t token;
    char* value;
    uint32_t flags;
};
struct kv7Configuration {
    uint32_t count;
    kv7Parameter* parameters;
    uint32_t flags;  // 1 a database's, 2 the instance's
    const char* database;
};
static_assert(sizeof(kv7Parameter) == 24 && sizeof(kv7Configuration) == 32);

int kv7CfgGet(int version, kv7Configuration*, sqlca*);
int kv7CfgSet(int version, kv7Configuration*, sqlca*);

struct kv7Setting {
    uint16_t type;  // 7 the partition that connections address, 8 the one of attachments
    uint16_t value;
};

int sqleqryc_api(kv7Setting*, int count, sqlca*);
int sqlesetc_api(kv7Setting*, int count, sqlca*);
int sqle_activate_db_api(const char* database, const char* user, const char* password, void*,
                         sqlca*);
int sqle_deactivate_db_api(const char* database, const char* user, const char* password, void*,
                           sqlca*);

struct kv7SnapshotRequest {
    void* request;  // allocated by the library, released by the caller with free()
    uint32_t type;  // 65538 the database, 65549 its tablespaces
    int32_t flags;
    uint32_t qualifierType;
    const char* database;
};
struct kv7SnapshotSize {
    void* request;
    uint32_t* size;
    uint32_t monitorVersion;
    int32_t partition;
    uint32_t snapshotClass;
};
struct kv7Snapshot {
    void* request;
    void* collected;
    char* buffer;
    uint32_t monitorVersion;
    int32_t bufferSize;
    char storeResult;
    int32_t partition;
    uint32_t* outputFormat;
    uint32_t snapshotClass;
};
static_assert(offsetof(kv7SnapshotRequest, database) == 24 &&
              offsetof(kv7SnapshotSize, snapshotClass) == 24 &&
              offsetof(kv7Snapshot, bufferSize) == 28 && offsetof(kv7Snapshot, partition) == 36 &&
              offsetof(kv7Snapshot, snapshotClass) == 48);

int kv7AddSnapshotRequest(int version, kv7SnapshotRequest*, sqlca*);
int kv7GetSnapshotSize(int version, kv7SnapshotSize*, sqlca*);
int kv7GetSnapshot(int version, kv7Snapshot*, sqlca*);

struct kv7Container {
    char unused1[16];
    char name[256];  // padded with blanks
    char unused2[16];
    uint32_t accessible;
};
static_assert(sizeof(kv7Container) == 292 && offsetof(kv7Container, accessible) == 288);

int sqlbotcq(sqlca*, int tablespace, uint32_t* count);
int sqlbftcq(sqlca*, uint32_t room, kv7Container*, uint32_t* fetched);
int sqlbctcq(sqlca*);

struct kv7NodeRecord {
    uint16_t id;
    uint16_t unused;
    char comment[31];
    char name[9];
    char protocol;  // 3 is TCP/IP
};
struct kv7TcpipRecord {
    char host[256];
    char service[16];
};
static_assert(offsetof(kv7NodeRecord, name) == 35 && offsetof(kv7NodeRecord, protocol) == 44);

int sqlectnd_api(kv7NodeRecord*, kv7TcpipRecord*, sqlca*);
int sqlecadb_api(const char* database, const char* alias, char type, const char* node,
                 const char* path, const char* comment, uint16_t authentication, void* principal,
                 sqlca*);

// Entries of the directories; names are padded with blanks.
struct kv7NodeEntry {
    char name[8];
    char unused[78];
    char host[255];
};
struct kv7DatabaseEntry {
    char alias[8];
    char database[8];
    char unused[284];
    char type;  // '0' local, '1' remote
};
static_assert(offsetof(kv7NodeEntry, host) == 86 && offsetof(kv7DatabaseEntry, type) == 300);

int sqlenops_api(uint16_t* handle, uint16_t* count, sqlca*);
int sqlengne_api(uint16_t handle, kv7NodeEntry**, sqlca*);
int sqlencls_api(uint16_t handle, sqlca*);

struct kv7DirectoryOpen {
    const char* path;
    uint16_t handle;
    uint16_t count;
};
struct kv7DirectoryNext {
    uint16_t handle;
    kv7DatabaseEntry* entry;
};
struct kv7DirectoryClose {
    uint16_t handle;
};

int kv7DbDirOpenScan(int version, kv7DirectoryOpen*, sqlca*);
int kv7DbDirGetNextEntry(int version, kv7DirectoryNext*, sqlca*);
int kv7DbDirCloseScan(int version, kv7DirectoryClose*, sqlca*);

// These return their outcome: 0 success, 1 success with information, 100 no data, -1 error,
// -2 invalid handle. A text length of -3 says that the text ends with a NUL byte.
int16_t SQLAllocHandle(int16_t type, int32_t input, int32_t* output);
int16_t SQLConnect(int32_t connection, const char* database, int16_t, const char* user, int16_t,
                   const char* password, int16_t);
int16_t SQLGetDiagRec(int16_t type, int32_t handle, int16_t record, char* state, int32_t* native,
                      char* message, int16_t room, int16_t* length);
int16_t SQLDisconnect(int32_t connection);
int16_t SQLFreeHandle(int16_t type, int32_t handle);

// A result above 0 is the length of the text written.
int sqlaintp_api(char* buffer, int size, int width, const char* messageFile, const sqlca*);
int sqlogstt(char* buffer, int size, int width, const char* sqlstate);
}
#pragma GCC visibility pop
