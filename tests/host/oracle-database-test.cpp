// An Oracle database from end to end: on file systems, under SAP and in ASM disk groups.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/host/database-host.h"
#include "tests/root-test.h"

namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// Drives the checks against three described databases: on file systems, the same with SAP, and in
// ASM disk groups. A test describes the host, calls a function as user oracle through expect and
// compares output and log. The helper describe also empties the call logs, from which calls later
// tells what the tools were asked. Lines added by change alter the description within a running
// series, and the tests of what is kept between checks depend on that difference.
const std::string ON_FILE_SYSTEMS = sample("oracle");
const std::string UNDER_SAP = ON_FILE_SYSTEMS + sample("oracle-sap");
const std::string IN_ASM = sample("oracle-asm");

class OracleDatabase : public RootTest {
protected:
    static void SetUpTestSuite() { enterDatabaseHost(); }

    // What the tools are asked from now on is recorded.
    static void describe(const std::string& description) {
        describeHost(description);
        for (const std::string& log : CALLS)
            if (fs::exists(fs::path(log).parent_path())) {
                writeFile(log, "");
                // The test creates the file, but the tools write to it as other users. Setting the
                // mode afterwards avoids the umask, which could take the write permission from a
                // newly created file.
                fs::permissions(log, fs::perms(0666));
            }
    }
    static std::string calls() {
        std::string calls;
        for (const std::string& log : CALLS)
            if (fs::exists(log)) {
                calls += readFile(log);
                // Cut to length zero instead of removed, which keeps the mode set in describe.
                // Reading and emptying in one step lets two calls delimit what was asked between
                // them.
                fs::resize_file(log, 0);
            }
        return calls;
    }
    // Later lines win, as when mode closed follows mode open. The host is not described again, so
    // facts that the series has collected stay in place.
    static void change(const std::string& lines) {
        std::ofstream("/home/oracle/oracle/oracle.cfg", std::ios::app) << lines << '\n';
    }

    static std::string answer(const std::string& function) {
        return check(function, "oracle").output;
    }
    static void expect(const std::string& function, const std::string& output,
                       const std::string& finding) {
        EXPECT_EQ(answer(function), output + "\n") << function << "\n" << checkLog();
        EXPECT_THAT(checkLog(), HasSubstr(finding)) << function;
    }

    static inline const std::string CALLS[] = {"/home/oracle/oracle/calls.log",
                                               "/home/grid/oracle/calls.log"};
};

