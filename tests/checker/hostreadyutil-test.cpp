#include "checker/hostreadyutil.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-time.h"
#include "tests/run/called-with.h"
#include "tests/scratch.h"

namespace {

// The log may lie among the files of the database owner. He can give one of root's programs there
// the name of the next trace, and others may write to a trace.
TEST(HostreadyUtil, letsNobodyChangeAProgramOfRoot) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    const ScratchDirectory scratch;
    CalledWith params({"-l", scratch / "check.log", "-f", "get_fs_type", "-t"});
    const ZOL_Time start;
    const std::string trace =
        scratch / ("hostreadybin." + ZOL_System::getHostname() + ".get_fs_type." +
                   start.asString("%Y%m%d%H%M%S").data() + ".trace")
                      .data();
    writeFile(trace, "program");
    chmod(trace.c_str(), 04755);
    HostreadyUtil::initTrace(params, start);
    ZOL_DefaultTrace::endTrace();
    ASSERT_EQ(params.getTraceFile(), trace.c_str());
    struct stat status;
    stat(trace.c_str(), &status);
    EXPECT_EQ(status.st_mode & 07777, 0666u);
}

}  // namespace
