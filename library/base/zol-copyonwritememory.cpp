#include "library/base/zol-copyonwritememory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

#include "library/base/zol-exceptionfamily.h"

namespace {

constexpr char SOURCE[] = "library/base/zol-copyonwritememory";

// Every block has room for the terminator of either string behind its capacity.
unsigned long roomFor(unsigned long capacity) {
    // A capacity beyond all memory is usually the -1 of a failed search; sums with it would wrap.
    if (capacity > PTRDIFF_MAX)
        ZOL_CopyOnWriteMemory::throwOutOfMemoryException(SOURCE, __LINE__);
    return capacity + sizeof(wchar_t);
}

}  // namespace

void ZOL_CopyOnWriteMemory::ReferenceManagement::free() {
    std::free(this);
}

void* ZOL_CopyOnWriteMemory::create(unsigned long capacity) {
    const unsigned long room = roomFor(capacity);
    void* block = zol_malloc(sizeof(ReferenceManagement) + room);
    if (!block)
        throwOutOfMemoryException(SOURCE, __LINE__);
    return new (block) ReferenceManagement(capacity, room) + 1;
}

void* ZOL_CopyOnWriteMemory::clone(void* data, unsigned long capacity) {
    const unsigned long oldCapacity = ZOL_CopyOnWriteMemory::capacity(data);
    return clone(data, std::max(capacity, oldCapacity), oldCapacity);
}

void* ZOL_CopyOnWriteMemory::clone(void* data, unsigned long capacity, unsigned long bytesToCopy) {
    if (bytesToCopy > capacity)
        throwIllegalParameterException(SOURCE, __LINE__);

    ReferenceManagement* block = header(data);
    if (block->isShared()) {
        void* copy = create(capacity);
        std::memcpy(copy, data, std::min(bytesToCopy, block->mCapacity));
        release(data);
        return copy;
    }

    if (capacity > block->mRoom) {
        // What outgrew its block will grow again.
        const unsigned long room = roomFor(std::max(capacity, 2 * block->mCapacity));
        void* larger = std::realloc(static_cast<void*>(block), sizeof(ReferenceManagement) + room);
        if (!larger)
            throwOutOfMemoryException(SOURCE, __LINE__);
        block = static_cast<ReferenceManagement*>(larger);
        block->mRoom = room;
    }
    block->mCapacity = std::max(block->mCapacity, capacity);
    return block + 1;
}

void ZOL_CopyOnWriteMemory::throwOutOfMemoryException(const char* file, int line) {
    // The exception holds strings itself: when there is no memory for them either, this is called
    // again while it is being built.
    static thread_local bool building = false;
    if (building)
        throw std::bad_alloc();
    struct Guard {
        Guard() { building = true; }
        ~Guard() { building = false; }
    } guard;
    throw ZOL_OutOfMemoryException(file, line);
}

void ZOL_CopyOnWriteMemory::throwIllegalParameterException(const char* file, int line) {
    throw ZOL_IllegalAccessException(file, line);
}

void* zol_malloc(unsigned long size) {
    return size < PTRDIFF_MAX ? std::malloc(size + 1) : nullptr;
}
