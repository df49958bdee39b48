// What the trace takes over as a whole: the allocator's statistics and the text of files.
#include <malloc.h>
#include <pthread.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iomanip>

#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-reporter.h"

namespace {

void writeHeapStatistics(std::ostream& stream, const struct mallinfo2& heap) {
    const struct {
        const char* label;
        size_t value;
        const char* description;
    } rows[] = {
        {"arena=", heap.arena, "(memory allocated from OS)"},
        {"ordblks=", heap.ordblks, "(number of ordinary blocks)"},
        {"smblks=", heap.smblks, "(number of small blocks)"},
        {"hblks=", heap.hblks, "(number of holding blocks)"},
        {"hblkhd=", heap.hblkhd, "(space in holding block headers)"},
        {"usmblks=", heap.usmblks, "(space in small blocks in use)"},
        {"fsmblks=", heap.fsmblks, "(space in free small blocks)"},
        {"uordblks=", heap.uordblks, "(space in ordinary blocks in use)"},
        {"fordblks=", heap.fordblks, "(space in free ordinary blocks)"},
        {"=====================>", heap.hblkhd + heap.usmblks + heap.uordblks,
         "(total memory used)"},
    };
    stream << ZOL_DefaultTrace::timeStamp() << " (" << pthread_self() << ") " << std::endl;
    for (const auto& row : rows) {
        stream << std::left << std::setw(30) << row.label << std::right << std::dec << row.value
               << row.description << std::endl;
    }
}

// A message about the heap in use and how it grew since the last one.
ZOL_MsgString usageMessage(const struct mallinfo2& heap) {
    static long lastReported = 0;
    const long used = heap.uordblks + heap.hblkhd;
    char text[100];
    snprintf(text, sizeof text, "\nUSED_HEAP_MEMORY %ld DELTA %ld\n", used, used - lastReported);
    lastReported = used;
    return {ZOL_MsgString::NON_CATALOGED_ID, ZOL_WString(text, ZOL_WString::ascii)};
}

void copyFile(std::ostream& stream, const ZOL_CString& name) {
    std::ifstream file(name.data(), std::ios::binary);
    const int errorNumber = errno;
    if (!file) {
        stream << "\nError (" << std::dec << errorNumber << ") opening File: '" << name << "'\n\n";
        return;
    }
    char piece[4096];
    while (file.read(piece, sizeof piece), file.gcount() > 0)
        stream.write(piece, file.gcount());
}

}  // namespace

void ZOL_DefaultTrace::dumpMemoryLeaks() {
    if (!mCanTrace)
        return;
    const KeepThread keepThread;
    try {
        // Environment and logs have mutexes of their own, under which they trace: neither is asked
        // while the trace mutex is held.
        const bool isReported = std::getenv("KDR_PRINT_MEMORY_USAGE") != nullptr;
        const struct mallinfo2 heap = mallinfo2();
        ZOL_MsgString message;
        {
            ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
            writeHeapStatistics(mTraceStream ? *mTraceStream : getNullTrace(), heap);
            if (isReported)
                message = usageMessage(heap);
        }
        if (isReported)
            ZOL_Reporter::writeInfo(message);
    } catch (...) {
    }
}

void ZOL_DefaultTrace::addFileToTrace(const ZOL_CString& name, const ZOL_CString& path) {
    const KeepThread keepThread;
    try {
        ZOL_LockGuard<ZOL_Mutex> guard(mTraceMutex);
        if (!mCanTrace || !mTraceStream || name.isNull())
            return;
        std::ostream& stream = *mTraceStream;
        stream << "\n\n----- file \"" << name << "\" -----\n";
        copyFile(stream, path);
        stream << "----- EOF \"" << name << "\" -----\n\n" << std::flush;
    } catch (...) {
    }
}
