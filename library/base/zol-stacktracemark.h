// Opened by the functions of the system as their first statement:
//
//     ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
//
// Marks write entry and exit lines into the trace when their flag is traced, and give exceptions
// and logs the stack of the calling thread. With DEADLOCK_MIN traced they also report threads that
// stopped making progress.
#pragma once

#include "library/base/zol-defaulttrace.h"

class ZOL_StackTraceMark {
public:
    ZOL_StackTraceMark(const char* file, int line, unsigned int flag);
    // Writes no trace lines; the text describes the frame in stack dumps.
    ZOL_StackTraceMark(const ZOL_CString& text, const char* file, int line);
    ~ZOL_StackTraceMark();
    ZOL_StackTraceMark(const ZOL_StackTraceMark&) = delete;
    ZOL_StackTraceMark& operator=(const ZOL_StackTraceMark&) = delete;

    // Called first thing in the program; marks opened before keep no stack.
    static void initialize();
    static void shutdown();

    // The deepest frame first; a frame that has returned stands in parentheses.
    static ZOL_CString getStackTrace();

    class Element;
    class Alive;
    class Dump;
    class DumpImpl;
    class Ignorator;

    static void dump(Dump& visitor);
    static void dump(Element* element, Dump& visitor);

private:
    unsigned int mFlag = 0;
};

// Keeps the frames recorded so far readable while it lives: marks opened meanwhile hang below them.
// For destructors that run while an exception is on its way.
class ZOL_StackTraceMark::Ignorator {
public:
    Ignorator();
    ~Ignorator();
    Ignorator(const Ignorator&) = delete;
    Ignorator& operator=(const Ignorator&) = delete;

private:
    Element* mCurrent;
};
