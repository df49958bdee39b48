/*
 * Writes the results of a check, its log and a template into a scratch directory, has the report
 * generated from them, and compares the page left on disk. The fixture puts valid inputs in place
 * and names them in environment variables; filled() then writes a template and hands over to
 * generate(), which runs the generator and reads the page back. Messages gather in a recording
 * writer over all runs of a test, so a test that looks at the start of the text for a later run
 * has to clear it first. Tests that change users or owners or fill a disk skip themselves unless
 * they run as root.
 */
#include "report/zol-prereqhtmlreportgenerator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "library/base/zol-defaultlog.h"
#include "sample/private-host.h"
#include "tests/environment.h"
#include "tests/failure.h"
#include "tests/recording-writer.h"
#include "tests/run/called-with.h"
#include "tests/scratch.h"

namespace {

using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

const std::string DECLARATION = "<?xml version=\"1.0\"?>\n";
// The path starts below the root element, scan, and its last name is that of the elements to be
// listed.
const std::string ELEMENTS = "DetailedResults:DetailedProductResultsElement:ResultElement";

// The overall result is not derived from the elements, so a test can let the two disagree. Both
// are put in as they are and must already be valid XML.
std::string result(const std::string& overall, const std::string& elements) {
    return DECLARATION + "<scan>\n<ResultSummary><OverallResult>" + overall +
           "</OverallResult></ResultSummary>\n<DetailedResults><DetailedProductResultsElement>" +
           elements + "</DetailedProductResultsElement></DetailedResults></scan>\n";
}

// The name goes into an attribute in single quotes and into a text, so it has to come escaped and
// without an apostrophe.
std::string element(const std::string& name, const std::string& result) {
    return "<ResultElement id='" + name + "'><PropertyName>" + name + "</PropertyName><Result>" +
           result + "</Result></ResultElement>";
}

class PrereqHtmlReportGenerator : public testing::Test {
protected:
    // Two results failed and one passed. The name of the third holds markup and the start of a
    // tag, which must reach the page as plain text. The log knows kdr.x alone, so the others have
    // no messages to show. Its bare ampersand, line break and @@ test what becomes of such
    // characters in a message.
    PrereqHtmlReportGenerator() {
        ZOL_DefaultLog::addToDefault(mMessages);
        writeFile(mDirectory / "result.xml",
                  result("FAIL", element("kdr.x", "FAIL") + element("kdr.y", "PASS") +
                                     element("a&lt;b&gt; &amp;@@nonXml", "FAIL")));
        writeFile(mDirectory / "check.logXML",
                  "<CheckElement partitionNumber=\"0\" propertyName=\"kdr.x\" >\n"
                  "<CheckDescription partitionNumber=\"0\" >PXL1I &lt;i&gt;</CheckDescription>\n"
                  "<CheckFail partitionNumber=\"0\" >PXL2E a & b\n/db</CheckFail>\n"
                  "<CheckWarning partitionNumber=\"0\" >PXL3W @@</CheckWarning>\n"
                  "</CheckElement>\n");
    }
    ~PrereqHtmlReportGenerator() override { ZOL_DefaultLog::clear(); }

    // The option names check.log, while the fixture writes check.logXML, the file the generator
    // reads. The ampersand in the database name shows whether the heading escapes it. What comes
    // back is whatever result.html holds afterwards, which may be the text a test put there
    // before.
    std::string generate() {
        const CalledWith cmdline({"-l", mDirectory / "check.log", "-d", "A&B"}, "hostreadybin");
        ZOL_PrereqHtmlReportGenerator(cmdline).generateHtmlReport();
        return readFile(mDirectory / "result.html");
    }
    // What becomes of the lines of a template.
    std::string filled(const std::string& lines) {
        writeFile(mTemplate, lines);
        return generate();
    }

