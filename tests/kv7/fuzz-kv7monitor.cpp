// Feeds random bytes to the reader of monitor streams. It reads nothing beside them, and answers
// with a snapshot or with HVT6819E.
//
// tests/fuzz.h tells how to build and run it.
#include <cstdlib>

#include "dbcontrol/kv7/zol-kv7monitor.h"
#include "tests/fuzz.h"

namespace {

unsigned long sizeOf(const std::vector<ZOL_CString>& texts) {
    unsigned long size = 0;
    for (const ZOL_CString& text : texts)
        size += text.length();
    return size;
}

// Nothing is told that does not stand in the stream.
bool fitsInto(unsigned long count, const ZOL_Kv7Snapshot& snapshot) {
    unsigned long size = sizeOf(snapshot.storagePaths);
    for (const ZOL_Kv7Tablespace& tablespace : snapshot.tablespaces)
        size += tablespace.name.length() + sizeOf(tablespace.containers);
    return size <= count;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t count) {
    try {
        if (!fitsInto(count, ZOL_Kv7Snapshot(bytes, count)))
            std::abort();
    } catch (const ZOL_Exception&) {
    }
    return 0;
}
