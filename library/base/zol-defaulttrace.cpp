#include "library/base/zol-defaulttrace.h"

#include <pthread.h>
#include <sys/time.h>
#include <unistd.h>

#include <cstdio>
#include <ctime>
#include <iomanip>
#include <new>
#include <string>
#include <string_view>

#include "library/base/zol-exceptionfamily.h"

// Everything here is initialised before any code runs and never destroyed, because static
// initialisers and destructors of other units trace as well.

namespace {

constexpr char SOURCE[] = "zol-defaulttrace";
constexpr char UNKNOWN_SOURCE[] = "unknown";

struct FlagName {
    const char* name;
    unsigned int flag;
};

// The rows come in pairs, the MAX flag first.
constexpr FlagName ALL_FLAGS[] = {
    {"FILEIO_MAX", FILEIO_MAX},
    {"FILEIO_MIN", FILEIO_MIN},
    {"COMPR_MAX", COMPR_MAX},
    {"COMPR_MIN", COMPR_MIN},
    {"MUX_MAX", MUX_MAX},
    {"MUX_MIN", MUX_MIN},
    {"RQV_MAX", RQV_MAX},
    {"RQV_MIN", RQV_MIN},
    {"ASYNC_MAX", ASYNC_MAX},
    {"ASYNC_MIN", ASYNC_MIN},
    {"APPLICATION_MAX", APPLICATION_MAX},
    {"APPLICATION_MIN", APPLICATION_MIN},
    {"SYSCALL_MAX", SYSCALL_MAX},
    {"SYSCALL_MIN", SYSCALL_MIN},
    {"COMM_MAX", COMM_MAX},
    {"COMM_MIN", COMM_MIN},
    {"DEADLOCK_MAX", DEADLOCK_MAX},
    {"DEADLOCK_MIN", DEADLOCK_MIN},
    {"PROLE_MAX", PROLE_MAX},
    {"PROLE_MIN", PROLE_MIN},
    {"BLAPI_MAX", BLAPI_MAX},
    {"BLAPI_MIN", BLAPI_MIN},
    {"EXTENDED", EXTENDED},
    {"SOCKET_DATA", SOCKET_DATA},
};

bool ownsTraceStream = false;
long maxTraceSize = 50L << 30;
ZOL_CString* commandLine = nullptr;
std::ostream* standardTraceStream = nullptr;
unsigned int standardCtx = 0;

std::ostream& traceLine() {
    return ZOL_DefaultTrace::writeTrace(0, UNKNOWN_SOURCE, 0);
}

std::ostream& endLine(std::ostream& stream) {
    return stream << ZOL_DefaultTrace::ENDL << std::endl;
}

void closeTraceStream() {
    if (ownsTraceStream)
        delete ZOL_DefaultTrace::mTraceStream;
    ownsTraceStream = false;
    ZOL_DefaultTrace::mTraceStream = nullptr;
}

bool isSecret(std::string_view variable) {
    std::string name(variable.substr(0, variable.find('=')));
    for (char& c : name)
        c = upperCase(c);
    for (const char* word : {"PASSW", "SECRET", "TOKEN", "CREDENTIAL"})
        if (name.find(word) != std::string::npos)
            return true;
    constexpr std::string_view ENDING = "_PWD";
    return name.size() >= ENDING.size() &&
           name.compare(name.size() - ENDING.size(), ENDING.size(), ENDING) == 0;
}

// The trace file may be readable for others than the user whose environment this is.
void writeEnvironment(std::ostream& stream) {
    stream << "----- ENVIRONMENT -----" << std::endl;
    for (char** entry = environ; entry && *entry; ++entry) {
        std::string_view variable = *entry;
        if (isSecret(variable))
            stream << variable.substr(0, variable.find('=')) << "=********\n";
        else
            stream << variable << '\n';
    }
    stream << "----- END ENVIRONMENT -----" << std::endl;
}

void writeHeader() {
    time_t now = time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    char text[64];
    if (strftime(text, sizeof text, "%c", &local) == 0)
        text[0] = '\0';
    traceLine() << "trace started at " << text << endLine;
    if (commandLine)
        traceLine() << "command=" << *commandLine << endLine;
    writeEnvironment(*ZOL_DefaultTrace::mTraceStream);
}

}  // namespace

std::atomic<bool> ZOL_DefaultTrace::mCanTrace{false};
std::atomic<unsigned int> ZOL_DefaultTrace::mCtx{0};
std::ostream* ZOL_DefaultTrace::mTraceStream = nullptr;
ZOL_Mutex ZOL_DefaultTrace::mTraceMutex;

