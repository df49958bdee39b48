/*
 * Gives one check a path under -c and changes what lies there: nothing at all, an empty file, a
 * serialized number and at last a serialized layout. The first three must be refused, and the
 * layout must come back equal to the one written.
 */
#include "checker/zol-osinformationcheck.h"

#include "collectors/zol-collectoros.h"
#include "library/base/zol-number.h"
#include "library/base/zol-stringserialization.h"
#include "tests/failure.h"
#include "tests/run/called-with.h"
#include "tests/scratch.h"

namespace {

TEST(OsInformationCheck, refusesInputThatIsNoStorageLayout) {
    const ScratchDirectory scratch;
    const std::string input = scratch / "input";
    CalledWith params({"-c", input});
    ZOL_OsInformationCheck check(params);
    // Reads the file anew at each call, so one check can meet all the contents in turn.
    const auto read = [&] { check.readInput(); };
    EXPECT_TRUE(raises("PXL9201E", "zol-osinformationcheck", read));
    writeFile(input, "");
    EXPECT_TRUE(raises("PXL9201E", "zol-osinformationcheck", read));

    // A well-formed stream of another class gets its own message, which names the class found.
    const ZOL_Number number(7);
    ZOL_StringSerialization other;
    other.push(&number);
    writeFile(input, other.getData().data());
    EXPECT_TRUE(raises("PXL9206E", "ZOL_Number", read));

    const ZOL_CollectorOs layout(params);
    ZOL_StringSerialization stream;
    stream.push(&layout);
    writeFile(input, stream.getData().data());
    EXPECT_EQ(*check.readInput(), layout);
}

}  // namespace
