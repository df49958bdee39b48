/*
 * Creates a private System V segment, hands it to the real user and attaches it; the caller gets
 * the id and the address and gives both back to pkReleaseShrMem. Such a segment outlives the
 * process, so pkShmMalloc removes it again when the attach fails. The null address is the sign of
 * failure, since 0 can be the id of a real segment.
 */
#include "unx/psshm.h"

#include <sys/ipc.h>
#include <sys/shm.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <string>

#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/psshm";

constexpr int FLAGS = IPC_CREAT | 0600;

std::string nameOf(int error) {
    const struct {
        int error;
        const char* name;
    } NAMES[] = {{ENOENT, "ENOENT"}, {ENOMEM, "ENOMEM"}, {EACCES, "EACCES"},
                 {EEXIST, "EEXIST"}, {EINVAL, "EINVAL"}, {EIDRM, "EIDRM"}};
    for (const auto& each : NAMES)
        if (each.error == error)
            return each.name;
    // ENOSPC, for one, is not listed and comes out as "28" on Linux.
    return std::to_string(error);
}

// The segment belongs to the user who started the program, also when it runs with other rights.
void giveToRealUser(int segment) {
    // IPC_SET takes the group and mode from the same structure, so IPC_STAT must fill it first.
    shmid_ds status;
    if (shmctl(segment, IPC_STAT, &status) != 0)
        return;
    status.shm_perm.uid = getuid();
    shmctl(segment, IPC_SET, &status);
}

}  // namespace

void* pkShmMalloc(std::size_t size, int* id) {
    *id = 0;
    const int segment = shmget(IPC_PRIVATE, size, FLAGS);
    if (segment == -1) {
        // Saved first, because building the message may change errno.
        const int error = errno;
        trLogDiagMsg(SOURCE, __LINE__, TR_COMM,
                     "Error allocating Shared Memory block: errno(%s), reason(%s), shmflg(%o)\n",
                     nameOf(error).c_str(), std::strerror(error), FLAGS);
        return nullptr;
    }
    giveToRealUser(segment);
    void* const address = shmat(segment, nullptr, 0);
    TRACE(TR_COMM || TR_GENERAL, "Value of shrMemP (sys-client): %lx\n",
          reinterpret_cast<unsigned long>(address));
    // shmat reports failure with -1, not with null.
    if (address == reinterpret_cast<void*>(-1)) {
        trLogDiagMsg(SOURCE, __LINE__, TR_COMM,
                     "Unable to attach shared memory block, errno = %d.\n", errno);
        shmctl(segment, IPC_RMID, nullptr);
        return nullptr;
    }
    *id = segment;
    return address;
}

int pkReleaseShrMem(int id, const void* address) {
    if (id == -1)
        return 0;
    // An address that is not attached tells that the segment may be another program's.
    return shmdt(address) == 0 ? shmctl(id, IPC_RMID, nullptr) : -1;
}
