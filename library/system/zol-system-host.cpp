#include <unistd.h>

#include <chrono>
#include <climits>
#include <thread>

#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-system-host";

}  // namespace

// Signals do not shorten it.
void ZOL_System::sleep(unsigned long milliseconds) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void ZOL_System::sleepDependentOnEnvVar(unsigned long milliseconds, const ZOL_CString& variable) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "defaultSleepTime=" << milliseconds);
    ZOL_TRACE(APPLICATION_MIN, "sleepTimeEnvironmentVariableName.data()=" << variable);
    if (hasenv(variable))
        milliseconds = atoUINT64(getenv(variable).data(), 10);
    ZOL_TRACE(APPLICATION_MIN, "Sleeping for: " << milliseconds << " ms");
    sleep(milliseconds);
}

ZOL_CString ZOL_System::getHostname() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    char name[HOST_NAME_MAX + 1];
    return gethostname(name, sizeof(name)) == 0 ? name : "unknown";
}

long ZOL_System::getMemorySizeInBytes() {
    ZOL_OPERATION(APPLICATION_MIN);
    return sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE);
}

tm ZOL_System::getLocalTime() {
    const std::time_t now = std::time(nullptr);
    tm fields = {};
    localtime_r(&now, &fields);
    return fields;
}

ZOL_CString ZOL_System::getPasswordFromConsole() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    return getpass("");
}
