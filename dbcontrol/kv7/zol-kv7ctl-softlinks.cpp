// Links that make the directories of a copied database reachable under its new names. Each leads to
// its sibling with the old name.
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <climits>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-directory.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

// Returns the exception and leaves the throwing to the caller. The error number is a parameter so
// that errno is read before the calls that build the message can change it.
ZOL_Exception notEntered(const ZOL_CString& directory, int error) {
    return ZOL_Exception(ZOL_NlsWrapper_getMessage(1065, "CANNOT_CHANGE_WORKING_DIRECTORY",
                                                   directory.data(), error,
                                                   zol_errno_text(error).data()));
}

// The directory's name is for messages.
void createLink(int place, const ZOL_CString& directory, const ZOL_CString& target,
                const ZOL_CString& linkName) {
    const ZOL_CString link = directory + "/" + linkName;
    ZOL_TRACE(APPLICATION_MIN, "Create soft link: " << link << " -> " << target);
    // The link is made relative to the open directory, not through the path in the trace. The
    // target is stored as it is given; a relative one is resolved from where the link lies, so the
    // old name alone leads to the sibling.
    if (::symlinkat(target.data(), place, linkName.data()) == 0)
        return;
    // Saved at once, since the calls below may overwrite errno.
    const int error = errno;
    // A name that is already taken counts as done, so the step can be repeated after a partial
    // run. The existing entry is not changed.
    if (error != EEXIST)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
            1066, "FAILED_TO_CREATE_SYMBOLIC_LINK", directory.data(), linkName.data(),
            target.data(), error, zol_errno_text(error).data()));
    ZOL_TRACE(APPLICATION_MIN, "  target " << link << " already exists");
}

}  // namespace

void ZOL_KV7Ctl::createSoftLinkForDBPath(ZOL_CString newDatabasePath, ZOL_CString oldInstance) {
    ZOL_OPERATION(APPLICATION_MIN);
    createSoftLinkIn(newDatabasePath, oldInstance, mNewInstanceName);
}

// Below the instance's directory each partition has its own, which holds that of the database.
void ZOL_KV7Ctl::createSoftLinkForStoragePath(ZOL_CString storagePath, ZOL_CString oldDatabase,
                                              ZOL_CString oldInstance) {
    ZOL_OPERATION(APPLICATION_MIN);
    createSoftLinkIn(storagePath, oldInstance, mNewInstanceName);
    // This path leads through the link just made, so that link has to come first. With the
    // instances old1 and new1 and the databases OLD and NEW, /sp/new1 leads to old1, and
    // /sp/new1/NODE0000/NEW then leads to OLD.
    const ZOL_CString partitions = storagePath + "/" + mNewInstanceName;
    const ZOL_OpenDirectory directory = ZOL_openDirectory(AT_FDCWD, partitions.data());
    // Without such a directory there are no partitions to link, which is no error.
    if (!directory)
        return;
    for (const std::string& name : ZOL_namesIn(directory, partitions)) {
        if (!ZOL_CString(name.c_str()).match("NODE????"))
            continue;
        const ZOL_CString line = partitions + "/" + name.c_str();
        ZOL_TRACE(APPLICATION_MIN, "line='" << line << "'");
        createSoftLinkIn(line, oldDatabase, mNewDBName);
    }
}

void ZOL_KV7Ctl::createSoftLinkIn(const ZOL_CString& directory, const ZOL_CString& target,
                                  const ZOL_CString& linkName) {
    // The descriptor only marks the place for symlinkat, for which O_PATH is enough without read
    // permission on the directory. O_DIRECTORY refuses anything else at this point, and O_CLOEXEC
    // keeps the descriptor from programs started meanwhile.
    const ZOL_Descriptor place(::open(directory.data(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    if (!place.isValid())
        throw notEntered(directory, errno);
    createLink(place.get(), directory, target, linkName);
}

void ZOL_KV7Ctl::createSoftLinkInWorkingDirectory(ZOL_CString directory, ZOL_CString target,
                                                  ZOL_CString linkName) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The link arises in the working directory of the process, so the caller has to be in the
    // named directory already, for instance by changeWorkingDirectory.
    createLink(AT_FDCWD, directory, target, linkName);
}

ZOL_CString ZOL_KV7Ctl::changeWorkingDirectory(ZOL_CString directory) {
    ZOL_OPERATION(APPLICATION_MIN);
    char previous[PATH_MAX];
    // Asked before the change: when either call fails, the process is still where it was. The
    // working directory is shared by all threads.
    if (!::getcwd(previous, sizeof previous))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1064, "WORKING_DIRECTORY_NOT_IDENTIFIED"));
    if (::chdir(directory.data()) != 0)
        throw notEntered(directory, errno);
    return previous;
}
