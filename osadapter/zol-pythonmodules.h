// The modules that the adapter itself calls. Constructing one imports it.
#pragma once

#include "osadapter/zol-pythonlist.h"
#include "osadapter/zol-pythonosadapter-objects.h"

class ZOL_PythonSysModule : public ZOL_PythonModule {
public:
    ZOL_PythonSysModule();
    // The directories and archives in which the runtime looks for modules.
    ZOL_PythonListBase getPath() const { return ZOL_PythonListBase(getAttr("path")); }
};

// Tells which build of the storage framework this is.
class ZOL_PythonModuleNqf : public ZOL_PythonModule {
public:
    ZOL_PythonModuleNqf() : ZOL_PythonModule("nqf.version") {}
    ZOL_CString getVersion() const { return ZOL_PythonString(getAttr("version")); }
    ZOL_CString getCommitHash() const { return ZOL_PythonString(getAttr("commit_hash")); }
    ZOL_CString getCommitDate() const { return ZOL_PythonString(getAttr("commit_date")); }
    ZOL_CString getCommitString() const { return ZOL_PythonString(getAttr("commit_string")); }
};

class ZOL_PythonModuleHostStorageDisk : public ZOL_PythonModule {
public:
    ZOL_PythonModuleHostStorageDisk() : ZOL_PythonModule("nqf.host.storage.disk") {}
    ZOL_PythonList<ZOL_PythonOsAdapter::PhysicalDevice> getAllStorageDevices();
    void refresh();
};

class ZOL_PythonModuleHostStorageRescan : public ZOL_PythonModule {
public:
    ZOL_PythonModuleHostStorageRescan() : ZOL_PythonModule("nqf.host.storage.rescan") {}
    void rescan();
};

// Starts the framework's own log, in the directory logs below the given one. A log that cannot be
// written never fails the caller.
class ZOL_PythonNqflog : public ZOL_PythonModule {
public:
    // The qualifier becomes part of the file's name, unless it is "all".
    ZOL_PythonNqflog(const ZOL_CString& baseDirectory, const ZOL_CString& qualifier);
};
