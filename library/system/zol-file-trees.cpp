/*
 * Finds out what directories and links lead to, and changes the owner of whole trees. For
 * expandDirectories, an Expansion takes the caller's starts into a queue, reads each directory or
 * follows each link in it, and queues what it newly finds. Recursion holds the caller's flags and
 * decides which errors are passed over and which objects are expanded. expandDirectory uses the
 * same reading step for a single level, without a queue. changeOwnerOfDirectories works apart from
 * these, with ZOL_walkTree and root's rights.
 */
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <map>
#include <vector>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-file-trees";

// What a recursion type says about single objects.
struct Recursion {
    // Must be asked right after the failed call, before anything else can change errno.
    bool isDenied(int errorNumber) const {
        return errorNumber == EACCES && (type & ZOL_File::RECURSE_IGNORE_ACCESS_DENIED);
    }
    bool isDangling(int errorNumber) const {
        return (errorNumber == ENOENT || errorNumber == ENOTDIR || errorNumber == ENAMETOOLONG) &&
               (type & ZOL_File::RECURSE_IGNORE_DANGLING);
    }

    // keepLast is set so that a link is recorded under its own name. Resolved completely, it would
    // vanish behind its target and could not be followed as a link.
    ZOL_CString real(const ZOL_CString& path) const {
        return type & ZOL_File::RECURSE_REAL_PATHS ? ZOL_File::realpath(path, true) : path;
    }

    // 0 for what may not be looked at.
    unsigned int modeOf(const ZOL_CString& path) const {
        struct stat status;
        if (::lstat(path.data(), &status) == 0)
            return status.st_mode;
        if (!isDenied(errno))
            throw ZOL_FileIOException(path, errno, ZOL_FileIOException::READ_FAILED);
        // Neither S_ISLNK nor S_ISDIR holds for 0, so the path is still recorded but never
        // expanded.
        return 0;
    }

    // STATUS_PROCESSED means that the object is listed but not expanded: a link gets it when
    // RECURSE_FOLLOW_LINKS is not set. The plain file behind a link also comes here from follow.
    // For it wanted is 0, so it is listed as a directory already processed and never read.
    ZOL_File::Status statusOf(unsigned int mode) const {
        const int wanted = S_ISLNK(mode)   ? ZOL_File::RECURSE_FOLLOW_LINKS
                           : S_ISDIR(mode) ? ZOL_File::RECURSE_SUBDIRECTORIES
                                           : 0;
        return static_cast<ZOL_File::Status>(
            (S_ISLNK(mode) ? ZOL_File::STATUS_LINK : ZOL_File::STATUS_DIRECTORY) |
            (type & wanted ? 0 : ZOL_File::STATUS_PROCESSED));
    }

    const ZOL_File::RecursionType type;
};

bool isExpandable(unsigned int mode) {
    return S_ISLNK(mode) || S_ISDIR(mode);
}

// Calls found with the path and the mode of the directory itself and of everything in it.
template <class Found>
void readDirectory(const ZOL_CString& directory, const Recursion& recursion, Found found) {
    ZOL_TRACE(APPLICATION_MIN, "ZOL_File::expandDirectory(" << directory << ")");
    const ZOL_OpenDirectory open = ZOL_openDirectory(AT_FDCWD, directory.data());
    // Leaves before found is called. A denied subdirectory was recorded when its parent was read,
    // but a denied start does not get into the objects.
    if (!open && recursion.isDenied(errno))
        return;
    if (!open)
        throw ZOL_FileIOException(directory, errno, ZOL_FileIOException::OPEN_FAILED);
    const ZOL_CString own = recursion.real(ZOL_System::getFullPathName(".", directory));
    found(own, recursion.modeOf(own));
    for (const std::string& name : ZOL_namesIn(open, directory)) {
        ZOL_TRACE_VALUE(APPLICATION_MAX, name);
        const ZOL_CString path =
            recursion.real(ZOL_System::getFullPathName(name.c_str(), directory));
        // A name that has been deleted since the listing raises an exception here, as only EACCES
        // can be passed over.
        const unsigned int mode = recursion.modeOf(path);
        if (isExpandable(mode))
            ZOL_TRACE(APPLICATION_MIN,
                      "item: " << path << " is a " << (S_ISLNK(mode) ? "link..." : "directory..."));
        found(path, mode);
    }
}

// Every directory and every link is expanded once, so cycles of links end.
class Expansion {
public:
    Expansion(ZOL_File::Objects& objects, ZOL_File::RecursionType type)
        : mObjects(objects), mRecursion{type} {}

