/*
 * Builds the transfer of a text on the buffer transfers of the subclass. Reading goes through a
 * fixed chunk under one time limit for the whole text.
 */
#include "library/system/zol-portal.h"

#include <algorithm>

#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-sockettimeoutexception.h"
#include "library/system/zol-timelimit.h"

namespace {

constexpr char SOURCE[] = "zol-portal";

}  // namespace

ZOL_CString ZOL_Portal::readAtLeast(unsigned long count, unsigned long timeout) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    ZOL_TRACE(COMM_MAX, "Parameters: " << count << ", " << timeout);
    const ZOL_TimeLimit limit = ZOL_TimeLimit::ofSeconds(timeout);
    ZOL_CString result(count);
    // Held across all chunks, so that no other reader gets bytes from the middle of this text.
    const ZOL_LockGuard<ZOL_Mutex> lock(mReadMutex);
    char chunk[4096];
    while (result.length() < count && !limit.hasPassed()) {
        // A count of 10000 is read as 4096, 4096 and 1808 bytes.
        const unsigned long size = std::min(count - result.length(), sizeof(chunk));
        try {
            readAtLeast(chunk, size, limit.secondsLeft());
        } catch (const ZOL_SocketTimeoutException& exception) {
            // The inner exception counts within its chunk only: 100 bytes into the second one, the
            // caller is told 4196.
            throw ZOL_SocketTimeoutException(result.length() + exception.getProcessedBytes(),
                                             SOURCE, __LINE__);
        }
        result.append(chunk, size);
    }
    if (result.length() < count)
        throw ZOL_SocketTimeoutException(result.length(), SOURCE, __LINE__);
    return result;
}

void ZOL_Portal::writeAtLeast(const ZOL_CString& text, unsigned long timeout) {
    ZOL_OPERATION(COMM_MIN);
    writeAtLeast(text.data(), text.length(), timeout);
}
