// The diagnostic trace of the process: one stream, one mask of flags, one recursive mutex around
// every line. Nothing here fails towards its caller, and everything works from the first static
// initialiser to the last destructor.
//
//     ZOL_TRACE(APPLICATION_MIN, "mount point=" << mountPoint);
//
// A statement is formatted only when its flag is traced. It names its source by the constant SOURCE
// of the file. A flag of several bits is traced when the mask has any of them. Callers can trace
// between a failed call and the look at its errno.
#pragma once

#include <atomic>
#include <iosfwd>
#include <ostream>

#include "cu/errno-guard.h"
#include "library/base/zol-mutex.h"
#include "library/base/zol-wstring.h"
#include "unx/keepthread.h"

enum ZOL_TraceFlag : unsigned int {
    FILEIO_MIN = 0x1,
    FILEIO_MAX = 0x2,
    COMPR_MIN = 0x4,
    COMPR_MAX = 0x8,
    MUX_MIN = 0x10,
    MUX_MAX = 0x20,
    RQV_MIN = 0x40,
    RQV_MAX = 0x80,
    ASYNC_MIN = 0x100,
    ASYNC_MAX = 0x200,
    APPLICATION_MIN = 0x400,
    APPLICATION_MAX = 0x800,
    SYSCALL_MIN = 0x1000,
    SYSCALL_MAX = 0x2000,
    COMM_MIN = 0x4000,
    COMM_MAX = 0x8000,
    DEADLOCK_MIN = 0x10000,
    DEADLOCK_MAX = 0x20000,
    PROLE_MIN = 0x40000,
    PROLE_MAX = 0x80000,
    BLAPI_MIN = 0x100000,
    BLAPI_MAX = 0x200000,
    EXTENDED = 0x1000000,
    SOCKET_DATA = 0x2000000,
    ALL = 0xFFFFFFFF
};

class ZOL_DefaultTrace {
public:
    static std::atomic<bool> mCanTrace;
    static std::atomic<unsigned int> mCtx;
    static std::ostream* mTraceStream;
    static ZOL_Mutex mTraceMutex;
    static constexpr char ENDL[] = "";

    static bool isTraced(unsigned int flag) {
        return mCanTrace.load(std::memory_order_relaxed) &&
               (mCtx.load(std::memory_order_relaxed) & flag) != 0;
    }

    // Writes a whole line.
    static void writeTrace(unsigned int flag, const char* file, int line, const char* text);
    // Write the head of a line and return the stream for its items; the caller holds mTraceMutex.
    static std::ostream& writeTrace(unsigned int flag, const char* file, int line);
    static std::ostream& writeTrace(unsigned int flag);
    static ZOL_CString timeStamp();
    // Takes everything and keeps nothing.
    static std::ostream& getNullTrace();

    // Switches tracing on. An owned stream is deleted when it is replaced or the trace ends.
    static void setTraceStream(std::ostream* stream, bool owned);
    static void setContext(unsigned int mask);
    // Goes on with the standard trace, if there is one.
    static void endTrace();
    static void setStandardTrace(std::ostream* stream, unsigned int mask);
    static bool hasStandardTrace();
    // A trace that has grown beyond the size goes on at its start.
    static void setMaxTraceSize(long size);

    // For the trace's header; the caller has replaced passwords by asterisks.
    static void registerCommandlineArguments(int count, const char* const* arguments);
    static ZOL_CString getTraceFlagsString();
    // The heap's statistics; with KDR_PRINT_MEMORY_USAGE in the environment also a message.
    static void dumpMemoryLeaks();
    static void addFileToTrace(const ZOL_CString& name) { addFileToTrace(name, name); }
    static void addFileToTrace(const ZOL_WString& name) { addFileToTrace(name.toAscii()); }
    // The path leads to the file where its name may lead elsewhere by now.
    static void addFileToTrace(const ZOL_CString& name, const ZOL_CString& path);

    // Reserved for a memory monitor, which this system has not.
    static void memoryMonitorError() {}
    static void writeStackTrace() {}
    static void stackDump() {}
};

// One line of the trace, from the head that the constructor writes to the line end that the
// destructor writes. It holds the trace mutex while it lives.
class ZOL_TraceLine {
public:
    ZOL_TraceLine(unsigned int flag, const char* file, int line);
    ~ZOL_TraceLine() noexcept(false);
    ZOL_TraceLine(const ZOL_TraceLine&) = delete;
    ZOL_TraceLine& operator=(const ZOL_TraceLine&) = delete;

private:
    const ErrnoGuard mErrnoGuard;
    const KeepThread mKeepThread;
    const ZOL_LockGuard<ZOL_Mutex> mGuard;

public:
    std::ostream& stream;
};

template <class Value>
void ZOL_traceValue(unsigned int flag, const char* file, int line, const char* name,
                    const Value& value) {
    ZOL_TraceLine(flag, file, line).stream << name << value;
}

#define ZOL_TRACE(flag, items)                                     \
    do {                                                           \
        if (ZOL_DefaultTrace::isTraced(flag))                      \
            ZOL_TraceLine(flag, SOURCE, __LINE__).stream << items; \
    } while (false)

// The expression as it stands in the source, and its value: "path.data()=/db/data".
// What the expression itself traces comes first.
#define ZOL_TRACE_VALUE(flag, value)                                     \
    do {                                                                 \
        if (ZOL_DefaultTrace::isTraced(flag))                            \
            ZOL_traceValue(flag, SOURCE, __LINE__, #value "=", (value)); \
    } while (false)

// Called when the trace has been set up; there is nothing to do on this system.
class ZOL_SystemTrace {
public:
    static void initialize() {}
    static void initialize(const char*) {}
};
