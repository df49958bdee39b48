#include "library/system/zol-safeframe.h"

#include <fcntl.h>
#include <grp.h>
#include <sys/auxv.h>
#include <sys/ioctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <ctime>
#include <string>
#include <string_view>
#include <vector>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-safeframe";

// A list of what may stay is complete, one of what does harm never is: shells, Python, mount and
// the volume manager all take programs and settings from variables of their own. HOME is one of
// them: Python loads modules from below it.
constexpr std::string_view KEPT[] = {
    "IPCHECKTIMEOUT=", "KDR",   "KV7",   "LANG=", "LC_",
    "ORACLE_",         "ORBY_", "TERM=", "TZ=",   "WAITING_TIME_FOR_PARALLEL_EXECUTION=",
};

bool startsWith(std::string_view text, std::string_view start) {
    return text.substr(0, start.length()) == start;
}

// The commands of root would open the file, and for a device that can be enough to do harm.
bool isFileAsTimeZone(std::string_view entry) {
    return startsWith(entry, "TZ=/") || startsWith(entry, "TZ=:") ||
           (startsWith(entry, "TZ=") && entry.find("..") != entry.npos);
}

bool isKept(std::string_view entry) {
    return !isFileAsTimeZone(entry) &&
           std::any_of(std::begin(KEPT), std::end(KEPT),
                       [&](std::string_view start) { return startsWith(entry, start); });
}

// What the safe frame keeps from the program until it has become the user.
std::vector<char*>& withheld() {
    static std::vector<char*> entries;
    return entries;
}

void returnEnvironment() {
    for (char* entry : withheld())
        putenv(entry);
    withheld().clear();
}

// A command of root that the user's terminal kills would leave its memory, with texts of the user,
// as a file of root in the directory that the user has chosen.
void forbidCoreFiles() {
    rlimit limit;
    ::getrlimit(RLIMIT_CORE, &limit);
    limit.rlim_cur = 0;
    ::setrlimit(RLIMIT_CORE, &limit);
}

void takeGroups(const ZOL_CString& user) {
    const unsigned int group = ZOL_System::getGroupID(ZOL_System::getUserID(user));
    if (::initgroups(user.data(), group) != 0 || ::setgid(group) != 0)
        throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
}

// The user's code could type commands there for root's shell. The terminal of a session leader ends
// with it, and nobody reads what is left.
void leaveTerminal() {
    if (::getsid(0) == ::getpid())
        return;
    const ZOL_Descriptor terminal(::open("/dev/tty", O_RDWR | O_CLOEXEC));
    ::ioctl(terminal.get(), TIOCNOTTY);
}

constexpr int ITSELF = O_PATH | O_NOFOLLOW | O_CLOEXEC;

// Whether nobody else can put anything there. What is missing leads nowhere.
bool isRootsWay(ZOL_CString path) {
    for (; path.length() > 1; path = ZOL_System::dirname(path)) {
        const ZOL_Descriptor part(::open(path.data(), ITSELF));
        if (part.isValid() && !ZOL_isRootsOwn(part))
            return false;
    }
    return true;
}

// The kernel follows each "..": without its directory, the name would lead elsewhere.
bool isRootsLink(const ZOL_CString& link) {
    const ZOL_CString target = ZOL_File::symLink(link);
    return isRootsWay(target.first('/') == 0 ? target : ZOL_System::dirname(link) + "/" + target);
}

// A link can have become root's with all that lies beside it.
bool isRootsTree(const ZOL_CString& start) {
    bool isRoots = true;
    ZOL_walkTree(start, [&](const ZOL_TreeObject& object) {
        isRoots = isRoots &&
                  ZOL_isRootsOwn(ZOL_Descriptor(::openat(object.directory, object.name, ITSELF))) &&
                  (!S_ISLNK(object.mode) || isRootsLink(object.path));
    });
    return isRoots;
}

