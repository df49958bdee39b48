// The operating system's services that need no object of their own. All operations are static;
// their bodies stand in the files zol-system-<subject>.cpp.
//
// main records its arguments with setArgs first of all: the install directory, where the catalogue
// and the Python runtime lie, follows from them.
#pragma once

#include <sys/types.h>

#include <cstdarg>
#include <ctime>

#include "library/base/zol-arraylist.h"
#include "library/base/zol-cstring.h"
#include "library/base/zol-hashmap.h"
#include "library/base/zol-list.h"
#include "library/base/zol-mutex.h"
#include "library/base/zol-wstring.h"

class ZOL_Serializable;

class ZOL_System {
public:
    virtual ~ZOL_System() {}
    virtual ZOL_System& operator=(const ZOL_System& other);

    // Arguments and install directory. The vector must stay valid; queries before setArgs raise
    // ZOL_IllegalStateException.
    static void setArgs(int argc, char** argv);
    static char* getArg(int index);
    static void getArgs(int& argc, char**& argv);
    static bool hasInstallDirectory();
    static ZOL_CString getInstallPath();
    static ZOL_CString getInstallDirectory();
    // The executable's file name after all links are resolved.
    static ZOL_CString getBinaryName();
    static ZOL_CString getLibPathEnvVar() { return "LD_LIBRARY_PATH"; }
    static ZOL_CString getTempDir() { return "/tmp"; }

    // Environment. An unset variable reads as an empty text.
    static ZOL_CString getenv(const ZOL_CString& name);
    static ZOL_WString getenv(const ZOL_WString& name);
    static bool hasenv(const ZOL_CString& name);
    static bool hasenv(const ZOL_WString& name);
    static void setenv(const ZOL_CString& name, const ZOL_CString& value);
    static ZOL_WString dumpenv();

    // Host and process. Times are milliseconds.
    static void sleep(unsigned long milliseconds);
    static void sleepDependentOnEnvVar(unsigned long milliseconds, const ZOL_CString& variable);
    static ZOL_CString getHostname();
    static long getMemorySizeInBytes();
    static tm getLocalTime();
    static ZOL_CString getPasswordFromConsole();

    // Paths, as texts: none of these looks whether the path exists.
    static ZOL_CString dirname(const ZOL_CString& path);
    static ZOL_WString dirname(const ZOL_WString& path);
    static ZOL_CString basename(const ZOL_CString& path, const ZOL_CString& suffix);
    static ZOL_WString basename(const ZOL_WString& path, const ZOL_WString& suffix);
    static ZOL_CString normalizeFileName(const ZOL_CString& path);
    static ZOL_WString normalizeFileName(const ZOL_WString& path);
    static ZOL_CString getFullPathName(const ZOL_CString& path, const ZOL_CString& directory);
    static ZOL_WString getFullPathName(const ZOL_WString& path, const ZOL_WString& directory);
    static ZOL_CString getFullPathName(const ZOL_CString& path);
    static ZOL_WString getFullPathName(const ZOL_WString& path);
    static ZOL_WString getWorkingDirectory();

    // Mounted file systems.
    static void getUsedMountPointsLinux(ZOL_List<ZOL_CString>& mountPoints);
    static bool isFileSystemMountedAtPath(const ZOL_CString& path);
    static void getDeviceAndMountFromPath(const ZOL_CString& path, ZOL_CString& device,
                                          ZOL_CString& mountPoint, bool unused = false);
    static long getFilesystemFreeSpace(const ZOL_CString& path);
    static long getFilesystemUsedSpace(const ZOL_CString& path);
    static long getFilesystemFreeSpaceNonPriviledged(const ZOL_CString& path);
    static void checkMinimumFilesystemFreeSpace(const ZOL_CString& fileName,
                                                unsigned long requiredMiB);

    // Directories.
    static bool doesDirExist(const ZOL_CString& path);
    static bool doesDirExist(const ZOL_WString& path);
    static int makeDirUnix(const ZOL_CString& path);
    static int makedir(const ZOL_CString& path) { return makeDirUnix(path); }
    static void makeDirHier(const ZOL_CString& name, bool doChangeMode, bool doChangeOwner,
                            unsigned int fileMode, unsigned int userid, unsigned int groupid);
    static int rmdir(const ZOL_CString& path);
    static void rmDirHier(const ZOL_CString& path);

