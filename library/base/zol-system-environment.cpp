#include <cstdlib>

#include "library/base/zol-system.h"

ZOL_Mutex& ZOL_System::envMutex() {
    static ZOL_Mutex mutex;
    return mutex;
}

bool ZOL_System::hasenv(const ZOL_CString& name) {
    ZOL_LockGuard<ZOL_Mutex> lock(envMutex());
    return ::getenv(name.data()) != nullptr;
}

bool ZOL_System::hasenv(const ZOL_WString& name) {
    return hasenv(name.toAscii());
}
