/*
 * Checks what the ASM control class reports about disk groups, disks, files and volumes of a
 * described instance. change() alters the description or replaces the answer of a single tool, and
 * the results are compared as joined text. Group numbers come from a mapping that
 * updateGroupNameToNrMapping() fills, so tests call it before they look up a number or collect
 * files. Errors are told apart by message number and a piece of their text. The last test needs
 * root, because it switches user ids.
 */
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-file.h"
#include "library/system/zol-temporaryfile.h"
#include "tests/oracle/described-asm.h"

namespace {

class OracleAsm : public DescribedAsm {};

}  // namespace

TEST_F(OracleAsm, tellsDiskGroupsWithTheirDisks) {
    const auto control = asmControl();
    EXPECT_TRUE(control->isAsm());
    control->initOracleVersion("SYSASM");
    EXPECT_EQ(control->getVersion()->getVersionName(), L"19.3.0.0");
    control->updateGroupNameToNrMapping();
    const unsigned long data = control->getGroupNumberOfDiskGroup("DATA");
    const unsigned long fra = control->getGroupNumberOfDiskGroup("FRA");
    EXPECT_NE(data, fra);
    EXPECT_EQ(control->getRedundancyType(data), "NORMAL");
    // An unknown group number gives an empty text and no exception.
    EXPECT_EQ(control->getRedundancyType(99), "");
    EXPECT_EQ(joined(control->getFailureGroupsOfGroup(data, true)), "LEFT RIGHT");
    EXPECT_EQ(joined(control->getFailureGroupsOfGroup(data, false)), "LEFT");
    EXPECT_EQ(joined(control->getFailureGroupNamesWithMissingDisks("FRA")), "GONE");
    EXPECT_EQ(control->getNumberOfFailureGroups(data), 2U);
    EXPECT_EQ(joined(control->getDiskPathsOfGroup(data, "LEFT")), "ORCL:VOL1 ORCL:VOL2");

    // LOST is known but dismounted. Names are compared with their case, so "data" is not DATA.
    for (const auto& [name, isAvailable, isMounted] :
         {std::tuple{"DATA", true, true}, {"LOST", true, false}, {"data", false, false}}) {
        EXPECT_EQ(control->isDiskGroupAvailable(name), isAvailable) << name;
        EXPECT_EQ(control->isDiskGroupMounted(name), isMounted) << name;
    }

    ZOL_OracleAsmCtl::NameMap labels;
    labels.insert("FRA", "kept");
    // Collecting adds to the map: the entry of FRA stays, and the second round must not double the
    // three labels of DATA.
    for (int i = 0; i < 2; ++i)
        control->collectAllDiskLabelsforGroup("DATA", labels);
    EXPECT_EQ(joined(ZOL_OracleAsmCtl::NameIterator(labels)),
              "DATA=VOL1 DATA=VOL2 DATA=VOL3 FRA=kept");

    // Longer than the lines of sqlplus.
    const std::string path = "/dev/" + std::string(90, 'x') + " y";
    // The path has 5 + 90 + 2 = 97 characters and a blank near its end, so neither a line break
    // nor a split at blanks may cut it.
    change("diskgroup NEXT\ndisk \"" + path + "\"");
    EXPECT_EQ(joined(control->getAllDiskPathsforGroup("NEXT")), path);
}

// ASM gives all of them the same number.
TEST_F(OracleAsm, tellsTheDisksOfNoDismountedGroupBesideAnother) {
    const auto control = asmControl();
    // As long as LOST is the only dismounted group, its disks can't be confused with those of
    // another.
    EXPECT_EQ(joined(control->getAllDiskPathsforGroup("LOST")), "ORCL:VOL4");
    control->unmountDiskgroupSqlplus("FRA");
    ZOL_OracleAsmCtl::NameMap labels;
    // Now two groups are dismounted and share a number, so both are refused rather than given each
    // other's disks.
    for (const char* name : {"LOST", "FRA"}) {
        EXPECT_TRUE(raises("PXL9086E", name, [&] { control->getAllDiskPathsforGroup(name); }));
        EXPECT_TRUE(
            raises("PXL9086E", name, [&] { control->collectAllDiskLabelsforGroup(name, labels); }));
    }
    // A mounted group has a number of its own and is still answered.
    EXPECT_EQ(control->getAllDiskPathsforGroup("DATA").entries(), 3);
}

