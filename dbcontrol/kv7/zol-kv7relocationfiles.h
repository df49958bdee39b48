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

    // Whether the tool has done what the file says. A second attempt leaves that partition out,
    // also when the file has been corrected meanwhile; for the next copy it counts no more. The
    // shell that runs the tool notes it, for this process may have ended by then.
    ZOL_CString commandToSetDone(const ZOL_CString& name) const;
    // For a tool that has run on a host with another /tmp. False when there can be no note.
    bool setDone(const ZOL_CString& name) const;
    bool isDone(const ZOL_CString& name) const;

    // Names of databases and instances become parts of paths. Raises ZOL_IllegalParameterException.
    static void requireNames(std::initializer_list<ZOL_CString> names, const char* kind);

private:
    const ZOL_CString mNewDatabase;
    const unsigned int mOwner;
    // What a note says: the time of the file of storage paths, which is made once for each copy.
    const ZOL_CString mTimeOfCopy;
};
