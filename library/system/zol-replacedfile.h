// A file that gets a new content all at once. What is written goes into a new file, and close puts
// that in the old one's place. Until then everybody reads the old content: a full disk, a failure
// or the death of the process leaves it whole.
//
//     ZOL_ReplacedFile file(path);
//     file.write(text);
//     file.close();
//
// Without close nothing has happened, but a process that is killed may leave the new file beside
// the old one, under a name that ends in ".new". Owner, mode and access list stay those of the old
// file, and a symbolic link goes on leading to it, but a second hard link keeps the old content. A
// process that may not keep them, or not write to the directory, is refused before anything
// changes, also when the file itself is open to it: only root makes files for others. What is no
// regular file, a device or a pipe, is written as it is.
#pragma once

#include <optional>

#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-removedonsignal.h"

class ZOL_ReplacedFile : public ZOL_File {
public:
    // The mode is for a file that does not exist yet; the process's mask applies.
    explicit ZOL_ReplacedFile(const ZOL_CString& path, mode_t newMode = 0600);

    // The content is on the disk when it takes the old one's place.
    void close() override;
    // For a file that is to be created, with just this mode. False when somebody else has been
    // quicker: his file stays.
    bool closeAsFirst(mode_t mode);

    // For a change that depends on what the file says: lock it, read it, replace it. The descriptor
    // holds the lock for one such change. Others who ask for it wait, but only for half a minute:
    // then they are told who holds it.
    static ZOL_Descriptor lock(const ZOL_CString& path);
    // Tells who holds the lock when that is the error.
    [[noreturn]] static void throwNotLocked(const ZOL_Descriptor& file, const ZOL_CString& path,
                                            int error);

private:
    // The new file's own name goes with this object.
    struct NewName {
        explicit NewName(const ZOL_CString& path) : path(path), removal(path) {}
        ~NewName() { ::unlink(path.data()); }

        const ZOL_CString path;
        const ZOL_RemovedOnSignal removal;
    };

    ZOL_Descriptor create(mode_t mode);
    ZOL_Descriptor createLike(const ZOL_Descriptor& old, const ZOL_CString& path);
    // Gives the new file a further name.
    bool link(int directory, const ZOL_CString& name) const;
    void finish();
    // False when somebody has been quicker, or when it fails, as errno tells.
    bool moveToFreePlace() const;

    const ZOL_FilePlace mPlace;
    const ZOL_CString mNewPath;
    bool mIsReplaced = true;
    // Most file systems need none before the end: nothing is left then when the process is killed.
    std::optional<NewName> mNewName;
};
