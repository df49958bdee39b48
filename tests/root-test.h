// For tests that only root can make, most of them on a private host. Others skip them.
#pragma once

#include <gtest/gtest.h>

#include "sample/private-host.h"

class RootTest : public testing::Test {
protected:
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
    }
};
