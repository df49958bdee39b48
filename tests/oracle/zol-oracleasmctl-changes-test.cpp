/*
 * Runs the operations of the ASM control class that change something, against a described ASM
 * instance. A test alters the description with change(), acts through the object from
 * asmControl(), and then checks the recorded commands, the described state or the raised message.
 * calls() hands out what was recorded since its last call, so a bare calls() discards earlier
 * commands before the step under test. The fixtures supply a plain instance, a copied disk group
 * that needs root, and a cluster of four nodes.
 */
#include "library/base/zol-exceptionfamily.h"
#include "tests/oracle/described-asm.h"

namespace {

class OracleAsmChanges : public DescribedAsm {
protected:
    // The statements since the last call.
    std::string statements() const {
        // Only lines that start with two blanks count as statements. The blanks are cut off and
        // the rest is joined, so "  A" and "  B" become "A; B". Reading consumes the record of
        // calls(), so a test can't ask for the commands and the statements of the same step.
        std::istringstream lines(calls());
        std::string text;
        for (std::string line; std::getline(lines, line);)
            if (line.compare(0, 2, "  ") == 0)
                text += (text.empty() ? "" : "; ") + line.substr(2);
        return text;
    }
};

// The disk group of a copy, which still has the names of the original.
class OracleAsmClone : public DescribedAsm {
protected:
    void SetUp() override {
        DescribedAsm::SetUp();
        // The skip returns from SetUp() before anything on the host is touched.
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        change("diskgroup DATA name " + mGroup);
        std::filesystem::create_directories("/home/sbin");
        std::filesystem::create_symlink("/home/oracle/oracle/bin/oracleasm",
                                        "/home/sbin/oracleasm");
        // Without an upper directory the overlay is read-only, and the leftmost lower directory
        // wins. So /usr/sbin keeps its programs and seems to gain oracleasm, while nothing is
        // written to the real directory.
        ASSERT_EQ(mount("played", "/usr/sbin", "overlay", 0, "lowerdir=/home/sbin:/usr/sbin"), 0);
    }
    void TearDown() override {
        // TearDown() also runs after a skipped SetUp(), so the check for root is repeated here.
        if (geteuid() == 0) {
            // The overlay has to go before the directory it is made of. The result is ignored
            // because a test may have unmounted it already.
            umount2("/usr/sbin", MNT_DETACH);
            std::filesystem::remove_all("/home/sbin");
            std::filesystem::remove(mConfig);
        }
        DescribedAsm::TearDown();
    }

    // Members are initialised in the order of declaration, so mGroup must stay above mConfig.
    // Process 4711 gets COPY4711 and /tmp/renamedg_COPY4711, which keeps simultaneous runs apart
    // in /tmp.
    const std::string mGroup = "COPY" + std::to_string(getpid());
    const std::string mConfig = "/tmp/renamedg_" + mGroup;
};

class OracleAsmCluster : public OracleAsmChanges {
protected:
    void SetUp() override {
        OracleAsmChanges::SetUp();
        // This host is rac1. DATA is mounted on rac4 too but not on rac2, and rac3 is down, so
        // each case of a node occurs once.
        change(
            "node rac1\nnode rac2\nnode rac3 active no\nnode rac4\ndiskgroup DATA elsewhere rac4");
    }
};

}  // namespace

