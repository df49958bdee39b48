#include "library/system/zol-temporaryfile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-temporaryfile";

// The administrator needs to know which directory, and what is wrong with it.
[[noreturn]] void refuse(const ZOL_CString& name, int error) {
    ZOL_DefaultLog::writeError(
        ZOL_FileIOException(name, error, ZOL_FileIOException::OPEN_FAILED).getMessage());
    throw ZOL_InstantiationException(L"ZOL_TemporaryFile", SOURCE, __LINE__);
}

// The name gets its last characters.
ZOL_Descriptor create(ZOL_CString& name, int flags) {
    const ZOL_CString chosen = ZOL_System::getenv("TMPDIR");
    const ZOL_CString directory = chosen.isNull() ? ZOL_System::getTempDir() : chosen;
    name = ZOL_File::fullPathname(directory + "/kdrXXXXXX");
    ZOL_Descriptor file(::mkostemp(name.data(), flags | O_CLOEXEC));
    if (!file.isValid())
        refuse(name, errno);
    return file;
}

}  // namespace

ZOL_TemporaryFile::ZOL_TemporaryFile() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_TemporaryFile");
    ZOL_TRACE(APPLICATION_MIN, "createTempFileName");
    ZOL_CString name;
    ZOL_Descriptor file = create(name, 0);
    mFile.take(std::move(file), name, "wb");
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

ZOL_Descriptor ZOL_openNamelessFile() {
    ZOL_CString name;
    ZOL_Descriptor file = create(name, O_APPEND);
    ::unlink(name.data());
    return file;
}
