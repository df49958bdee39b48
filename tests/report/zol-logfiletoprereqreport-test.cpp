/*
 * Checks how check logs become the messages of a report. Most tests write a log, let
 * ZOL_LogfileToPrereqReport parse it and ask for the messages of the check kdr.x. Parsing an XML
 * log also rewrites it: the loose elements that runs have appended become one document with a
 * root, to which later runs append again. So the tests look at the file as well as at the
 * messages, and try torn, foreign and huge files, missing permissions and full disks.
 */
#include "report/zol-logfiletoprereqreport.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <fstream>
#include <functional>

#include "library/base/zol-errnoexception.h"
#include "report/xml/zol-ilvo.h"
#include "sample/private-host.h"
#include "tests/catalogue.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

// These pieces have the form that ZOL_PreRegCheckXmlLogWriter gives its elements, with a blank
// before the closing bracket and a newline at the end.
const std::string START = "<CheckElement partitionNumber=\"0\" propertyName=\"kdr.x\" >\n";
const std::string DESCRIPTION =
    "<CheckDescription partitionNumber=\"0\" >PXL9022I What it does</CheckDescription>\n";
const std::string END = "</CheckElement>\n";

std::string failure(const std::string& text) {
    return "<CheckFail partitionNumber=\"0\" >" + text + "</CheckFail>\n";
}

std::string warning(const std::string& text) {
    return "<CheckWarning partitionNumber=\"0\" >" + text + "</CheckWarning>\n";
}

// Each text is followed by a bar, so an empty list gives an empty string, and a search for "PXL2E
// second|" finds only a message that ends there.
std::string joined(const ZOL_List<ZOL_CString>& texts) {
    std::string result;
    for (long i = 0; i < texts.entries(); ++i)
        result.append(texts[i].data()).append("|");
    return result;
}

class LogfileToPrereqReport : public testing::Test {
protected:
    // What a log tells about the check kdr.x: descriptions, then failures and warnings.
    std::string read(const std::string& log, bool isXml = true) {
        // Replaces the log of an earlier call. Afterwards the file holds what the parser has made
        // of it, which tests compare through mPath.
        writeFile(mPath, log);
        ZOL_LogfileToPrereqReport report(mPath.c_str());
        if (isXml)
            report.parseLogfileXML();
        else
            report.parseLogfile();
        return joined(report.getInfoMessageToCheck("kdr.x")) +
               joined(report.getErrorAndWarningMessageToCheck("kdr.x"));
    }

    // Has to stand before mPath, which is initialized from it.
    const ScratchDirectory mDirectory;
    const std::string mPath = mDirectory / "check.logXML";
};

TEST_F(LogfileToPrereqReport, collectsWhatAllRunsHaveFound) {
    EXPECT_EQ(read(""), "");
    const std::string first = START + DESCRIPTION + warning("PXL1W w") + failure("PXL2E f") + END;
    // The second run repeats the description, which is listed once, and the failure, which is
    // listed again. Within a run failures come before warnings, although this log has the warning
    // first.
    EXPECT_EQ(read(first + START + DESCRIPTION + failure("PXL2E f") + END),
              "PXL9022I What it does|PXL2E f|PXL1W w|PXL2E f|");
    // Now it is a document.
    const std::string document = readFile(mPath);
    EXPECT_EQ(document.find("<?xml version=\"1.0\" encoding=\"UTF-8\" ?>\n<root>\n" + first), 0u);
    EXPECT_EQ(read(document), "PXL9022I What it does|PXL2E f|PXL1W w|PXL2E f|");
    // Parsing a finished document leaves it as it is, byte for byte.
    EXPECT_EQ(readFile(mPath), document);
}

