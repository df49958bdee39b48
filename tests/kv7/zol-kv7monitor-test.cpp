#include "dbcontrol/kv7/zol-kv7monitor.h"

#include <string>

#include "tests/failure.h"

namespace {

// The lowest bytes of the number.
std::string bytes(unsigned long number, int width) {
    return std::string(reinterpret_cast<const char*>(&number), width);
}

std::string element(int id, const std::string& data, int type = 2) {
    return bytes(data.size(), 4) + bytes(type, 2) + bytes(id, 2) + data;
}

std::string group(const std::string& elements) {
    return element(0, elements, 1);
}

ZOL_Kv7Snapshot read(const std::string& stream) {
    return ZOL_Kv7Snapshot(stream.data(), stream.size());
}

constexpr int DATABASE_PATH = 322;
constexpr int NAME = 557;
constexpr int TYPE = 691;
constexpr int STATE = 693;
constexpr int CONTAINER = 726;
constexpr int AUTOMATIC = 858;

}  // namespace

TEST(Kv7Monitor, tellsTablespacesApart) {
    const std::string type = element(TYPE, "\1");
    const std::string automatic = element(NAME, "AUTOMATIC") + type + element(STATE, bytes(0, 4)) +
                                  element(AUTOMATIC, "\1") +
                                  group(element(CONTAINER, "/storage/PRD/c1"));
    const std::string plain = element(NAME, "PLAIN") + element(AUTOMATIC, std::string(1, '\0')) +
                              type + group(element(CONTAINER, "/db/1")) +
                              group(element(CONTAINER, "/db/2"));
    // Each in a group of its own, or all in one, or only the name in it.
    const std::string cutId = element(690, "x");
    for (const std::string& stream :
         {group(automatic) + group(plain), automatic + plain, group(automatic) + plain,
          group(element(NAME, "AUTOMATIC") + cutId) + type + element(AUTOMATIC, "\1") +
              group(plain)}) {
        const ZOL_Kv7Snapshot snapshot = read(group(stream + element(DATABASE_PATH, "/db")));
        EXPECT_EQ(*snapshot.databasePath, "/db");
        ASSERT_EQ(snapshot.tablespaces.size(), 2u);
        const auto& [first, second] = std::tie(snapshot.tablespaces[0], snapshot.tablespaces[1]);
        EXPECT_EQ(first.name, "AUTOMATIC");
        EXPECT_FALSE(first.isInvalid());
        EXPECT_EQ(second.name, "PLAIN");
        EXPECT_TRUE(second.isInvalid());
        EXPECT_EQ(second.containers.size(), 2u);
    }
}

TEST(Kv7Monitor, judgesTablespaces) {
    ZOL_Kv7Tablespace tablespace;
    const std::tuple<unsigned int, const char*, bool> states[] = {
        {0, "Normal", false},
        {0x20, "Backup pending", false},
        {0x21, "UNKNOWN", true},
        {0x4000, "Offline or not accessible", true},
    };
    for (const auto& [state, name, isAbnormal] : states) {
        tablespace.state = state;
        EXPECT_STREQ(tablespace.stateName(), name);
        EXPECT_EQ(tablespace.isAbnormal(), isAbnormal);
    }
    for (const bool isRegular : {true, false}) {
        tablespace.type = 1;
        tablespace.contentType = isRegular ? 0 : 2;
        EXPECT_EQ(tablespace.isInvalid(), isRegular);
    }
}

TEST(Kv7Monitor, refusesDamagedStreams) {
    std::string deep;
    for (int depth = 0; depth < 100; ++depth)
        deep = group(deep);
    const std::string name = element(NAME, "SPACE");
    const std::string streams[] = {
        "",
        name.substr(0, 7),
        name.substr(0, 12),
        group(name + "rest"),
        bytes(0xffffffff, 4) + name.substr(4),
        group(element(STATE, bytes(0, 3))),
        group(element(TYPE, "")),
        deep,
    };
    for (const std::string& stream : streams)
        EXPECT_TRUE(raises("PXL6819E", "", [&] { read(stream); })) << stream.size();
    EXPECT_TRUE(read(group("")).tablespaces.empty());
}
