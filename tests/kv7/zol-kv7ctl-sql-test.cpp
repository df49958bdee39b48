#include "library/system/zol-temporaryfile.h"
#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"

namespace {

class Kv7Sql : public DescribedKv7 {};

}  // namespace

TEST_F(Kv7Sql, tellsTheSizeOfADatabase) {
    describe(
        "instance kv7prd\ndatabase PRD\ntool 'kv7 -x select' print '  1048576  ' print rest\n"
        "tool 'kv7 -x call' print done\n");
    EXPECT_TRUE(ZOL_KV7Ctl::isTableStmgDbsizeInfoExist("PRD"));
    EXPECT_EQ(ZOL_KV7Ctl::getProtectSize("PRD"), 1048576u);
    EXPECT_FALSE(ZOL_KV7Ctl::isTableStmgDbsizeInfoExist("OTHER"));
    EXPECT_EQ(logged(), "");
}

TEST_F(Kv7Sql, reachesTheProcessorUnchanged) {
    describe("instance kv7prd\ndatabase PRD\ntool 'kv7 select' print refused exit 4\n");
    const char statement[] = "select '$HOME', \"a\\b\", `id` from t; --";
    const ZOL_TemporaryFile output;
    EXPECT_TRUE(raises("PXL6243E", "refused", [&] {
        ZOL_KV7Ctl::dbIssueSQLCmd(statement, output.getFileName(), "PRD", false);
    }));
    EXPECT_EQ(calls(), std::string("kv7 connect reset\nkv7 terminate\nkv7 connect to PRD\nkv7 ") +
                           statement + "\nkv7 connect reset\n");
    EXPECT_EQ(readFile(output.getFileName().data()), "refused\n");
    // The file still holds what the statement before has put out.
    EXPECT_TRUE(raises("PXL6243E", "no database OTHER", [&] {
        ZOL_KV7Ctl::dbIssueSQLCmd(statement, output.getFileName(), "OTHER", false);
    }));
    EXPECT_EQ(calls().find("select"), std::string::npos);
}