// A check may run while the report is made, and its log is open already.
TEST_F(LogfileToPrereqReport, takesInWhatWasFoundSinceTheLastReport) {
    const auto check = [](const std::string& text) { return START + failure(text) + END; };
    // Stays open in append mode while reports rewrite the log. What it writes later reaches the
    // log only if a report keeps the same file and does not put a new one under its name.
    std::ofstream running(mPath, std::ios::app);
    running << check("PXL1E & first") << std::flush;
    for (const char* each : {"PXL2E", "PXL3E"}) {
        // The report closes the root element, and the check then writes behind it. The next report
        // has to take that element into the root.
        ZOL_LogfileToPrereqReport(mPath.c_str()).parseLogfileXML();
        running << check(each) << std::flush;
    }
    ZOL_LogfileToPrereqReport report(mPath.c_str());
    report.parseLogfileXML();
    EXPECT_EQ(joined(report.getErrorAndWarningMessageToCheck("kdr.x")),
              "PXL1E & first|PXL2E|PXL3E|");
    // One root encloses all three checks, and the bare & of the first one has been escaped.
    EXPECT_EQ(readFile(mPath), "<?xml version=\"1.0\" encoding=\"UTF-8\" ?>\n<root>\n" +
                                   check("PXL1E &amp; first") + check("PXL2E") + check("PXL3E") +
                                   "</root>\n");
}

TEST_F(LogfileToPrereqReport, readsMessagesWithEveryCharacter) {
    // The writer leaves an ampersand bare, and the parser refuses codes that it does not know. So
    // known references such as &amp; and &#65; are decoded, while &c;, &apos; and the unfinished
    // &#6 have to come out as they stand in the log.
    EXPECT_EQ(
        read(START + DESCRIPTION +
             failure("PXL6572E sh 2>&1; a & b &c; &amp; &lt;i&gt; &#65;&#6 &apos; \xC3\xBC\n&") +
             END),
        "PXL9022I What it does|"
        "PXL6572E sh 2>&1; a & b &c; & <i> A&#6 &apos; \xC3\xBC\n&|");
}

// The file is written in blocks, so a killed run may stop anywhere.
TEST_F(LogfileToPrereqReport, readsWhatKilledRunsHaveLeft) {
    const std::string whole = START + DESCRIPTION + failure("PXL1E first") + END;
    const std::string next = START + failure("PXL2E second") + END;
    // Cuts the first run at each position, from nothing at all to the whole text. The run behind
    // the cut must be found every time.
    for (std::size_t length = 0; length <= whole.length(); ++length) {
        const std::string torn = whole.substr(0, length);
        const std::string found = read(torn + next);
        EXPECT_NE(found.find("PXL2E second|"), found.npos) << torn;
        // A message counts as soon as its text is complete, even if the cut goes through its
        // closing tag. One that is cut short must not appear as if it were whole.
        EXPECT_EQ(found.find("PXL1E first|") != found.npos, torn.find("PXL1E first") != torn.npos)
            << torn;
        EXPECT_NO_THROW(read(next + torn)) << torn;
    }
    // No cut can explain these: a wrong closing tag, one end too many and a foreign element. They
    // are refused instead of repaired.
    for (const std::string& damaged : {START + "<CheckFail>text</CheckWarning>\n" + END,
                                       START + END + END, std::string("<other>\n")})
        EXPECT_THROW(read(damaged), cTextException) << damaged;
}

// Others may lay something in the log's place, and root makes the report.
TEST_F(LogfileToPrereqReport, readsNothingElseInItsPlace) {
    // Now everybody may create files here. The same links are accepted in
    // readsEveryLogOfTheChecks, where the directory keeps its permissions.
    chmod(mDirectory.path().c_str(), 0777);
    const std::string other = mDirectory / "other";
    writeFile(other, START + failure("PXL1E of another database") + END);
    // A symbolic link fails with another message than a second hard link or a FIFO. Opening a FIFO
    // just for reading normally waits for a writer, so the test would hang if the constructor did
    // that.
    const std::pair<const char*, std::function<void()>> intruders[] = {
        {"PXL4008E", [&] { std::filesystem::create_symlink(other, mPath); }},
        {"PXL6851E", [&] { std::filesystem::create_hard_link(other, mPath); }},
        {"PXL6851E", [&] { mkfifo(mPath.c_str(), 0666); }},
    };
    for (const auto& [reason, lay] : intruders) {
        lay();
        // The constructor already refuses the file; no parse method is called.
        EXPECT_TRUE(raises(reason, mPath, [&] { ZOL_LogfileToPrereqReport(mPath.c_str()); }));
        std::filesystem::remove(mPath);
    }
    writeFile(mPath, START);
    // Larger than any memory.
    std::filesystem::resize_file(mPath, 1L << 42);
    // The file is sparse: it has a size of 4 TiB but takes hardly any room on the disk. The
    // constructor accepts it, and both ways of parsing have to answer with their own exception.
    ZOL_LogfileToPrereqReport report(mPath.c_str());
    EXPECT_THROW(report.parseLogfileXML(), cTextException);
    EXPECT_THROW(report.parseLogfile(), cTextException);
}