    // The order of these members matters: the two strings are made from the directory, and the
    // environment is given pointers into both strings, so they must be built before it and
    // destroyed after it.
    const ScratchDirectory mDirectory;
    const std::string mDirectoryName = mDirectory.path();
    const std::string mTemplate = mDirectory / "template";
    // With null for the last two, the generator falls back on result.html and result.xml in the
    // directory, whatever the shell that started the tests has set.
    const Environment mEnvironment{{"KDR_OUTFILE", mDirectoryName.c_str()},
                                   {"KDR_TEMPLATE_NAME", mTemplate.c_str()},
                                   {"KDR_OUTPUT_FILENAME", nullptr},
                                   {"KDR_XMLRESULTS_FILENAME", nullptr}};
    RecordingWriter* const mMessages = new RecordingWriter;
};

TEST_F(PrereqHtmlReportGenerator, replacesTags) {
    // Each line is a whole template. A known kind of tag with a path that leads nowhere, or with a
    // part missing, leaves nothing behind, while a tag of an unknown kind stays as it is. Line
    // ends are kept as they come, and none is added where the template has none.
    const struct {
        const char* line;
        const char* report;
    } cases[] = {
        {"a@b @ &lt; @@\r\n", "a@b @ &lt; @@\r\n"},
        {"<b>@@resultXml:once:data@ResultSummary:OverallResult@@</b>\n", "<b>FAIL</b>\n"},
        {"@@resultXml:once:attribute@DetailedResults:DetailedProductResultsElement:ResultElement:id"
         "@@",
         "kdr.x"},
        {"@@resultXml:once:data@No:Such@@@@resultXml:once:attribute@@@@resultXml:once@a@@", ""},
        {"@@preUtil:once:info@kdr.x@@", "PXL1I &lt;i&gt;<br>"},
        {"@@preUtil:once:error@kdr.x@@", "PXL2E a &amp; b<br>/db<br>PXL3W &#64;&#64;<br>"},
        {"@@preUtil:once:error@kdr.y@@", ""},
        // Only repeated elements have a current one.
        {"@@iter:once:data@PropertyName@@@@preUtil:once:info@PropertyName:@@", ""},
        {"@@nonXml@testFunction@@, @@nonXml@get*Passed@@, @@nonXml@noSuchFunction@@\n",
         "42, 1, \n"},
        {"@@nonXml@getSummaryHeading@@, @@nonXml@label,6579@@", "Database A&amp;B, Database "},
        {"@@nonXml@getVersion@@ (@@nonXml@getBuild@@)",
         "Version 8.1.0.1 (Linux x86_64, build 821A of Feb 16 2017)"},
        // The page is UTF-8 whatever the encoding of the texts.
        {"\xC3\xBC \xFC\n", "\xC3\x83\xC2\xBC \xC3\xBC\n"},
        {"\xC3\xBC\n", "\xC3\xBC\n"},
        {"@@noSuchTag@@ stays\n", "@@noSuchTag@@ stays\n"},
    };
    // In the first of the two cases with bytes above 0x7F, the lone FC makes the line invalid as
    // UTF-8, so each byte is taken as Latin-1: C3 becomes C3 83, BC becomes C2 BC and FC becomes
    // C3 BC. The second line is valid UTF-8 and passes unchanged.
    for (const auto& [line, report] : cases)
        EXPECT_EQ(filled(line), report);
    // The writer has gathered the messages of all cases, so this one check shows that not even an
    // unknown tag is reported.
    EXPECT_EQ(mMessages->received, "");
}

TEST_F(PrereqHtmlReportGenerator, repeatsElements) {
    // Inside an opening tag, this repeats the element for each result that is FAIL, here kdr.x and
    // the one with markup in its name.
    const std::string tag = " @@resultXml:iter:Result=FAIL@" + ELEMENTS + "@@";
    // The row loses its attributes and the line break after its opening tag, and the indentation
    // before it is written once. The inner table has rows of its own, so the end of the repeated
    // row must be found by counting nested ones, not by taking the first closing tag. A result
    // without an entry in the log gets an empty cell.
    EXPECT_EQ(filled("<table>\n  <tr class=\"x\"" + tag +
                     ">\n"
                     "<td>@@iter:once:data@PropertyName@@</td>\n"
                     "<td>@@preUtil:once:info@PropertyName:@@</td>\n"
                     "<td><table><tr><td></td></tr>\n<tr>\n</tr></table></td>\n"
                     "</tr>\n</table>\n"),
              "<table>\n  "
              "<tr><td>kdr.x</td>\n<td>PXL1I &lt;i&gt;<br></td>\n"
              "<td><table><tr><td></td></tr>\n<tr>\n</tr></table></td>\n</tr>\n"
              "<tr><td>a&lt;b&gt; &amp;&#64;&#64;nonXml</td>\n<td></td>\n"
              "<td><table><tr><td></td></tr>\n<tr>\n</tr></table></td>\n</tr>\n"
              "</table>\n");
    // No result is WARN, so the element goes with its content and the line break behind it. The
    // two spaces before it stay.
    EXPECT_EQ(filled("  <p @@resultXml:iter:Result=WARN@" + ELEMENTS + "@@>\ntext\n</p>\n"), "  ");
    // One in the other: for each fault the names of what has passed, and its own again.
    EXPECT_EQ(filled("<p" + tag + ">\n<b @@resultXml:iter:Result=PASS@" + ELEMENTS + "@@>\n" +
                     "@@iter:once:data@PropertyName@@\n</b>\n@@iter:once:data@Result@@</p>"),
              "<p><b>kdr.y\n</b>\nFAIL</p><p><b>kdr.y\n</b>\nFAIL</p>");
}

TEST_F(PrereqHtmlReportGenerator, refusesABrokenTemplate) {
    const std::string tag = "@@resultXml:iter:Result=FAIL@" + ELEMENTS + "@@";
    // The first tag lacks its closing @@, the second stands in the text of an element instead of
    // in its opening tag, and the last two are in elements that are never closed. The message has
    // to quote the line, so that the template's author can find it.
    for (const std::string& line : {std::string("<b>@@nonXml@getDate</b>"), "<b>" + tag + "</b>",
                                    "<b" + tag + ">", "<b " + tag + ">"})
        EXPECT_TRUE(raises("PXL9206E " + line, "a line of the template", [&] { filled(line); }));
    // An empty template has no line to quote, so the message names the file.
    EXPECT_TRUE(raises("PXL9206E " + mTemplate, "a template", [&] { filled(""); }));
    // These faults leave generate() as exceptions, and no part of a page may remain after them.
    EXPECT_EQ(readFile(mDirectory / "result.html"), "");
}

// An older report must not pass for the new one.
TEST_F(PrereqHtmlReportGenerator, leavesNoReportWhenAFileIsMissingOrDamaged) {
    const struct {
        const char* file;
        std::string text;
        std::string message;
    } cases[] = {
        {"result.xml", "", "cTextException: " + (mDirectory / "result.xml") + ":"},
        {"result.xml", DECLARATION + "<a>&apos;</a>",
         "cTextException: " + (mDirectory / "result.xml") + ":2:10 - Unknown code \"&apos;\""},
        {"result.xml", DECLARATION + "<a><b>\n</a>",
         "cTextException: " + (mDirectory / "result.xml") + ":3:4 - Element closing"},
        {"check.logXML", "<a>\n", "cTextException: " + (mDirectory / "check.logXML") + ":"},
    };
    for (const auto& [file, text, message] : cases) {
        writeFile(mTemplate, "report");
        // The good text is put back at the end of each round, so that one file at a time is at
        // fault.
        const std::string whole = readFile(mDirectory / file);
        writeFile(mDirectory / file, text);
        writeFile(mDirectory / "result.html", "an older report");
        mMessages->received.clear();
        EXPECT_EQ(generate(), "");
        EXPECT_THAT(mMessages->received, StartsWith("error: PXL9204E"));
        EXPECT_THAT(mMessages->received, HasSubstr(message));
        writeFile(mDirectory / file, whole);
    }
    // A missing file is reported under its own path and without the message for damaged ones.
    for (const char* file : {"result.xml", "check.logXML", "template"}) {
        const std::string whole = readFile(mDirectory / file);
        std::filesystem::remove(mDirectory / file);
        mMessages->received.clear();
        EXPECT_EQ(generate(), "");
        EXPECT_THAT(mMessages->received, HasSubstr(mDirectory / file));
        EXPECT_THAT(mMessages->received, Not(HasSubstr("PXL9204E")));
        writeFile(mDirectory / file, whole);
    }
    // This hides the fixture's setting for the rest of the test. What generate() returns does not
    // matter here, only that the variable is named in the message.
    const Environment environment{{"KDR_OUTFILE", nullptr}};
    mMessages->received.clear();
    generate();
    EXPECT_THAT(mMessages->received, HasSubstr("PXL6583E The variable KDR_OUTFILE "));
}

TEST_F(PrereqHtmlReportGenerator, leavesNoCutPageOnAFullDisk) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    enterPrivateHost("");
    // The disk holds 8192 bytes and the page needs 10000. Only the page goes there, as its
    // variable names it by a full path, while the inputs stay in the outer directory.
    const SmallDisk disk(mDirectory / "disk", "8k");
    const std::string page = mDirectory / "disk/result.html";
    const Environment environment{{"KDR_OUTPUT_FILENAME", page.c_str()}};
    EXPECT_TRUE(raises("PXL4002E", page, [&] { filled(std::string(10000, 'x')); }));
    // Part of the text would have fitted, but a page that is cut short must not look like a
    // report.
    EXPECT_EQ(readFile(page), "");
}