    // Numbers as texts and back.
    static ZOL_CString toCString(long value);
    static ZOL_WString toString(long value);
    static ZOL_CString toCString(long value, unsigned long width);
    static unsigned long atoUINT64(const char* text, int base);
    static bool isDecimal(const ZOL_CString& text);
    static int localeC_doubleToString(char* buffer, double value);

    // Sizes, durations and times in the user's words.
    static ZOL_WString sizeToString(long bytes);
    static ZOL_WString sizeToString(long bytes, unsigned short width);
    static ZOL_WString durationToString(long seconds);
    static ZOL_CString timeToString(long seconds, const ZOL_CString& format,
                                    unsigned long bufferSize);

    static ZOL_CString sprintf(ZOL_CString format, ...);
    static bool vsprintf(ZOL_CString& result, const ZOL_CString& format, va_list arguments);
    static ZOL_CString hexdump(const char* data, unsigned long length, bool relativeOffsets);
    static char* ascii(char* destination, const char* source, int count);

    static ZOL_CString toCString(ZOL_Serializable* object);
    static ZOL_WString toString(ZOL_Serializable* object);
    static ZOL_CString adjustBid(const ZOL_CString& text);
    static ZOL_CString listToString(ZOL_List<ZOL_CString>& list);
    static void traceList(ZOL_List<ZOL_CString>& list);
    static void traceMap(ZOL_Map<ZOL_CString, ZOL_CString, ZOL_ValHash<ZOL_CString>>& map);
    static void traceNestedArrayStringList(ZOL_List<ZOL_ArrayList<ZOL_CString>>& matrix);
    // Appends a row per line of the text and a column per piece between separators.
    static void parseStringMatrix(const ZOL_CString& text, const ZOL_CString& separator,
                                  ZOL_List<ZOL_ArrayList<ZOL_CString>>& matrix,
                                  bool skipOtherLines);

    // Users and groups; -1 or an empty text for those that do not exist.
    static int getpid();
    static unsigned int getuid();
    static unsigned int geteuid();
    static unsigned int getgid();
    static unsigned int getUserID(const ZOL_CString& user);
    static bool isExistingUser(const ZOL_CString& user);
    static ZOL_WString getUserName(int uid);
    static ZOL_CString getUserNameC(int uid);
    static unsigned int getGroupID(int uid);
    static ZOL_CString getGroupName(unsigned int gid);
    static ZOL_CString getUserGroupName(const ZOL_CString& user);
    static ZOL_WString getUserHomeDir(const ZOL_WString& user);

    // Bare switches of the process's uids. Work under other uids belongs into a ZOL_UidGuard.
    static void setUID(unsigned int uid);
    static void setEUID(unsigned int uid);
    // Also raises when the effective uid is not 0 afterwards.
    static void setREUID(unsigned int uid, unsigned int effectiveUid);

    // Shell commands, as the current user or through su as another one. /bin/sh reads the command,
    // whatever shell that user logs in with. The output is appended. Values inside a command are
    // quoted by ZOL_shellWord. No command succeeds in a program that ignores SIGCHLD.
    static int system(const ZOL_CString& command);
    static int system_unsafe(const ZOL_CString& command);
    static ZOL_CString getSysCmdPrefix(const ZOL_CString& user);
    static int executeSysCommand(const ZOL_CString& command, ZOL_CString& output,
                                 const ZOL_CString& user, bool langC);
    // A whole line with its prefix, run with equal real and effective uids.
    static int executeCommandLine(const ZOL_CString& line, ZOL_CString& output);
    static void executeSysCommandEvaluateRc(const ZOL_CString& command, ZOL_CString& output,
                                            const ZOL_CString& user, bool langC);
    static int getEnvForUser(const ZOL_CString& variable, ZOL_CString& output,
                             const ZOL_CString& user, bool langC);
    static void executeAndParseResults(const ZOL_CString& command, const ZOL_CString& separator,
                                       ZOL_List<ZOL_ArrayList<ZOL_CString>>& matrix,
                                       bool skipOtherLines);
    static int flushFileSystems();
    static void unmount(const ZOL_CString& target);
    static void mountNfs(const ZOL_CString& source, const ZOL_CString& mountPoint,
                         const ZOL_CString& options);
    static ZOL_List<ZOL_CString> getGroupsForUser(const ZOL_CString& user);

private:
    static int mArgc;
    static char** mArgv;
    static ZOL_Mutex& envMutex();
};
