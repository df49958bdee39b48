// Traces that a routine was entered and left, with the value that its return code has at the end:
//
//     TREnterExit<char> trace(SOURCE, __LINE__, "psFileCopy()", &rc);
#pragma once

template <typename Char>
class TREnterExit {
public:
    // The texts and the return code, which may be null, must outlive the object.
    TREnterExit(const Char* file, unsigned int line, const Char* routine, const int* rc = nullptr);
    ~TREnterExit();
    TREnterExit(const TREnterExit&) = delete;
    TREnterExit& operator=(const TREnterExit&) = delete;

    const Char* name() const { return routine; }

private:
    const Char* file;
    unsigned int line;
    const Char* routine;
    const int* rc;
};

extern template class TREnterExit<char>;