TEST_F(OracleAsmChanges, areForcedWhereThatHelps) {
    const auto control = asmControl();
    control->unmountDiskgroupSqlplus("FRA");
    calls();
    control->mountDiskgroupSqlplus("FRA");
    // A disk of FRA is missing, so the plain MOUNT fails and is followed by one with FORCE.
    EXPECT_EQ(statements(), "ALTER DISKGROUP FRA MOUNT; ALTER DISKGROUP FRA MOUNT FORCE");
    EXPECT_TRUE(control->isDiskGroupMounted("FRA"));
    calls();
    EXPECT_TRUE(raises("PXL6243E", "ORA-15013", [&] { control->mountDiskgroupSqlplus("FRA"); }));
    // FORCE can't help a group that is mounted already, so the first error is raised without a
    // second try.
    EXPECT_EQ(statements(), "ALTER DISKGROUP FRA MOUNT");
    change("tool \"DROP DISKGROUP DATA\" print \"ORA-15053: diskgroup contains existing files\"");
    EXPECT_TRUE(raises("PXL6243E", "ORA-15053", [&] { control->dropDiskGroup("DATA"); }));
    EXPECT_EQ(statements(), "DROP DISKGROUP DATA INCLUDING CONTENTS");
    change("diskgroup LOST\ndisk ORCL:VOL4 missing yes");
    // The message quotes the statement with FORCE, which shows that the second try was made and
    // failed as well.
    EXPECT_TRUE(
        raises("PXL6243E", "LOST MOUNT FORCE", [&] { control->mountDiskgroupSqlplus("LOST"); }));

    control->dropDiskGroup("FRA");
    control->dropDiskGroup("LOST");
    EXPECT_FALSE(control->isDiskGroupAvailable("FRA") || control->isDiskGroupAvailable("LOST"));
    EXPECT_TRUE(raises("PXL6243E", "ORA-15001", [&] { control->unmountDiskgroupSqlplus("LOST"); }));
    // The version decides whether a dismounted group can be dropped. Under 10.2 no statement
    // contains FORCE and the drop ends with ORA-15001, while under 11.1 the same drop succeeds.
    // Each time a new object is made after the version has changed.
    change("asm +ASM version 10.2.0.4.0\ndiskgroup OLD mounted no");
    calls();
    EXPECT_TRUE(raises("PXL6243E", "ORA-15001", [&] { asmControl()->dropDiskGroup("OLD"); }));
    EXPECT_EQ(statements().find("FORCE"), std::string::npos);
    change("asm +ASM version 11.1.0.7.0");
    asmControl()->dropDiskGroup("OLD");
}

TEST_F(OracleAsmChanges, failWhenSqlplusHasSomethingToSay) {
    const auto control = asmControl();
    // The text comes after an empty line, so looking at the first line of output would miss it. An
    // empty line alone, as in the next step, is no failure.
    change("tool \"ALTER DISKGROUP\" print \"\" print warning once yes");
    EXPECT_TRUE(raises("PXL6243E", "warning", [&] { control->unmountDiskgroupSqlplus("DATA"); }));
    change("tool \"ALTER DISKGROUP\" print \"\" once yes");
    control->unmountDiskgroupSqlplus("DATA");
}

TEST_F(OracleAsmChanges, reachDirectoriesFilesAndFailureGroups) {
    const auto control = asmControl();
    calls();
    // An empty path, a bare disk group and a path outside ASM are passed over without running a
    // command.
    for (const char* path : {"", "+DATA", "/u01/dir"}) {
        control->createDir(path);
        control->removeDir(path);
    }
    EXPECT_EQ(calls(), "");
    control->createDir("+DATA/it's new");
    EXPECT_TRUE(isDescribedAs("asmfile \"+DATA/it's new\" directory yes"));
    control->removeDir("+DATA/it's new");
    // Removing a directory that is gone already is no error.
    control->removeDir("+DATA/it's new");
    EXPECT_TRUE(isDescribedAs("asmfile \"+DATA/it's new\" dropped yes"));

    ZOL_OracleAsmCtl::Names files;
    files.append("+DATA/my files/system");
    files.append("+DATA/ORCL/DATAFILE/USERS.257.1029");
    files.append("/u01/b.dbf");
    // One path outside ASM spoils the whole list. The check comes before the first deletion, as
    // the unchanged file list shows.
    EXPECT_THROW(control->deleteFiles(files), ZOL_IllegalParameterException);
    EXPECT_EQ(joined(control->getAllFilesOfGroup(1)), "SYSTEM.256.1028 USERS.257.1029");
    files.remove("/u01/b.dbf");
    control->deleteFiles(files);
    EXPECT_EQ(joined(control->getAllFilesOfGroup(1)), "SYSTEM.256.1028");
    // Unlike a missing directory, a missing file is an error.
    EXPECT_TRUE(raises("PXL6243E", "ORA-15173", [&] { control->deleteFiles(files); }));
    control->deleteFiles({});

    // LEFT holds VOL1 and VOL2, so only the disk of RIGHT remains.
    control->dropDisksInFailuregroup("DATA", "LEFT");
    EXPECT_EQ(joined(control->getAllDiskPathsforGroup("DATA")), "ORCL:VOL3");
}

