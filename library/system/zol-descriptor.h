// Owns a file descriptor and closes it. -1 is none.
#pragma once

#include <sys/file.h>
#include <unistd.h>

#include <utility>

#include "library/base/zol-cstring.h"
#include "unx/keepthread.h"

class ZOL_Descriptor {
public:
    explicit ZOL_Descriptor(int descriptor = -1) : mDescriptor(descriptor) {}
    ZOL_Descriptor(ZOL_Descriptor&& other) noexcept : mDescriptor(other.release()) {}
    ZOL_Descriptor& operator=(ZOL_Descriptor&& other) noexcept {
        std::swap(mDescriptor, other.mDescriptor);
        return *this;
    }
    ~ZOL_Descriptor() {
        const KeepThread keepThread;
        if (isValid())
            ::close(mDescriptor);
    }

    bool isValid() const { return mDescriptor != -1; }
    int get() const { return mDescriptor; }
    // Leads to the open file, whatever has become of its name.
    ZOL_CString path() const { return pathOf(mDescriptor); }
    static ZOL_CString pathOf(int descriptor);
    // Locks the file for this process. Everybody who may read it could hold the lock for ever, so
    // nobody waits longer than these seconds: errno is EWOULDBLOCK then.
    static bool lock(int descriptor, unsigned long seconds, int kind = LOCK_EX);
    // Gives up ownership.
    int release() { return std::exchange(mDescriptor, -1); }

private:
    int mDescriptor;
};
