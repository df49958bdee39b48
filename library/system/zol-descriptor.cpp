#include "library/system/zol-descriptor.h"

#include <cerrno>

#include "library/system/zol-system.h"
#include "library/system/zol-timelimit.h"

ZOL_CString ZOL_Descriptor::pathOf(int descriptor) {
    return "/proc/self/fd/" + ZOL_System::toCString(descriptor);
}

bool ZOL_Descriptor::lock(int descriptor, unsigned long seconds, int kind) {
    const ZOL_TimeLimit limit = ZOL_TimeLimit::ofSeconds(seconds);
    while (TEMP_FAILURE_RETRY(::flock(descriptor, kind | LOCK_NB)) != 0) {
        if (errno != EWOULDBLOCK || limit.hasPassed())
            return false;
        ZOL_System::sleep(10);
    }
    return true;
}
