/*
 * Names an open descriptor by its path under /proc: 7 gives "/proc/self/fd/7".
 */
#include "library/base/zol-descriptor.h"

#include "library/base/zol-system.h"

ZOL_CString ZOL_Descriptor::path() const {
    return "/proc/self/fd/" + ZOL_System::toCString(mDescriptor);
}
