// What the host has answered while the files are resolved. With it a file asks nothing that another
// one has asked before.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "collectors/zol-collectoros.h"
#include "library/system/zol-mountpoints.h"

struct ZOL_CollectorOs::Answers {
    // The data and log files that the database names on this host.
    class NamedPaths {
    public:
        void add(const ZOL_CString& path, FILE_TYPE type, const ZOL_MountPoints::Place& place);

        // What is mounted below the named directories, as files of the nearest directory; of each
        // where several names or types of files lead there.
        std::vector<std::pair<FILE_TYPE, ZOL_CString>> furtherFiles(ZOL_MountPoints& mountPoints);

    private:
        bool isFurther(const std::string& mountPoint, ZOL_MountPoints& mountPoints) const;

        std::set<std::uint64_t> mMounts;
        // Sorted once all are there: a set of so many would take its time.
        std::vector<std::pair<dev_t, ino_t>> mFiles;
        // By their real paths.
        std::multimap<std::string, std::pair<FILE_TYPE, std::string>> mDirectories;
    };

    ZOL_MountPoints mountPoints;
    NamedPaths named;
    // Under which name the file system at a mount point is known, by file type.
    std::map<ZOL_CString, ZOL_CString> fileSystems[3];
    // The volume group of the file system at a mount point, by file type; empty once the list of
    // volume groups has it.
    std::map<ZOL_CString, ZOL_OnlyPointer<ZOL_OsAdapterInterface::VolumeGroup>> volumeGroups[3];
    // Why a mount point could not be resolved, by file type.
    std::map<ZOL_CString, ZOL_OnlyPointer<ZOL_Exception>> failures[3];
    std::set<ZOL_CString> reported;
};
