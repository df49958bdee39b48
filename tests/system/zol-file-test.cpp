/*
 * Checks ZOL_File as an object that opens, reads, writes and closes one file, and how it reports
 * what goes wrong. The first tests use ordinary scratch files; the FullDisk fixture fills a tiny
 * disk, so that errors appear only when buffered data is written out. That is why close matters
 * there: the write before it still succeeds.
 */
#include "library/system/zol-file.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <optional>

#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-temporaryfile.h"
#include "sample/private-host.h"
#include "tests/environment.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

TEST(File, readsLinesOfAnyLength) {
    const ScratchDirectory directory;
    const std::string path = directory / "lines";
    // The first line is 1024 bytes with its line feed and the second much longer, to cross the
    // limits of a buffer. The zero byte must not end its line, and the last line comes back
    // without a line feed.
    const std::string lines[] = {std::string(1023, 'a') + "\n", std::string(5000, 'b') + "\n", "\n",
                                 std::string("c\0d", 3) + "\n", "no line feed"};
    for (const std::string& line : lines)
        std::ofstream(path, std::ios::app) << line;

    ZOL_File file(path.c_str(), "r");
    for (const std::string& line : lines) {
        EXPECT_FALSE(file.eof());
        EXPECT_EQ(file.getLine(), ZOL_CString(line.data(), line.length()));
    }
    EXPECT_TRUE(file.eof());

    file.seekToBegin();
    char piece[8];
    // The size includes the terminating zero, so 8 bytes hold 7 characters.
    EXPECT_EQ(file.getLine(piece, sizeof piece), 7);
    EXPECT_STREQ(piece, "aaaaaaa");
    file.seekToBegin();
    EXPECT_EQ(file.readToEnd().length(), std::filesystem::file_size(path));
    // At the end of the file the buffer is emptied too; it still held the letters from before.
    EXPECT_EQ(file.getLine(piece, sizeof piece), 0);
    EXPECT_STREQ(piece, "");
}

TEST(File, writesTextsAsTheyAre) {
    const ScratchDirectory directory;
    const std::string path = directory / "text";
    ZOL_File file(path.c_str(), "w", true);
    file.writeLine("abc");
    file.writeLine("def\n");
    // writeLine adds no line feed, so the file has 6 letters, one line feed and these 2 bytes, 9
    // in all. The length is given because a zero byte would end the text.
    EXPECT_EQ(file.write(ZOL_CString("\0\xff", 2)), 2u);
    file.close();
    // A second close does nothing, whereas reading or writing after it throws.
    file.close();
    EXPECT_EQ(readFile(path), std::string("abcdef\n\0\xff", 9));
    EXPECT_THROW(file.eof(), ZOL_NullPointerException);
    EXPECT_THROW(file.write("more"), ZOL_NullPointerException);
}

TEST(File, namesTheWholePathOfAFileThatCannotBeOpened) {
    const std::string path = std::filesystem::current_path() / "missing";
    EXPECT_TRUE(raises("PXL4008E", path, [] { ZOL_File file("missing", "r"); }));
}

TEST(File, createsExclusivelyForTheOwner) {
    const ScratchDirectory directory;
    const std::string path = directory / "new";
    // With a mask of 0 the mode 0600 can only come from open itself. The mask belongs to the whole
    // process and is put back at once.
    const mode_t mask = umask(0);
    ZOL_File file;
    file.open(path.c_str(), "w", true);
    umask(mask);
    EXPECT_EQ(ZOL_File::getFileflags(path.c_str()), S_IFREG | 0600u);
    file.write("text");

    // The failed attempt leaves the object without a file, but the existing file keeps its text.
    EXPECT_TRUE(raises("PXL4008E", path, [&] { file.open(path.c_str(), "w", true); }));
    EXPECT_FALSE(file.isValid());
    EXPECT_EQ(readFile(path), "text");

    // A wrong mode must not leave an empty file behind.
    EXPECT_TRUE(
        raises("PXL4008E", "new2", [&] { file.open((path + "2").c_str(), "no mode", true); }));
    EXPECT_FALSE(std::filesystem::exists(path + "2"));
}

// The system opens a directory for reading and fails only when it is read.
TEST(File, readingEndsWithAnError) {
    const ScratchDirectory directory;
    const ZOL_CString path = directory.path().c_str();
    ZOL_File file(path, "r");
    char buffer[10];
    EXPECT_TRUE(raises("PXL4007E", path.data(), [&] { file.getLine(); }));
    EXPECT_TRUE(raises("PXL4007E", path.data(), [&] { file.getLine(buffer, sizeof buffer); }));
    EXPECT_TRUE(raises("PXL4007E", path.data(), [&] { file.readToEnd(); }));
    // Reading it from the start fails, because nothing is mapped at address 0, and the copy must
    // not take that for the end of the file.
    EXPECT_TRUE(raises("PXL4007E", "/proc/self/mem", [&] {
        ZOL_File::copyFile("/proc/self/mem", (directory / "copy").c_str());
    }));
}

TEST(File, commandsDoNotInheritIt) {
    const ScratchDirectory directory;
    const ZOL_File file((directory / "file").c_str(), "w");
    // ls lists its own descriptors, and grep returns 0 if one of them leads into the scratch
    // directory. Any other result means that the open file was not passed on.
    const std::string command = "ls -l /proc/self/fd | grep -q " + directory.path();
    EXPECT_NE(std::system(command.c_str()), 0);
}

class FullDisk : public testing::Test {
protected:
    static void SetUpTestSuite() { enterPrivateHost(""); }
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        // Made here, not with the members, so that nothing is mounted without root.
        mDisk.emplace(mDirectory / "disk", "16k");
        // 20000 bytes do not fit into 16k, so no room is left.
        writeFile(mDirectory / "disk/everything", std::string(20000, 'x'));
    }

    const ScratchDirectory mDirectory;
    // Declared after mDirectory and so destroyed before it: the disk lies inside that directory
    // and has to go first.
    std::optional<SmallDisk> mDisk;
    const ZOL_CString mPath = (mDirectory / "disk/file").c_str();
};

TEST_F(FullDisk, isToldByTheClose) {
    for (bool syncOnClose : {false, true}) {
        ZOL_File file(mPath, "w", syncOnClose);
        file.write("text");
        EXPECT_TRUE(raises("PXL4002E", mPath.data(), [&] { file.close(); }));
        // A file that was to be synchronised can be closed again when there is room.
        EXPECT_EQ(file.isValid(), syncOnClose);
    }
}

TEST_F(FullDisk, isToldByCopies) {
    // The source lies outside the full disk, so only the writing can fail.
    const ZOL_CString source = (mDirectory / "source").c_str();
    writeFile(source.data(), "text");
    EXPECT_TRUE(raises("PXL4002E", mPath.data(), [&] { ZOL_File::copyFile(source, mPath); }));
    EXPECT_TRUE(raises("PXL9199E", mPath.data(), [&] { ZOL_File::copy(source, mPath, false); }));
}

TEST_F(FullDisk, isToldByTemporaryFiles) {
    // Must be set before the temporary file is created, since it decides where that happens.
    const Environment environment{{"TMPDIR", (mDirectory / "disk").c_str()}};
    ZOL_TemporaryFile script;
    script.writeLine("exit 0");
    EXPECT_TRUE(raises("PXL4002E", script.getFileName().data(), [&] { script.close(); }));
}

}  // namespace
