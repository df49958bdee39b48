/*
 * Checks which messages of a run reach the XML check log and in what form. A test opens one or
 * more writers on the same file, sends them messages as a check would, from PXL9040I for its start
 * to PXL9041I for its end, and compares the content of the file. The last test sends its messages
 * to a full device and looks at the default log instead.
 */
#include "report/zol-preregcheckxmllogwriter.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <memory>
#include <string>

#include "library/base/zol-defaultlog.h"
#include "report/zol-msgcontextprereqchecker.h"
#include "tests/recording-writer.h"
#include "tests/scratch.h"

namespace {

// What runs leave in their XML check log.
class XmlCheckLog {
public:
    using Writer = std::unique_ptr<ZOL_PreRegCheckXmlLogWriter>;

    Writer run() const {
        // Appending lets several runs share the log, each with a stream of its own.
        std::FILE* const file = std::fopen((mScratch / "log").c_str(), "a");
        return std::make_unique<ZOL_PreRegCheckXmlLogWriter>(L"PXL", 4, file);
    }
    std::string content() const { return readFile(mScratch / "log"); }

private:
    const ScratchDirectory mScratch;
};

// Without a context the message says nothing about its check or partition.
void write(const XmlCheckLog::Writer& run, const std::wstring& text,
           ZOL_MsgContext* context = nullptr) {
    run->writeMessage(ZOL_MsgString(1, text.c_str(), context));
}

TEST(PreRegCheckXmlLogWriter, writesAnElementPerCheck) {
    ZOL_MsgContextPrereqChecker check(2, "kdr.fileSystemType");
    const XmlCheckLog log;
    XmlCheckLog::Writer run = log.run();
    write(run, L"PXL9999E before any check\n");
    write(run, L"PXL9040I Start\n", &check);
    write(run, L"PXL9999E before the description\n");
    write(run, L"  PXL9046I What it\ndoes \t\n");
    write(run, L"PXL0001I more information\n");
    write(run, L"PXL9039S value <10>\n", &check);
    write(run, L"PXL9043W a & b\n");
    write(run, L"HVT9043E of another kind\n");
    write(run, L"PXL9041I End\n");
    write(run, L"PXL9043W behind the check\n");
    // The run is still open, so a finished check must have reached the file by now. Each message
    // has the partition of its own context: 2 where check was given, otherwise 0. Angle brackets
    // become round ones between blanks, while & stays as it is.
    EXPECT_EQ(log.content(),
              "<CheckElement partitionNumber=\"2\" propertyName=\"kdr.fileSystemType\" >\n"
              "<CheckDescription partitionNumber=\"0\" >PXL9046I What it\ndoes"
              "</CheckDescription>\n"
              "<CheckFail partitionNumber=\"2\" >PXL9039S value  ( 10 ) </CheckFail>\n"
              "<CheckWarning partitionNumber=\"0\" >PXL9043W a & b</CheckWarning>\n"
              "</CheckElement>\n");
}

TEST(PreRegCheckXmlLogWriter, opensNoElementWithoutContextAndNoneInsideAnother) {
    ZOL_MsgContext other;
    const XmlCheckLog log;
    XmlCheckLog::Writer run = log.run();
    write(run, L"PXL9040I Start\n");
    // This context is not one of a prerequisite check, so the element has no property name and
    // partition 0.
    write(run, L"PXL9040I Start\n", &other);
    // No description has come yet, so this message is taken for it and does not close the element.
    // The next start therefore falls inside an open element and opens none.
    write(run, L"PXL9041I End\n");
    write(run, L"PXL9040I Start\n", &other);
    // The run breaks off.
    run.reset();
    EXPECT_EQ(log.content(),
              "<CheckElement partitionNumber=\"0\" propertyName=\"\" >\n"
              "<CheckDescription partitionNumber=\"0\" >PXL9041I End</CheckDescription>\n");
}

TEST(PreRegCheckXmlLogWriter, keepsTheChecksOfRunsAtOnceApart) {
    ZOL_MsgContextPrereqChecker check(0, "kdr.x");
    // Long enough that a writer which passed on each message at once would mix the two runs.
    const std::wstring longText(100000, L'x');
    const XmlCheckLog log;
    const XmlCheckLog::Writer runs[] = {log.run(), log.run()};
    // Both runs take turns message by message, so their checks overlap from start to end.
    for (const std::wstring& text : {std::wstring(L"PXL9040I Start"), L"PXL9022I " + longText,
                                     L"PXL9039E " + longText, std::wstring(L"PXL9041I End")})
        for (const XmlCheckLog::Writer& run : runs)
            write(run, text, &check);
    const std::string both = log.content();
    const std::string first = both.substr(0, both.length() / 2);
    EXPECT_TRUE(both == first + first);
    // The closing tag and its newline are 16 characters, so each half holds one whole element and
    // nothing behind it.
    EXPECT_EQ(first.find("</CheckElement>\n"), first.length() - 16);
}

TEST(PreRegCheckXmlLogWriter, tellsOnceThatTheDiskIsFull) {
    ZOL_MsgContextPrereqChecker check(0, "kdr.x");
    auto* const messages = new RecordingWriter;
    ZOL_DefaultLog::addToDefault(messages);
    // On Linux each write to /dev/full fails with error 28, ENOSPC. The writer gets only the
    // stream, yet its message has to name the file.
    ZOL_PreRegCheckXmlLogWriter run(L"PXL", 4, std::fopen("/dev/full", "a"));
    // Two whole checks fail to be written, but only one error is expected.
    for (int i = 0; i < 2; ++i)
        for (const wchar_t* text : {L"PXL9040I Start", L"PXL9022I What it does", L"PXL9041I End"})
            run.writeMessage(ZOL_MsgString(1, text, &check));
    // One newline belongs to the message, the other one is added by RecordingWriter.
    EXPECT_EQ(messages->received,
              "error: PXL4002E The file or directory /dev/full could not be written or changed: "
              "error 28 (No space left on device).\n\n");
    // The default log is shared by the whole process, so the recorder must not stay in it for
    // later tests.
    ZOL_DefaultLog::clear();
}

}  // namespace