TEST_F(OracleDatabase, isExaminedWhereverItLies) {
    // The newline after TRUE in the ASM column stands for an empty line after the answer, because
    // expect adds just one line end. Without -R check_catalog_db gives ERROR; with it SAP gets
    // FALSE where the others get TRUE. The ASM sample fails validate_control_volumes until a
    // control file in LOG is added, as a row of the next test shows.
    const struct {
        const char* function;
        const char* onFileSystems;
        const char* underSap;
        const char* inAsm;
    } cases[] = {
        {"get_application_environment", "Oracle", "Oracle-SAP", "Oracle"},
        {"get_db_version", "19.3.0.0", "19.3.0.0", "19.3.0.0"},
        {"get_db_name", "ORCL", "ORCL", "ORCL"},
        {"get_processing_type", "SERIAL", "SERIAL", "SERIAL"},
        {"is_asm_instance", "FALSE", "FALSE", "TRUE"},
        {"is_vg_layout_supported", "TRUE", "TRUE", "TRUE"},
        {"validate_volumegroup_layout", "TRUE", "TRUE", "TRUE"},
        {"validate_shared_volumes", "TRUE", "TRUE", "TRUE"},
        {"validate_control_volumes", "TRUE", "TRUE", "FALSE"},
        {"get_fs_type", "xfs", "xfs", "asm"},
        {"get_storage_type", "VELMOR", "VELMOR", "VELMOR"},
        {"same_storage_device", "TRUE", "TRUE", "TRUE"},
        {"same_storage_type", "TRUE", "TRUE", "TRUE\n"},
        {"check_extra_files", "TRUE", "TRUE", "TRUE"},
        {"check_kv7tablespaces", "ERROR", "ERROR", "ERROR"},
        {"check_catalog_db -R rman/secret@cat", "TRUE", "FALSE", "TRUE"},
        {"check_catalog_db", "ERROR", "ERROR", "ERROR"},
    };
    describe(ON_FILE_SYSTEMS);
    for (const auto& each : cases)
        expect(each.function, each.onFileSystems, "");
    expect("test_oracle_files",
           "Oracle DB information: \nVersion: 19.3.0.0\nusername: oracle\nuserID: 1600\n"
           "oracle SID: ORCL\n  datafiles:\n    /home/db/data/system01.dbf\n"
           "    /home/db/data/users01.dbf\n    /home/db/data/temp01.dbf\n  tempfiles:\n"
           "    /home/db/data/temp01.dbf\n  controlfiles: \n    /home/db/log/control01.ctl\n"
           "  online redo logs:\n    /home/db/log/redo01.log\n    /home/db/log/redo02.log\n",
           "");
    describe(UNDER_SAP);
    for (const auto& each : cases)
        expect(each.function, each.underSap, "");
    // SAP is also known by its tools.
    describe(ON_FILE_SYSTEMS);
    writeFile("/home/oracle/oracle/bin/brbackup", "");
    // The file is empty and need not do anything: its presence as an executable in bin changes the
    // answer to Oracle-SAP, with no SAP lines in the description.
    fs::permissions("/home/oracle/oracle/bin/brbackup", fs::perms(0755));
    expect("get_application_environment", "Oracle-SAP", "");
    describe(IN_ASM);
    for (const auto& each : cases)
        expect(each.function, each.inAsm, "");
    // Only KV7 databases have partitions.
    EXPECT_THAT(answer("collect_partition_data -P 0"), StartsWith("ERROR\nPXL6580E "));
    // Also the database's own files keep their names.
    EXPECT_THAT(answer("test_oracle_files"), HasSubstr("+DATA/ORCL/DATAFILE/system.256.1028\n"));
}

