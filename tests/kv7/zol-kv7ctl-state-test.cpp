#include <time.h>

#include <cerrno>

#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"

namespace {

// While it is set, sleeping only adds to it.
long* sleptSeconds = nullptr;

class Kv7State : public DescribedKv7 {};

}  // namespace

extern "C" int nanosleep(const timespec* duration, timespec* rest) {
    if (sleptSeconds) {
        *sleptSeconds += duration->tv_sec;
        return 0;
    }
    errno = clock_nanosleep(CLOCK_REALTIME, 0, duration, rest);
    return errno == 0 ? 0 : -1;
}

TEST_F(Kv7State, isComparedWithTheExpectedOne) {
    const std::tuple<const char*, bool, bool, const char*> cases[] = {
        {"running yes", true, true, ""},
        {"running yes", false, false, "error: PXL1068E"},
        {"running no", true, false, "error: PXL1069E"},
        {"running no", false, true, ""},
    };
    for (const auto& [state, isExpected, isAsExpected, message] : cases) {
        describe(std::string("instance kv7prd\n") + state);
        EXPECT_EQ(control()->isRunning(isExpected), isAsExpected);
        EXPECT_EQ(logged().substr(0, 15), message);
    }
}

TEST_F(Kv7State, changesWhenTheInstanceIsFree) {
    describe(R"(
instance kv7prd
running no
tool kv7start print "SQL6036N another start is in progress" exit 8 once yes
)");
    long slept = 0;
    sleptSeconds = &slept;
    ZOL_CString output;
    const auto control = this->control();
    for (const char* action : {"start", "start", "Start", "stop"})
        control->doInstance(action, output);
    sleptSeconds = nullptr;
    EXPECT_EQ(slept, 5);
    EXPECT_EQ(calls(), "kv7start\nkv7start\nkv7start\nkv7stop\nkv7stop\n");
    const std::string messages = logged();
    for (const char* message : {"PXL6521I", "PXL6529I", "PXL6525I", "warning: PXL6526W"})
        EXPECT_NE(messages.find(message), std::string::npos) << message;
}

TEST_F(Kv7State, keepsTheOutputOfAToolThatFails) {
    describe("instance kv7prd\ntool kv7stop print 'disk full' exit 4\n");
    const auto control = this->control();
    ZOL_CString output;
    EXPECT_TRUE(raises("PXL6527E", "", [&] { control->doInstance("stop", output); }));
    EXPECT_EQ(output, "disk full\n");
    EXPECT_NE(logged().find("disk full"), std::string::npos);
}