ZOL_TraceLine::ZOL_TraceLine(unsigned int flag, const char* file, int line)
    : mGuard(ZOL_DefaultTrace::mTraceMutex),
      stream(ZOL_DefaultTrace::writeTrace(flag, file, line)) {}

ZOL_TraceLine::~ZOL_TraceLine() noexcept(false) {
    stream << endLine;
}

void ZOL_DefaultTrace::writeTrace(unsigned int flag, const char* file, int line, const char* text) {
    const ErrnoGuard errnoGuard;
    const KeepThread keepThread;
    try {
        ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
        if (mTraceStream)
            writeTrace(flag, file, line) << text << endLine;
    } catch (...) {
    }
}

std::ostream& ZOL_DefaultTrace::writeTrace(unsigned int flag, const char* file, int line) {
    return writeTrace(flag) << file << ':' << line << ' ';
}

std::ostream& ZOL_DefaultTrace::writeTrace(unsigned int flag) {
    const ErrnoGuard errnoGuard;
    if (!mTraceStream)
        return getNullTrace();
    if (mTraceStream->tellp() > maxTraceSize)
        mTraceStream->seekp(0);
    return *mTraceStream << timeStamp() << ' ' << std::setw(5) << std::hex << flag << " ("
                         << pthread_self() << ") " << std::dec;
}

ZOL_CString ZOL_DefaultTrace::timeStamp() {
    timeval now;
    gettimeofday(&now, nullptr);
    tm local{};
    localtime_r(&now.tv_sec, &local);
    char text[64];
    snprintf(text, sizeof text, "%02d:%02d:%02d.%03ld", local.tm_hour, local.tm_min, local.tm_sec,
             now.tv_usec / 1000);
    return text;
}

std::ostream& ZOL_DefaultTrace::getNullTrace() {
    static std::ostream& nullTrace = *new std::ostream(nullptr);
    return nullTrace;
}

void ZOL_DefaultTrace::setTraceStream(std::ostream* stream, bool owned) {
    const KeepThread keepThread;
    ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
    try {
        if (mCanTrace) {
            traceLine() << "got new stream - close this one" << endLine;
            if (stream != mTraceStream)
                closeTraceStream();
        }
        mTraceStream = stream;
        ownsTraceStream = owned;
        mCanTrace = true;
        if (stream)
            writeHeader();
    } catch (...) {
    }
}

void ZOL_DefaultTrace::setContext(unsigned int mask) {
    ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
    mCtx = mask;
    if (!mCanTrace)
        return;
    traceLine() << "flags: " << getTraceFlagsString() << endLine;
    traceLine() << "numerical flags: " << std::hex << mask << endLine;
}

void ZOL_DefaultTrace::endTrace() {
    // Before the mutex is taken: its message goes through the logs, which trace it in their turn.
    if (!hasStandardTrace())
        dumpMemoryLeaks();

    const KeepThread keepThread;
    ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
    if (standardTraceStream) {
        setTraceStream(standardTraceStream, false);
        setContext(standardCtx);
        return;
    }
    if (!mCanTrace)
        return;
    try {
        traceLine() << "Trace ended at " << timeStamp() << endLine;
        closeTraceStream();
    } catch (...) {
    }
    mCanTrace = false;
}

void ZOL_DefaultTrace::setStandardTrace(std::ostream* stream, unsigned int mask) {
    ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
    standardTraceStream = stream;
    standardCtx = mask;
    if (stream && !mCanTrace) {
        setTraceStream(stream, false);
        setContext(mask);
    }
}

bool ZOL_DefaultTrace::hasStandardTrace() {
    ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
    return standardTraceStream != nullptr;
}

void ZOL_DefaultTrace::setMaxTraceSize(long size) {
    ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
    maxTraceSize = size;
}

void ZOL_DefaultTrace::registerCommandlineArguments(int count, const char* const* arguments) {
    ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
    try {
        ZOL_CString text;
        for (int i = 0; i < count; ++i)
            text.append(" \"").append(arguments[i]).append("\"");
        if (commandLine)
            *commandLine = text;
        else
            commandLine = new ZOL_CString(text);
    } catch (const std::bad_alloc&) {
        throw ZOL_OutOfMemoryException(SOURCE, __LINE__);
    }
}

ZOL_CString ZOL_DefaultTrace::getTraceFlagsString() {
    const unsigned int mask = mCtx;
    if (mask == ALL)
        return "ALL";
    ZOL_CString names;
    for (size_t row = 0; row < std::size(ALL_FLAGS); ++row) {
        if ((ALL_FLAGS[row].flag & mask) == 0)
            continue;
        names.append(ALL_FLAGS[row].name).append(" ");
        // MAX says everything that MIN says.
        if (row % 2 == 0)
            ++row;
    }
    return names;
}
