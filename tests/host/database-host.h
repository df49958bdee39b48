// A host with one of the sample databases, on which the product's tooling makes its checks. A test
// tells only what is different there, in the words of sample/database-host:
//
//     describe("sound", "group datavg\nvolume log /home/db/log xfs\n");
//     EXPECT_EQ(check("validate_volumegroup_layout").output, "FALSE\n");
#pragma once

#include <gtest/gtest.h>

#include "tests/host/private-host.h"
#include "tests/host/program.h"
#include "tests/scratch.h"

class DatabaseHost : public testing::Test {
protected:
    static void SetUpTestSuite() {
        if (geteuid() == 0)
            enterPrivateHost("kv7prd:1500");
    }
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        std::filesystem::create_directory("/home/run");
        setenv("KDRXRBENVIRONMENT", "/home/run/state", 1);
    }
    void TearDown() override { unsetenv("KDRXRBENVIRONMENT"); }

    // Begins a series of checks, which finds nothing of the one before.
    static void describe(const std::string& sample, const std::string& changes = "") {
        const std::string samples = HOST_DIR "/../../sample/";
        writeFile("/home/run/changes", changes);
        const std::string command = samples + "database-host " INSTALLED "/.. " + samples + sample;
        if (std::system((command + " /home/run/changes").c_str()) != 0)
            throw std::runtime_error("no such host");
        std::filesystem::remove("/home/run/state");
        check("print_start_message");
    }

    static Result check(const std::string& function, const std::string& user = "kv7prd") {
        writeFile("/home/run/check.log", "");
        return runCommand("/home/hostready/hostreadybin -l /home/run/check.log -u " + user +
                          " -f " + function);
    }
    // What the last check has written.
    static std::string log() { return readFile("/home/run/check.log"); }
};