TEST_F(OracleAsm, forgetsNumbersThatDiskGroupsHadBefore) {
    const auto control = asmControl();
    control->updateGroupNameToNrMapping();
    // From here on the query knows DATA only, under a new number. The second update has to replace
    // the mapping, because merging would leave FRA with a stale number.
    change("tool 'SELECT group_number' print '3 DATA'");
    control->updateGroupNameToNrMapping();
    EXPECT_EQ(control->getGroupNumberOfDiskGroup("DATA"), 3U);
    EXPECT_TRUE(raises("PXL9227E", "FRA", [&] { control->getGroupNumberOfDiskGroup("FRA"); }));
}

TEST_F(OracleAsm, tellsAllNamesOfAFile) {
    const auto control = asmControl();
    control->updateGroupNameToNrMapping();
    control->addFilesOfDiskGroupToMaps("DATA");
    // The key is the file number and the incarnation, as in 256.1028. A file with an alias has two
    // names, so one key can occur twice here, while each name leads to a single key.
    EXPECT_EQ(joined(control->getUniqueKey2FileNameIter()),
              "256.1028=+DATA/MY FILES/SYSTEM 256.1028=+DATA/ORCL/DATAFILE/SYSTEM.256.1028 "
              "257.1029=+DATA/ORCL/DATAFILE/USERS.257.1029");
    EXPECT_EQ(joined(control->getFileName2UniqueKeyIter()),
              "+DATA/MY FILES/SYSTEM=256.1028 +DATA/ORCL/DATAFILE/SYSTEM.256.1028=256.1028 "
              "+DATA/ORCL/DATAFILE/USERS.257.1029=257.1029");

    const unsigned long data = control->getGroupNumberOfDiskGroup("DATA");
    EXPECT_EQ(joined(control->getAllFilesOfGroup(data)), "SYSTEM.256.1028 USERS.257.1029");
    EXPECT_EQ(control->getFileNameFromFileNr(257, data), "USERS.257.1029");
    // The name is found whatever its case. An unknown one gives 0, so callers have to check for
    // that instead of catching an exception.
    EXPECT_EQ(control->getFileNrForFileInGroup("system", data), 256U);
    EXPECT_EQ(control->getFileNrForFileInGroup("no such file", data), 0U);
}

TEST_F(OracleAsm, tellsWhereVolumesAreMounted) {
    const auto control = asmControl();
    ZOL_OracleAsmCtl::NameMap volumes;
    // The old entry must be gone afterwards: this map is filled anew, unlike that of the disk
    // labels.
    volumes.insert("old", "");
    control->getVolumeDeviceAndMountPath(1, volumes);
    EXPECT_EQ(joined(ZOL_OracleAsmCtl::NameIterator(volumes)),
              "/dev/asm/acfs-1=/acfs /dev/asm/plain-1=Not registered");
    // Both on one line; the first one has a blank in the second one's place.
    change("tool \"SELECT volume_device\" print \"/dev/a \" print \"/dev/b /b\"");
    // The empty mount path of /dev/a must not make /dev/b slip into its place.
    control->getVolumeDeviceAndMountPath(1, volumes);
    EXPECT_EQ(joined(ZOL_OracleAsmCtl::NameIterator(volumes)), "/dev/a=Not registered /dev/b=/b");
}

TEST_F(OracleAsm, namesWhatIsMissing) {
    const auto control = asmControl();
    control->updateGroupNameToNrMapping();
    // A dismounted group gets no number, and neither does a name in the wrong case.
    for (const char* name : {"LOST", "data"}) {
        EXPECT_TRUE(raises("PXL9227E", name, [&] { control->getGroupNumberOfDiskGroup(name); }));
        EXPECT_TRUE(raises("PXL9227E", name, [&] { control->addFilesOfDiskGroupToMaps(name); }));
    }
    // Only paths that begin with ORCL: in capitals belong to oracleasm. Others are refused before
    // a command is run.
    for (const char* path : {"/dev/sdb", "orcl:VOL1"})
        EXPECT_TRUE(raises("PXL1219E", "oracleasm",
                           [&] { ZOL_OracleAsmCtl::getUniqueDiskIdentifierforASM(path); }));
    // This path is accepted, and it is the querydisk command that fails.
    EXPECT_TRUE(raises("PXL1220E", "oracleasm querydisk -d VOL1",
                       [&] { ZOL_OracleAsmCtl::getUniqueDiskIdentifierforASM("ORCL:VOL1"); }));

    change("asm +ASM running no");
    EXPECT_TRUE(raises("PXL6243E", "ORA-01034", [&] { asmControl(); }));
    EXPECT_EQ(logged().rfind("error: PXL9226E ASM instance +ASM", 0), 0U);
    std::filesystem::remove(mHome->file("bin/sqlplus"));
    EXPECT_TRUE(raises("PXL6243E", "Add its directory to PATH", [&] { asmControl(); }));
}

