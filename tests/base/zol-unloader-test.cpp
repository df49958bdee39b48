#include "library/base/zol-unloader.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

namespace {

void sayGoodbye() {
    std::fputs("goodbye;", stderr);
    throw 1;
}

TEST(Unloader, runsTheRegisteredFunctionOnceAndSurvivesItsFailure) {
    EXPECT_EXIT(
        {
            ZOL_Unloader::setFini(sayGoodbye);
            { ZOL_Unloader first; }
            { ZOL_Unloader second; }
            std::fputs("end", stderr);
            std::_Exit(0);
        },
        testing::ExitedWithCode(0), "^goodbye;end$");
}

}  // namespace
