// A storage-layout collector whose host is a description, and the files that it is given.
#pragma once

#include "checker/zol-checkercmdline.h"
#include "collectors/zol-collectoros.h"
#include "tests/collectors/described-storage.h"

class Layout : public ZOL_CollectorOs {
public:
    using Files = std::vector<std::string>;
    using ZOL_CollectorOs::addFiles;

    Layout(ZOL_CheckerCmdline& params, StorageDescription& storage) : ZOL_CollectorOs(params) {
        useOsInterface(new DescribedStorage(storage));
    }
    // A restored one, in a later run.
    Layout(const ZOL_CollectorOs& other, ZOL_CheckerCmdline& params, StorageDescription& storage)
        : ZOL_CollectorOs(other) {
        setParams(params);
        useOsInterface(new DescribedStorage(storage));
    }

    void addFiles(const char* host, const Files& names, FILE_TYPE type) {
        ZOL_List<ZOL_CString> list;
        for (const std::string& name : names)
            list.append(name.c_str());
        auto files = list.getUnsafeCollectionIterator();
        if (type == CONTROL_FILE)
            addFiles(files, type);
        else
            addFiles(host, files, type);
    }
    void load(const Files& dataFiles, const Files& logFiles) {
        addFiles("localhost", dataFiles, DATA_FILE);
        addFiles("localhost", logFiles, REDOLOG_FILE);
        recordInput(this);
    }
};

// "a;b;"
inline std::string joined(const ZOL_Collection<ZOL_CString>& names) {
    std::string text;
    ZOL_UnsafeCollectionIterator<ZOL_CString> name(names);
    while (name())
        text += std::string(name.key().data()) + ";";
    return text;
}

// "a=1;b=2;", sorted by the keys.
inline std::string joined(const ZOL_CollectorOs::Names& names) {
    std::map<std::string, std::string> sorted;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> name(names);
    while (name())
        sorted[name.key().data()] = name.value().data();
    std::string text;
    for (const auto& [key, value] : sorted)
        text += key + "=" + value + ";";
    return text;
}
