#include "dbcontrol/kv7/zol-kv7client.h"
#include "tests/described-home.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cstring>
#include <memory>

namespace {

const int VERSION = 9000000;
const uint32_t DATABASE = 65538;
const uint32_t TABLESPACES = 65549;
const uint32_t LOG_PATH = 103;
const uint32_t ARCHIVING = 822;

// The library of a home, called as its users do: by name.
class Client {
public:
    explicit Client(const Kv7Home& home)
        : mLibrary(dlopen((home.path() + "/sqllib/bin/../lib64/libkv7.so.1").c_str(), RTLD_NOW)) {}

    void* find(const char* name) const { return dlsym(mLibrary, name); }

    sqlca status;

private:
    void* mLibrary;
};

#define ENTRY(client, name) reinterpret_cast<decltype(&name)>((client).find(#name))
// Calls an entry point with these arguments and the client's status block.
#define CALL(client, name, ...) ENTRY(client, name)(__VA_ARGS__ __VA_OPT__(, ) & (client).status)

uint64_t numberOf(const std::string& bytes) {
    uint64_t number = 0;
    std::memcpy(&number, bytes.data(), bytes.size());
    return number;
}

// The elements as text: "(" and ")" around a group, else the id and the data.
std::string elements(const std::string& stream) {
    std::string text;
    for (size_t at = 0; at < stream.size();) {
        const std::string data = stream.substr(at + 8, numberOf(stream.substr(at, 4)));
        const bool isGroup = numberOf(stream.substr(at + 4, 2)) == 1;
        const std::string id = std::to_string(numberOf(stream.substr(at + 6, 2)));
        if (isGroup)
            text += "(" + elements(data) + ")";
        else
            text += id + "=" + (data.size() > 8 ? data : std::to_string(numberOf(data))) + " ";
        at += 8 + data.size();
    }
    return text;
}

// Takes a snapshot as the library's users do; the outcome stays in the client's status.
std::string snapshot(Client& client, uint32_t type) {
    kv7SnapshotRequest request = {nullptr, type, 0, 128, "PRD"};
    CALL(client, kv7AddSnapshotRequest, VERSION, &request);
    const std::unique_ptr<void, decltype(&std::free)> owned(request.request, std::free);
    uint32_t size = 0;
    kv7SnapshotSize wanted = {request.request, &size, 8, -1, 0};
    if (CALL(client, kv7GetSnapshotSize, VERSION, &wanted) != 0)
        return "";
    std::string buffer(size, '\0');
    uint32_t format = 0;
    kv7Snapshot taken = {request.request, nullptr, buffer.data(), 8, int32_t(size), 0, -1,
                         &format,         0};
    CALL(client, kv7GetSnapshot, VERSION, &taken);
    return buffer;
}

std::string configuration(Client& client, uint32_t token) {
    char value[252] = "";
    kv7Parameter parameter = {token, value, 0};
    kv7Configuration request = {1, &parameter, 1, "PRD"};
    CALL(client, kv7CfgGet, 8010000, &request);
    return value;
}

const char THREE_PARTITIONS[] = R"(
instance kv7prd
partition 0 hosta
partition 1 hosta
partition 2 hostb
database PRD
path /db/kv7/PRD
storage /db/storage
@0 config LOGPATH /db/log0
@2 config LOGPATH /db/log2
tablespace USERSPACE type 1 content 3 state 0x20
@0 container /db/user0
@2 container /db/user2 accessible no
tablespace AUTOSPACE automatic yes
)";

TEST(Kv7Client, tellsWhatThePartitionHolds) {
    const Kv7Home home(THREE_PARTITIONS);
    Client client(home);
    EXPECT_EQ(CALL(client, sqleatin_api, "kv7prd", nullptr, nullptr), 0);
    EXPECT_EQ(elements(snapshot(client, DATABASE)), "((850=1 (851=/db/storage )322=/db/kv7/PRD ))");
    EXPECT_EQ(elements(snapshot(client, TABLESPACES)),
              "((557=USERSPACE 690=0 691=1 692=3 693=32 713=1 858=0 (720=0 725=1 726=/db/user0 ))"
              "(557=AUTOSPACE 690=1 691=0 692=0 693=0 713=0 858=1 ))");
    EXPECT_EQ(configuration(client, LOG_PATH), "/db/log0");
    EXPECT_EQ(CALL(client, sqledtin_api), 0);

    kv7Setting settings[] = {{7, 2}, {8, 2}};
    EXPECT_EQ(CALL(client, sqlesetc_api, settings, 2), 0);
    EXPECT_EQ(configuration(client, LOG_PATH), "/db/log2");
    char off[] = "OFF";
    kv7Parameter parameter = {ARCHIVING, off, 0};
    kv7Configuration request = {1, &parameter, 1, "PRD"};
    EXPECT_EQ(CALL(client, kv7CfgSet, 8010000, &request), 0);
    EXPECT_EQ(configuration(client, ARCHIVING), "OFF");
    EXPECT_NE(elements(snapshot(client, TABLESPACES)).find("725=0 726=/db/user2"),
              std::string::npos);
}