// The program may have the rights of root, and its caller names the files.
TEST_F(PrereqHtmlReportGenerator, writesOnlyWhatItsCallerMayWrite) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // Other users may now enter the directory but not write there, so it is the page that is
    // refused and not the way to the inputs.
    std::filesystem::permissions(mDirectoryName, std::filesystem::perms(0755));
    writeFile(mDirectory / "result.html", "of root");
    const StartedBy caller(1000);
    // The old text shows that the file was neither replaced nor emptied. The refusal is a message,
    // not an exception.
    EXPECT_EQ(generate(), "of root");
    EXPECT_THAT(mMessages->received, StartsWith("error: PXL4008E"));
}

// The directory may be one of the database owner, and root writes the report.
TEST_F(PrereqHtmlReportGenerator, writesToNoFileBehindALink) {
    chmod(mDirectory.path().c_str(), 0777);
    writeFile(mDirectory / "other", "precious");
    const std::string report = mDirectory / "result.html";
    // Both functions take the same arguments, so one loop plants first a symbolic and then a hard
    // link under the report's name.
    for (const auto link : {symlink, ::link}) {
        link((mDirectory / "other").c_str(), report.c_str());
        // The page is read through the link, so this text is that of the other file, still whole.
        EXPECT_EQ(generate(), "precious");
        EXPECT_THAT(mMessages->received, StartsWith("error: PXL4008E"));
        mMessages->received = "";
        std::filesystem::remove(report);
    }
}

