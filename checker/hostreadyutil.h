// The steps of a run. main takes them in order, and they share nothing but the command line, the
// default log and the trace.
#pragma once

#include "library/base/zol-cstring.h"
#include "library/base/zol-list.h"
#include "library/base/zol-msgstring.h"

class ZOL_CheckerCmdline;
class ZOL_Time;

class HostreadyUtil {
public:
    static const ZOL_CString LC_ALL_ENV;
    // Messages point to their contexts: main deletes these when nobody writes messages any more.
    static ZOL_List<ZOL_MsgContext*> rememberContextPointer;

    HostreadyUtil() = delete;

    // The commands that a run starts answer in the user's own locale when LC_ALL is empty.
    static ZOL_CString unsetLC_ALL();
    static void setLC_ALL(const ZOL_CString& value);

    // A trace only with -t. A file that cannot be opened leaves the run without one.
    static void initTrace(ZOL_CheckerCmdline& params, const ZOL_Time& start);
    // From here on messages go to the log and to the XML check log, or, in a run that answers to
    // another one, back to that run. Functions that only answer a question have none. Without a log
    // that can be opened the messages stay on the console; a run that starts a new log fails
    // instead, with ZOL_FileIOException.
    static void initLogging(ZOL_CheckerCmdline& params, const ZOL_Time& start);

    // Performs the function that -f names. The result is the text for the user.
    static ZOL_CString executeFunction(ZOL_CheckerCmdline& params, const ZOL_Time& start);
    // From this message on the XML check log belongs to the check that goes by the property's name.
    static void printCheckStartMessage(const ZOL_CString& propertyName);

    // Writes the closing messages. The result is the exit code: 1 instead of 0 when the log has
    // errors or warnings.
    static int printOperationEnd(ZOL_CheckerCmdline& params, const ZOL_Time& start, int returnCode);
};
