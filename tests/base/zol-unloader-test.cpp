#include "library/base/zol-unloader.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

namespace {

void sayGoodbye() {
    std::fputs("goodbye;", stderr);
    throw 1;
}

// This unit and the unloader's own both have one.
TEST(Unloader, runsTheRegisteredFunctionOnceAtExitAndSurvivesItsFailure) {
    EXPECT_EXIT(
        {
            ZOL_Unloader::setFini(sayGoodbye);
            std::exit(0);
        },
        testing::ExitedWithCode(0), "^goodbye;$");
}

}  // namespace
