/*
 * Checks helper functions that work on strings alone or with a little of the environment:
 * recognizing and renaming ASM paths, forming instance and file names, and cutting and joining
 * lists. The tests are mostly tables of input and expected result, and the boundary cases in them
 * define the rules.
 */
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"

#include "dbcontrol/oracle/zol-stringutilfunctions.h"
#include "library/base/zol-exceptionfamily.h"
#include "tests/environment.h"
#include "tests/failure.h"

using Utils = ZOL_OracleUtilFunctions;

TEST(OracleUtilFunctions, knowPathsInAsm) {
    const struct {
        const char* path;
        bool isAsm, hasAsm;
        // A null pointer means that the path does not begin in a disk group and an exception is
        // expected. An empty name is a valid result, as for "+/x".
        const char* diskGroup;
    } cases[] = {
        {"+DATA/ORCL/f.dbf", true, true, "DATA"},
        {"+DATA", true, true, "DATA"},
        {"+/x", true, true, ""},
        {" +DATA/ORCL", false, true, nullptr},
        {"", false, false, nullptr},
        {"/u01/f.dbf", false, false, nullptr},
        {"'+DATA/s.ora'", false, true, nullptr},
        {"x = \"+DATA\"", false, true, nullptr},
        {"size +10 M", false, false, nullptr},
    };
    for (const auto& [path, isAsm, hasAsm, diskGroup] : cases) {
        EXPECT_EQ(Utils::isAsmPath(path), isAsm) << path;
        EXPECT_EQ(Utils::hasAsmPath(path), hasAsm) << path;
        if (diskGroup)
            EXPECT_EQ(Utils::extractDiskgroupFromAsmPath(path), diskGroup);
        else
            EXPECT_THROW(Utils::extractDiskgroupFromAsmPath(path), ZOL_IllegalStateException);
    }
}

TEST(OracleUtilFunctions, nameTheCopiesOfAClone) {
    // A part in parentheses is left out before the suffix is added: "DATA(OLD)X" becomes "DATAX"
    // and then "DATAX_CLN". A trailing blank goes too.
    const std::pair<const char*, const char*> diskGroups[] = {{"DATA ", "DATA_CLN"},
                                                              {"DATA(1)", "DATA_CLN"},
                                                              {"DATA(OLD)X", "DATAX_CLN"},
                                                              {"A)B(X", "A)BB(X_CLN"}};
    for (const auto& [name, clone] : diskGroups)
        EXPECT_EQ(Utils::generateClonedDiskGroupName(name, "CLN"), clone);
    const std::pair<const char*, const char*> paths[] = {
        {"/u01/data", "/u01/data"},
        {"+DATA", "+DATA_CLN"},
        {"\"+DATA\"", "\"+DATA_CLN\""},
        {"'+DATA/ORCL/c.ctl'", "'+DATA_CLN/ORCL/c.ctl'"}};
    for (const auto& [path, clone] : paths)
        EXPECT_EQ(Utils::appendSIDtoDGname("CLN", path), clone);
    // Only a whole directory between two slashes is replaced. So "ORCLX" stays, and so does "ORCL"
    // at the end without a slash.
    const std::pair<const char*, const char*> directories[] = {
        {"/u01/oradata/ORCL/", "/u01/oradata/NEW/"},
        {"/u01/oradata/ORCL", "/u01/oradata/ORCL"},
        {"/u01/ORCLX/ORCL/data", "/u01/ORCLX/NEW/data"}};
    for (const auto& [directory, clone] : directories)
        EXPECT_EQ(Utils::replaceSidInDirectoryName("ORCL", "NEW", directory), clone);

    EXPECT_TRUE(Utils::isDiskGroupNameAllowed(std::string(30, 'X').c_str()));
    EXPECT_FALSE(Utils::isDiskGroupNameAllowed(std::string(31, 'X').c_str()));
    EXPECT_EQ(Utils::generateRenameDGConfigFileName("DATA"), "/tmp/renamedg_DATA");
    // The name becomes part of a path in /tmp, so one that leads out of there has to be refused.
    EXPECT_THROW(Utils::generateRenameDGConfigFileName("X/../../etc/passwd"),
                 ZOL_IllegalParameterException);
}

TEST(OracleUtilFunctions, nameInstancesAndTheirParameterFiles) {
    // For ADMIN_MANAGED the special characters are dropped and a number other than 0 is appended:
    // "PROD_DB" with 3 gives "PRODDB3". For POLICY_MANAGED the name is cut to eight characters and
    // the number follows an underscore: "VERYLONGNAME" with 1 gives "VERYLONG_1".
    const std::tuple<const char*, Utils::RACType, int, const char*> sids[] = {
        {"A_B#X$Y", Utils::ADMIN_MANAGED, 0, "ABXY"},
        {"PROD_DB", Utils::ADMIN_MANAGED, 3, "PRODDB3"},
        {"PROD", Utils::ADMIN_MANAGED, 12, "PROD12"},
        {"PROD", Utils::POLICY_MANAGED, 0, "PROD"},
        {"VERYLONGNAME", Utils::POLICY_MANAGED, 1, "VERYLONG_1"}};
    for (const auto& [database, type, number, sid] : sids)
        EXPECT_EQ(Utils::generateSIDfromDBName(database, type, number), sid);
    EXPECT_EQ(Utils::getRacType("no such; true"), Utils::ADMIN_MANAGED);

    // The default path below is built from both variables, so this object has to live until then.
    const Environment home{{"ORACLE_HOME", "/u01"}, {"ORACLE_SID", "orcl"}};
    EXPECT_EQ(Utils::getDefaultDbProfilePath(), "/u01/dbs/initorcl.ora");
    const ZOL_CString dumped = Utils::createDumpedSpFileName("ORCL");
    EXPECT_EQ(dumped, "initORCL.ora_fromSPfile");
    EXPECT_TRUE(Utils::isDumpedSpFileName("/tmp/" + dumped));
}

TEST(StringUtilFunctions, cutAndJoinLists) {
    ZOL_List<ZOL_CString> list;
    // The separator counts only as a whole, with both blanks. The commas after "b" and before "c"
    // lack one, so the only cut is after "c", and ", d" remains.
    ZOL_StringUtilFunctions::getTokenListBySeparator("a b, ,c , , d", " , ", list);
    EXPECT_EQ(ZOL_StringUtilFunctions::concatentateStringListWithSeparator(list, "|"),
              "a b, ,c|, d");
    list.clear();
    // Empty parts at the beginning, in the middle and at the end are dropped, which leaves two of
    // five.
    ZOL_StringUtilFunctions::getTokenListBySeparator(",a,,b,", ",", list);
    EXPECT_EQ(ZOL_StringUtilFunctions::concatentateStringListWithSeparator(list, ", "), "a, b");
    list.clear();
    EXPECT_EQ(ZOL_StringUtilFunctions::concatentateStringListWithSeparator(list, ","), "");
}
