// A new file in the directory that TMPDIR names, or in /tmp: open for writing, readable for its
// owner only, and removed together with the object.
//
//     ZOL_TemporaryFile script;
//     script.writeLine("connect / as sysdba");
//     script.close();
//     run("sqlplus @" + script.getFileName());
//
// Other processes see the whole content only after close, which raises when it was not written.
#pragma once

#include <optional>

#include "library/system/zol-file.h"
#include "library/system/zol-removedonsignal.h"

class ZOL_TemporaryFile {
public:
    // Raises ZOL_InstantiationException when no file can be created.
    ZOL_TemporaryFile();
    virtual ~ZOL_TemporaryFile();
    ZOL_TemporaryFile(const ZOL_TemporaryFile&) = delete;
    ZOL_TemporaryFile& operator=(const ZOL_TemporaryFile&) = delete;

    ZOL_CString getFileName() const { return mFile.getFileName(); }

    // After close these raise ZOL_IllegalStateException.
    void write(const ZOL_CString& text);
    void write(const ZOL_WString& text) { write(text.toAscii()); }
    void writeLine(const ZOL_CString& text) { write(text + "\n"); }
    void writeLine(const ZOL_WString& text) { write(text + L"\n"); }
    void close() { mFile.close(); }

    // Leaves the file to whoever knows its name.
    void keep() { mRemoval.reset(); }

private:
    ZOL_File mFile;
    // None when the file stays.
    std::optional<ZOL_RemovedOnSignal> mRemoval;
};

// A temporary file without a name, for reading and for writing at its end. Only the processes that
// get the descriptor can reach it, and it goes with the last of them.
ZOL_Descriptor ZOL_openNamelessFile();