// The exit code is that of the SQL error modulo 256.
TEST_F(OracleAsm, takesNoErrorForAnAnswer) {
    const auto control = asmControl();
    // ORA-01024 leaves the exit code 1024 modulo 256 = 0, which looks like success, so the output
    // has to be searched as well. The quotes inside the first text end one print and begin
    // another, which makes two lines.
    for (const char* error : {"ERROR at line 1:\" print \"ORA-01024", "SP2-0640: Not connected"}) {
        change("tool \"select path\" print \"" + std::string(error) + "\" exit 0");
        EXPECT_TRUE(raises("PXL6243E", "select path", [&] { control->getDiskPathsOfGroup(1, ""); }))
            << error;
    }
}

TEST_F(OracleAsm, meetsEveryNameAsItIs) {
    const auto control = asmControl();
    // These names hold characters with a meaning in SQL, sqlplus or the shell: quotes and
    // semicolons, & for a variable, $ and backquotes.
    for (const std::string name : {"it's '; shutdown abort --", "&name", "$HOME `id`"}) {
        change("diskgroup OWN\ndisk \"/dev/of " + name + "\" failgroup \"" + name + "\"");
        EXPECT_EQ(control->getDiskPathsOfGroup(4, name.c_str()).first(), "/dev/of") << name;
    }
    // An empty line ends a statement in sqlplus, so a name with line breaks can't be passed on and
    // is refused.
    EXPECT_THROW(control->isDiskGroupMounted("A\n\nB"), ZOL_IllegalParameterException);
}

TEST_F(OracleAsm, isAskedByRootWhoeverHeSeemsToBe) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // A user who doesn't exist is noticed when the object is made, not at the first command.
    EXPECT_TRUE(raises("PXL6576E", "nobody-here",
                       [] { ZOL_OracleAsmCtl("/bin/su - nobody-here -c ", "+ASM", "SYSASM"); }));
    ZOL_OracleAsmCtl byLogin("/bin/su - 'oracle' -c ", "+ASM", "SYSASM");
    ZOL_OracleAsmCtl byOtherMeans("setpriv --reuid 1600 sh -c ", "+ASM", "SYSASM");
    // From here on sqlplus only prints the user it runs as, so the output file tells who that was.
    writeFile(mHome->file("bin/sqlplus"), "#!/bin/sh\nid -un\n");
    for (ZOL_OracleAsmCtl* control : {&byLogin, &byOtherMeans}) {
        for (const auto& [real, effective] : {std::pair{0, 0}, {12345, 0}, {0, 1600}}) {
            // The saved id stays 0, which is what allows the return to root below.
            ASSERT_EQ(setresuid(real, effective, 0), 0);
            ZOL_TemporaryFile file;
            // The file is closed first because the command writes to it by name.
            file.close();
            control->asmIssueSQLCmd("", file.getFileName(), 0, false);
            EXPECT_EQ(ZOL_File(file.getFileName(), "r").readToEnd(), "oracle\n");
            // An output file that can't be opened is an error, and this way out must restore the
            // ids too.
            EXPECT_TRUE(raises("PXL4008E", "/db/missing",
                               [&] { control->asmIssueSQLCmd("", "/db/missing", 0, false); }));
            // The ids are read before root is restored but compared afterwards, so a mismatch
            // can't leave the process under the wrong user.
            const std::pair<int, int> now(getuid(), geteuid());
            setresuid(0, 0, 0);
            EXPECT_EQ(now, std::pair(real, effective));
        }
    }
}
