/*
 * The check for extra files runs against a collector that already holds a list of foreign names,
 * so no database is needed. A recording writer in the default log catches the report, which names
 * at most ten files and gives the number of the others.
 */
#include "checker/zol-extrafilescheck.h"

#include <gtest/gtest.h>

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "tests/catalogue.h"
#include "tests/recording-writer.h"
#include "tests/run/called-with.h"

namespace {

// Its disk groups hold so many foreign files.
class DatabaseOnAsm : public ZOL_CollectorApplication {
public:
    DatabaseOnAsm(ZOL_CheckerCmdline& params, int files) : ZOL_CollectorApplication(params) {
        // The list is created even for 0 files, so that case tests an empty list and not a missing
        // one.
        auto& names = mhsPartition2ExtraFiles("0", ZOL_MapCreationType::CREATE);
        for (int i = 1; i <= files; ++i)
            names.append(("+DATA/" + std::to_string(i)).c_str());
    }
    ZOL_WString getClassName() const override { return L"ZOL_CollectorOracleASM"; }
};

class KnownDatabase : public ZOL_ExtraFilesCheck {
public:
    KnownDatabase(ZOL_CheckerCmdline& params, ZOL_CollectorApplication& database)
        : ZOL_ExtraFilesCheck(params) {
        // Only the address is taken, so the database must outlive the check.
        mpApp = &database;
    }
};

TEST(ExtraFilesCheck, listsTheFirstTen) {
    CalledWith params({});
    const struct {
        int files;
        const char* result;
        int lines;
        const char* end;
    } cases[] = {
        {0, "TRUE", 0, ""},
        {10, "FALSE", 10, "\n+DATA/10\n\n\n"},
        {12, "FALSE", 10, ", not listed: 2\n\n"},
    };
    for (const auto& each : cases) {
        auto* const writer = new RecordingWriter;
        ZOL_DefaultLog::addToDefault(writer);
        DatabaseOnAsm database(params, each.files);
        EXPECT_EQ(KnownDatabase(params, database).validate(), each.result);
        const std::string& log = writer->received;
        int lines = 0;
        // Counts the lines that begin with a file name. With 12 files, 10 are listed and 2 only
        // counted.
        for (auto at = log.find("\n+DATA/"); at != log.npos; at = log.find("\n+DATA/", at + 1))
            ++lines;
        EXPECT_EQ(lines, each.lines) << log;
        // For 0 files the expected end is empty and fits whatever the log holds.
        EXPECT_EQ(log.substr(log.size() - strlen(each.end)), each.end);
        // log refers to the writer's own text, so clearing comes after its last use and gives the
        // next case a fresh start.
        ZOL_DefaultLog::clear();
    }
}

}  // namespace