// The libraries and texts in them act with the program's rights. A plain file beside it does not:
// it may hold the facts that a run of the user begins with, and be gone at any moment.
bool areDirectoriesRoots(const ZOL_Descriptor& directory) try {
    const ZOL_OpenDirectory entries = ZOL_openDirectory(directory.get(), ".");
    if (!entries)
        return false;
    const std::vector<std::string> names = ZOL_namesIn(entries, directory.path());
    return std::all_of(names.begin(), names.end(), [&](const std::string& name) {
        struct stat entry;
        return ::fstatat(directory.get(), name.c_str(), &entry, AT_SYMLINK_NOFOLLOW) != 0 ||
               S_ISREG(entry.st_mode) || isRootsTree(directory.path() + "/" + name.c_str());
    });
} catch (const ZOL_Exception&) {
    return false;
}

// A directory in which nobody but root can have put the running program.
bool isInstalledIn(const ZOL_Descriptor& directory, const ZOL_CString& name) {
    struct stat started, found;
    return ZOL_isRootsOwn(directory) && ::stat("/proc/self/exe", &started) == 0 &&
           ::fstatat(directory.get(), name.data(), &found, AT_SYMLINK_NOFOLLOW) == 0 &&
           found.st_dev == started.st_dev && found.st_ino == started.st_ino &&
           areDirectoriesRoots(directory);
}

// The user can move a copy away, and would have it for ever. The clocks of hosts may differ. Only
// copies have the sticky bit: beside an installed program, the file is somebody else's.
bool isForgottenCopy(const ZOL_Descriptor& directory) {
    constexpr time_t DAY = 24 * 60 * 60;
    struct stat copy, lock;
    return ::fstat(directory.get(), &copy) == 0 && (copy.st_mode & S_ISVTX) != 0 &&
           ::fstatat(directory.get(), ZOL_LOCK_OF_COPY, &lock, AT_SYMLINK_NOFOLLOW) == 0 &&
           std::abs(::time(nullptr) - lock.st_mtime) > DAY;
}

// Whoever may change what lies beside a program could do anything with its rights. So it has none
// where that is somebody else than root, and there is no descriptor.
ZOL_Descriptor openStartedDirectory() {
    const ZOL_CString program = ZOL_File::symLink("/proc/self/exe");
    ZOL_Descriptor directory(
        ::open(ZOL_System::dirname(program).data(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    if (isInstalledIn(directory, ZOL_System::basename(program, "")) && !isForgottenCopy(directory))
        return directory;
    ZOL_System::setUID(ZOL_System::getuid());
    return ZOL_Descriptor();
}

const ZOL_Descriptor& startedDirectory() {
    static const ZOL_Descriptor directory = openStartedDirectory();
    return directory;
}

}  // namespace

bool ZOL_isSetUidRun() {
    return getauxval(AT_SECURE) != 0;
}

void ZOL_enterSafeFrame() {
    if (!ZOL_isSetUidRun())
        return;
    std::vector<char*> kept;
    for (char** entry = environ; *entry; ++entry)
        (isKept(*entry) ? kept : withheld()).push_back(*entry);
    clearenv();
    for (char* entry : kept)
        putenv(entry);
    setenv("PATH", "/usr/sbin:/usr/bin:/sbin:/bin", 1);
    // The user's mask may let everybody change what root creates.
    ::umask(::umask(0) | S_IWGRP | S_IWOTH);
    forbidCoreFiles();
    if (!startedDirectory().isValid())
        returnEnvironment();
}

void ZOL_becomeUser(const ZOL_CString& user) {
    if (ZOL_System::geteuid() == 0 && ZOL_System::isExistingUser(user))
        takeGroups(user);
    if (ZOL_System::getuid() == 0)
        leaveTerminal();
    ZOL_System::setUID(ZOL_System::getUserID(user));
    returnEnvironment();
}

ZOL_CString ZOL_startedDirectory() {
    if (!startedDirectory().isValid())
        return ZOL_System::dirname(ZOL_File::symLink("/proc/self/exe"));
    return startedDirectory().path();
}
