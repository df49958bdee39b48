// A file that a command of another user writes. It is held open from before: that user may put a
// link to any file under its name, and we neither change nor read what the link leads to.
//
//     const ZOL_LentFile output(name);
//     output.giveTo(user);
//     ... run the command ...
//     output.requireRoom();
//     ZOL_File(output.path(), "r").readToEnd();
#pragma once

#include <sys/stat.h>

#include "library/base/zol-cstring.h"
#include "library/system/zol-descriptor.h"

class ZOL_LentFile {
public:
    explicit ZOL_LentFile(const ZOL_CString& name);

    // An unknown user raises what su would tell, when the process is root.
    void giveTo(const ZOL_CString& user) const;
    void giveToEverybody() const;
    // To the owner that it had before, and to nobody else.
    void takeBack() const;

    // Many tools do not notice that the disk is full, and their output is cut without a word. This
    // raises ZOL_FileIOException then.
    void requireRoom() const;

    const ZOL_CString& name() const { return mName; }
    ZOL_CString path() const { return mDescriptor.path(); }

private:
    const ZOL_Descriptor mDescriptor;
    const ZOL_CString mName;
    struct stat mStatus;
};
