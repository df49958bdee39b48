// Services around commands of a user. The three operations with the many arguments are there for
// the product's other programs; here ZOL_UserCommand runs such commands.
//
// The return code is the exit code of the command or the number of the signal that ended it; nobody
// judges it but checkForMaxRc. A caller whose command holds a secret clears traceScript.
#pragma once

#include "library/base/zol-arraylist.h"
#include "library/base/zol-cstring.h"
#include "library/base/zol-list.h"

class ZOL_SystemExtended {
public:
    // Names the environment variable with the milliseconds that a command with pause waits for.
    static constexpr char WAITING_TIME_FOR_PARALLEL_EXECUTION[] =
        "WAITING_TIME_FOR_PARALLEL_EXECUTION";

    // Both outputs are replaced: runOutput is what the login shell printed, output what the command
    // did. With a start marker the output begins behind the marker's line. An empty user is the
    // real user of the process.
    static int executeSysCommandFromAndToTempFile(const ZOL_CString& command,
                                                  ZOL_CString& runOutput, ZOL_CString& output,
                                                  const ZOL_CString& user, bool langC,
                                                  bool traceScript, bool pause,
                                                  const ZOL_CString& startMarker);
    // The output stays in the given file, which must exist.
    static int executeSysCommandFromAndToTempFileReturningFile(const ZOL_CString& command,
                                                               ZOL_CString& runOutput,
                                                               const ZOL_CString& outputFile,
                                                               const ZOL_CString& user, bool langC,
                                                               bool traceScript, bool pause);
    // Raises ZOL_CmdlineException for a return code that is negative or above the highest one.
    static void checkForMaxRc(int returnCode, int highest, const ZOL_CString& command,
                              const ZOL_CString& runOutput, const ZOL_CString& output);

    // Writes a script that runs the command into the output file, for the user alone, and returns
    // its name.
    static ZOL_CString createTempScript(const ZOL_CString& command, const ZOL_CString& user,
                                        const ZOL_CString& outputFile, bool langC,
                                        bool traceScript);

    // The bytes that a directory tree takes on disk.
    static long getDirSize(const ZOL_CString& directory);
    // The value in the user's login environment, with a line feed behind it.
    static int getEnvForUserToTempFile(const ZOL_CString& variable, ZOL_CString& value,
                                       const ZOL_CString& user, bool unused = false);
    // Searches the PATH of the user's login environment. What it says of the working directory does
    // not count.
    static ZOL_CString findExecutableInPath(const ZOL_CString& program, const ZOL_CString& user);
    // As ZOL_System::executeAndParseResults.
    static void executeAndParseResults(const ZOL_CString& command, const ZOL_CString& separator,
                                       ZOL_List<ZOL_ArrayList<ZOL_CString>>& matrix,
                                       bool skipOtherLines);

    static void traceOpenFileDescriptorsOfSelf();
    static void traceFileDescriptor(unsigned int descriptor);
};
