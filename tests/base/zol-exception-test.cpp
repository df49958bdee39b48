/*
 * Raises exceptions below nested stack marks and compares message, trace and serialized form with
 * literal text. The two helpers at the top build a call chain of known depth, so that the expected
 * trace can be written out in full. The marks are shared state: the tests with exact traces call
 * initialize() before they set their own mark. Objects that went through a stream are then checked
 * for what survives the trip and what stays behind.
 */
#include "library/base/zol-exception.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <regex>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "tests/base/trace-capture.h"
#include "tests/catalogue.h"

namespace {

using testing::AllOf;
using testing::EndsWith;
using testing::StartsWith;

void runTool() {
    ZOL_StackTraceMark mark("runner", 30, APPLICATION_MIN);
    throw ZOL_CmdlineException("df /db", 2, "df: /db: No such file", "runner", 31);
}

void checkVolumes() {
    ZOL_StackTraceMark mark("checking volumes", "checker", 12);
    runTool();
}

TEST(Exception, raisedInNestedMarksComesBackThroughAStreamAsTheSameClass) {
    ZOL_StackTraceMark::initialize();
    try {
        checkVolumes();
        FAIL();
    } catch (const ZOL_Exception& failure) {
        const ZOL_CString text =
            "PXL9199E A command failed: df /db\nIt ended with return code 2 and this output:\n"
            "df: /db: No such file\n(runner, line 31)\n";
        EXPECT_EQ(failure.getMessage().toAscii(), text);
        // The innermost mark comes first. A mark set without text still leaves the colon and blank
        // behind its line number.
        EXPECT_EQ(failure.getStackTrace().toAscii(),
                  "runner(30): \nchecker(12): checking volumes\n");

        ZOL_StringSerialization written;
        written.push(&failure);
        ZOL_OnlyPointer<ZOL_Serializable> read(ZOL_StringSerialization(written.getData()).pop());
        EXPECT_TRUE(*read == failure);
        EXPECT_EQ(ZOL_CmdlineException::cast(*read).getMessage().toAscii(), text);
        // The call goes through the base class, yet the derived class must arrive, or a handler
        // for it would be passed over.
        EXPECT_THROW(ZOL_Exception::cast(*read).rethrow(), ZOL_CmdlineException);
    }
}

TEST(Exception, logModeAddsTheStackTrace) {
    ZOL_StackTraceMark::initialize();
    ZOL_StackTraceMark mark("here", 7, APPLICATION_MIN);
    ZOL_MsgContext context;
    const ZOL_MsgString message(42, L"text", &context);

    const ZOL_MsgString plain = ZOL_Exception(message).getMessage();
    EXPECT_EQ(plain.toAscii(), "text");
    const ZOL_MsgString full =
        ZOL_Exception(message, ZOL_Exception::LOG_WITH_STACKTRACE).getMessage();
    EXPECT_EQ(full.toAscii(), "text\nhere(7): \n");
    // Appending the trace changes the text alone; number and context must survive it.
    for (const ZOL_MsgString& each : {plain, full}) {
        EXPECT_EQ(each.getMessageId(), 42);
        EXPECT_EQ(each.getContextWithinOneProcess(), &context);
    }
    // Without a message the constructor itself is the deepest frame.
    EXPECT_THAT(ZOL_OutOfMemoryException().getMessage().toAscii().data(),
                AllOf(StartsWith("\nzol-exception("), EndsWith("): \nhere(7): \n")));
}

TEST(Exception, traceShowsHowItWasBuilt) {
    ZOL_StackTraceMark::initialize();
    TraceCapture trace(ALL);
    ZOL_StackTraceMark mark("quiet", "here", 7);
    const ZOL_MsgString message(42, L"text");
    ZOL_Exception{message};
    // The source line in each trace prefix changes with any edit of the traced code, so the whole
    // prefix is cut down to "> ".
    const std::regex head("ffffffff zol-exception:[0-9]+ ");
    EXPECT_EQ(std::regex_replace(trace.text(), head, "> "),
              "> entering ZOL_Exception\n> stackTrace.data()=here(7): quiet\n\n"
              "> ZOL_CSTR(text_)=text\n> leaving ZOL_Exception\n");
    trace.clear();
    ZOL_Exception(message, ZOL_Exception::LOG_MESSAGE_ONLY, ZOL_Exception::TRACE_NONE);
    EXPECT_EQ(trace.text(), "");
}

TEST(Exception, recordCarriesTextAndLogModeOnly) {
    ZOL_StringSerialization written;
    ZOL_Exception(ZOL_MsgString(42, L"text"), ZOL_Exception::LOG_WITH_STACKTRACE)
        .serialize(written);
    ZOL_Exception read(ZOL_Exception::LOG_MESSAGE_ONLY);
    // The trace set here is still there after reading, and it is printed because the log mode from
    // the record replaces LOG_MESSAGE_ONLY. The number 42 does not travel, which leaves -1.
    read.setStackTrace(L"own");
    ZOL_StringSerialization stream(written.getData());
    read.deserialize(stream);
    EXPECT_EQ(read.getMessage().toAscii(), "text\nown");
    EXPECT_EQ(read.getMessage().getMessageId(), -1);
}

}  // namespace
