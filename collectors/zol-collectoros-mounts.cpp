// A KV7 database names directories, and other file systems may be mounted below them. What it keeps
// there belongs to it: each such mount point is a further file of the nearest directory.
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

}  // namespace

void ZOL_CollectorOs::Answers::NamedPaths::add(const ZOL_CString& path, FILE_TYPE type,
                                               const ZOL_MountPoints::Place& place) {
    mMounts.insert(place.mount);
    mFiles.push_back(place.file);
    if (!S_ISDIR(place.mode))
        return;
    std::error_code failure;
    const std::string real = std::filesystem::canonical(path.data(), failure);
    if (!failure)
        mDirectories.insert({plain(real), {type, plain(path.data())}});
}

auto ZOL_CollectorOs::Answers::NamedPaths::furtherFiles(ZOL_MountPoints& mountPoints)
    -> std::vector<std::pair<FILE_TYPE, ZOL_CString>> {
    std::sort(mFiles.begin(), mFiles.end());
    std::vector<std::pair<FILE_TYPE, ZOL_CString>> files;
    ZOL_MountTable table;
    while (const mntent* mounted = table.next()) {
        const std::string mountPoint = mounted->mnt_dir;
        const auto nearest = findNearest(mDirectories, mountPoint);
        if (nearest == mDirectories.end() || !isFurther(mountPoint, mountPoints))
            continue;
        const std::string rest = mountPoint.substr(nearest->first.size());
        for (auto [each, end] = mDirectories.equal_range(nearest->first); each != end; ++each)
            files.push_back({each->second.first, (each->second.second + rest).c_str()});
    }
    return files;
}

// Where the database names a path in the mount, or below it, that path tells what lies there: logs
// below a data directory stay logs.
bool ZOL_CollectorOs::Answers::NamedPaths::isFurther(const std::string& mountPoint,
                                                     ZOL_MountPoints& mountPoints) const {
    const auto below = mDirectories.lower_bound(mountPoint + "/");
    if (below != mDirectories.end() && below->first.find(mountPoint + "/") == 0)
        return false;
    struct stat status;
    if (::stat(mountPoint.c_str(), &status) != 0)
        // Another mount may hide this one.
        return errno != ENOENT;
    const ZOL_MountPoints::Place place = mountPoints.locate(mountPoint.c_str());
    return mMounts.count(place.mount) == 0 &&
           !std::binary_search(mFiles.begin(), mFiles.end(), place.file);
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
