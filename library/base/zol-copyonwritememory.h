// The shared buffer under ZOL_CString and ZOL_WString.
//
// Copies of a string hold one block until one of them wants to write; the writer then takes a
// private copy. Holders may have different lengths, so nobody ever writes into a shared block, not
// even a terminator.
#pragma once

class ZOL_CopyOnWriteMemory {
public:
    explicit ZOL_CopyOnWriteMemory(unsigned long capacity);
    ZOL_CopyOnWriteMemory(const ZOL_CopyOnWriteMemory& other);
    ZOL_CopyOnWriteMemory& operator=(const ZOL_CopyOnWriteMemory& other);
    ~ZOL_CopyOnWriteMemory();

    // In bytes, also for wide strings.
    unsigned long capacity() const { return capacity(mData); }
    const char* asConstData() const { return static_cast<const char*>(mData); }

    // These make the block private first. extend gives it at least the capacity, truncate keeps
    // only that many bytes of a shared one.
    char* asModifyableData();
    char* extend(unsigned long capacity) const;
    char* truncate(unsigned long capacity);

    static unsigned long capacity(void* data);
    static void* create(unsigned long capacity);
    static void* share(void* data);
    static void release(void* data);
    static void* clone(void* data);
    static void* clone(void* data, unsigned long capacity);
    static void* clone(void* data, unsigned long capacity, unsigned long bytesToCopy);

    [[noreturn]] static void throwOutOfMemoryException(const char* file, int line);
    [[noreturn]] static void throwIllegalParameterException(const char* file, int line);

    class ReferenceManagement;

private:
    mutable void* mData;
};

// malloc with one spare byte; null when the memory is exhausted.
void* zol_malloc(unsigned long size);
