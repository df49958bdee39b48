#include <unistd.h>

#include <cerrno>
#include <cstdlib>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-system-environment";

}  // namespace

ZOL_Mutex& ZOL_System::envMutex() {
    static ZOL_Mutex mutex;
    return mutex;
}

ZOL_CString ZOL_System::getenv(const ZOL_CString& name) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_System::getenv(" << name << ")");
    ZOL_LockGuard<ZOL_Mutex> lock(envMutex());
    return ::getenv(name.data());
}

ZOL_WString ZOL_System::getenv(const ZOL_WString& name) {
    return ZOL_WString(getenv(name.toAscii()), ZOL_WString::ascii);
}

bool ZOL_System::hasenv(const ZOL_CString& name) {
    ZOL_LockGuard<ZOL_Mutex> lock(envMutex());
    return ::getenv(name.data()) != nullptr;
}

bool ZOL_System::hasenv(const ZOL_WString& name) {
    return hasenv(name.toAscii());
}

void ZOL_System::setenv(const ZOL_CString& name, const ZOL_CString& value) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    ZOL_LockGuard<ZOL_Mutex> lock(envMutex());
    if (::setenv(name.data(), value.data(), true) == 0)
        return;
    if (errno == ENOMEM)
        throw ZOL_OutOfMemoryException(SOURCE, __LINE__);
    throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
}

ZOL_WString ZOL_System::dumpenv() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    ZOL_LockGuard<ZOL_Mutex> lock(envMutex());
    ZOL_CString entries;
    for (char** entry = environ; entry && *entry; ++entry)
        entries.append(*entry).append('\n');
    return ZOL_WString(entries, ZOL_WString::ascii);
}
