#include <unistd.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"

namespace {

class Kv7Library : public DescribedKv7 {};

}  // namespace

TEST_F(Kv7Library, isRefusedWhenItIsNotWhole) {
    const std::pair<const char*, const char*> cases[] = {
        {"sqleqryc_api", "361"},
        {"SQLGetDiagRec", "451"},
        {"kv7CfgSet", "53"},
        {"kv7CfgSet\nmissing sqlbotcq", "37"},
    };
    for (const auto& [missing, code] : cases) {
        describe(std::string("instance kv7prd\nmissing ") + missing + "\n");
        EXPECT_TRUE(raises("PXL6804E", std::string("entry point ") + code, [&] { control(); }));
    }
    describe("instance kv7prd\n");
    std::filesystem::remove(file("lib64/libkv7.so.1"));
    EXPECT_TRUE(raises("PXL6802E", "No such file", [&] { control(); }));
    ZOL_KV7Ctl nowhere("", "", "", "", "", "", 0);
    EXPECT_TRUE(raises("PXL6801E", "", [&] { nowhere.InitializeLib(); }));
}

TEST_F(Kv7Library, isNotCalledUnlessItIsLoaded) {
    describe("instance kv7prd\n");
    const auto control = this->control();
    control->attachToLocalInstance();
    control->LibUnLoad();
    EXPECT_THROW(control->attachToLocalInstance(), ZOL_IllegalStateException);
    EXPECT_TRUE(raises("PXL6826E", "libkv7.so.1", [&] { control->LibUnLoad(); }));
}

TEST_F(Kv7Library, getsNoBorrowedRights) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    describe("instance kv7prd\n");
    for (const uid_t effective : {0, 1500}) {
        ASSERT_EQ(setresuid(1500, effective, 0), 0);
        EXPECT_THROW(control(), ZOL_IllegalStateException);
        ASSERT_EQ(setresuid(0, 0, 0), 0);
    }
}
