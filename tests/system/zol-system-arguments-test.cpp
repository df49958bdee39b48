/*
 * Checks how the program's path, name and install directory follow from the recorded first
 * argument. StartedAs supplies that argument, and the fixture works in a scratch directory so that
 * relative paths resolve there. The first test needs a process in which no arguments are recorded
 * yet.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-system.h"
#include "tests/environment.h"
#include "tests/failure.h"
#include "tests/scratch.h"
#include "tests/started-as.h"
#include "tests/working-directory.h"

namespace {

TEST(SystemArguments, areKnownOnceMainHasRecordedThem) {
    EXPECT_FALSE(ZOL_System::hasInstallDirectory());
    EXPECT_TRUE(raises("PXL9211E", "ZOL_System::setArgs needs to be called in advance",
                       [] { ZOL_System::getInstallPath(); }));
    EXPECT_THROW(ZOL_System::getArg(0), ZOL_IllegalStateException);

    const StartedAs start("./bin/tool");
    EXPECT_TRUE(ZOL_System::hasInstallDirectory());
    EXPECT_STREQ(ZOL_System::getArg(0), "./bin/tool");
    // One argument was recorded, so the indexes on both sides of 0 are refused, with another
    // exception than before the recording.
    EXPECT_THROW(ZOL_System::getArg(1), ZOL_IllegalAccessException);
    EXPECT_THROW(ZOL_System::getArg(-1), ZOL_IllegalAccessException);
}

class InstallDirectory : public testing::Test {
protected:
    // An executable file "tool" in that directory.
    std::string makeProgram(const std::string& directory) {
        const std::string path = mScratch / directory + "/tool";
        std::filesystem::create_directories(mScratch / directory);
        writeFile(path, "");
        std::filesystem::permissions(path, std::filesystem::perms::owner_all);
        return path;
    }

    const ScratchDirectory mScratch;
    // Declared after mScratch, which must exist before it is entered and is destroyed after this
    // member.
    const WorkingDirectory mDirectory{mScratch.path()};
};

// A name with a slash is resolved against the working directory without a search: bin/tool does
// not even exist here.
TEST_F(InstallDirectory, followsFromAPath) {
    const StartedAs start("./bin/tool");
    EXPECT_EQ(ZOL_System::getInstallPath(), (mScratch / "bin/tool").c_str());
    EXPECT_EQ(ZOL_System::getInstallDirectory(), (mScratch / "bin").c_str());
}

TEST_F(InstallDirectory, isSearchedForABareNameAsTheShellDoesIt) {
    const std::string data = makeProgram("data");
    // Readable but not executable, so the search must not stop at it.
    std::filesystem::permissions(data, std::filesystem::perms::owner_read);
    // A directory of the wanted name must not count as the program either.
    std::filesystem::create_directories("folder/tool");
    const std::string installed = makeProgram("bin");
    const std::string here = makeProgram(".");
    const StartedAs start("tool");
    {
        // The search passes over data, the empty entry and folder, although the working directory
        // holds an executable tool, and ends at bin.
        const Environment environment({{"PATH", "data::./folder:bin"}});
        EXPECT_EQ(ZOL_System::getInstallPath(), installed.c_str());
    }
    // With PATH unset the tool in the working directory is found, and once that is removed nothing
    // is left to find.
    const Environment environment({{"PATH", nullptr}});
    EXPECT_EQ(ZOL_System::getInstallPath(), (mScratch / "tool").c_str());
    std::filesystem::remove(here);
    EXPECT_TRUE(raises("PXL9010E", "tool", [] { ZOL_System::getInstallPath(); }));
}

TEST_F(InstallDirectory, isThatOfALinkAndNotOfItsTarget) {
    // The directory is that of the link itself, while the binary name is taken from the target
    // bin/tool.
    std::filesystem::create_symlink(makeProgram("bin"), "link");
    const StartedAs start("./link");
    EXPECT_EQ(ZOL_System::getInstallDirectory(), mScratch.path().c_str());
    EXPECT_EQ(ZOL_System::getBinaryName(), "tool");
}

}  // namespace
