#include "library/system/zol-mountpoints.h"

#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <regex>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-mounttable.h"
#include "library/system/zol-process.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-mountpoints";

// The names of file systems and mount points may hold blanks; the numbers between them tell where
// the mount point starts.
ZOL_CString mountPointOf(const ZOL_CString& lineOfDf) {
    static const std::regex FIELDS(" [-0-9]+ +[-0-9]+ +[-0-9]+ +([0-9]+%|-) (.*)");
    std::cmatch match;
    return std::regex_search(lineOfDf.data(), match, FIELDS) ? match[2].str().data() : "";
}

// Empty for a path that is not there, nothing when df cannot tell.
std::optional<ZOL_CString> askDf(const ZOL_CString& path) {
    try {
        ZOL_Process df("df -k -P " + ZOL_shellPath(path), ZOL_Process::PROCESS_READ);
        ZOL_CString lastLine;
        for (ZOL_CString line = df.getLine(); df.isRunning(); line = df.getLine())
            lastLine = line;
        constexpr int NOT_FOUND_BY_SHELL = 127;
        if (df.getRc() == NOT_FOUND_BY_SHELL)
            throw ZOL_BinaryNotFoundException("df", ZOL_System::getenv("PATH"));
        return mountPointOf(lastLine);
    } catch (const ZOL_Exception& e) {
        ZOL_TRACE(ALL, "ignored Exception: " << e.getMessage().toAscii());
        return std::nullopt;
    }
}

// Empty when the path leads nowhere.
std::string resolve(const char* path) {
    const std::unique_ptr<char, decltype(&std::free)> resolved(::realpath(path, nullptr),
                                                               std::free);
    return resolved ? resolved.get() : "";
}

}  // namespace

ZOL_CString ZOL_File::getMountPoint(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    return askDf(path).value_or(ZOL_System::dirname(path));
}

ZOL_MountPoints::ZOL_MountPoints() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_MountTable table;
    while (const mntent* entry = table.next()) {
        mMounted.insert(entry->mnt_dir);
        if (entry->mnt_fsname[0] == '/')
            mMounted.insert(resolve(entry->mnt_fsname));
    }
}

std::string ZOL_MountPoints::placeOf(std::string path) const {
    while (path.size() > 1 && mMounted.count(path) == 0)
        path.erase(std::max<std::size_t>(path.rfind('/'), 1));
    return path;
}

ZOL_CString ZOL_MountPoints::find(const ZOL_CString& file) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    const std::string path = resolve(file.data());
    struct stat status;
    if (path.empty() || stat(path.c_str(), &status) != 0)
        return ZOL_CString();
    const auto [answer, isNew] = mAnswers.try_emplace({placeOf(path), status.st_dev});
    if (isNew)
        answer->second = askDf(path.data());
    return answer->second.value_or(ZOL_System::dirname(file));
}
