// File routines that only other platforms have: their fixed answers.
#include "cu/rc.h"
#include "unx/psfile.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/psfile";

}  // namespace

int psFileGetDirSize(const char*, int, std::uint64_t* count, std::uint64_t* size) {
    *count = *size = 0;
    TRACE(TR_FILEOPS, "psFileGetDirSize(): function not implemented on platform\n");
    return RC_NOT_IMPLEMENTED;
}

int pkFputs(const wchar_t*, std::FILE*) {
    return 0;
}

wchar_t* pkFgets(wchar_t*, int, std::FILE*) {
    return nullptr;
}

int psFileCaseDirectory(const char*) {
    return RC_NOT_SUPPORTED;
}

int psFileRemoveEx(const char*) {
    return RC_NOT_SUPPORTED;
}

int psFileRenameEx(const char*, const char*) {
    return RC_NOT_SUPPORTED;
}

int psFileEnumEntriesWithCallback(const char*, void*) {
    return RC_NOT_IMPLEMENTED;
}

int psCreateFileMap(int) {
    return -1;
}

int psFileBackupCopyWithCallback(const char*, const char*, void*) {
    return -1;
}

int psResetAccessDate(const char*) {
    return -1;
}

void* psFileMap(int) {
    return nullptr;
}

void* psFileMapEx(int) {
    return nullptr;
}

void* psFileMapView(int) {
    return nullptr;
}

void psFileUnmap(void*) {}

int psFileRename(const char*, const char*) {
    return 0;
}

int psFileSeek(int, long, int) {
    return 0;
}

int psFileSeek64(int, std::int64_t, int) {
    return 0;
}

int psFileGetTime(const char*) {
    return 0;
}

int psFileSetTime(const char*) {
    return 0;
}

int psGetAllocationGranularity() {
    return 0;
}

int psIsHardLink(const char*) {
    return 0;
}

int pkLocateFile(const char*) {
    return 0;
}

int fioGetUnicodeFilenameMode() {
    return 0;
}
