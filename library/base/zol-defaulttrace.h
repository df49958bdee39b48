// The diagnostic trace of the process: one stream, one mask of flags, one recursive mutex around
// every line. Nothing here fails towards its caller.
//
//     ZOL_TRACE(APPLICATION_MIN, "mount point=" << mountPoint);
//
// A statement is formatted only when its flag is traced. It names its source by the constant SOURCE
// of the file.
#pragma once

#include <iosfwd>
#include <ostream>

#include "library/base/zol-mutex.h"
#include "library/base/zol-wstring.h"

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
    static bool mCanTrace;
    static unsigned int mCtx;
    static std::ostream* mTraceStream;
    static ZOL_Mutex mTraceMutex;
    static constexpr char ENDL[] = "";

    static bool isTraced(unsigned int flag) { return mCanTrace && (mCtx & flag) != 0; }

    static void writeTrace(unsigned int flag, const char* file, int line, const char* text);
    // Write the head of a line and return the stream for its items; the caller holds mTraceMutex.
    static std::ostream& writeTrace(unsigned int flag, const char* file, int line);
    static std::ostream& writeTrace(unsigned int flag);
    static ZOL_CString timeStamp();
    static std::ostream& getNullTrace();

    // Switches tracing on. An owned stream is deleted when it is replaced or the trace ends.
    static void setTraceStream(std::ostream* stream, bool owned);
    static void setContext(unsigned int mask);
    static void endTrace();
    static void setStandardTrace(std::ostream* stream, unsigned int mask);
    static bool hasStandardTrace();
    static void setMaxTraceSize(long size);

    // For the trace's header; the caller has replaced passwords by asterisks.
    static void registerCommandlineArguments(int count, const char* const* arguments);
    static ZOL_CString getTraceFlagsString();
    static void dumpMemoryLeaks();
    static void addFileToTrace(const ZOL_CString& name);
    static void addFileToTrace(const ZOL_WString& name);
};

#define ZOL_TRACE(flag, items)                                                  \
    do {                                                                        \
        if (ZOL_DefaultTrace::isTraced(flag)) {                                 \
            ZOL_LockGuard<ZOL_Mutex> traceGuard(ZOL_DefaultTrace::mTraceMutex); \
            ZOL_DefaultTrace::writeTrace(flag, SOURCE, __LINE__)                \
                << items << ZOL_DefaultTrace::ENDL << std::endl;                \
        }                                                                       \
    } while (false)