// Each change is a fault of its own.
TEST_F(OracleDatabase, hasItsFaultsNamed) {
    // A row names one of the three databases and the lines added to it. Disk group names ignore
    // case, so +data/orcl/redo02.log lies in DATA. The start of a LUN number tells the storage
    // system, the whole number the LUN: 80B20001 in DATA fails same_storage_device but passes with
    // redundancy NORMAL, while 80A10002 in both LOG and DATA is one shared LUN.
    const struct {
        const std::string& database;
        const char* changes;
        const char* function;
        const char* result;
        const char* finding;
    } cases[] = {
        {ON_FILE_SYSTEMS, "group datavg\nvolume log /home/db/log xfs",
         "validate_volumegroup_layout", "FALSE", "PXL9018E "},
        {ON_FILE_SYSTEMS, "group datavg\nvolume home /oracle/ORCL/oraarch xfs",
         "validate_volumegroup_layout", "FALSE", "PXL9023E Volume group datavg holds "},
        {UNDER_SAP, "group datavg\nvolume home /oracle/ORCL/sapbackup xfs",
         "validate_volumegroup_layout", "FALSE", "/oracle/ORCL/sapbackup"},
        {ON_FILE_SYSTEMS, "controlfile /home/lost", "get_fs_type",
         "Error obtaining filesystem information", "PXL9021E "},
        {ON_FILE_SYSTEMS,
         "group rootvg\nvolume system /home/system xfs\nvolume control /home/db/control xfs\n"
         "controlfile /home/db/control/c",
         "validate_volumegroup_layout", "FALSE", "PXL9020E Some control files lie in the root "},
        {ON_FILE_SYSTEMS, "group datavg\nlun /dev/sdc 8801QOR 80B20001", "same_storage_device",
         "FALSE", "found:\n80A1\n80B2\n"},
        {ON_FILE_SYSTEMS, "volume data /home/db/data nfs\nvolume data /home/db/log nfs",
         "validate_volumegroup_layout", "FALSE", "PXL9029E Data and log files share the NFS "},
        {ON_FILE_SYSTEMS, "volume data /home/db/data nfs\nvolume log /home/db/log nfs",
         "same_storage_type", "FALSE", "PXL9115E No LUN was found "},
        // Of a standby database.
        {ON_FILE_SYSTEMS, "mode mounted\ntablespace T temporary yes\nfile /home/later.dbf",
         "validate_volumegroup_layout", "TRUE", ""},
        {ON_FILE_SYSTEMS, "database ORCL id 7", "check_catalog_db -R rman/wrong@cat", "FALSE",
         "PXL0859E "},
        {UNDER_SAP, "", "check_catalog_db -R rman/secret@cat", "FALSE", "PXL6580E "},
        {IN_ASM, "redolog +DATA/ORCL/ONLINELOG/group_2.259.1032", "validate_volumegroup_layout",
         "FALSE",
         "PXL6577E The log file +DATA/ORCL/ONLINELOG/group_2.259.1032 lies in disk group "},
        {IN_ASM, "redolog +data/orcl/redo02.log", "validate_volumegroup_layout", "FALSE",
         "PXL6577E The log file +data/orcl/redo02.log lies in disk group DATA"},
        {IN_ASM, "redolog +log/orcl/redo02.log", "same_storage_device", "TRUE", ""},
        {IN_ASM, "controlfile /home/db/control", "validate_volumegroup_layout", "ERROR",
         "PXL6575E The database lies in ASM, but this file does not. "},
        {IN_ASM, "redolog /home/db/redo", "same_storage_device", "ERROR", "/home/db/redo\n"},
        {IN_ASM, "asmlun /dev/sdc 8801QOR 80B20001", "same_storage_device", "FALSE",
         "PXL6620E The disks of disk group DATA must lie on one storage system. "},
        {IN_ASM, "asmlun /dev/sdc DISK-9000 1", "same_storage_type", "FALSE\n",
         "PXL6621E The disks of disk group DATA must be of one storage type. Types found:\n"
         "8801QOR\nDISK-9000\n"},
        {IN_ASM, "asmlun /dev/sdb DISK-9000 1\nasmlun /dev/sdd DISK-9000 1", "get_storage_type",
         "OTHER", ""},
        {IN_ASM, "disk ORCL:VOL1 device 99,0", "get_storage_type", "OTHER", ""},
        {IN_ASM, "diskgroup DATA redundancy NORMAL\nasmlun /dev/sdc 8801QOR 80B20001",
         "same_storage_device", "TRUE", ""},
        {IN_ASM, "controlfile +LOG/ORCL/CONTROLFILE/copy.257.1", "validate_control_volumes", "TRUE",
         ""},
        {IN_ASM, "diskgroup LOG\ndisk ORCL:VOL3 device 99,0", "same_storage_device", "ERROR",
         "PXL9087E This host finds no storage device behind the ASM disk ORCL:VOL3 (device 99:0)"},
        {IN_ASM, "tool oracleasm print 'no driver' exit 1", "same_storage_type", "ERROR",
         "PXL1220E A command failed or gave no usable answer: oracleasm querydisk -d VOL1\n"},
        {IN_ASM, "disk /dev/raw", "same_storage_device", "ERROR", "PXL1219E "},
        {IN_ASM, "asm +ASM running no", "same_storage_device", "ERROR", "PXL9226E "},
        {IN_ASM,
         "diskgroup DATA\nasmfile +DATA/OTHER/spare.300.1\nasmfile +DATA/OTHER/alias of 300.1",
         "check_extra_files", "FALSE", "\n+DATA/OTHER/SPARE.300.1 <-> +DATA/OTHER/ALIAS\n\n"},
        // The same serial number: another path to a LUN.
        {IN_ASM, "asmlun /dev/sdd 8801QOR 80A10002", "validate_volumegroup_layout", "FALSE",
         "PXL9088E The disk groups LOG and DATA share a LUN, "},
        {IN_ASM, "group rootvg\nlun /dev/sde 8801QOR 80A10002", "validate_volumegroup_layout",
         "FALSE", "PXL9111E The volume group rootvg lies on disks of the database, "},
        // What is known of the other disks counts.
        {IN_ASM, "group rootvg\nlun /dev/sde 8801QOR 80A10002\ndisk ORCL:VOL1 device 99,0",
         "validate_volumegroup_layout", "FALSE", "PXL9111E "},
        {IN_ASM, "group rootvg\nlun /dev/sde 8801QOR 80A10002\ndisk /dev/raw",
         "validate_volumegroup_layout", "FALSE", "PXL9111E "},
        // The root disk has this number as well, but is another product.
        {IN_ASM, "asmlun /dev/sdc DISK-9000 1", "validate_volumegroup_layout", "TRUE", ""},
        {IN_ASM, "disk /dev/raw", "validate_volumegroup_layout", "TRUE", "PXL9089W "},
        // The files that the database names, all in disk groups with a control file. An old release
        // knows no password file.
        {IN_ASM,
         "controlfile +LOG/ORCL/copy\nasmfile +DATA/ORCL/PARAMETERFILE/spfile.260.1\n"
         "asmfile +DATA/ORCL/spfileorcl.ora of 260.1\nparameter spfile +data/orcl/spfileorcl.ora\n"
         "asmfile +DATA/ORCL/dr1.dat\nparameter dg_broker_config_file1 +data/orcl/dr1.dat\n"
         "passwordfile unknown",
         "check_extra_files", "TRUE", ""},
        {IN_ASM, "", "same_storage_device -g oracle@+ASM", "TRUE", ""},
        {IN_ASM, "", "same_storage_device -g grid", "ERROR",
         "PXL9226E ASM instance (ORACLE_SID of its owner's login) does not answer"},
        {IN_ASM, "", "same_storage_device -g eve@+ASM", "ERROR", "PXL6576E "},
    };
    for (const auto& each : cases) {
        describe(each.database + each.changes);
        expect(each.function, each.result, each.finding);
        EXPECT_THAT(checkLog(), Not(HasSubstr("please report it"))) << each.changes;
    }
}