// Nor does he show root's readers what lies elsewhere, or keep them waiting.
TEST_F(PrereqHtmlReportGenerator, readsResultsBehindALinkOnlyWhereItsOwnerHasThem) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    const std::string results = mDirectory / "result.xml";
    const std::string directory = mDirectory / "elsewhere";
    std::filesystem::create_directory(directory);
    std::filesystem::rename(results, directory + "/private");
    writeFile(mTemplate, "report");
    // The numbers are the owners of the link and of the directory it leads to. A link of root is
    // followed even into the directory of user 1600. A link of user 1500 is followed into his own
    // directory, but not into that of 1600 or of root. The file itself belongs to root in all
    // cases, so its owner does not decide.
    const struct {
        uid_t link;
        uid_t directory;
        const char* report;
    } cases[] = {{0, 1600, "report"}, {1500, 1500, "report"}, {1500, 1600, ""}, {1500, 0, ""}};
    for (const auto& each : cases) {
        std::filesystem::create_symlink(directory + "/private", results);
        // Unlike chown, this changes the link and not the file it leads to. The group stays, as -1
        // asks.
        lchown(results.c_str(), each.link, -1);
        chown(directory.c_str(), each.directory, -1);
        EXPECT_EQ(generate(), each.report) << each.link << ' ' << each.directory;
        std::filesystem::remove(results);
    }
    // Opening a pipe to read normally blocks until somebody writes to it, so the generator has to
    // refuse it for this test to end.
    mkfifo(results.c_str(), 0666);
    EXPECT_EQ(generate(), "");
    EXPECT_THAT(mMessages->received, HasSubstr("PXL6584E "));
}

TEST_F(PrereqHtmlReportGenerator, tellsTheOverallResult) {
    const std::string tags =
        "@@nonXml@getOverAllResultsStatus@@ @@nonXml@getNumberPassed@@ @@nonXml@getNumberWarning@@ "
        "@@nonXml@getNumberCritical@@ @@nonXml@getOverAllResultsIcon@@";
    // The word and the icon follow the overall result, the three numbers the list of elements. The
    // overall result knows WARNING and not WARN, but the count takes WARN alone: of one WARN and
    // two WARNING elements it finds 1. A word that is not known exactly, case included, gives
    // neither text nor icon.
    const struct {
        const char* overall;
        const char* values;
        unsigned long iconLength;
    } cases[] = {
        {"PASS", "Passed 2 1 1 ", 1088}, {"WARNING", "Warning 2 1 1 ", 996},
        {"FAIL", "Failed 2 1 1 ", 1504}, {"WARN", " 2 1 1 ", 0},
        {"pass", " 2 1 1 ", 0},
    };
    for (const auto& [overall, values, iconLength] : cases) {
        writeFile(mDirectory / "result.xml",
                  result(overall, element("a", "PASS") + element("b", "WARN") +
                                      element("c", "FAIL") + element("d", "WARNING") +
                                      element("e", "WARNING") + element("f", "PASS")));
        const std::string report = filled(tags);
        EXPECT_THAT(report, StartsWith(values));
        // The icon comes last, so what exceeds the expected start is its length.
        EXPECT_EQ(report.length(), std::string(values).length() + iconLength);
    }
    // Without the list of results there is nothing to count, which is no success.
    writeFile(mDirectory / "result.xml", DECLARATION + "<scan><ResultSummary/></scan>");
    // The overall result is missing too, so its word and icon are empty.
    EXPECT_EQ(filled(tags), " 0 0 0 ");
    EXPECT_THAT(mMessages->received, HasSubstr("Result=FAIL@" + ELEMENTS + " (...)"));
}

}  // namespace
