#include "library/base/zol-defaultlog.h"

#include <gtest/gtest.h>

#include "library/base/zol-reporter.h"
#include "tests/base/trace-capture.h"
#include "tests/recording-writer.h"

namespace {

class DefaultLog : public testing::Test {
protected:
    ~DefaultLog() noexcept override { ZOL_DefaultLog::cleanup(); }

    RecordingWriter* const writer = new RecordingWriter;
    ZOL_CountedPointer<ZOL_LogWriter> member = writer;
};

TEST_F(DefaultLog, everyMessageReachesTheWritersAndTheTraceOnce) {
    ZOL_DefaultLog::addToDefault(member);
    TraceCapture trace(COMM_MIN);
    ZOL_DefaultLog::writeMessage(ZOL_MsgString(1, L"PXL0001W careful"));
    ZOL_Reporter::writeError(ZOL_MsgString(0, L"from below"));
    EXPECT_EQ(writer->received, "warning: PXL0001W careful\nerror: from below\n");
    EXPECT_TRUE(
        std::regex_match(trace.text(), std::regex("ffffffff zol-defaultlog:\\d+ PXL0001W careful\n"
                                                  "ffffffff zol-defaultlog:\\d+ from below\n")))
        << trace.text();
}

TEST_F(DefaultLog, clearedWritersDoNotCountAnyMore) {
    ZOL_DefaultLog::addToDefault(member);
    ZOL_DefaultLog::writeError(ZOL_MsgString(1, L"before"));
    EXPECT_TRUE(ZOL_DefaultLog::getDefault()->containsError());
    ZOL_DefaultLog::clear();
    EXPECT_FALSE(ZOL_DefaultLog::getDefault()->containsError());
    ZOL_DefaultLog::writeError(ZOL_MsgString(1, L"after"));
    EXPECT_EQ(writer->received, "error: before\n");
}

TEST_F(DefaultLog, aFailingWriterCostsItsMessageOnly) {
    class FailingWriter : public ZOL_LogWriter {
        void writeInfo(const ZOL_MsgString&) override { throw 1; }
    };
    ZOL_DefaultLog::addToDefault(member);
    ZOL_DefaultLog::addToDefault(new FailingWriter);
    ZOL_DefaultLog::writeInfo(ZOL_MsgString(1, L"lost behind the first"));
    ZOL_DefaultLog::writeError(ZOL_MsgString(1, L"kept"));
    EXPECT_EQ(writer->received, "info: lost behind the first\nerror: kept\n");
}

TEST_F(DefaultLog, timeStampsSurviveClear) {
    ZOL_DefaultLog::doLogTimeStamp(true);
    ZOL_DefaultLog::clear();
    ZOL_DefaultLog::addToDefault(member);
    ZOL_DefaultLog::writeInfo(ZOL_MsgString(1, L"text"));
    ZOL_DefaultLog::doLogTimeStamp(false);
    EXPECT_NE(writer->received, "info: text\n");
}

}  // namespace
