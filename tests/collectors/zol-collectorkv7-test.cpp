/*
 * Examines the KV7 collector against an instance that each test describes in a few lines of text.
 * Covered are the version read from the output of kv7level, the paths of a database that is not
 * running, the reading of an older stream, and the demand for free disk space. The streams are put
 * together from shared pieces, so that what is read and what is expected differ only where the
 * form has changed.
 */
#include "collectors/zol-collectorkv7.h"

#include "library/base/zol-stringserialization.h"
#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"
#include "tests/run/called-with.h"

namespace {

class CollectorKv7 : public Kv7Owner {
protected:
    using NameIterator = ZOL_CollectorKv7::NameIterator;

    CalledWith params{{"-u", "kv7prd", "-f", "get_db_version", "-l", "/tmp/check.log"}};
};

TEST_F(CollectorKv7, findsTheVersion) {
    // The 9.7 wins over the v1 printed on a later line, and v11 over the V8 before it on the same
    // line. The quoted Pack "4" with a full stop after it adds FP4; a pack without the full stop
    // or with an empty number adds nothing. The letter before the number may be large or small,
    // and exit code 1 does no harm.
    const struct {
        const char* printed;
        const char* version;
    } cases[] = {
        {R"(print 'Instance "x" runs "KV7 v9.7"' print 'with Fix Pack "4".' print '"KV7 v1".')",
         "9.7FP4"},
        {R"(print '"KV7 V10.1".' print 'Pack "2"')", "10.1"},
        {R"(print '"KV7 V8" or "KV7 v11", Pack "" ".' exit 1)", "11"},
    };
    for (const auto& each : cases) {
        describe(std::string("instance kv7prd\ntool kv7level ") + each.printed + "\n");
        EXPECT_EQ(ZOL_CollectorKv7(params).getDbVersion(), each.version) << each.printed;
    }
    for (const char* printed :
         {"print nothing", R"(print '"KV7 v9')", R"(print '"KV7 v9" Pack 4')"}) {
        describe(std::string("instance kv7prd\ntool kv7level ") + printed + "\n");
        ZOL_CollectorKv7 collector(params);
        EXPECT_TRUE(raises("PXL1220E", "kv7level", [&] { collector.getDbVersion(); })) << printed;
        // Asked a second time on the same collector, because a failed reading must not leave an
        // empty version behind that passes for a known one.
        EXPECT_TRUE(raises("PXL1220E", "kv7level", [&] { collector.getDbVersion(); })) << printed;
    }
    // Exit code 2 counts as a failure of the tool itself and has another message than output
    // without a version.
    describe("instance kv7prd\ntool kv7level exit 2\n");
    EXPECT_TRUE(raises("PXL6572E", "kv7level", [&] { ZOL_CollectorKv7(params).getDbVersion(); }));
}

TEST_F(CollectorKv7, knowsWhereAStoppedDatabaseMustNotLie) {
    describe("instance kv7prd\ndatabase PRD active no\n");
    ZOL_CollectorKv7 collector(params);
    // The paths are found although the database is described as not active, and directories that
    // lie within each other are all listed.
    const ZOL_Set<ZOL_CString> forbidden = collector.getForbiddenFiles();
    EXPECT_EQ(joined(NameIterator(forbidden)), "/kv7 /kv7/PRD /kv7/PRD/sqllib");
    EXPECT_FALSE(collector.isActiveDb());
}

// The text begins with the fields of the base, as the first release wrote them.
TEST_F(CollectorKv7, readsWhatFormerReleasesWroteAndWorksForTheNewRun) {
    // Ends just before the version number, so the same piece serves the old text with "1" and the
    // expected one with "2".
    const std::string start =
        "\nversion=16,ZOL_Serializable,1\nversion=24,ZOL_CollectorApplication,";
    const std::string owner =
        "\nstring=6,kv7prd\nint=1500\nstring=3,PRD\nint=0\nstring=0,\nint=0\nint=0\nint=0";
    const std::string facts = "\nint=1\nstring=6,kv7prd\nint=1\nint=0";
    ZOL_StringSerialization stream((start + "1" + owner + "\nversion=16,ZOL_CollectorKv7,1" +
                                    facts +
                                    "\nstring=12,/old/program\nstring=8,/old/"
                                    "log\nint=1\nstring=10,/old/trace\nint=1\nstring=3,TS1")
                                       .c_str());
    ZOL_CollectorKv7 collector(params);
    collector.deserialize(stream);
    // Comes after the reading, so that program and log of the present run replace /old/program and
    // /old/log. The old trace file goes too, as this run names none, while the fact TS1 stays.
    collector.setParams(params);
    EXPECT_EQ(collector.toCString(),
              (start + "2" + owner + "\nstring=0,\nlong=0\nlong=0\nlong=0\nlong=0\nint=0" +
               "\nversion=16,ZOL_CollectorKv7,2" + facts +
               "\nstring=27,/opt/hostready/hostreadybin\nstring=14,/tmp/check.log\nint=0"
               "\nstring=0,\nstring=0,\nint=1\nstring=3,TS1")
                  .c_str());
    // The name also goes the other way: the command line had no -d and learns it from the
    // collector.
    EXPECT_EQ(params.getDbName(), "PRD");
}

class InstanceOn : public ZOL_CollectorKv7 {
public:
    // Sets the path directly, so the space is measured there without describing an instance.
    InstanceOn(const char* path, ZOL_CheckerCmdline& params) : ZOL_CollectorKv7(params) {
        mDbPath = path;
    }
};

TEST_F(CollectorKv7, leavesRoomOnTheDisk) {
    const SmallDisk disk("/home/small", "8m");
    // The program lies outside this disk, so resizing it below does not change the free space.
    const long free = ZOL_System::getFilesystemFreeSpaceNonPriviledged("/home/small");
    const ScratchDirectory installed;
    const std::string program = installed / "checker";
    writeFile(program, "");
    CalledWith run({"-u", "kv7prd"}, program.c_str());
    InstanceOn instance("/home/small", run);
    // The check wants the size of the program plus 3 MiB. With 8388608 bytes free, a program of
    // 5242880 just fits; one byte more needs 8388609, and the message must tell that number.
    std::filesystem::resize_file(program, free - 3 * 1024 * 1024);
    instance.checkFreeSpace();
    std::filesystem::resize_file(program, free - 3 * 1024 * 1024 + 1);
    EXPECT_TRUE(raises("PXL9050E", std::to_string(free + 1), [&] { instance.checkFreeSpace(); }));
}

}  // namespace
