// The files that the first step of a relocation leaves for the second one, which may run in another
// process: the configuration of the relocation tool for each partition, and the storage paths.
//
// They lie in /tmp under names that everybody can know. Nothing that a stranger has put there is
// written to, believed or handed to the tool.
#pragma once

#include <initializer_list>

#include "library/base/zol-cstring.h"
#include "library/system/zol-descriptor.h"

class ZOL_Kv7RelocationFiles {
public:
    // Besides root and the user of the process, the owner of the instance may have written them.
    ZOL_Kv7RelocationFiles(const ZOL_CString& newDatabase, const ZOL_CString& owner);

    ZOL_CString ofPartition(unsigned int partition) const;
    ZOL_CString ofStoragePaths() const;

    // A new file in place of what has the name. The instance's owner can read it.
    ZOL_Descriptor create(const ZOL_CString& name) const;
    // An existing file, for reading. Both raise ZOL_FileIOException, this one also for a file that
    // others could have written.
    ZOL_Descriptor open(const ZOL_CString& name) const;

    // Names of databases and instances become parts of paths. Raises ZOL_IllegalParameterException.
    static void requireNames(std::initializer_list<ZOL_CString> names, const char* kind);

private:
    const ZOL_CString mNewDatabase;
    const unsigned int mOwner;
};