// Where nobody else can write, root reads whatever the checks have written to.
TEST_F(LogfileToPrereqReport, readsEveryLogOfTheChecks) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    const std::string other = mDirectory / "other";
    writeFile(other, START + failure("PXL1E") + END);
    // The log belongs to another user, and its group may write to it as well; neither keeps root
    // from reading it here.
    chmod(other.c_str(), 0664);
    chown(other.c_str(), 4711, 4711);
    // The target "other" is relative, so it is looked up in the directory of the link and not in
    // the working directory.
    const std::function<void()> logs[] = {
        [&] { std::filesystem::create_symlink("other", mPath); },
        [&] { std::filesystem::create_hard_link(other, mPath); },
    };
    for (const auto& lay : logs) {
        lay();
        ZOL_LogfileToPrereqReport report(mPath.c_str());
        report.parseLogfileXML();
        EXPECT_EQ(joined(report.getErrorAndWarningMessageToCheck("kdr.x")), "PXL1E|");
        // Removes just the link; the file other stays for the next round.
        std::filesystem::remove(mPath);
    }
}

TEST_F(LogfileToPrereqReport, saysThatItMayNotWriteTheLog) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    writeFile(mPath, START + END);
    ZOL_LogfileToPrereqReport report(mPath.c_str());
    // The report was constructed as root, so it is parseLogfileXML that meets the missing
    // permission. Error 13 is EACCES.
    seteuid(1700);
    EXPECT_TRUE(raises("PXL4008E", "error 13", [&] { report.parseLogfileXML(); }));
    // The real user is still root, which allows the way back. Without it, later tests in this
    // process would run as user 1700.
    seteuid(0);
}

TEST_F(LogfileToPrereqReport, aFullDiskDoesNotCostTheLog) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    enterPrivateHost("");
    const SmallDisk disk(mDirectory / "disk", "8k");
    const std::string path = mDirectory / "disk/check.logXML";
    // The log has 57 + 45 + 8060 + 16 = 8178 bytes and fits into 8192. The declaration and the
    // root element would add 40 + 7 + 8 = 55, which makes 8233 and is too much.
    const std::string log = START + failure(std::string(8060, 'x')) + END;
    writeFile(path, log);
    ZOL_LogfileToPrereqReport report(path.c_str());
    EXPECT_TRUE(raises("PXL4002E", path, [&] { report.parseLogfileXML(); }));
    // The log must still stand at the start of the file, unchanged; what may follow it is left
    // open.
    EXPECT_TRUE(readFile(path).substr(0, log.length()) == log);
}

TEST_F(LogfileToPrereqReport, readsLogsWhereNoRoomCanBeReserved) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    enterPrivateHost("");
    // A ramfs cannot reserve room for a file in advance. That must not be taken for a full disk.
    const SmallDisk disk(mDirectory / "disk", "1m", "ramfs");
    writeFile(mDirectory / "disk/check.logXML", START + failure(std::string(10000, 'x')) + END);
    ZOL_LogfileToPrereqReport report((mDirectory / "disk/check.logXML").c_str());
    report.parseLogfileXML();
    EXPECT_EQ(report.getErrorAndWarningMessageToCheck("kdr.x").entries(), 1);
}

TEST_F(LogfileToPrereqReport, readsThePlainLogToo) {
    // Messages count only between the start and the end of their check, whose name may stand in
    // quotes. Lines without a message code, here /a and /b, belong to the message before them.
    // Other information such as PXL0001I is left out.
    EXPECT_EQ(read("PXL0005I Started\n"
                   "PXL0001E outside of a check\n"
                   "PXL9040I Start of check 'kdr.x' \n"
                   "PXL9022I What it does\n"
                   "PXL0001I something else\n"
                   "PXL9020E These files:\n/a\n/b\n"
                   "PXL9043W Careful\n"
                   "PXL9041I End of check kdr.x\n"
                   "PXL9040I Start of check kdr.y\n"
                   "PXL9022I What it does\n"
                   "PXL9021E of another check\n",
                   false),
              "PXL9022I What it does|PXL9020E These files:\n/a\n/b|PXL9043W Careful|");
}

}  // namespace
