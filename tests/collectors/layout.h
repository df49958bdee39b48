// A storage-layout collector whose storage is a description, and the files that it is given.
#pragma once

#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectoros.h"
#include "run/zol-checkercmdline.h"
#include "tests/collectors/described-storage.h"

// The adapter refers to the caller's description, so this must outlive the layout, and the caller
// can read there how often each path was asked for.
class Layout : public ZOL_CollectorOs {
public:
    Layout(ZOL_CheckerCmdline& params, StorageDescription& storage) : ZOL_CollectorOs(params) {
        useOsInterface(new DescribedStorage(storage));
    }
    // A restored one, in a later run.
    Layout(const ZOL_CollectorOs& other, ZOL_CheckerCmdline& params, StorageDescription& storage)
        : ZOL_CollectorOs(other) {
        // The copy brings the facts of the other collector; the command line and the adapter are
        // those of the new run and are set afterwards.
        setParams(params);
        useOsInterface(new DescribedStorage(storage));
    }
};

using Files = std::vector<std::string>;

inline ZOL_List<ZOL_CString> listOf(const Files& files) {
    ZOL_List<ZOL_CString> list;
    for (const std::string& file : files)
        list.append(file.c_str());
    return list;
}

// A database whose files nobody has to look for.
class KnownDatabase : public ZOL_CollectorApplication {
public:
    using ZOL_CollectorApplication::mControlFiles;
    using ZOL_CollectorApplication::ZOL_CollectorApplication;

    bool isPartitioned() override { return partitioned; }
    ZOL_Set<ZOL_CString> getForbiddenFiles() override { return forbidden; }

    // Enters the partition in all four maps, so that each lookup by partition or by host finds it.
    // A host that is new gets its list of partitions here; adding "0" and "1" for the same host
    // leaves one host with two partitions.
    void add(const char* partition, const char* host, const Files& dataFiles,
             const Files& logFiles) {
        mhsPartition2Host.insert(partition, host);
        mhsHost2Partitions(host, ZOL_MapCreationType::CREATE).append(partition);
        mhsPartition2DbFiles.insert(partition, listOf(dataFiles));
        mhsPartition2LogFiles.insert(partition, listOf(logFiles));
    }

    // Set by the test itself; adding a second partition does not change it.
    bool partitioned = false;
    ZOL_Set<ZOL_CString> forbidden;
};

inline void addFiles(ZOL_CollectorOs& layout, const char* host, const Files& names,
                     ZOL_CollectorOs::FILE_TYPE type) {
    // The iterator walks this list, so the list has a name and lives until the call is over.
    const ZOL_List<ZOL_CString> list = listOf(names);
    auto files = list.getUnsafeCollectionIterator();
    layout.addFiles(host, files, type);
}

inline void addControlFiles(ZOL_CollectorOs& layout, const Files& names) {
    // Control files are entered without a host, unlike data and log files.
    const ZOL_List<ZOL_CString> list = listOf(names);
    auto files = list.getUnsafeCollectionIterator();
    layout.addFiles(files, ZOL_CollectorOs::CONTROL_FILE);
}

// The files of the local host; the layout is ready to be collected.
inline void load(ZOL_CollectorOs& layout, const Files& dataFiles, const Files& logFiles) {
    // Control files are not among them: a test that needs some adds them before this call, since
    // recording the input is the last step.
    addFiles(layout, "localhost", dataFiles, ZOL_CollectorOs::DATA_FILE);
    addFiles(layout, "localhost", logFiles, ZOL_CollectorOs::REDOLOG_FILE);
    layout.recordInput(&layout);
}

// "a;b;"
inline std::string joined(const ZOL_Collection<ZOL_CString>& names) {
    // Keeps the order of the collection. Every name is closed by a semicolon, so an empty
    // collection gives an empty text and one empty name gives ";".
    std::string text;
    ZOL_UnsafeCollectionIterator<ZOL_CString> name(names);
    while (name())
        text += std::string(name.key().data()) + ";";
    return text;
}

// "a=1;b=2;", sorted by the keys.
inline std::string joined(const ZOL_CollectorOs::Names& names) {
    // Sorting makes the expected text independent of the order in which the map yields its
    // entries.
    std::map<std::string, std::string> sorted;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> name(names);
    while (name())
        sorted[name.key().data()] = name.value().data();
    std::string text;
    for (const auto& [key, value] : sorted)
        text += key + "=" + value + ";";
    return text;
}
