#include "library/system/zol-temporaryfile.h"

#include <unistd.h>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-temporaryfile";

}  // namespace

ZOL_TemporaryFile::ZOL_TemporaryFile() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_TemporaryFile");
    ZOL_TRACE(APPLICATION_MIN, "createTempFileName");
    const ZOL_CString chosen = ZOL_System::getenv("TMPDIR");
    const ZOL_CString directory = chosen.isNull() ? ZOL_System::getTempDir() : chosen;
    try {
        mFile.openUnique(directory + "/kdrXXXXXX", "wb");
    } catch (const ZOL_FileIOException& e) {
        // The administrator needs to know which directory, and what is wrong with it.
        ZOL_DefaultLog::writeError(e.getMessage());
        throw ZOL_InstantiationException(L"ZOL_TemporaryFile", SOURCE, __LINE__);
    }
    mRemoval.emplace(getFileName());
    const ZOL_CString tmpFileName = getFileName();
    ZOL_TRACE_VALUE(APPLICATION_MIN, tmpFileName.data());
    ZOL_TRACE(APPLICATION_MIN,
              "Created tmp file '" << tmpFileName << "' for " << ::geteuid() << "." << ::getegid());
}

ZOL_TemporaryFile::~ZOL_TemporaryFile() {
    const ZOL_StackTraceMark::Ignorator ignorator;
    ZOL_TRACE(APPLICATION_MIN, "removeOnDelete=" << mRemoval.has_value());
    if (!mRemoval)
        return;
    ZOL_TRACE(APPLICATION_MIN, "removing " << getFileName());
    ::unlink(getFileName().data());
}

void ZOL_TemporaryFile::write(const ZOL_CString& text) {
    if (!mFile.isValid())
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    mFile.write(text);
}
