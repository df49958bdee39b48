// Ends the process when the program itself is wrong, in every kind of build. For broken links and
// invalid handles; what users or files can cause is reported by a result.
#pragma once

#include <cstdio>
#include <cstdlib>

// Needs the file's SOURCE constant.
#define REQUIRE(condition) \
    ((condition) ? static_cast<void>(0) : requirementFailed(SOURCE, __LINE__, #condition))

[[noreturn]] inline void requirementFailed(const char* file, int line, const char* condition) {
    std::fprintf(stderr, "%s:%d: Assertion '%s' failed.\n", file, line, condition);
    std::abort();
}
