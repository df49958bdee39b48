/*
 * Checks that a log writer passes texts on unchanged and right away, and remembers which kinds it
 * has seen. A memory stream serves as both log and trace, so one buffer shows the order of the
 * two.
 */
#include "library/system/zol-filelogwriter.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

namespace {

TEST(FileLogWriter, writesTextsAsTheyAreAndAtOnce) {
    char* log = nullptr;
    size_t length = 0;
    std::FILE* file = open_memstream(&log, &length);
    {
        ZOL_FileLogWriter writer(L"PXL", 4, file, file);
        writer.writeMessage(ZOL_MsgString(1, L"PXL0001W no line end;"));
        writer.writeTrace(L"100%s\n");
        // A memory stream brings its buffer up to date only on a flush or close, so finding the
        // text while the writer is still open proves the flush.
        EXPECT_STREQ(log, "PXL0001W no line end;100%s\n");
        EXPECT_TRUE(writer.containsWarning() && writer.containsTrace());
        EXPECT_FALSE(writer.containsError() || writer.containsInfo());
    }
    free(log);

    ZOL_FileLogWriter silent(L"PXL", 4, nullptr, nullptr);
    silent.writeError(ZOL_MsgString(1, L"nowhere"));
    EXPECT_TRUE(silent.containsError());
    EXPECT_FALSE(silent.isLogging() || silent.isTracing());
}

TEST(FileLogWriter, losesNoMessageOnAFullDisk) {
    // Each flush to /dev/full fails with "no space left", so the message has to turn up on stderr
    // instead.
    ZOL_FileLogWriter writer(L"PXL", 4, std::fopen("/dev/full", "a"), nullptr);
    for (const wchar_t* text : {L"PXL0001E first\n", L"PXL0001E second\n"}) {
        testing::internal::CaptureStderr();
        writer.writeMessage(ZOL_MsgString(1, text));
        EXPECT_EQ(testing::internal::GetCapturedStderr(), ZOL_WString(text).toAscii().data());
    }
}

}  // namespace
