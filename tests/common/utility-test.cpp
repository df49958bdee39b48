// Result codes, timers and code sets.
#include <gtest/gtest.h>

#include <cerrno>
#include <cstring>
#include <cwchar>

#include "cu/tlvcmcvt.h"
#include "tests/common/trace.h"
#include "unx/pserrno.h"
#include "ut/timer.h"

namespace {

class ResultCodes : public TraceFixture {};

TEST_F(ResultCodes, standForSystemErrors) {
    trBegin(file.c_str(), 0);
    trEnable("FILEOPS -PREFIX -TIMESTAMP", 1);
    const struct {
        int error;
        const char* call;
        int rc;
        const char* trace;
    } cases[] = {
        {EACCES, "open", 106, "TransErrno: Received error from open, errno = 13, rc = 106\n"},
        {EDQUOT, "open", 431, "TransErrno: Received error from open, errno = 122, rc = 431\n"},
        {ESPIPE, "write", 815, "TransErrno: Received error from write, errno = 29, rc = 815\n"},
        {ESPIPE, "open", 131,
         "TransErrno: Unexpected error from open, errno = 29\n"
         "TransErrno: Received error from open, errno = 29, rc = 131\n"},
        {ENOENT, "read", 104, ""},
        {500, "open", 131, "TransErrno: Larger than errno in open, errno = 500\n"},
        {-1, "open", 131, "TransErrno: Larger than errno in open, errno = -1\n"},
    };
    for (const auto& each : cases) {
        const std::size_t before = traced().size();
        EXPECT_EQ(psTransErrno(each.error, each.call), each.rc);
        EXPECT_EQ(traced().substr(before), each.trace);
    }
}

TEST_F(ResultCodes, ofUnknownErrorsCanBeRemapped) {
    EXPECT_EQ(TransErrno(EOVERFLOW, "open"), 434);
    EXPECT_EQ(TransErrno(ENOTTY, "open"), 131);
    trProcTestFlags("CONTINUEWITHUNKNOWNRC:25");
    EXPECT_EQ(TransErrno(ENOTTY, "open"), 106);
    EXPECT_EQ(TransErrno(EOVERFLOW, "open"), 106);
    EXPECT_EQ(TransErrno(EIO, "open"), 164);
}

TEST(Timer, popsOnlyWhenItsTimeHasCome) {
    void* const timer = dsCreateTimer();
    EXPECT_EQ(dsTimeRemaining(timer), 0);
    dsStartTimer(timer, 0);
    EXPECT_EQ(dsHasTimerPopped(timer), 0);
    dsStartTimer(timer, 1000);
    EXPECT_GT(dsTimeRemaining(timer), 900);
    EXPECT_EQ(dsHasTimerPopped(timer), 0);
    EXPECT_EQ(dsTimeRemaining(dsStopTimer(timer)), 0);
    dsDestroyTimer(timer);

    timeval later = {100, 500000};
    const timeval earlier = {200, 0};
    EXPECT_EQ(SubTod(&later, &earlier), 86300.5 * 1e6);
    unsigned int hours;
    unsigned int minutes;
    unsigned int seconds;
    dsFormatTime(90061.9, &hours, &minutes, &seconds);
    EXPECT_EQ(hours * 10000 + minutes * 100 + seconds, 250101u);
}

TEST(Sleep, tellsItsCallbackWhatHappens) {
    struct Told {
        std::string events;
        std::size_t stopAt;
    };
    const auto callback = [](std::uint16_t event, void*, void* context) {
        Told& told = *static_cast<Told*>(context);
        told.events += std::to_string(event);
        return told.events.size() == told.stopAt ? QRX_STOP : 0;
    };
    Told told = {"", 2};
    EXPECT_EQ(qrxSleep(0, callback, &told), 0);
    EXPECT_EQ(told.events, "013");
    told = {"", 5};
    EXPECT_EQ(qrxSleep(1000, callback, &told), 0);
    EXPECT_EQ(told.events, "012513");
}

TEST(CodeSet, ofAMainframeIsTranslatedThereAndBack) {
    char text[] = "Az [^] 09\n";
    Cvt2ServerCS(1, text, sizeof text);
    EXPECT_STREQ(text, "Az [^] 09\n");
    Cvt2ServerCS(CS_EBCDIC, text, sizeof text);
    EXPECT_STREQ(text, "\xC1\xA9\x40\xAD\x5F\xBD\x40\xF0\xF9\x15");
    Cvt2ClientCS(CS_EBCDIC, text, sizeof text);
    EXPECT_STREQ(text, "Az [^] 09\n");
    for (int byte = 0; byte < 256; ++byte)
        EXPECT_EQ(ebcdictoascii[asciitoebcdic[byte]], byte == 0xB4 ? '\n' : byte);
}

TEST(CodeSet, ofWideTextIsBigEndianOutside) {
    wchar_t text[10000] = L"A\u20AC";
    Cvt2NfUcs(text);
    EXPECT_EQ(std::memcmp(text, "\0A\x20\xAC\0\0", 6), 0);
    Cvt2PsUcs(text);
    EXPECT_STREQ(text, L"A\u20AC");
    Cvt2LocalUcs(text);
    EXPECT_STREQ(text, L"\u4100\uAC20");
    Cvt2LocalUcs(nullptr);

    const std::wstring longer(9999, L'x');
    std::wcscpy(text, longer.c_str());
    Cvt2NfUcs(text);
    Cvt2PsUcs(text);
    EXPECT_EQ(text, longer);
}

}  // namespace