TEST_F(OracleAsmClone, getsItsOwnNamesAndIsDropped) {
    const auto control = asmControl();
    const char* const group = mGroup.c_str();
    const ZOL_CString newGroup = (mGroup + "_CLN").c_str();
    const auto disks = control->getAllDiskPathsforGroup(group);
    ZOL_OracleAsmCtl::Names labels;
    // The empty label stands for a disk without one and must not stop the others from being
    // relabelled.
    for (const char* label : {"VOL1", "", "VOL2", "VOL3"})
        labels.append(label);

    // A group has to be dismounted before it can be renamed.
    EXPECT_TRUE(raises("PXL6293E", group, [&] { control->renameDiskGroup(group, "CLN"); }));
    control->unmountDiskgroupSqlplus(group);
    // Without disks there is nothing to write for renamedg, so the rename that follows has no
    // configuration to work with.
    control->generateRenamedgConfigFile({}, group, "CLN");
    EXPECT_THROW(control->renameDiskGroup(group, "CLN"), ZOL_IllegalStateException);
    control->generateRenamedgConfigFile(disks, group, "CLN");
    // Each disk has a line with its path, the old and the new group name, and the last line has no
    // line break.
    EXPECT_EQ(readFile(mConfig), "ORCL:VOL1 " + mGroup + ' ' + mGroup + "_CLN\nORCL:VOL2 " +
                                     mGroup + ' ' + mGroup + "_CLN\nORCL:VOL3 " + mGroup + ' ' +
                                     mGroup + "_CLN");
    EXPECT_EQ(control->renameDiskGroup(group, "CLN"), newGroup);
    // Busy at first.
    change("tool \"oracleasm renamedisk\" exit 1 once yes");
    // The first renamedisk exits with 1, so this succeeds only if the command is tried again.
    control->relabelDisks(labels, "CLN");
    control->mountDiskgroup(newGroup);
    EXPECT_EQ(joined(control->getAllDiskPathsforGroup(newGroup)),
              "ORCL:VOL1_CLN ORCL:VOL2_CLN ORCL:VOL3_CLN");
    EXPECT_EQ(ZOL_OracleAsmCtl::getUniqueDiskIdentifierforASM("ORCL:VOL2_CLN"), "8_33");
    control->dropDiskGroup(newGroup);
    EXPECT_FALSE(control->isDiskGroupAvailable(newGroup));

    std::filesystem::remove("/home/sbin/oracleasm");
    umount2("/usr/sbin", MNT_DETACH);
    EXPECT_TRUE(
        raises("PXL1220E", "/usr/sbin/oracleasm", [&] { control->relabelDisks(labels, "NEW"); }));
}

