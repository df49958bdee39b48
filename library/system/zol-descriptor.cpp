#include "library/system/zol-descriptor.h"

#include "library/system/zol-system.h"

ZOL_CString ZOL_Descriptor::pathOf(int descriptor) {
    return "/proc/self/fd/" + ZOL_System::toCString(descriptor);
}
