// The shared buffer under ZOL_CString and ZOL_WString.
//
// Copies of a string hold one block until one of them wants to write; the writer then takes a
// private copy. Holders may have different lengths, so nobody ever writes into a shared block, not
// even a terminator. Holders of one block may live on different threads.
//
// A block that its only holder outgrows is replaced by one with a hidden reserve, so that appending
// again and again copies little; capacity() reports what was asked for and grows into the reserve.
#pragma once

#include <sys/single_threaded.h>

#include <atomic>

class ZOL_CopyOnWriteMemory {
public:
    explicit ZOL_CopyOnWriteMemory(unsigned long capacity) : mData(create(capacity)) {}
    ZOL_CopyOnWriteMemory(const ZOL_CopyOnWriteMemory& other) : mData(share(other.mData)) {}
    ZOL_CopyOnWriteMemory& operator=(const ZOL_CopyOnWriteMemory& other) {
        void* old = mData;
        mData = share(other.mData);
        release(old);
        return *this;
    }
    ~ZOL_CopyOnWriteMemory() { release(mData); }

    // In bytes, also for wide strings.
    unsigned long capacity() const { return capacity(mData); }
    const char* asConstData() const { return static_cast<const char*>(mData); }

    // These make the block private first. extend gives it at least the capacity, truncate keeps
    // only that many bytes of a shared one.
    char* asModifyableData() { return adopt(clone(mData)); }
    char* extend(unsigned long capacity) const { return adopt(clone(mData, capacity)); }
    char* truncate(unsigned long capacity) { return adopt(clone(mData, capacity, capacity)); }

    // The same on the level of blocks, each known by the address of its characters. clone takes
    // over the caller's hold on the old block and returns one that the caller holds alone.
    static unsigned long capacity(void* data) { return header(data)->mCapacity; }
    static void* create(unsigned long capacity);
    static void* share(void* data) {
        header(data)->incrementRefCount();
        return data;
    }
    static void release(void* data) { header(data)->decrementRefCount(); }
    static void* clone(void* data) { return clone(data, capacity(data)); }
    static void* clone(void* data, unsigned long capacity);
    static void* clone(void* data, unsigned long capacity, unsigned long bytesToCopy);

    [[noreturn]] static void throwOutOfMemoryException(const char* file, int line);
    // Raises ZOL_IllegalAccessException.
    [[noreturn]] static void throwIllegalParameterException(const char* file, int line);

protected:
    // extend for a holder that knows how many bytes are in use.
    char* extend(unsigned long capacity, unsigned long usedBytes) const {
        const unsigned long atLeast = this->capacity();
        if (capacity <= atLeast && !header(mData)->isShared())
            return static_cast<char*>(mData);
        return adopt(clone(mData, capacity < atLeast ? atLeast : capacity, usedBytes));
    }

private:
    // Stands in front of the characters and keeps them aligned.
    struct alignas(16) ReferenceManagement {
        ReferenceManagement(unsigned long capacity, unsigned long room)
            : mCapacity(capacity), mRoom(room) {}

        bool isShared() const { return mOtherHolders.load(std::memory_order_acquire) != 0; }

        void incrementRefCount() {
            if (__libc_single_threaded)
                mOtherHolders.store(mOtherHolders.load(std::memory_order_relaxed) + 1,
                                    std::memory_order_relaxed);
            else
                mOtherHolders.fetch_add(1, std::memory_order_relaxed);
        }

        // Frees the block when no other holder is left.
        void decrementRefCount() {
            if (!isShared())
                free();
            else if (__libc_single_threaded)
                mOtherHolders.store(mOtherHolders.load(std::memory_order_relaxed) - 1,
                                    std::memory_order_relaxed);
            else if (mOtherHolders.fetch_sub(1, std::memory_order_acq_rel) == 0)
                free();
        }

        void free();

        std::atomic<unsigned long> mOtherHolders{0};
        unsigned long mCapacity;
        // What the capacity may become without another block.
        unsigned long mRoom;
    };

    static ReferenceManagement* header(void* data) {
        return static_cast<ReferenceManagement*>(data) - 1;
    }

    char* adopt(void* data) const {
        mData = data;
        return static_cast<char*>(data);
    }

    mutable void* mData;
};

// malloc with one spare byte; null when the memory is exhausted.
void* zol_malloc(unsigned long size);
