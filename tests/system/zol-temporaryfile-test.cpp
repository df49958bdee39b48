#include "library/system/zol-temporaryfile.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <csignal>
#include <optional>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "tests/environment.h"
#include "tests/recording-writer.h"
#include "tests/scratch.h"

namespace {

TEST(TemporaryFile, liesWhereTMPDIRSays) {
    const ScratchDirectory directory;
    const std::string plain = directory.path();
    const std::string closed = plain + "/";
    const std::string relative = std::filesystem::relative(plain);
    const struct {
        const char* tmpdir;
        std::string start;
    } cases[] = {
        {nullptr, "/tmp/kdr"},
        {"", "/tmp/kdr"},
        {plain.c_str(), directory / "kdr"},
        {closed.c_str(), directory / "kdr"},
        {relative.c_str(), directory / "kdr"},
    };
    for (const auto& [tmpdir, start] : cases) {
        const Environment environment{{"TMPDIR", tmpdir}};
        const std::string name = ZOL_TemporaryFile().getFileName().data();
        EXPECT_EQ(name.substr(0, start.length()), start);
        EXPECT_EQ(name.length(), start.length() + 6);
    }
    for (const std::string& nowhere : {directory / "missing", directory / std::string(5000, 'a')}) {
        const Environment environment{{"TMPDIR", nowhere.c_str()}};
        auto* const log = new RecordingWriter;
        ZOL_DefaultLog::addToDefault(log);
        EXPECT_THROW(ZOL_TemporaryFile(), ZOL_InstantiationException);
        EXPECT_NE(log->received.find(nowhere.substr(0, 500)), std::string::npos) << log->received;
        ZOL_DefaultLog::clear();
    }
}

TEST(TemporaryFile, goesWithTheObjectUnlessItIsKept) {
    for (bool isKept : {false, true}) {
        std::optional<ZOL_TemporaryFile> file(std::in_place);
        const ZOL_CString name = file->getFileName();
        EXPECT_EQ(ZOL_File::getFileflags(name), S_IFREG | 0600u);
        file->write("connect ");
        file->writeLine(L"/ as sysdba");
        if (isKept)
            file->keep();
        file->close();
        EXPECT_EQ(readFile(name.data()), "connect / as sysdba\n");
        EXPECT_THROW(file->writeLine("exit"), ZOL_IllegalStateException);
        EXPECT_EQ(file->getFileName(), name);
        file.reset();
        EXPECT_EQ(std::filesystem::remove(name.data()), isKept);
    }
}

TEST(TemporaryFile, outlivesNoProcessThatASignalEnds) {
    const ScratchDirectory directory;
    const Environment environment{{"TMPDIR", directory.path().c_str()}};
    const auto endBy = [](int signal) {
        ZOL_RemovedOnSignal::begin();
        const ZOL_TemporaryFile removed;
        ZOL_TemporaryFile kept;
        kept.keep();
        raise(signal);
        _exit(0);
    };
    for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGQUIT, SIGPIPE, SIGALRM})
        EXPECT_EXIT(endBy(signal), testing::KilledBySignal(signal), "");
    // As under nohup.
    EXPECT_EXIT((std::signal(SIGHUP, SIG_IGN), endBy(SIGHUP)), testing::ExitedWithCode(0), "");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(directory.path()), {}), 6 + 2);
}

}  // namespace
