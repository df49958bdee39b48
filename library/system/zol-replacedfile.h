// A file that gets a new content all at once. What is written goes into a new file, and close puts
// that in the old one's place. Until then everybody reads the old content: a full disk, a failure
// or the death of the process leaves it whole.
//
//     ZOL_ReplacedFile file(path);
//     file.write(text);
//     file.close();
//
// Without close nothing has happened. Owner and mode stay those of the old file, and a symbolic
// link goes on leading to it. What cannot be replaced is written where it is: a device, and a file
// whose directory or owner the process may not change.
#pragma once

#include <optional>

#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-removedonsignal.h"

class ZOL_ReplacedFile : public ZOL_File {
public:
    // The mode is for a file that does not exist yet; the process's mask applies.
    explicit ZOL_ReplacedFile(const ZOL_CString& path, mode_t newMode = 0600);
    ~ZOL_ReplacedFile() override;

    // The content is on the disk when it takes the old one's place.
    void close() override;

private:
    ZOL_Descriptor create(mode_t mode);
    // None with EACCES or EPERM when the old file cannot be replaced.
    ZOL_Descriptor createLike(const struct stat& old);
    void nameNewFile();

    const ZOL_FilePlace mPlace;
    const ZOL_CString mNewPath;
    bool mIsReplaced = true;
    // There while the new file has a name. Most file systems need none before the end: nothing is
    // left then when the process is killed.
    std::optional<ZOL_RemovedOnSignal> mRemoval;
};
