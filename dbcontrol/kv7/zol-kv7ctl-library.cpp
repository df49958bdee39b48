#include <dlfcn.h>
#include <unistd.h>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7library.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

void* moduleStart = nullptr;

const struct {
    const char* name;
    int code;
    void (*bind)(void* address);
} ENTRIES[] = {
#define BIND(pointer, name, code) {#name, code, [](void* address) { pointer.bind(address); }},
    ZOL_KV7_ENTRIES(BIND)
#undef BIND
};

// The library runs with all that the process can do or get back, and its owner put it there.
void requireOwnRights() {
    uid_t real, effective, saved;
    getresuid(&real, &effective, &saved);
    if (effective != real || saved != real)
        throw ZOL_IllegalStateException(
            L"the KV7 client library must not be loaded with borrowed rights", SOURCE, __LINE__);
}

}  // namespace

void ZOL_KV7Ctl::InitializeLib() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mLibraryPath.data());
    if (mLibraryPath.isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6801, "HVT6801E"));
    requireOwnRights();
    LibLoad();
    const int missing = LibSymbols();
    if (missing != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6804, "HVT6804E", mLibraryPath.data(),
                                                      ZOL_System::toCString(missing).data()));
}

void ZOL_KV7Ctl::LibLoad() {
    ZOL_OPERATION(APPLICATION_MIN);
    moduleStart = dlopen(mLibraryPath.data(), RTLD_NOW);
    if (!moduleStart)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6802, "HVT6802E", mLibraryPath.data(), dlerror()));
}

// Gives the code of the first entry point that is missing, or 0.
int ZOL_KV7Ctl::LibSymbols() {
    ZOL_OPERATION(APPLICATION_MIN);
    for (const auto& entry : ENTRIES) {
        void* address = dlsym(moduleStart, entry.name);
        entry.bind(address);
        if (!address)
            return entry.code;
    }
    return 0;
}

void ZOL_KV7Ctl::LibUnLoad() {
    ZOL_OPERATION(APPLICATION_MIN);
    for (const auto& entry : ENTRIES)
        entry.bind(nullptr);
    if (!moduleStart || dlclose(moduleStart) != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6826, "HVT6826E", mLibraryPath.data()));
    moduleStart = nullptr;
}
