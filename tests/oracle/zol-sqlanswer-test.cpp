#include "dbcontrol/oracle/zol-sqlanswer.h"

#include <gtest/gtest.h>

namespace {

std::string joined(const ZOL_SqlAnswer::Texts& texts) {
    std::string text;
    for (const ZOL_CString& one : texts)
        text += "<" + std::string(one.data()) + ">";
    return text;
}

}  // namespace

TEST(SqlAnswer, isCutIntoLinesValuesWordsAndRows) {
    const ZOL_SqlAnswer answer("\n  1 DATA \r\n\n2\n\tFRA DISK");
    EXPECT_EQ(joined(answer.lines()), "<><  1 DATA><><2><\tFRA DISK>");
    EXPECT_EQ(joined(answer.values()), "<1 DATA><2><FRA DISK>");
    EXPECT_EQ(joined(answer.words()), "<1><DATA><2><FRA><DISK>");
    const auto rows = answer.rows(2);
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(joined(rows[1]), "<2><FRA>");
    EXPECT_EQ(answer.firstValue(), "1 DATA");
    EXPECT_EQ(answer.lastValue(), "FRA DISK");
    EXPECT_EQ(answer.lastWordOfFirstLine(), "");
    EXPECT_EQ(ZOL_SqlAnswer("a b\nc").lastWordOfFirstLine(), "b");

    const ZOL_SqlAnswer nothing("");
    EXPECT_TRUE(nothing.lines().empty());
    EXPECT_TRUE(nothing.rows(2).empty());
    EXPECT_EQ(nothing.firstValue(), "");
}

TEST(SqlAnswer, confirmsOnlyAtTheBeginningOfALine) {
    EXPECT_TRUE(ZOL_SqlAnswer("System altered.\n").hasLineBeginning("System altered"));
    EXPECT_TRUE(ZOL_SqlAnswer("SQL> \nSystem altered.\n").hasLineBeginning("System altered"));
    EXPECT_FALSE(ZOL_SqlAnswer("SQL> System altered.\n").hasLineBeginning("System altered"));
}

TEST(SqlAnswer, hasColumnsBelowTheirHeadings) {
    const ZOL_SqlAnswer answer(R"(SQL>   2
NAME
--------------------
SYSTEM
NAME
MY USERS

NAME
--------------------
TEMP

SQL> Disconnected
)");
    EXPECT_EQ(joined(answer.valuesBelow("NAME")), "<SYSTEM><NAME><MY USERS><TEMP>");
    EXPECT_EQ(joined(ZOL_SqlAnswer("VALUE\n------\n\n").valuesBelow("VALUE")), "");
    EXPECT_EQ(joined(ZOL_SqlAnswer("no rows selected\n").valuesBelow("VALUE")), "");
}

TEST(SqlAnswer, putsFoldedNamesTogether) {
    const ZOL_SqlAnswer files(R"(
 FILE#
------
NAME
---------
     1
/db/syste
m.dbf

 FILE#
------
NAME
---------
     2
+DATA/x

6 rows selected.

SQL> Disconnected
)");
    EXPECT_EQ(joined(files.foldedNames("FILE#", true)), "</db/system.dbf><+DATA/x>");
    // The first file has no status.
    const ZOL_SqlAnswer controlFiles(R"(
STATUS
-------
NAME
---------

/db/1.ctl


/db/2.ctl

6 rows selected.
)");
    EXPECT_EQ(joined(controlFiles.foldedNames("STATUS", false)), "</db/1.ctl></db/2.ctl>");
}