TEST_F(OracleAsmClone, asksNoFileOfAStranger) {
    const auto control = asmControl();
    const char* const group = mGroup.c_str();
    const auto disks = control->getAllDiskPathsforGroup(group);
    control->unmountDiskgroupSqlplus(group);
    const std::string victim = path("victim");
    // The content shows later whether anything was written through one of the links.
    writeFile(victim, "whole");

    // /tmp is open to every user, so a file with the expected name may be someone else's. The
    // three cases are a foreign owner, a symbolic link and a hard link.
    const std::function<void()> plants[] = {
        [&] {
            writeFile(mConfig, "/dev/other X Y");
            ASSERT_EQ(chown(mConfig.c_str(), 12345, -1), 0);
        },
        [&] { std::filesystem::create_symlink(victim, mConfig); },
        [&] { std::filesystem::create_hard_link(victim, mConfig); },
    };
    for (const auto& plant : plants) {
        // This removes the link itself and not its target, so the victim survives for the next
        // round.
        std::filesystem::remove(mConfig);
        plant();
        calls();
        EXPECT_TRUE(raises("PXL4008E", mConfig, [&] { control->renameDiskGroup(group, "CLN"); }));
        // The refusal has to come before renamedg is started.
        EXPECT_EQ(calls().find("renamedg"), std::string::npos);
        // Generating replaces what was planted instead of writing into it.
        control->generateRenamedgConfigFile(disks, group, "CLN");
        EXPECT_EQ(readFile(victim), "whole");
    }
    control->renameDiskGroup(group, "CLN");
    // The group name becomes part of a file name, so it must not lead to another directory.
    EXPECT_THROW(control->generateRenamedgConfigFile(disks, "../x", ""),
                 ZOL_IllegalParameterException);
}

TEST_F(OracleAsmCluster, tellsItsNodes) {
    const auto control = asmControl();
    EXPECT_EQ(control->getRacLocalNodeName(), "rac1");
    ZOL_OracleAsmCtl::Names nodes, others;
    EXPECT_TRUE(control->getActiveRacClusterNodeNames(nodes, true));
    EXPECT_EQ(joined(nodes), "rac1 rac2 rac4");
    change("node rac2 active no\nnode rac4 active no");
    // True with an empty list means that the cluster answered and no other node is active.
    EXPECT_TRUE(control->getNonLocalActiveRacClusterNodeNames(others));
    EXPECT_TRUE(others.isEmpty());

    change("tool olsnodes print \"no cluster\" exit 1");
    EXPECT_FALSE(control->getNonLocalActiveRacClusterNodeNames(others));
    EXPECT_EQ(logged(), "");
    EXPECT_FALSE(control->getActiveRacClusterNodeNames(others, true));
    EXPECT_NE(logged().find("no cluster"), std::string::npos);
}

TEST_F(OracleAsmCluster, mountsADiskGroupOnEveryNode) {
    const auto control = asmControl();
    control->unmountDiskgroupSqlplus("DATA");
    control->mountDiskgroup("DATA");
    // Only rac2 was added: rac4 had the group already and rac3 is down.
    EXPECT_TRUE(isDescribedAs("diskgroup \"DATA\" elsewhere \"rac2,rac4\""));
    control->unmountDiskgroupSqlplus("DATA");
    calls();
    control->mountDiskgroup("DATA");
    // Only this host lacks the group now, so srvctl isn't needed.
    EXPECT_EQ(calls().find("srvctl start"), std::string::npos);

    // One node refuses: this host has it mounted all the same.
    control->unmountDiskgroupSqlplus("DATA");
    change("diskgroup DATA elsewhere rac4\ntool \"srvctl start\" exit 1");
    control->mountDiskgroup("DATA");
    EXPECT_TRUE(control->isDiskGroupMounted("DATA"));
    EXPECT_EQ(logged().rfind("warning: PXL8809W", 0), 0U);

    ZOL_OracleAsmCtl::Names nodes;
    for (const char* node : {"rac1", "rac2", "rac3", "rac4"})
        nodes.append(node);
    calls();
    control->unmountDiskgroupFromMountedNodesSrvctl("DATA", nodes);
    // Of the four nodes given, only those that have the group mounted are named.
    EXPECT_NE(calls().find("srvctl stop diskgroup -g DATA -n rac1,rac4\n"), std::string::npos);
    EXPECT_FALSE(control->isDiskGroupMounted("DATA"));
    calls();
    control->unmountDiskgroupFromMountedNodesSrvctl("DATA", nodes);
    EXPECT_EQ(calls().find("srvctl stop"), std::string::npos);
    EXPECT_EQ(
        control->composeSrvctlDiskgroupCmd("DATA", "rac1,rac2", "start"),
        (prefix() + std::string("\"srvctl start diskgroup -g DATA -n rac1,rac2\" 2>&1")).c_str());
}