TEST(Kv7Client, endsWithTheCodesThatItsUsersExpect) {
    const Kv7Home home(std::string(THREE_PARTITIONS) + R"(
fail sqleatin_api 8 call 1
fail sqleatin_api -5 call 2
missing kv7GetSnapshot
)");
    Client client(home);
    EXPECT_EQ(client.find("kv7GetSnapshot"), nullptr);
    EXPECT_NE(client.find("kv7GetSnapshotSize"), nullptr);

    std::ofstream(home.path() + "/sqllib/calls.log");
    const int attached[][2] = {{0, 8}, {-1, -5}, {0, 0}};
    for (const auto& [result, code] : attached) {
        EXPECT_EQ(CALL(client, sqleatin_api, "kv7prd", nullptr, nullptr), result);
        EXPECT_EQ(client.status.sqlcode, code);
    }
    EXPECT_EQ(CALL(client, sqleatin_api, "other", nullptr, nullptr), -1);
    EXPECT_EQ(std::string(client.status.tokens, client.status.tokenLength),
              "sqleatin_api\xffunknown instance or node");
    EXPECT_EQ(home.run("cat " + home.path() + "/sqllib/calls.log"),
              "sqleatin_api kv7prd = 8\nsqleatin_api kv7prd = -5\nsqleatin_api kv7prd = 0\n"
              "sqleatin_api other = -1\nexit 0\n");
}

TEST(Kv7Client, tellsAShortBufferAndAnInactiveDatabase) {
    Kv7Home home(std::string(THREE_PARTITIONS) + "estimate 20\n");
    Client client(home);
    snapshot(client, DATABASE);
    EXPECT_EQ(client.status.sqlcode, 1606);
    std::ofstream(home.path() + "/sqllib/kv7instance.cfg", std::ios::app)
        << "database PRD active no";
    snapshot(client, DATABASE);
    EXPECT_EQ(client.status.sqlcode, 1611);
}

TEST(Kv7Client, connectsAndListsContainers) {
    const Kv7Home home(std::string(THREE_PARTITIONS) + "fail SQLDisconnect -1 call 1\n");
    Client client(home);
    int32_t environment = 0;
    int32_t connection = 0;
    EXPECT_EQ(ENTRY(client, SQLAllocHandle)(1, 0, &environment), 0);
    EXPECT_EQ(ENTRY(client, SQLAllocHandle)(2, environment, &connection), 0);
    const auto connect = ENTRY(client, SQLConnect);
    EXPECT_EQ(connect(environment, "PRD", -3, "kv7prd", -3, "secret", -3), -2);
    EXPECT_EQ(connect(connection, "PRD", -3, "kv7prd", -3, "secret", -3), 0);

    uint32_t count = 0;
    EXPECT_EQ(ENTRY(client, sqlbotcq)(&client.status, 0xfffe, &count), 0);
    ASSERT_EQ(count, 1u);
    kv7Container container;
    uint32_t fetched = 0;
    EXPECT_EQ(ENTRY(client, sqlbftcq)(&client.status, 1, &container, &fetched), 0);
    EXPECT_EQ(std::string(container.name, 14), "/db/user0     ");
    EXPECT_EQ(container.accessible, 1u);
    EXPECT_EQ(CALL(client, sqlbctcq), 0);

    EXPECT_EQ(ENTRY(client, SQLDisconnect)(connection), -1);
    char state[6];
    char message[1025];
    int32_t native = 0;
    int16_t length = 0;
    const auto diagnose = ENTRY(client, SQLGetDiagRec);
    EXPECT_EQ(diagnose(2, connection, 1, state, &native, message, 1025, &length), 0);
    EXPECT_STREQ(message, "SQL0001N  SQLDisconnect played failure");
    EXPECT_EQ(diagnose(2, connection, 2, state, &native, message, 1025, &length), 100);
    EXPECT_EQ(ENTRY(client, SQLDisconnect)(connection), 0);
    EXPECT_EQ(ENTRY(client, SQLFreeHandle)(2, connection), 0);
    EXPECT_EQ(ENTRY(client, SQLFreeHandle)(2, connection), -2);
}

TEST(Kv7Client, cataloguesNodesAndDatabases) {
    const Kv7Home home("instance kv7cln\ndatabase CLN\n");
    Client client(home);
    const auto catalog = [&](const char* alias, char type) {
        CALL(client, sqlecadb_api, "PRD", alias, type, "SBYPROD", nullptr, "", 0, nullptr);
        return client.status.sqlcode;
    };
    EXPECT_EQ(catalog("CLN", '0'), -1005);
    EXPECT_EQ(catalog("R_PRD", '1'), 1100);
    uint16_t handle = 0;
    uint16_t count = 0;
    CALL(client, sqlenops_api, &handle, &count);
    EXPECT_EQ(client.status.sqlcode, 1037);

    kv7NodeRecord node = {0x200, 0, "", "SBYPROD", 3};
    kv7TcpipRecord tcpip = {"prod.site", "kv7prd"};
    EXPECT_EQ(CALL(client, sqlectnd_api, &node, &tcpip), 0);
    EXPECT_EQ(catalog("R_PRD", '1'), 0);

    EXPECT_EQ(CALL(client, sqlenops_api, &handle, &count), 0);
    kv7NodeEntry* found = nullptr;
    EXPECT_EQ(CALL(client, sqlengne_api, handle, &found), 0);
    EXPECT_EQ(std::string(found->name, 8) + std::string(found->host, 10), "SBYPROD prod.site ");
    EXPECT_EQ(CALL(client, sqlencls_api, handle), 0);

    kv7DirectoryOpen scan = {};
    EXPECT_EQ(CALL(client, kv7DbDirOpenScan, VERSION, &scan), 0);
    kv7DirectoryNext next = {scan.handle, nullptr};
    std::string entries;
    for (int i = 0; i < scan.count; ++i) {
        CALL(client, kv7DbDirGetNextEntry, VERSION, &next);
        entries += std::string(next.entry->alias, 16) + next.entry->type + '\n';
    }
    EXPECT_EQ(entries, "CLN     CLN     0\nR_PRD   PRD     1\n");
    kv7DirectoryClose close = {scan.handle};
    EXPECT_EQ(CALL(client, kv7DbDirCloseScan, VERSION, &close), 0);
}

}  // namespace