// A restore rolls back whole LUNs, whichever disk groups lie on their partitions.
TEST_F(OracleDatabase, sharesNoLunWithForeignDiskGroups) {
    // A second path to the LUN of sda: the same product and number under the name sdp, with two
    // partitions as well. The closing line end is needed because more lines are joined to it.
    const std::string twoPaths = "sdp disk 8801QOR 80a10001\n sdp1 part sdp\n sdp2 part sdp\n";
    // The first LUN carries sda1 and sda2. If VOL2 is dropped, sda2 still holds an ASM disk, but
    // none of the database, and the answer is FALSE. It is TRUE again once VOL4 on 250,2 belongs
    // to CONTROL, because a control file of the database lies in that group.
    const struct {
        const char* database;
        std::string stack;
        const char* result;
        const char* finding;
    } cases[] = {
        {"disk ORCL:VOL2 device 250,2", "", "TRUE", ""},
        {"disk ORCL:VOL2 dropped yes", "", "FALSE",
         "All ASM disks there:\n/dev/sda1\n/dev/sda2\nThose of the database:\nORCL:VOL1\n"},
        {"disk ORCL:VOL2 dropped yes\ndiskgroup CONTROL\ndisk ORCL:VOL4 device 250,2\n"
         "controlfile +CONTROL/ORCL/copy",
         "", "TRUE", ""},
        // ASM reads the second disk through the other path.
        {"disk ORCL:VOL2 device 250,7", twoPaths, "TRUE", ""},
        {"disk ORCL:VOL2 dropped yes", twoPaths, "FALSE", "PXL9148E "},
    };
    for (const auto& each : cases) {
        describe(IN_ASM + "disk ORCL:VOL1 device 250,1\ndisk ORCL:VOL3 device 250,4\n" +
                 each.database);
        // Counted from zero, the disks and partitions follow the minor numbers used above: sda1 is
        // 1, sda2 is 2, sdb1 is 4, and with the second path sdp2 is 7. The extra entries come
        // after sdb1; put earlier, they would shift numbers that the ASM disks refer to.
        describeStack(
            "sda disk 8801QOR 80a10001\n sda1 part sda\n sda2 part sda\n"
            "sdb disk 8801QOR 80a10002\n sdb1 part sdb\n" +
            each.stack + "sda1 holds oracleasm\n sda2 holds oracleasm\n sdb1 holds oracleasm");
        expect("validate_volumegroup_layout", each.result, each.finding);
    }
}

