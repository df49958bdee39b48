// Files, directories, links and the system log for the common layer. Most of it is there for the
// product's other programs.
//
// Names with pk work on streams, names with ps on descriptors and paths. Failures come back as
// result codes (cu/rc.h); nothing is shown to the user. Paths are at most 4096 characters long.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <cstdio>

struct LinkedList_t;

// Streams. The argument masks tell, bit by bit from the lowest, which conversions take a wide
// string; the 8-bit functions do not need them.
std::FILE* pkFopen(const char* path, const char* mode);
std::FILE* pkFopen(const wchar_t* path, const char* mode);
char* pkFgets(char* buffer, int size, std::FILE* stream);
int pkFputs(const char* text, std::FILE* stream);
int pkFprintf(unsigned int mask, std::FILE* stream, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
int pkPrintf(unsigned int mask, const char* format, ...) __attribute__((format(printf, 2, 3)));
int pkSprintf(unsigned int mask, char* buffer, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
int pkVsprintf(unsigned int mask, char* buffer, const char* format, std::va_list args);
// A new wide format in which the masked conversions take wide strings; released with free.
wchar_t* scanstr(unsigned int mask, const wchar_t* format);

// Whole files.
int pkRename(const char* from, const char* to);
int pkRename(const wchar_t* from, const wchar_t* to);
int pkRemove(const char* path);
int pkRemove(const wchar_t* path);
// 1 only when everything was copied and written out.
int pkCopyFile(const char* from, const char* to);
int pkCopyFile(const wchar_t* from, const wchar_t* to);
// 0, RC_COPY_NOT_OPENED, RC_READ_ERROR or RC_WRITE_ERROR.
int pkBinCopyFile(const char* from, const char* to, unsigned int chunkSize);
int pkBinCopyFile(const wchar_t* from, const wchar_t* to, unsigned int chunkSize);

// Descriptors.
int psFileOpen(const char* path, int access, int share, int creation, int attributes, int mode,
               int* rc);
int psFileClose(int file);
std::size_t psFileRead(int file, void* buffer, std::size_t size, int* rc);
std::size_t psFileWrite(int file, const void* data, std::size_t length, int* rc);
int psFileLock(int file, int command, short type, off_t start, short whence, off_t length);
// 0 for a region that could be locked, else the process that holds it; -1 on failure.
int psFileLockTest(int file, short type, off_t start, short whence, off_t length);

// Paths.
int psFileExists(const char* path);
int psFileExists(const wchar_t* path);
int psFileGetFileSize(const char* path, std::uint64_t* size, int unused = 0);
int psFileGetDirSize(const char* path, int unused, std::uint64_t* count, std::uint64_t* size);
int psFileRemove(const char* path, int unused = 0);
int psFileRemoveDir(const char* path);
// Removes the directory with everything in it; links are removed, never followed.
int psFileRemoveDirEx(const char* path);
int psFileCreateDir(const char* path, int unused = 0);
// Creates the directories on the way to a file; 1 on success.
int psMakePath(const char* filePath);
// Puts a name without "/" under the current directory; any other leaves the output alone.
int psBuildCurrentPath(char* out, const char* name);
// 0 and the target for a symbolic link, RC_NOT_FOUND for anything else, which the second leaves
// alone. The target, which may be null, has room for 4097 bytes.
int psIsFileSymLink(const char* path, char* target);
int psDeleteSymLink(const char* path);
// A name that was free at that moment, into L_tmpnam bytes; create the file with O_EXCL.
int psFileTempName(char* out);
int psFileTempNameEx(const char* directory, const char* prefix, char* out);
int psGetAccessibleTempName(const char* directory, const char* prefix, char* out);

// Directory listings: a list (cu/linked-list.h) of these.
struct psEnumEntry {
    char* path;
    int isFile;
};
enum psEntryType_t : unsigned int { PS_FILES = 1, PS_DIRECTORIES = 2 };

// The list must be null; it stays with the caller, also after a failure.
int psFileEnumEntries(const char* directory, const char* pattern, int recurse, LinkedList_t** list,
                      unsigned int types, void* callback, void* callbackData);
int psFileEnumEntriesEx(const char* directory, const char* pattern, int recurse,
                        LinkedList_t** list, unsigned int types);
int EnumerateEntriesInDir(const char* directory, const char* pattern, int recurse,
                          LinkedList_t* list, unsigned int types);
void FreeEnumEntry(void* entry);
int sourceCmp(const char* one, const char* other);

// The system log takes texts of severity 7 only. The second sends a catalogue message; -1 when
// there is none, or when it is not enabled.
void psLogMsg(int severity, const char* text, int enabled);
int psLogNlsMsg(int number, int severity, int enabled, ...);

// What only other platforms can do. Each has one fixed answer, and 0 is no success.
int pkFputs(const wchar_t* text, std::FILE* stream);
wchar_t* pkFgets(wchar_t* buffer, int size, std::FILE* stream);
int psFileCaseDirectory(const char* path);
int psFileRemoveEx(const char* path);
int psFileRenameEx(const char* from, const char* to);
int psFileEnumEntriesWithCallback(const char* directory, void* callback);
int psCreateFileMap(int file);
int psFileBackupCopyWithCallback(const char* from, const char* to, void* callback);
int psResetAccessDate(const char* path);
void* psFileMap(int file);
void* psFileMapEx(int file);
void* psFileMapView(int map);
void psFileUnmap(void* view);
int psFileRename(const char* from, const char* to);
int psFileSeek(int file, long offset, int whence);
int psFileSeek64(int file, std::int64_t offset, int whence);
int psFileGetTime(const char* path);
int psFileSetTime(const char* path);
int psGetAllocationGranularity();
int psIsHardLink(const char* path);
int pkLocateFile(const char* name);
int fioGetUnicodeFilenameMode();

// Our own lookups are compared with the catalogue (messages/lookup.h). Only the file that defines
// this function leaves that out.
#ifdef COMPARED_LOOKUPS
#include "messages/lookup.h"

#define psLogNlsMsg(number, severity, enabled, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), psLogNlsMsg(number, severity, enabled, ##__VA_ARGS__))
#endif