    // The caller's own directories and links are expanded whatever the type says.
    void start(const ZOL_CString& path, bool isLink) {
        // follow records the target of a link but not the link itself, so that happens here. A
        // directory is reported by readDirectory when its turn comes.
        if (isLink)
            mObjects.insert(path, mRecursion.modeOf(path));
        const ZOL_CString fullPath = mRecursion.real(ZOL_File::fullPathname(path));
        mFound[fullPath] =
            ZOL_File::STATUS_GIVEN | (isLink ? ZOL_File::STATUS_LINK : ZOL_File::STATUS_DIRECTORY);
        mWaiting.push_back(fullPath);
    }

    // Call it once, after all starts: the queue is not emptied, and a second run would expand
    // everything again.
    void run() {
        ZOL_TRACE(APPLICATION_MIN, "cycle through all objects that need to be expanded");
        // The queue grows during the loop, through add. An index stays valid when the vector moves
        // its elements; an iterator, or a reference in place of the copy below, would not.
        for (size_t i = 0; i < mWaiting.size(); ++i) {
            const ZOL_CString path = mWaiting[i];
            ZOL_TRACE(APPLICATION_MAX, "process '" << path << "'");
            if (mFound[path] & ZOL_File::STATUS_LINK)
                follow(path);
            else
                readDirectory(path, mRecursion, [&](const ZOL_CString& found, unsigned int mode) {
                    if (isExpandable(mode))
                        add(found, mode);
                    else
                        mObjects.insert(found, mode);
                });
        }
        ZOL_TRACE(APPLICATION_MIN, "all directories and links have been expanded");
    }

    // The starts come first.
    ZOL_List<ZOL_CString> found(ZOL_File::Status kind) const {
        ZOL_List<ZOL_CString> result;
        // One pass for the starts and one for the rest, each in the order of the map. The "+ 0"
        // turns the enumerator into an int, since both values in the braces must have the same
        // type.
        for (const int given : {ZOL_File::STATUS_GIVEN + 0, 0})
            for (const auto& [path, status] : mFound)
                if ((status & kind) && (status & ZOL_File::STATUS_GIVEN) == given)
                    result.append(path);
        return result;
    }

private:
    void add(const ZOL_CString& path, unsigned int mode) {
        mObjects.insert(path, mode);
        const ZOL_File::Status status = mRecursion.statusOf(mode);
        // try_emplace leaves a known path alone, so a start keeps its STATUS_GIVEN. This also ends
        // cycles: if /a/l leads back to /a, then /a is already known and is not queued again.
        if (mFound.try_emplace(path, status).second && !(status & ZOL_File::STATUS_PROCESSED))
            mWaiting.push_back(path);
    }

    // Goes one step along a chain of links. A target that is a link itself is added as one and
    // gets its own turn, provided that links are to be followed.
    void follow(const ZOL_CString& link) {
        ZOL_TRACE(APPLICATION_MAX, " .. is a link");
        char text[PATH_MAX];
        // Fails with EINVAL, and so raises an exception, if the caller has listed something as a
        // link that is none.
        const ssize_t length = ::readlink(link.data(), text, sizeof text);
        if (length < 0 && mRecursion.isDenied(errno))
            return;
        if (length < 0)
            throw ZOL_FileIOException(link, errno, ZOL_FileIOException::RESOLVE_FAILED);
        // A relative target counts from the directory of the link, not from the working directory:
        // "b" in /a/l means /a/b.
        const ZOL_CString target =
            ZOL_System::getFullPathName(ZOL_CString(text, length), ZOL_System::dirname(link));
        struct stat status;
        if (::lstat(target.data(), &status) == 0) {
            ZOL_TRACE(APPLICATION_MAX,
                      " adding link target "
                          << (S_ISLNK(status.st_mode)   ? "as link"
                              : S_ISDIR(status.st_mode) ? "as directory"
                                                        : "to objects as processed directory"));
            add(mRecursion.real(target), status.st_mode);
        } else if (!mRecursion.isDenied(errno) && !mRecursion.isDangling(errno))
            throw ZOL_FileIOException(target, errno, ZOL_FileIOException::READ_FAILED);
    }

    ZOL_File::Objects& mObjects;
    const Recursion mRecursion;
    // The status bits of every path met so far, which also makes it the memory of what needs no
    // second turn.
    std::map<ZOL_CString, int> mFound;
    std::vector<ZOL_CString> mWaiting;
};

}  // namespace

