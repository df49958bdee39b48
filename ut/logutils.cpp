// Opening a log, and the directory that it lies in.
#include "ut/logutils.h"

#include <fcntl.h>

#include <cerrno>
#include <cstring>
#include <utility>

#include "cu/rc.h"
#include "cu/wide.h"
#include "nls/amsgrtrv.h"
#include "unx/psfile.h"
#include "unx/regularfile.h"
#include "ut/logparts.h"
#include "ut/trace.h"

DLogFile errorLogFile;
DLogFile schedLogFile;
DLogFile webLogFile;

namespace {

constexpr char SOURCE[] = "ut/logutils";

// The severity that the system log takes.
constexpr int SEVERE = 7;

// Tells the user and the system log that a link was found in the place of a log, and removes it:
// whoever can plant one could have any file written to.
void refuseLink(const char* path, const char* target) {
    nlprintf(1192, path);
    psLogNlsMsg(1192, SEVERE, 1, path);
    if (psDeleteSymLink(path) == 0) {
        nlprintf(1190, path, target);
        psLogNlsMsg(1190, SEVERE, 1, path, target);
    } else {
        nlprintf(1191, path);
        psLogNlsMsg(1191, SEVERE, 1, path);
    }
}

}  // namespace

void DLogFile::InitializeLogFile(unsigned int size, const char* saveFile, unsigned int days,
                                 char mode, unsigned int value, int binaryFlag) {
    close();
    maxSize = size;
    saveName = saveFile ? saveFile : "";
    retentionDays = days;
    retentionMode = mode;
    valueOfCaller = value;
    binary = binaryFlag != 0;
    error = 0;
}

void DLogFile::close() {
    active = 0;
    wrapping = false;
    if (file)
        std::fclose(std::exchange(file, nullptr));
}

std::FILE* DLogFile::utOpenOutputFile(const char* path) {
    return open(path ? path : "", false);
}

std::FILE* DLogFile::utOpenOutputFile(const wchar_t* path) {
    return open(narrow(path ? path : L"").value_or("").c_str(), true);
}

std::FILE* DLogFile::open(const char* path, bool wideName) {
    logMarkers.load();
    if (!*path || std::strlen(path) > LONGEST_PATH)
        return nullptr;
    TRACE(TR_ENTER, "Opening log file '%s'\n", path);
    // Closed, it takes none of the messages that come while it is converted.
    close();
    std::strcpy(name, path);

    char target[LONGEST_PATH + 1];
    if (psIsFileSymLink(name, target) == 0) {
        refuseLink(name, target);
        errno = error = EBADF;
        return nullptr;
    }
    std::uint64_t size = 0;
    const bool isNew = psFileGetFileSize(name, &size) != 0 || size == 0;
    if ((isNew && !create(name, wideName)) || utWrapFile(name, isNew) != 0)
        return nullptr;
    active = 1;
    return file;
}

bool DLogFile::create(const char* path, bool wideName) {
    std::string directory = path;
    const std::size_t slash = directory.rfind('/');
    directory.erase(slash == directory.npos ? 0 : slash);
    const bool placed = slash == directory.npos || utBuildPath(directory.c_str()) == 0;
    if (!placed)
        errno = EACCES;
    const Stream created(placed ? openRegularFile(path, "a") : nullptr);
    if (!created) {
        failedToOpen(path);
        psLogNlsMsg(1398, SEVERE, !wideName, path, error, std::strerror(error));
        errno = error;
        return false;
    }
    if (wideName && binary)
        std::fputs("\xFF\xFE", created.get());
    return true;
}

int DLogFile::failedToOpen(const char* path) {
    error = errno;
    nlprintf(1398, path, error, std::strerror(error));
    return -1;
}

int DLogFile::failedToPrune(const char* kind, const char* path, const char* purpose) {
    error = errno;
    TRACE(TR_ERROR, "Couldn't open %s <%s> %s.\nerrno = %d, %s\n", kind, path, purpose, error,
          std::strerror(error));
    nlprintf(2036, path, error, std::strerror(error));
    return -1;
}

int DLogFile::failedToWrite(const char* path, const char* traced) {
    error = errno;
    TRACE(TR_ERROR, "%s\nerrno = %d, %s\n", traced, error, std::strerror(error));
    nlprintf(1521, path, error, std::strerror(error));
    return RECORDS_STAY;
}

void SetCloseOnExec(std::FILE* stream) {
    const int file = fileno(stream);
    if (file < 0) {
        TRACE(TR_GENERAL, "psSetCloseOnExec():fileno() failed\n");
        return;
    }
    const int flags = fcntl(file, F_GETFD);
    if (flags < 0 || fcntl(file, F_SETFD, flags | FD_CLOEXEC) < 0)
        TRACE(TR_GENERAL, "psSetCloseOnExec(): fcntl(FD_CLOEXEC) failed, errno(%d), reason(%s)\n",
              errno, std::strerror(errno));
}

int utBuildPath(const char* directory) {
    std::string path = directory ? directory : "";
    if (path.empty()) {
        TRACE(TR_EXIT, "utBuildPath(): input name is empty, exiting.\n");
        return -1;
    }
    int rc = psFileCreateDir(path.c_str());
    if (rc == 0)
        return 0;
    if (rc == RC_INVALID_PARM || rc == RC_SYSTEM_ERROR) {
        TRACE(TR_EXIT, "utBuildPath(): failed to create directory, internal program error.\n");
        return -1;
    }
    const std::size_t slash = path.rfind('/');
    if (slash == path.npos) {
        TRACE(TR_EXIT, "utBuildPath(): was unable to create path, reached root level.\n");
        return -1;
    }
    const std::string parent = path.substr(0, slash);
    if (utBuildPath(parent.c_str()) == 0) {
        TRACE(TR_GENERAL, "utBuildPath(): created path (%s).\n", parent.c_str());
        rc = psFileCreateDir(path.c_str());
    }
    if (rc == 0)
        TRACE(TR_EXIT, "utBuildPath(): successfully created path (%s).\n", path.c_str());
    else
        TRACE(TR_EXIT, "utBuildPath(): failed to create path (%s), rc = %d.\n", path.c_str(), rc);
    return rc;
}
