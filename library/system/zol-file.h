// An open file, and the helpers that ask and change what lies in the file system. Failures are
// ZOL_FileIOException unless an operation says otherwise.
//
//     ZOL_File file(name, "w");
//     file.write(text);
//     file.close();
//
// What was written is buffered: only close tells whether all of it arrived, so a writer calls it
// and does not leave it to the destructor. Commands started meanwhile do not inherit the file.
#pragma once

#include <sys/stat.h>

#include <cstdio>

#include "library/base/zol-cstring.h"
#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/base/zol-wstring.h"
#include "library/system/zol-descriptor.h"

class ZOL_Time;

class ZOL_File {
public:
    enum Type { TYPE_FILE = 1, TYPE_DIRECTORY = 2, TYPE_ANY = 3 };

    // How expandDirectories goes on from what it finds.
    enum RecursionType {
        RECURSE_FOLLOW_LINKS = 1,
        RECURSE_IGNORE_DANGLING = 2,
        RECURSE_SUBDIRECTORIES = 4,
        RECURSE_IGNORE_ACCESS_DENIED = 8,
        RECURSE_REAL_PATHS = 16
    };

    // What an expansion knows of a directory or a link.
    enum Status { STATUS_PROCESSED = 1, STATUS_LINK = 2, STATUS_DIRECTORY = 4, STATUS_GIVEN = 8 };

    // From a path to its mode bits, as lstat tells them.
    using Objects = ZOL_HashSet<ZOL_CString, unsigned int, ZOL_ValHash<ZOL_CString>>;
    using Statuses = ZOL_HashSet<ZOL_CString, Status, ZOL_ValHash<ZOL_CString>>;

    ZOL_File() = default;
    // The mode is that of fopen. With syncOnClose the data are on disk when close returns.
    ZOL_File(const ZOL_CString& name, const ZOL_CString& mode, bool syncOnClose = false);
    // Closes without telling failures.
    virtual ~ZOL_File();
    ZOL_File(const ZOL_File&) = delete;
    ZOL_File& operator=(const ZOL_File&) = delete;

    // The absolute name; it stays known after close.
    virtual ZOL_CString getFileName() const { return mFileName; }
    virtual ZOL_CString getMode() const { return mMode; }
    // With exclusive the file must not exist yet; it is created for its owner only.
    virtual void open(const ZOL_CString& name, const ZOL_CString& mode, bool exclusive);
    virtual bool isValid() const { return mStream != nullptr; }

    // True once reading has met the end. Reading raises when an error leaves nothing to return, so
    // a loop until eof always ends.
    virtual bool eof();
    virtual unsigned long read(char* buffer, unsigned long count);
    virtual unsigned long write(const ZOL_CString& text);
    // One piece of a line, cut to the buffer. The result is its length.
    virtual int getLine(char* buffer, int size);
    // A whole line with its line feed.
    virtual ZOL_CString getLine();
    // Adds no line feed.
    virtual int writeLine(const char* text);
    virtual bool seekToEnd();
    virtual bool seekToBegin();
    virtual void close();
    virtual unsigned long write(const char* data, unsigned long count);

    // Everything from here to the end.
    ZOL_CString readToEnd();
    // Takes a file that the caller has opened in his own way; without a valid descriptor errno
    // tells why he could not. The name is for messages.
    void take(ZOL_Descriptor descriptor, const ZOL_CString& name, const ZOL_CString& mode);

    static bool exists(const ZOL_CString& path, Type type);
    static bool isOfType(Type type, unsigned int mode);
    static bool isAbsolute(const ZOL_WString& path);

    static struct stat getFileStat(const ZOL_CString& path);
    static unsigned int getUserid(const ZOL_CString& path);
    static unsigned int getGroupid(const ZOL_CString& path);
    static long getFileSize(const ZOL_CString& path);
    static unsigned int getFileflags(const ZOL_CString& path);
    static ZOL_Time getLastChangeDate(const ZOL_CString& path);
    static ZOL_Time getLastAccessDate(const ZOL_CString& path);
    static ZOL_Time getLastModificationDate(const ZOL_CString& path);

    // These two raise ZOL_ErrnoException.
    static void changeMode(unsigned int mode, const ZOL_CString& path);
    // Follows a symbolic link.
    static bool changeOwner(const ZOL_CString& path, unsigned int userid, unsigned int groupid);
    static bool setAccessDate(const ZOL_CString& path, const ZOL_Time& time);
    static bool setModificationDate(const ZOL_CString& path, const ZOL_Time& time);
    static bool touchFile(const ZOL_CString& path);
    static void transferFileAttributes(const ZOL_CString& source, const ZOL_CString& target,
                                       unsigned int mode);

    static ZOL_CString fullPathname(const ZOL_CString& path);
    static ZOL_CString lastPathcomponent(const ZOL_CString& path);
    // With keepLast the last component stays as it is, a link or not.
    static ZOL_CString realpath(const ZOL_CString& path, bool keepLast = false);
    // The path without doubled slashes, "." and ".."; empty when it steps over something that is no
    // directory. Links are not followed.
    static ZOL_CString trimmFileName(const ZOL_CString& path);
    // 1 for a directory, else 0.
    static int canon_stat(const char* path);
    // The target of a symbolic link; empty for everything else.
    static ZOL_CString symLink(const ZOL_CString& path);

    // Removes an empty directory too.
    static void removeFile(const ZOL_CString& path);
    static bool renameFile(const ZOL_CString& oldName, const ZOL_CString& newName);
    static bool createSymlink(const ZOL_CString& target, const ZOL_CString& link);
    // Runs cp, which keeps owner, mode and times; its failure raises ZOL_CmdlineException.
    static void copy(const ZOL_CString& source, const ZOL_CString& target, bool recursive);
    // Copies the content alone.
    static bool copyFile(const ZOL_CString& source, const ZOL_CString& target);
    // Waits until no other process holds the lock. The result is the descriptor that holds it: the
    // lock is lost when this process closes any descriptor of the file. Both raise
    // ZOL_ErrnoException.
    static int lockFile(const ZOL_CString& path);
    static void unlockFile(int descriptor);

    // The one that df prints; empty for a file that is not there. For many use ZOL_MountPoints.
    static ZOL_CString getMountPoint(const ZOL_CString& path);

    // Finds everything below the start directories and links, which the lists hold on entry; on
    // return they hold all directories and all links found.
    static void expandDirectories(Objects& objects, ZOL_List<ZOL_CString>& directories,
                                  ZOL_List<ZOL_CString>& links, RecursionType type);
    // Reads one directory for the product's other programs, which expand trees in their own order.
    // Directories and links that are not in statuses yet are added to it; the result is whether
    // there were any.
    static bool expandDirectory(const ZOL_CString& directory, Objects& objects, Statuses& statuses,
                                RecursionType type);
    // Leaves links alone, but for the start of a tree. With recursive the list holds all
    // directories of the trees afterwards, the starts first.
    static bool changeOwnerOfDirectories(ZOL_List<ZOL_CString>& paths, unsigned int userid,
                                         unsigned int groupid, bool recursive);

protected:
    FILE* stream() const;
    // Brings what was written to the disk.
    void sync();

private:
    // Closes what is open and remembers what will be.
    void prepare(const ZOL_CString& name, const ZOL_CString& mode);
    void openNewFile(int descriptor);

    FILE* mStream = nullptr;
    ZOL_CString mFileName;
    ZOL_CString mMode;
    bool mSyncOnClose = false;
};
