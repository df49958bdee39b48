// Growing texts into which messages are formatted: nlsCharBuffer for 8-bit, nlsWcharBuffer for wide
// text. When a buffer cannot grow it ends empty, and the message comes out empty.
#pragma once

#include <cstddef>

class nlsBuffer {
public:
    static constexpr unsigned int INIT_SIZE_KB = 4;
    static constexpr unsigned int INC_SIZE_KB = 4;

    nlsBuffer() = default;
    // The size in KB, at least INIT_SIZE_KB.
    explicit nlsBuffer(unsigned int sizeKb);
    virtual ~nlsBuffer();
    nlsBuffer(const nlsBuffer&) = delete;
    nlsBuffer& operator=(const nlsBuffer&) = delete;

    virtual int isChar() const = 0;
    // Appends the first n characters, all for n = 0. The new length; 0 when the buffer is gone.
    virtual unsigned long addToBuffer(const char* text, unsigned long n) = 0;

    const void* getBuffer() const { return storage; }
    unsigned long getMsgLen() const { return length; }  // in bytes, for wide text too
    unsigned long getCapacityKb() const { return capacityKb; }
    // Makes room for that many bytes altogether.
    void checkBuffer(unsigned long needed);

protected:
    unsigned long append(const void* bytes, unsigned long size, unsigned long terminator);

private:
    char* storage = nullptr;
    unsigned long capacityKb = 0;
    unsigned long length = 0;
};

class nlsCharBuffer : public nlsBuffer {
public:
    nlsCharBuffer() : nlsBuffer(INIT_SIZE_KB) {}
    int isChar() const override { return 1; }
    unsigned long addToBuffer(const char* text, unsigned long n) override;
    unsigned long addToBuffer(const wchar_t* text, unsigned long n);
};

class nlsWcharBuffer : public nlsBuffer {
public:
    nlsWcharBuffer() : nlsBuffer(INIT_SIZE_KB) {}
    int isChar() const override { return 0; }
    unsigned long addToBuffer(const char* text, unsigned long n) override;
    unsigned long addToBuffer(const wchar_t* text, unsigned long n);
};
