#include <unistd.h>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-file.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-system-arguments";

void requireArguments() {
    if (!ZOL_System::hasInstallDirectory())
        throw ZOL_IllegalStateException(L"ZOL_System::setArgs needs to be called in advance",
                                        SOURCE, __LINE__);
}

void traceArguments(int argc, const ZOL_CString& executable) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, argc);
    ZOL_TRACE_VALUE(APPLICATION_MIN, optind);
    ZOL_TRACE_VALUE(APPLICATION_MIN, executable.data());
}

[[noreturn]] void throwNotFound(const ZOL_CString& executable) {
    throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(9010, "HVT9010E", executable.data()));
}

// Where the shell found a program that was called by its bare name.
ZOL_CString searchExecutable(const ZOL_CString& name) {
    ZOL_CTokenizer directories(ZOL_System::getenv("PATH") + ":.");
    for (ZOL_CString directory = directories(":"); !directory.isNull();
         directory = directories(":")) {
        const ZOL_CString candidate =
            ZOL_System::getFullPathName(name, ZOL_System::getFullPathName(directory));
        if (access(candidate.data(), X_OK) == 0 && !ZOL_System::doesDirExist(candidate))
            return candidate;
    }
    throwNotFound(name);
}

}  // namespace

int ZOL_System::mArgc = 0;
char** ZOL_System::mArgv = nullptr;

ZOL_System& ZOL_System::operator=(const ZOL_System& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

void ZOL_System::setArgs(int argc, char** argv) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_LockGuard<ZOL_Mutex> lock(envMutex());
    mArgc = argc;
    mArgv = argv;
    traceArguments(argc, argv ? argv[0] : nullptr);
}

char* ZOL_System::getArg(int index) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    requireArguments();
    ZOL_TRACE(APPLICATION_MIN, "arg=" << index);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mArgc);
    if (index < 0 || index >= mArgc)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return mArgv[index];
}

void ZOL_System::getArgs(int& argc, char**& argv) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    requireArguments();
    argc = mArgc;
    argv = mArgv;
    traceArguments(argc, argv[0]);
}

bool ZOL_System::hasInstallDirectory() {
    return mArgv != nullptr && mArgc != 0;
}

ZOL_CString ZOL_System::getInstallPath() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_LockGuard<ZOL_Mutex> lock(envMutex());
    requireArguments();
    const ZOL_CString executable = mArgv[0];
    // Argument 0 is the caller's word. The libraries that a set-uid run loads lie beside the
    // program that the system has started.
    if (ZOL_isSetUidRun()) {
        const ZOL_CString started = ZOL_File::symLink("/proc/self/exe");
        if (started.isNull())
            throwNotFound(executable);
        return started;
    }
    return executable.first('/') >= 0 ? getFullPathName(executable) : searchExecutable(executable);
}

ZOL_CString ZOL_System::getInstallDirectory() {
    return ZOL_isSetUidRun() ? ZOL_startedDirectory() : dirname(getInstallPath());
}

ZOL_CString ZOL_System::getBinaryName() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    return basename(ZOL_File::realpath(getInstallPath()), "");
}
