#include "library/system/zol-descriptor.h"

#include <sys/file.h>

#include <cerrno>

#include "library/system/zol-system.h"
#include "library/system/zol-timelimit.h"

ZOL_CString ZOL_Descriptor::pathOf(int descriptor) {
    return "/proc/self/fd/" + ZOL_System::toCString(descriptor);
}

bool ZOL_Descriptor::lock(int descriptor) {
    const ZOL_TimeLimit limit(1000);
    while (TEMP_FAILURE_RETRY(::flock(descriptor, LOCK_EX | LOCK_NB)) != 0) {
        if (errno != EWOULDBLOCK || limit.hasPassed())
            return false;
        ZOL_System::sleep(10);
    }
    return true;
}
