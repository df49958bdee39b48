// Where every part of the system sends its messages for the user. The program chooses the writers
// that receive them: the console, the log file, the XML check log. With tracing on, the trace shows
// every message as well.
//
// Writing never fails towards the caller. Threads may write while another one changes the writers.
#pragma once

#include "library/base/zol-countedpointer.h"
#include "library/base/zol-logwriter.h"

class ZOL_DefaultLog {
public:
    // Returns the pointer it was given; an empty one adds nothing.
    static ZOL_CountedPointer<ZOL_LogWriter> addToDefault(
        const ZOL_CountedPointer<ZOL_LogWriter>& writer);
    // Lets go of all writers; what they contained does not count any more.
    static void clear();
    // The new writer is added even when the old one was not there.
    static ZOL_CountedPointer<ZOL_LogWriter> changeLogWriter(
        const ZOL_CountedPointer<ZOL_LogWriter>& newWriter,
        const ZOL_CountedPointer<ZOL_LogWriter>& oldWriter);
    // All writers as one.
    static ZOL_CountedPointer<ZOL_LogWriter> getDefault();
    // That of the present writers: clear and cleanup end it.
    static ZOL_Mutex& peekMutex();
    static ZOL_CString getTarget();

    // Sorted by the letter behind the message's identifier.
    static void writeMessage(const ZOL_MsgString& message);
    static void writeInfo(const ZOL_MsgString& message);
    static void writeWarning(const ZOL_MsgString& message);
    static void writeError(const ZOL_MsgString& message);
    static void writeStackTrace(const ZOL_WString& text);
    static void writeTrace(const ZOL_WString& text);
    static void stackDump();

    // Puts the current time in front of every message from now on.
    static void doLogTimeStamp(bool doLog);
    static void cleanup();
};
