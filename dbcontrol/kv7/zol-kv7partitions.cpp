/*
 * Keeps the list of partition numbers, builds the command that runs on one of them and reads the
 * result out of the runner's output. The list is never empty, and forEach checks it with
 * findWrongNumber before any work starts.
 */
#include "dbcontrol/kv7/zol-kv7partitions.h"

#include <cstring>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char FAILED[] = "completed rc=";

}  // namespace

ZOL_Kv7Partitions::ZOL_Kv7Partitions(const ZOL_List<ZOL_CString>& numbers) : mNumbers(numbers) {
    if (mNumbers.isEmpty())
        mNumbers.append("0");
}

ZOL_CString ZOL_Kv7Partitions::names() const {
    ZOL_CString names;
    for (long i = 0; i < mNumbers.entries(); ++i)
        add(names, mNumbers[i]);
    return names;
}

// A single partition with a number other than 0 still needs the runner.
bool ZOL_Kv7Partitions::isWhole(const ZOL_CString& partition) const {
    return mNumbers.entries() == 1 && ZOL_System::atoUINT64(partition.data(), 10) == 0;
}

ZOL_CString ZOL_Kv7Partitions::findWrongNumber() const {
    for (long i = 0; i < mNumbers.entries(); ++i)
        if (std::strspn(mNumbers[i].data(), "0123456789") != mNumbers[i].length())
            return mNumbers[i];
    return "";
}

void ZOL_Kv7Partitions::add(ZOL_CString& names, const ZOL_CString& partition) {
    names += (names.isNull() ? "" : ",") + partition;
}

// Quoted as one argument, so that the calling shell does not take the "<" for a redirection.
ZOL_CString ZOL_onKv7Partition(const ZOL_CString& partition, const ZOL_CString& command) {
    return "kv7_all " +
           ZOL_shellDoubleQuoted(ZOL_KV7Ctl::BACKUP_CATALOG_PARTITION + partition + "< " + command);
}

bool ZOL_hasKv7PartitionFailed(const ZOL_CString& output) {
    return output.contains(FAILED);
}

// The code starts after the 13 characters of the marker; sizeof also counts the NUL. "completed
// rc=4 " gives 4. As 0 can also mean an unreadable code, ZOL_hasKv7PartitionFailed decides about
// failure.
int ZOL_getKv7PartitionCode(const ZOL_CString& output) {
    const long failure = output.index(FAILED);
    if (failure < 0)
        return 0;
    const ZOL_CString code = output(failure + sizeof FAILED - 1).strip(ZOL_CString::trailing, ' ');
    return ZOL_System::isDecimal(code) ? ZOL_System::atoUINT64(code.data(), 10) : 0;
}
