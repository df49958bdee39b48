#include "profile/zol-hvtfile.h"

#include <gtest/gtest.h>
#include <sys/inotify.h>
#include <sys/resource.h>

#include <algorithm>
#include <csignal>
#include <thread>
#include <vector>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-file.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

std::string entriesOf(ZOL_HvtFile& passwords) {
    std::string text;
    const auto entry = passwords.getServerIterator();
    while ((*entry)())
        text += std::string(entry->peek().getServerName().toAscii().data()) + "=" +
                entry->peek().getPassword().toAscii().data() + " ";
    return text;
}

class HvtFile : public testing::Test {
protected:
    std::string modeOf() { return std::to_string(ZOL_File::getFileflags(path) & 0777); }

    ScratchDirectory scratch;
    const ZOL_CString path{(scratch / "passwords").c_str()};
};

TEST_F(HvtFile, KeepsOnePasswordForEachServer) {
    ZOL_HvtFile passwords;
    passwords.addServer(L"A", L"1");
    passwords.addServer(L"B", L"2");
    passwords.addServer(L"A", L"3");
    passwords.addServer(L"", L"master");
    EXPECT_EQ(passwords.getPassword("A"), "1");
    EXPECT_EQ(passwords.getPassword(""), "master");
    EXPECT_EQ(passwords.getPassword("C"), "");

    passwords.removeServer(L"A");
    EXPECT_EQ(entriesOf(passwords), "B=2 A=3 ");
    passwords.renameServer(L"B", L"A");
    EXPECT_EQ(entriesOf(passwords), "A=2 ");
    passwords.addServer(L"A", L"4");
    passwords.updatePassword("A", "5");
    EXPECT_EQ(entriesOf(passwords), "A=5 ");
    passwords.renameServer(L"C", L"A");
    EXPECT_EQ(entriesOf(passwords), "");
}

TEST_F(HvtFile, NamesOldDeviceClassesByTheirPrefix) {
    ZOL_HvtFile passwords;
    passwords.addServer(L"ORACLE", L"1");
    passwords.addServer(L"STANDARD", L"2");
    passwords.setPassword("master");
    for (unsigned int version : {1, 2}) {
        ZOL_StringSerialization written;
        written.setVersionForSerializable(ZOL_HvtFile::className, version);
        written.push(&passwords);
        ZOL_StringSerialization stream(written.getData());
        const auto read = ZOL_HvtFile::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));
        EXPECT_EQ(entriesOf(*read), "ORACLE=1 DEVICE_CLASS:STANDARD=2 ");
        EXPECT_EQ(read->getPassword(), version == 1 ? "" : "master");
    }
}

TEST_F(HvtFile, IsReadAsItWasWritten) {
    ZOL_HvtFile passwords;
    passwords.addServer(L"A", L"secret \xe4\n\"");
    passwords.autogeneratePassword();
    EXPECT_EQ(passwords.getPassword().length(), 50u);
    passwords.saveHvtfile(path);
    EXPECT_EQ(modeOf(), std::to_string(0600));

    const std::string text = readFile(path.data());
    EXPECT_EQ(text.find("secret"), text.npos);
    EXPECT_EQ(text.substr(70, 6), "   " + std::to_string(text.size() - 76));
    EXPECT_TRUE(*ZOL_HvtFile::loadHvtfile(path) == passwords);
}

// Files outlive the release that wrote them.
TEST_F(HvtFile, KeepsTheBytesOfItsFile) {
    std::string body =
        "\n(\nstring=11,ZOL_HvtFile\nversion=16,ZOL_Serializable,1\nversion=11,ZOL_HvtFile,3"
        "\nint=0\nint=1\n(\nstring=24,ZOL_HvtFile::ServerEntry\nversion=16,ZOL_Serializable,1"
        "\nversion=24,ZOL_HvtFile::ServerEntry,1\nstring=6,ORACLE\nstring=4,open\n)"
        "\nstring=6,master\n)";
    body += '\0';
    for (std::size_t i = 0; i < body.size(); ++i)
        body[i] ^= "\x9e\xc3\xb5\xe8"[i % 4];
    const std::string stored =
        "This file contains information for Oskane, do not change or delete.\n\n" +
        std::string("\0   247", 7) + body;

    writeFile(path.data(), stored);
    const auto passwords = ZOL_HvtFile::loadHvtfile(path);
    EXPECT_EQ(entriesOf(*passwords), "ORACLE=open ");
    EXPECT_EQ(passwords->getPassword(), "master");
    passwords->saveHvtfile(path);
    EXPECT_EQ(readFile(path.data()), stored);
}

TEST_F(HvtFile, RefusesDamagedFiles) {
    EXPECT_TRUE(raises("PXL1012E", path.data(), [&] { ZOL_HvtFile::loadHvtfile(path); }));
    ZOL_HvtFile().saveHvtfile(path);
    const std::string good = readFile(path.data());
    const auto changed = [&](std::size_t position, const char* text) {
        return std::string(good).replace(position, std::string(text).size(), text);
    };
    for (const std::string& text :
         {std::string(), changed(3, "x"), good.substr(0, 72), good.substr(0, good.size() - 1),
          changed(70, "     0"), changed(70, "    -1"), changed(70, "  a   "),
          changed(70, "     9"), changed(90, "x")}) {
        writeFile(path.data(), text);
        EXPECT_TRUE(raises("PXL8691E", path.data(), [&] { ZOL_HvtFile::loadHvtfile(path); }))
            << text;
    }
}

