/*
 * Runs check_storage_ip of the installed program once for each row of a table and compares its
 * output, exit code and log with that row. The rows vary the address, the port and the timeout.
 */
#include <gtest/gtest.h>

#include <string>

#include "tests/host/program.h"
#include "tests/listener.h"
#include "tests/places.h"
#include "tests/scratch.h"

namespace {

TEST(CheckStorageIp, tellsWhetherAndWhyNot) {
    const Listener listener;
    const ClosedPort closed;
    const SilentListener silent;
    // An int, because one row adds 65536 to it, which a 16-bit type could not hold.
    const int port = listener.port();
    const struct {
        const char* address;
        int port;
        const char* timeout;
        const char* output;
        const char* message;
        const char* reason;
    } cases[] = {
        {"localhost", port, "", "TRUE\n", "", ""},
        {"127.0.0.1", port, "-1", "TRUE\n", "", ""},
        {"127.0.0.1", closed.port(), "", "FALSE\n", "PXL9085E", "Connection refused"},
        {"127.0.0.1", silent.port(), "1", "FALSE\n", "PXL9085E", "PXL9308E"},
        // A port has 16 bits, and these have the same ones.
        {"127.0.0.1", port + 65536, "", "FALSE\n", "PXL9085E", "PXL9206E"},
        {"''", port, "", "ERROR\n", "PXL0364E", "-s"},
        {"127.0.0.1", port, "99999999999999999999", "ERROR\n", "PXL9208E", "out of range"},
    };
    for (const auto& c : cases) {
        const ScratchDirectory scratch;
        const std::string file = scratch / "log";
        // The address goes into the shell line without quotes, so the row with '' hands over an
        // empty argument instead of none.
        const Result run =
            runCommand("IPCHECKTIMEOUT=" + std::string(c.timeout) +
                       " '" INSTALLED "/hostreadybin' -f check_storage_ip -u root -l " + file +
                       " -s " + c.address + " -p " + std::to_string(c.port));
        const std::string log = readFile(file);
        EXPECT_EQ(run.output, c.output) << log;
        // Only TRUE gives 0; FALSE and ERROR both give 1.
        EXPECT_EQ(run.exitCode, run.output == "TRUE\n" ? 0 : 1) << log;
        EXPECT_NE(log.find(c.message), log.npos) << log;
        EXPECT_NE(log.find(c.reason), log.npos) << log;
    }
}

}  // namespace