// A stopped database keeps the facts that the series has collected.
TEST_F(OracleDatabase, isReadOnceForASeries) {
    for (const std::string& database : {ON_FILE_SYSTEMS, UNDER_SAP, IN_ASM}) {
        describe(database + "mode closed\n");
        expect("get_db_version", "UNAVAILABLE", "PXL9016E ");
        // Opened by change and not by describe, so the series goes on. The UNAVAILABLE from before
        // must not be kept as a fact.
        change("mode open");
        expect("get_db_version", "19.3.0.0", "");
        // From here on the database cannot answer, so TRUE and ORCL below have to come from the
        // facts collected while it was open.
        change("mode closed");
        // The result is dropped: this call serves to empty the logs, so that the last one covers
        // just the runs with the closed database.
        calls();
        for (const char* function :
             {"validate_volumegroup_layout", "is_vg_layout_supported", "validate_shared_volumes"})
            expect(function, "TRUE", "");
        expect("get_db_name", "ORCL", "");
        expect("validate_volumegroup_layout -d TEST", "ERROR",
               "examined database ORCL, not TEST. ");
        EXPECT_THAT(answer("test_oracle_files"), HasSubstr("redo"));
        // The ASM instance may be asked again.
        EXPECT_THAT(calls(), Not(HasSubstr("logins")));
    }
}

// Its layout is judged all the same.
TEST_F(OracleDatabase, isReportedWhenNoBackupTakesIt) {
    for (const std::string& database : {ON_FILE_SYSTEMS, UNDER_SAP, IN_ASM}) {
        describe(database + "container YES\n");
        expect("get_db_version", "19.3.0.0", "PXL6296E ");
        EXPECT_THAT(checkLog(), HasSubstr("Return code of this run: 1 "));
        expect("validate_volumegroup_layout", "TRUE", "");
        // Starts a new series, so get_db_name is tested as its first check and not with facts kept
        // from the version query.
        beginChecks();
        expect("get_db_name", "ORCL", "");
    }
}

TEST_F(OracleDatabase, isFoundInTheCatalogByItsCurrentIncarnation) {
    // The result is TRUE if one line has message number RMAN-06249, database id 1234567890 and the
    // state CURRENT together. A PARENT line before it does no harm, but id 987, number 06250 or a
    // line ending after the id gives FALSE. One or two spaces may separate the columns.
    const struct {
        const char* lines;
        const char* result;
    } cases[] = {
        {"print 'RMAN-06249: 1  2  ORCL  1234567890  CURRENT  1  2020-01-01 10:20:30'", "TRUE"},
        {"print 'RMAN-06249: 1 2 ORCL 1234567890 PARENT 1 x' print 'RMAN-06249: 1 3 ORCL "
         "1234567890 CURRENT 9 x'",
         "TRUE"},
        {"print 'RMAN-06249: 1  2  ORCL  1234567890  PARENT  1  x'", "FALSE"},
        {"print 'RMAN-06249: 1  2  ORCL  987  CURRENT  1  x'", "FALSE"},
        {"print 'RMAN-06249: 1  2  ORCL  1234567890'", "FALSE"},
        {"print 'RMAN-06250: 1  2  ORCL  1234567890  CURRENT  1  x'", "FALSE"},
    };
    describe(ON_FILE_SYSTEMS);
    for (const auto& each : cases) {
        // Replaces the answer of this rman call for the next check. The series goes on, so the
        // catalog has to be asked anew for each row: a kept TRUE would spoil the rows that expect
        // FALSE.
        change("tool \"rman target / msgno\" " + std::string(each.lines));
        // The password occurs in the answer.
        expect("check_catalog_db -R rman/CURRENT@cat", each.result,
               std::string(each.result) == "TRUE" ? "" : "PXL0860E ");
    }
}

