// The copy of the checker that recursive runs start on every host of a database instance.
//
// It lies in a directory of the instance, which all hosts see under the same name, and runs set-uid
// root for the instance owner. So the directory is root's: the owner's group may enter it, and
// nobody else can change what it holds. But it lies among the owner's files. He can move it away
// and put anything in its place, at any moment: nothing here trusts its path, and only what such a
// copy looks like is ever removed.
//
// All runs for the owner share the copy, and it stays as long as one of them holds it.
//
// All operations need root.
#pragma once

#include <functional>

#include "library/base/zol-cstring.h"
#include "library/system/zol-descriptor.h"

class ZOL_SharedCopy {
public:
    ZOL_SharedCopy(const ZOL_CString& directory, const ZOL_CString& owner);

    // Nobody removes the copy as long as the result lives. A copy of the same program that is there
    // already will do. Otherwise, when there is room, this copies the program from its directory,
    // and those of the entries beside it that exist; an empty text ends their list.
    ZOL_Descriptor hold(
        const ZOL_CString& installed, const ZOL_CString& program, const ZOL_CString* entries,
        const std::function<void()>& requireRoom = [] {}) const;
    // False when something is still there, maybe because a run holds it; the trace tells so.
    bool remove() const;

    // A file for the owner's runs.
    void writeFile(const ZOL_CString& name, const ZOL_CString& text) const;
    // What cannot be removed goes with the copy.
    void removeFile(const ZOL_CString& name) const noexcept;

private:
    ZOL_Descriptor openInstance() const;
    ZOL_Descriptor open(const ZOL_Descriptor& instance) const;
    ZOL_Descriptor openCopy() const;
    bool isCopy(const struct stat& status) const;
    ZOL_Descriptor lock(const ZOL_Descriptor& copy, int kind) const;
    ZOL_Descriptor join(const ZOL_CString& original) const;
    void make(const ZOL_CString& installed, const ZOL_CString& program,
              const ZOL_CString* entries) const;
    ZOL_CString makeNewDirectory(const ZOL_Descriptor& instance) const;
    ZOL_Descriptor begin() const;
    bool discard(int waiting) const;
    void fill(const ZOL_CString& copy, const ZOL_CString& installed, const ZOL_CString& program,
              const ZOL_CString* entries) const;
    void add(const ZOL_CString& source, const ZOL_CString& target) const;

    const ZOL_CString mDirectory;
    const ZOL_CString mName;
    const unsigned int mOwner;
    const unsigned int mGroup;
};
