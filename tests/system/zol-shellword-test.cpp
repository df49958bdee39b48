/*
 * Checks the quoting of words for the shell by running real commands and comparing what they
 * print. The remaining tests look at the quoted text itself and at which names pass as variables.
 */
#include "library/system/zol-shellword.h"

#include <gtest/gtest.h>

#include "library/system/zol-process.h"

namespace {

ZOL_CString outputOf(const ZOL_CString& command) {
    ZOL_Process process(command, ZOL_Process::PROCESS_READ);
    ZOL_CString output;
    while (process.isRunning())
        output += process.getLine();
    return output;
}

TEST(ShellWord, reachesTheCommandUnchangedThroughAnyNumberOfShells) {
    const char* values[] = {"/db/data_1.dbf", "two  blanks", "it's",   "'", "$(id) `id` $HOME",
                            "\\n\\",          "\"quoted\"",  "a\nb\n", "",  "*",
                            "; id #",         "~/é"};
    for (const ZOL_CString value : values) {
        for (auto quote : {ZOL_shellWord, ZOL_shellQuoted}) {
            const ZOL_CString print = "printf '<%s>' " + quote(value);
            EXPECT_EQ(outputOf(print), "<" + value + ">");
            // Two more shells each strip one layer of quotes, so the value is quoted three times,
            // with the quotes of the inner layers quoted as well.
            EXPECT_EQ(outputOf("sh -c " + quote("sh -c " + quote(print))), "<" + value + ">");
        }
    }
}

TEST(ShellWord, leavesOrdinaryNamesBare) {
    // ZOL_shellWord adds quotes only where a character needs them, ZOL_shellQuoted in any case.
    EXPECT_EQ(ZOL_shellWord("/db/Data_1.dbf:+,@%=-"), "/db/Data_1.dbf:+,@%=-");
    EXPECT_EQ(ZOL_shellWord("a b"), "'a b'");
    EXPECT_EQ(ZOL_shellQuoted("a"), "'a'");
}

TEST(ShellWord, makesNoOptionOfAPath) {
    // The "./" keeps a command from reading the name as options, which quotes alone would not
    // prevent. An absolute path does not need it.
    EXPECT_EQ(ZOL_shellPath("-rf"), "'./-rf'");
    EXPECT_EQ(ZOL_shellPath("/db/-rf"), "'/db/-rf'");
}

TEST(ShellWord, knowsTheNamesOfVariables) {
    for (const char* name : {"PATH", "_a1"})
        EXPECT_TRUE(ZOL_isShellVariable(name)) << name;
    // The newline at the end must count too, as it would start another command.
    for (const char* name : {"", "1a", "A;id", "A B", "A\n"})
        EXPECT_FALSE(ZOL_isShellVariable(name)) << name;
}

}  // namespace
