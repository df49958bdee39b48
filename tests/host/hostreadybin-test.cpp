#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <ctime>
#include <filesystem>

#include "tests/host/program.h"
#include "tests/scratch.h"
#include "tests/working-directory.h"

namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

class Hostreadybin : public testing::Test {
protected:
    std::string log() const { return readFile("check.log"); }
    std::string xmlLog() const { return readFile("check.logXML"); }

    // The only file with this ending.
    std::string traceFile() const {
        std::string found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(scratch.path()))
            if (entry.path().extension() == ".trace")
                found = entry.path();
        return found;
    }

    const ScratchDirectory scratch;
    const WorkingDirectory here{scratch.path()};
};

TEST_F(Hostreadybin, answersWithOneLineAndAnExitCode) {
    struct {
        const char* function;
        const char* output;
        int exitCode;
    } cases[] = {
        {"get_db_log_mode", "TRUE\n", 0},
        {"get_kv7_tablespace_format", "TRUE\n", 0},
        {"test_xml", "ERROR\n", 0},
        // What it warns of counts.
        {"same_storage_device_warn", "FALSE\n", 1},
        // A message ends its own line.
        {"get_message -i 8531",
         "PXL8531E The log file (option -l) cannot be written, because its directory does not "
         "exist: \n\n",
         0},
        {"get_message -i 4294967301",
         "PXL9207E A value is too large (zol-number, line 234).\nERROR\n", 2},
    };
    for (const auto& each : cases) {
        const Result run = hostreadybin(std::string("-u root -l check.log -f ") + each.function);
        EXPECT_EQ(run.output, each.output) << each.function;
        EXPECT_EQ(run.exitCode, each.exitCode) << each.function;
    }
}

}  // namespace