TEST_F(HvtFile, SetsPasswordsWithoutQuestions) {
    ZOL_HvtFile::PasswordMap first;
    first.insert(L"A", L"1");
    first.insert(L"B", L"2");
    ZOL_HvtFile::silentSetPasswords(path, first, true);
    EXPECT_EQ(modeOf(), std::to_string(0660));
    ZOL_File::changeMode(0600, path);

    ZOL_HvtFile::PasswordMap second;
    second.insert(L"A", L"");
    second.insert(L"C", L"3");
    second.insert(L"", L"master");
    ZOL_HvtFile::silentSetPasswords(path, second, true);
    EXPECT_EQ(entriesOf(*ZOL_HvtFile::loadHvtfile(path)), "B=2 C=3 ");
    EXPECT_EQ(ZOL_HvtFile::loadHvtfile(path)->getPassword(), "master");
    ZOL_HvtFile::silentSetPasswords(path, second, false);
    EXPECT_EQ(entriesOf(*ZOL_HvtFile::loadHvtfile(path)), "C=3 ");
    EXPECT_EQ(modeOf(), std::to_string(0600));
}

// Where others write to the directory, they could put a link to any file in the new one's place.
TEST_F(HvtFile, ChangesNoModeByName) {
    const ZOL_Descriptor changes(inotify_init1(IN_NONBLOCK | IN_CLOEXEC));
    ASSERT_NE(inotify_add_watch(changes.get(), scratch.path().c_str(), IN_ATTRIB), -1);
    ZOL_HvtFile::PasswordMap none;
    ZOL_HvtFile::silentSetPasswords(path, none, true);
    char names[1000];
    const ssize_t size = read(changes.get(), names, sizeof names);
    EXPECT_EQ(std::string(names, std::max(size, ssize_t(0))).find("passwords"), std::string::npos);
}

TEST_F(HvtFile, LosesNothingWhenSeveralSaveAtOnce) {
    std::vector<std::thread> writers;
    for (const char* name : {"A", "B", "C", "D"})
        writers.emplace_back([this, name] {
            for (int i = 0; i < 5; ++i) {
                ZOL_HvtFile::PasswordMap one;
                one.insert(ZOL_WString((name + std::to_string(i)).c_str(), ZOL_WString::ascii),
                           L"x");
                ZOL_HvtFile::silentSetPasswords(path, one, true);
            }
        });
    for (std::thread& writer : writers)
        writer.join();
    const std::string entries = entriesOf(*ZOL_HvtFile::loadHvtfile(path));
    EXPECT_EQ(std::count(entries.begin(), entries.end(), '='), 20) << entries;

    const auto mine = ZOL_HvtFile::loadHvtfile(path);
    const auto yours = ZOL_HvtFile::loadHvtfile(path);
    for (const char* password : {"1", "2"}) {
        yours->updatePassword("A0", password);
        yours->saveHvtfile(path);
    }
    mine->updatePassword("B0", "3");
    const ZOL_CString link((scratch / "link").c_str());
    ZOL_File::createSymlink(path, link);
    for (const ZOL_CString& name : {path, link})
        EXPECT_TRUE(raises("PXL8370E", name.data(), [&] { mine->saveHvtfile(name); }));
    EXPECT_EQ(ZOL_HvtFile::loadHvtfile(path)->getPassword("A0"), "2");
    EXPECT_NO_THROW(ZOL_HvtFile().saveHvtfile(path)) << "what was never read is meant to go";
}

// While they are saved, somebody else saves his own.
class OvertakenPasswords : public ZOL_HvtFile {
public:
    explicit OvertakenPasswords(const ZOL_CString& path) : mPath(path) {}

    void serialize(ZOL_Serialization& stream) const override {
        ZOL_HvtFile quicker;
        quicker.setPassword("his");
        quicker.saveHvtfile(mPath);
        ZOL_HvtFile::serialize(stream);
    }

private:
    const ZOL_CString mPath;
};

TEST_F(HvtFile, ComesFirstOrNotAtAll) {
    EXPECT_TRUE(
        raises("PXL8370E", path.data(), [&] { OvertakenPasswords(path).saveHvtfile(path); }));
    EXPECT_EQ(ZOL_HvtFile::loadHvtfile(path)->getPassword(), "his");
}

TEST_F(HvtFile, SurvivesWhatCannotBeSaved) {
    ZOL_HvtFile passwords;
    passwords.setPassword("old");
    passwords.saveHvtfile(path);
    const std::string old = readFile(path.data());

    passwords.setPassword(ZOL_CString(std::string(1000000, 'x').c_str()));
    EXPECT_THROW(passwords.saveHvtfile(path), ZOL_OverflowException);
    EXPECT_EQ(readFile(path.data()), old);

    // As on a full disk.
    passwords.setPassword(ZOL_CString(std::string(100000, 'x').c_str()));
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit unlimited;
    getrlimit(RLIMIT_FSIZE, &unlimited);
    const rlimit limit = {50000, unlimited.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_THROW(passwords.saveHvtfile(path), ZOL_FileIOException);
    setrlimit(RLIMIT_FSIZE, &unlimited);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(readFile(path.data()), old);
}

}  // namespace
