// A KV7 database names directories, and other file systems may be mounted below them, or links lead
// there. What it keeps there belongs to it: each such mount point or link is a further file of the
// nearest directory.
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <map>
#include <string>

#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectoros-answers.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-mounttable.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

namespace fs = std::filesystem;

using Files = ZOL_UnsafeCollectionIterator<ZOL_CString>;

// Without slashes at the end: "/" becomes empty.
std::string plain(const std::string& path) {
    return path.substr(0, path.find_last_not_of('/') + 1);
}

// The entry of the path or, without one, of the nearest directory above it.
template <class Places>
auto findNearest(const Places& places, std::string path) {
    auto place = places.find(path);
    while (place == places.end() && !path.empty()) {
        path.resize(std::max<long>(path.rfind('/'), 0));
        place = places.find(path);
    }
    return place;
}

// Shows the visitor the links and directories in a directory, and whether each is a link. What a
// file system keeps of former times is no way: it holds everything again. Nor are the links to the
// installed product below an instance's home.
template <class Visitor>
void visitWaysFrom(const fs::path& directory, const Visitor& visit) {
    std::error_code failure, isGone;
    fs::directory_iterator entry(directory, failure);
    for (; !failure && entry != fs::directory_iterator(); entry.increment(failure)) {
        const bool isLink = entry->is_symlink(isGone);
        if (!isLink && !entry->is_directory(isGone))
            continue;
        const fs::path name = entry->path().filename();
        if (name != ".snapshot" && name != "sqllib")
            visit(entry->path(), isLink);
    }
    if (failure)
        ZOL_TRACE(APPLICATION_MIN, directory.c_str() << ": " << failure.message().c_str());
}

}  // namespace

void ZOL_CollectorOs::Answers::NamedPaths::add(const ZOL_CString& path, FILE_TYPE type,
                                               const ZOL_MountPoints::Place& place) {
    mMounts.insert(place.mount);
    mFiles.push_back(place.file);
    if (!S_ISDIR(place.mode))
        return;
    std::error_code failure;
    const std::string real = fs::canonical(path.data(), failure);
    if (failure)
        return;
    mDirectories.insert({plain(real), {type, plain(path.data())}});
    mDirectoryNames.insert(plain(path.data()));
}

auto ZOL_CollectorOs::Answers::NamedPaths::furtherFiles(ZOL_MountPoints& mountPoints)
    -> std::vector<std::pair<FILE_TYPE, ZOL_CString>> {
    std::sort(mFiles.begin(), mFiles.end());
    std::vector<std::string> waysOut = linksOut(mountPoints);
    ZOL_MountTable table;
    while (const mntent* mounted = table.next())
        if (leadsOut(mounted->mnt_dir, mountPoints))
            waysOut.push_back(mounted->mnt_dir);

    std::vector<std::pair<FILE_TYPE, ZOL_CString>> files;
    for (const std::string& way : waysOut) {
        const auto nearest = findNearest(mDirectories, way);
        const std::string rest = way.substr(nearest->first.size());
        for (auto [each, end] = mDirectories.equal_range(nearest->first); each != end; ++each) {
            const std::string file = each->second.second + rest;
            // Where the database itself goes this way, it tells what lies there.
            const auto below = mDirectoryNames.lower_bound(file + "/");
            if (below == mDirectoryNames.end() || below->find(file + "/") != 0)
                files.push_back({each->second.first, file.c_str()});
        }
    }
    return files;
}

bool ZOL_CollectorOs::Answers::NamedPaths::isNamed(const ZOL_MountPoints::Place& place) const {
    return std::binary_search(mFiles.begin(), mFiles.end(), place.file);
}

// Where the database names a path in the mount itself, that path tells what lies there: logs below
// a data directory stay logs.
bool ZOL_CollectorOs::Answers::NamedPaths::leadsOut(const std::string& mountPoint,
                                                    ZOL_MountPoints& mountPoints) const {
    if (findNearest(mDirectories, mountPoint) == mDirectories.end())
        return false;
    struct stat status;
    if (::stat(mountPoint.c_str(), &status) != 0)
        // Another mount may hide this one.
        return errno != ENOENT;
    const ZOL_MountPoints::Place place = mountPoints.locate(mountPoint.c_str());
    return mMounts.count(place.mount) == 0 && !isNamed(place);
}

// Each directory is read once: one that is named itself begins anew, and what is mounted there
// stands in the table of mounts.
std::vector<std::string> ZOL_CollectorOs::Answers::NamedPaths::linksOut(
    ZOL_MountPoints& mountPoints) const {
    std::vector<std::string> links;
    for (auto named = mDirectories.begin(); named != mDirectories.end();
         named = mDirectories.upper_bound(named->first)) {
        std::vector<fs::path> unread{named->first + "/"};
        const std::uint64_t mount = mountPoints.locate(unread.front().c_str()).mount;
        while (!unread.empty()) {
            const fs::path directory = std::move(unread.back());
            unread.pop_back();
            visitWaysFrom(directory, [&](const fs::path& path, bool isLink) {
                const ZOL_MountPoints::Place place = mountPoints.locate(path.c_str());
                // Devices and pipes hold nothing where they lie.
                const bool holdsData = S_ISDIR(place.mode) || S_ISREG(place.mode);
                if (!isLink && place.mount == mount && mDirectories.count(path) == 0)
                    unread.push_back(path);
                if (isLink && place.mount != mount && holdsData && !isNamed(place))
                    links.push_back(path);
            });
        }
    }
    return links;
}

ZOL_CollectorOs::FurtherFiles ZOL_CollectorOs::addMountsBelow() {
    ZOL_OPERATION(APPLICATION_MIN);
    FurtherFiles further;
    if (!mSession.mAnswers)
        return further;
    Answers& answers = *mSession.mAnswers;
    for (const auto& [type, file] : answers.named.furtherFiles(answers.mountPoints))
        further.emplace_back(type, file, addFileToListOfFs(file, type));
    return further;
}

ZOL_List<ZOL_CString> ZOL_CollectorOs::getFilesOf(ZOL_CollectorApplication& application,
                                                  const ZOL_CString& partition,
                                                  const ZOL_CString& host, FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    const auto namedBy = [&](const ZOL_CString& number) {
        return perHost(type) == DATA_FILE ? application.peekDbFiles(number)
                                          : application.peekLogFiles(number);
    };
    // Whether it is this partition that names them.
    std::map<std::string, bool> named;
    auto other = application.getPartitions();
    while (other())
        if (other.peek() == host)
            for (Files file(*namedBy(other.key())); file();)
                named[plain(file.peek().data())] |= other.key() == partition;

    ZOL_List<ZOL_CString> files = *namedBy(partition);
    const Names* all = getMhsFile2MountPoint(host, type);
    if (!all)
        return files;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> file(*all);
    while (file()) {
        const std::string name = plain(file.key().data());
        const auto nearest = findNearest(named, name);
        if (nearest != named.end() && nearest->first != name && nearest->second)
            files.append(file.key());
    }
    return files;
}
