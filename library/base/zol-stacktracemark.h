// Opened by the functions of the system as their first statement:
//
//     ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
//
// Marks write entry and exit lines into the trace when their flag is traced, and give exceptions
// and logs the stack of the calling thread. With DEADLOCK_MIN traced they also report threads that
// stopped making progress. With tracing off a mark costs a few stores.
#pragma once

#include "library/base/zol-defaulttrace.h"

class ZOL_StackTraceMark {
public:
    class Element;
    struct ThreadStack;
    class Alive;
    class Dump;
    class DumpImpl;
    class Ignorator;

    // The file name must live as long as the thread.
    ZOL_StackTraceMark(const char* file, int line, unsigned int flag) noexcept;
    // Writes no trace lines; the text describes the frame in stack dumps.
    ZOL_StackTraceMark(const ZOL_CString& text, const char* file, int line) noexcept;
    ~ZOL_StackTraceMark();
    ZOL_StackTraceMark(const ZOL_StackTraceMark&) = delete;
    ZOL_StackTraceMark& operator=(const ZOL_StackTraceMark&) = delete;

    // Called first thing in the program. Marks opened before it, or after shutdown, keep no stack.
    static void initialize();
    static void shutdown();

    // The deepest frame first; a frame that has returned stands in parentheses.
    static ZOL_CString getStackTrace();
    static void dump(Dump& visitor);
    // The frame and those above it. Another thread's frames are read under the trace mutex.
    static void dump(const Element* element, Dump& visitor);

private:
    unsigned int mFlag = 0;
    // Null when the mark was opened while no stacks are kept.
    Element* mElement = nullptr;
};

// Visits the frames of a stack, the deepest first.
class ZOL_StackTraceMark::Dump {
public:
    // The text is null for a frame without a description; a frame that has returned is not active.
    virtual void addCall(const char* file, int line, const ZOL_CString* text, bool active) = 0;
    virtual void onCallstackEmpty() = 0;
    virtual ~Dump() noexcept(false) {}
};

// Writes one line per frame.
class ZOL_StackTraceMark::DumpImpl : public Dump {
public:
    void addCall(const char* file, int line, const ZOL_CString* text, bool active) override;
    void onCallstackEmpty() override;
    const ZOL_CString& text() const { return mText; }

private:
    ZOL_CString mText;
};

// Keeps the frames recorded so far readable while it lives: marks opened meanwhile hang below them
// instead of replacing them. For destructors that run while an exception is on its way.
class ZOL_StackTraceMark::Ignorator {
public:
    Ignorator();
    ~Ignorator();
    Ignorator(const Ignorator&) = delete;
    Ignorator& operator=(const Ignorator&) = delete;

private:
    Element* mRemembered;
};

// Opens the mark of an operation and traces the operation's name, as most operations do.
#define ZOL_OPERATION(flag)                                   \
    ZOL_StackTraceMark operationMark(SOURCE, __LINE__, flag); \
    ZOL_TRACE(flag, __func__)
