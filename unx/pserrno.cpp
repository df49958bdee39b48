/*
 * Translates an errno value into a result code in two stages. psTransErrno first tries the special
 * cases of read and write, then a table that is filled at compile time and indexed by the error.
 * TransErrno calls it and changes only answers that mean an unknown error. Both work on the number
 * they are given and do not read errno, so callers save it before they trace or call anything
 * else.
 */
#include "unx/pserrno.h"

#include <array>
#include <cerrno>
#include <string_view>

#include "cu/rc.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/pserrno";

constexpr int RC_UNKNOWN = 114;
// The highest index of the table, which therefore has 171 elements.
constexpr int LARGEST_ERRNO = 170;

struct Known {
    int error;
    int rc;
};

constexpr Known KNOWN[] = {
    {0, RC_OK},
    {EPERM, RC_ACCESS_DENIED},
    {ENOENT, RC_NOT_FOUND},
    {EIO, RC_IO_ERROR},
    {E2BIG, RC_NO_MEMORY},
    {EAGAIN, RC_WOULD_BLOCK},
    {ENOMEM, RC_NO_MEMORY},
    {EACCES, RC_ACCESS_DENIED},
    {EEXIST, RC_FILE_EXISTS},
    {ENODEV, RC_NOT_FOUND},
    {ENOTDIR, RC_ACCESS_DENIED},
    {EISDIR, RC_ACCESS_DENIED},
    {ENFILE, RC_IO_ERROR},
    {EMFILE, RC_IO_ERROR},
    {ETXTBSY, RC_FILE_BUSY},
    {EFBIG, RC_FILE_TOO_BIG},
    {ENOSPC, RC_DISK_FULL},
    {EROFS, RC_READ_ONLY},
    {ENAMETOOLONG, RC_NAME_TOO_LONG},
    {ENOTEMPTY, RC_IO_ERROR},
    {ELOOP, RC_TOO_MANY_LINKS},
    {EL2NSYNC, RC_ACCESS_DENIED},
    {EREMOTE, RC_REMOTE},
    {ETIMEDOUT, RC_ACCESS_DENIED},
    {EHOSTDOWN, RC_IO_ERROR},
    {EHOSTUNREACH, RC_IO_ERROR},
    {ESTALE, RC_STALE_FILE},
    {EDQUOT, RC_QUOTA_EXCEEDED},
};

// Errors without an entry in KNOWN keep RC_SYSTEM_ERROR. As this runs at compile time, an entry
// above LARGEST_ERRNO stops the build instead of writing past the array.
constexpr auto makeTable() {
    std::array<int, LARGEST_ERRNO + 1> table = {};
    for (int& rc : table)
        rc = RC_SYSTEM_ERROR;
    for (const Known& known : KNOWN)
        table[known.error] = known.rc;
    return table;
}

constexpr auto errno2RC = makeTable();

int received(const char* systemCall, int error, int rc) {
    TRACE(TR_FILEOPS || TR_ERROR, "TransErrno: Received error from %s, errno = %d, rc = %d\n",
          systemCall, error, rc);
    return rc;
}

}  // namespace

int psTransErrno(int error, const char* systemCall) {
    const std::string_view name = systemCall;
    // The names are compared as text and in full, so "psFileCreateDir:mkdir" goes straight to the
    // table.
    if (name == "read" || name == "write") {
        if (error == ESPIPE)
            return received(systemCall, error, RC_PIPE_SEEK);
        if (error == ECONNABORTED)
            return received(systemCall, error, RC_CONNECTION_ABORTED);
        // EBADF has no entry in KNOWN and would otherwise end as RC_SYSTEM_ERROR.
        if (error == EBADF || error == ENOENT)
            return RC_NOT_FOUND;
    }
    // Must come before the table is indexed.
    if (error < 0 || error > LARGEST_ERRNO) {
        trLogDiagMsg(SOURCE, __LINE__, TR_FILEOPS,
                     "TransErrno: Larger than errno in %s, errno = %d\n", systemCall, error);
        return RC_SYSTEM_ERROR;
    }
    const int rc = errno2RC[error];
    if (rc == RC_SYSTEM_ERROR)
        trLogDiagMsg(SOURCE, __LINE__, TR_FILEOPS,
                     "TransErrno: Unexpected error from %s, errno = %d\n", systemCall, error);
    return received(systemCall, error, rc);
}

int TransErrno(int error, const char* systemCall) {
    const int rc = psTransErrno(error, systemCall);
    if (rc != RC_SYSTEM_ERROR && rc != RC_UNKNOWN)
        return rc;
    const trTestType& goOn = TEST_CONTINUEWITHUNKNOWNRC;
    // EOVERFLOW is not in KNOWN, so it arrives as RC_SYSTEM_ERROR and leaves as RC_OVERFLOW. With
    // the test setting on, it becomes RC_ACCESS_DENIED like the other unknown errors.
    const int remapped = goOn.set ? RC_ACCESS_DENIED : error == EOVERFLOW ? RC_OVERFLOW : rc;
    if (goOn.set && error != goOn.value)
        TRACE(TR_GENERAL, "TransErrno(): Remapped RC %d to RC %d (unknown error code = %d)\n", rc,
              remapped, error);
    else if (remapped != rc)
        TRACE(TR_GENERAL, "TransErrno(): Remapped specific error code = %d from RC %d to RC %d\n",
              error, rc, remapped);
    return remapped;
}