// Neither in what we write nor in the arguments of any process.
TEST_F(OracleDatabase, keepsThePasswordOfTheCatalog) {
    describe(ON_FILE_SYSTEMS + "catalog RMAN geheim CAT");
    // A login shell of oracle that reads this profile now notes the command lines of the running
    // processes, where a password given as an argument would be seen. Appending keeps the earlier
    // snapshots.
    std::ofstream("/home/oracle/.profile", std::ios::app)
        << "cat /proc/[0-9]*/cmdline >>/home/oracle/processes 2>/dev/null\n";
    // The connect string is passed through a file, so the command text written here does not
    // contain it. That file lies outside the places searched at the end and does not disturb the
    // search.
    const auto expectWith = [](const char* connectString, const char* result, const char* finding) {
        writeFile("/home/secret", connectString);
        expect("check_catalog_db -t -R \"$(cat /home/secret)\"", result, finding);
    };
    expectWith("rman/geheim@cat", "TRUE", "");
    expectWith("rman/\"geheim\"@cat", "TRUE", "");
    for (const char* wrong : {"geheim", "rman/geheim", "rman/ge\"heim@cat", "cat@geheim\"/rman"})
        expectWith(wrong, "FALSE",
                   "PXL9090E The option -R needs the way into the recovery catalog");
    // Makes rman fail and repeat the connect string in its answer, a way for the password to reach
    // the log. There rman/"geheim"@cat must appear as rman/"***"@cat.
    change("tool \"rman target / msgno\" print 'near connect catalog rman/\"geheim\"@cat' exit 1");
    expectWith("rman/geheim@cat", "FALSE", "near connect catalog rman/\"***\"@cat");

    // The profile must have taken a snapshot during a check, or the search below would find no
    // password merely because nothing was recorded. The pattern of that search allows one
    // character between ge and heim, to catch the form ge"heim as well.
    EXPECT_THAT(readFile("/home/oracle/processes"), HasSubstr("check_catalog_db"));
    // Of /tmp only what is private to this host: these sources may lie there too.
    EXPECT_EQ(runCommand("find /home/run /home/oracle/processes /tmp -xdev -type f "
                         "-exec grep -l 'ge.\\?heim' {} +")
                  .output,
              "");
    // Shows that the answer of rman was kept in a trace below /home/run, so the empty search
    // before it did cover the text that had held the password.
    EXPECT_THAT(runCommand("grep -rl 'near connect' /home/run").output, HasSubstr(".trace"));
}

// An owner who borrows the rights of root works as the owner of the ASM instance, and as nobody
// else.
TEST_F(OracleDatabase, lendsItsOwnerNoOtherUser) {
    describe(IN_ASM);
    const std::string log = "/home/oracle/check.log";
    const auto checkWith = [&log](const std::string& asmUser) {
        return runCommand(
                   "su oracle -c '/home/hostready/hostreadybin -f same_storage_device "
                   "-u oracle -l " +
                   log + " -g " + asmUser + "@+ASM'")
            .output;
    };
    // A refusal means ERROR and a message naming the user, whether that user has all rights, like
    // root, or hardly any, like nobody. The loop variable is a string because it is joined to a
    // literal below.
    for (const std::string user : {"root", "kv7prd", "nobody"}) {
        EXPECT_EQ(checkWith(user), "ERROR\n");
        EXPECT_THAT(readFile(log), HasSubstr(user + " is not acceptable as -g"));
    }
    // The same command passes with grid, which shows that the refusals above come from the user in
    // -g and not from the way the binary is started.
    EXPECT_EQ(checkWith("grid"), "TRUE\n") << readFile(log);
}

}  // namespace
