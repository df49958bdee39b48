/*
 * Checks how the printed text of an SQL session is taken apart: into lines, values, words and
 * rows, into the single answers of questions sent together, and in search of a confirmation at the
 * start of a line. A helper puts the pieces between angle brackets, so that one comparison of
 * strings also shows empty pieces and blanks that were kept.
 */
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
    // The text has five words; two rows of two take four, and DISK, which fills no row, is left
    // out.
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

TEST(SqlAnswer, isTakenApartWhereQuestionsWereAskedTogether) {
    // Four marker lines open four answers, the second of them empty. The greeting before the first
    // marker goes in front of the answer that tells an error, and the last answer, cut off at
    // half, counts as an error too.
    const auto answers =
        ZOL_SqlAnswer(
            "welcome\n\"next answer\"\n/db/a b\n/db/c\n\"next answer\"\n"
            "\"next answer\"\n/db/d\nERROR:\nORA-03113: lost\n\"next answer\"\nhalf")
            .answers(4);
    ASSERT_EQ(answers.size(), 4u);
    EXPECT_EQ(joined(answers[0].values()), "</db/a b></db/c>");
    EXPECT_EQ(answers[1].text(), "");
    EXPECT_FALSE(answers[0].tellsError() || answers[1].tellsError());
    EXPECT_TRUE(answers[2].tellsError() && answers[3].tellsError());
    // A refused logon, for one.
    EXPECT_EQ(answers[2].text(), "welcome\n/db/d\nERROR:\nORA-03113: lost\n");
}