// Reads one level. The result tells whether statuses has gained a directory or link, the directory
// itself included; new plain files alone give false.
bool ZOL_File::expandDirectory(const ZOL_CString& directory, Objects& objects, Statuses& statuses,
                               RecursionType type) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    bool hasAdded = false;
    const Recursion recursion{type};
    readDirectory(directory, recursion, [&](const ZOL_CString& path, unsigned int mode) {
        objects.insert(path, mode);
        if (!isExpandable(mode) || statuses.contains(path))
            return;
        statuses.insert(path, recursion.statusOf(mode));
        hasAdded = true;
    });
    return hasAdded;
}

void ZOL_File::expandDirectories(Objects& objects, ZOL_List<ZOL_CString>& directories,
                                 ZOL_List<ZOL_CString>& links, RecursionType type) {
    ZOL_OPERATION(APPLICATION_MIN);
    // With real paths, the objects brought along must have them too. Otherwise one file could be
    // recorded under two names. This is checked before anything is added.
    if (type & RECURSE_REAL_PATHS) {
        ZOL_UnsafeMapIterator<ZOL_CString, unsigned int> object(objects);
        while (object())
            if (realpath(object.key(), true) != object.key())
                throw ZOL_IllegalStateException(ZOL_WString(object.key(), ZOL_WString::ascii),
                                                SOURCE, __LINE__);
    }
    Expansion expansion(objects, type);
    ZOL_UnsafeCollectionIterator<ZOL_CString> directory(directories);
    while (directory())
        expansion.start(directory.key(), false);
    ZOL_UnsafeCollectionIterator<ZOL_CString> link(links);
    while (link())
        expansion.start(link.key(), true);
    expansion.run();
    // Both lists are replaced, with the caller's entries first. If run raises an exception they
    // keep their old content, but objects may have grown already.
    links = expansion.found(STATUS_LINK);
    directories = expansion.found(STATUS_DIRECTORY);
}

bool ZOL_File::changeOwnerOfDirectories(ZOL_List<ZOL_CString>& paths, unsigned int userid,
                                        unsigned int groupid, bool recursive) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, ZOL_System::getuid());
    ZOL_TRACE_VALUE(APPLICATION_MIN, ZOL_System::geteuid());
    // The guard must live until the return, as the whole walk needs root's rights. It only tries
    // to get them, hence the check that follows.
    const ZOL_UidGuard guard = ZOL_UidGuard::rootIfPossible();
    if (ZOL_System::getuid() != 0)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6910, "HVT6910E", 0, EPERM, zol_errno_text(EPERM).data()));
    ZOL_TRACE(APPLICATION_MIN, "chown files to : " << userid << ":" << groupid);
    ZOL_List<ZOL_CString> starts;
    std::vector<ZOL_CString> others;
    const auto giveAway = [&](const ZOL_TreeObject& object) {
        if (S_ISLNK(object.mode))
            return;
        ZOL_TRACE(APPLICATION_MIN, "chown file: " << object.path);
        // AT_SYMLINK_NOFOLLOW matters if a link has taken the object's place since its mode was
        // read: then the target keeps its owner.
        if (::fchownat(object.directory, object.name, userid, groupid, AT_SYMLINK_NOFOLLOW) != 0)
            throw ZOL_FileIOException(object.path, errno, ZOL_FileIOException::WRITE_FAILED);
        // AT_FDCWD marks a start, which is in starts already and would be listed twice.
        if (S_ISDIR(object.mode) && object.directory != AT_FDCWD)
            others.push_back(fullPathname(object.path));
    };
    ZOL_UnsafeCollectionIterator<ZOL_CString> start(paths);
    while (start()) {
        const ZOL_CString path = fullPathname(start.key());
        const bool isLink = !symLink(path).isNull();
        starts.append(path);
        // The "/." leads into the directory behind a link. Without it the start would be visited
        // as a link, and giveAway would pass it over.
        if (recursive)
            ZOL_walkTree(isLink ? path + "/." : path, giveAway);
        else
            giveAway({AT_FDCWD, path.data(), path, isLink ? mode_t{S_IFLNK} : mode_t{S_IFDIR}});
    }
    if (!recursive)
        return true;
    for (const ZOL_CString& directory : others)
        starts.append(directory);
    // Assigned after the loop, because the iterator runs over paths. The caller gets the full
    // paths of the starts, then the directories found below them. After an exception paths is
    // unchanged, though some owners may already be new.
    paths = starts;
    return true;
}
