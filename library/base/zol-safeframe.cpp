#include "library/base/zol-safeframe.h"

#include <sys/auxv.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <vector>

namespace {

// A list of what may stay is complete, one of what does harm never is: shells, Python, mount and
// the volume manager all take programs and settings from variables of their own. HOME is one of
// them: Python loads modules from below it.
constexpr std::string_view KEPT[] = {
    "IPCHECKTIMEOUT=", "KDR",   "KV7",   "LANG", "LC_",
    "ORACLE_",         "ORBY_", "TERM=", "TZ=",  "WAITING_TIME_FOR_PARALLEL_EXECUTION=",
};

bool isKept(std::string_view entry) {
    return std::any_of(std::begin(KEPT), std::end(KEPT), [&](std::string_view start) {
        return entry.substr(0, start.length()) == start;
    });
}

}  // namespace

bool ZOL_isSetUidRun() {
    return getauxval(AT_SECURE) != 0;
}

void ZOL_enterSafeFrame() {
    if (!ZOL_isSetUidRun())
        return;
    std::vector<char*> kept;
    for (char** entry = environ; *entry; ++entry)
        if (isKept(*entry))
            kept.push_back(*entry);
    clearenv();
    for (char* entry : kept)
        putenv(entry);
    setenv("PATH", "/usr/sbin:/usr/bin:/sbin:/bin", 1);
}
