// Directories that others may change meanwhile. An open directory stays the same one whatever
// happens to its path, and what it holds is reached through it.
#pragma once

#include <dirent.h>
#include <sys/types.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "library/base/zol-cstring.h"
#include "library/system/zol-descriptor.h"

using ZOL_OpenDirectory = std::unique_ptr<DIR, int (*)(DIR*)>;

// The flags may say O_NOFOLLOW. Null with errno set when the directory cannot be opened.
ZOL_OpenDirectory ZOL_openDirectory(int parent, const char* name, int flags = 0);

// Without "." and "..". The path is for the ZOL_FileIOException of a failure.
std::vector<std::string> ZOL_namesIn(const ZOL_OpenDirectory& directory, const ZOL_CString& path);

// The directory that a file is written to whose path the caller has chosen. A part of the path may
// lie among the files of another user, and a link of his could lead root anywhere: it must lead to
// a directory of his own. Without a valid descriptor errno tells why.
ZOL_Descriptor ZOL_openDirectoryOf(const ZOL_CString& file);

// Whether nobody but root can have put there what the directory holds. The same for what a file
// holds, and for a link.
bool ZOL_isRootsOwn(const ZOL_Descriptor& directory);

// Whether both lead to one file, by whatever names and links.
bool ZOL_isSameFile(const ZOL_CString& one, const ZOL_CString& other);

struct ZOL_FilePlace {
    ZOL_Descriptor directory;
    ZOL_CString name;
};
// The same for a path that may end in a link: the place is that of the file behind it, whether
// there is one yet or not.
ZOL_FilePlace ZOL_findPlaceOf(const ZOL_CString& file);

// Opens a file there for writing, but no link and no pipe without a reader. A second name that a
// file has elsewhere is accepted only from root. The flags are those of open.
ZOL_Descriptor ZOL_openOutput(const ZOL_CString& file, int flags, mode_t mode = 0666);
ZOL_Descriptor ZOL_openOutput(const ZOL_FilePlace& place, int flags, mode_t mode = 0666);

struct ZOL_TreeObject {
    // For the system calls that end in "at".
    int directory;
    const char* name;
    // For messages.
    ZOL_CString path;
    // As lstat tells it.
    mode_t mode;
};

using ZOL_TreeVisitor = std::function<void(const ZOL_TreeObject&)>;

// Visits everything in a tree, what a directory holds before the directory itself. Links are
// visited, but not followed: nobody leads the visitor out of the tree by putting a link in a
// directory's place. The start is a normalised path. Failures raise ZOL_FileIOException.
void ZOL_walkTree(const ZOL_CString& start, const ZOL_TreeVisitor& visit);
