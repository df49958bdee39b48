/*
 * Wraps one stdio stream and turns its failures into exceptions that carry the file's name and
 * errno. Both open and take first go through prepare, which closes an earlier stream and remembers
 * name and mode, and then set mStream. Reading, writing and seeking fetch it through stream(),
 * which throws when nothing is open. Failures of reading and seeking are READ_FAILED, those of
 * writing, syncing and closing WRITE_FAILED.
 */
#include "library/system/zol-file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <utility>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-ignoredexception.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-file";

}  // namespace

ZOL_File::ZOL_File(const ZOL_CString& name, const ZOL_CString& mode, bool syncOnClose)
    : mSyncOnClose(syncOnClose) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_File::ZOL_File(" << name << ")");
    ZOL_File::open(name, mode, false);
}

ZOL_File::~ZOL_File() {
    if (!mStream)
        return;
    const ZOL_StackTraceMark::Ignorator ignorator;
    const KeepThread keepThread;
    try {
        ZOL_File::close();
    } catch (...) {
        ZOL_traceIgnoredException(SOURCE, __LINE__);
    }
    // Still open when its data could not be brought to the disk.
    if (mStream)
        std::fclose(mStream);
}

void ZOL_File::open(const ZOL_CString& name, const ZOL_CString& mode, bool exclusive) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    prepare(name, mode);
    if (exclusive)
        return openNewFile(::open(name.data(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    // The added letter sets close-on-exec: "w" becomes "we", while mMode keeps "w".
    mStream = std::fopen(mFileName.data(), (mode + "e").data());
    if (!mStream)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::OPEN_FAILED);
}

void ZOL_File::take(ZOL_Descriptor descriptor, const ZOL_CString& name, const ZOL_CString& mode) {
    // Saved first, since closing the earlier stream in prepare may overwrite the errno that the
    // caller left.
    const int errorNumber = errno;
    prepare(name, mode);
    if (!descriptor.isValid())
        throw ZOL_FileIOException(mFileName, errorNumber, ZOL_FileIOException::OPEN_FAILED);
    mStream = ::fdopen(descriptor.get(), mode.data());
    if (!mStream)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::OPEN_FAILED);
    // Only now does the stream own the descriptor; at the throws above it still belongs to the
    // ZOL_Descriptor.
    descriptor.release();
}

void ZOL_File::prepare(const ZOL_CString& name, const ZOL_CString& mode) {
    // The pointer is cleared before the result of fclose is known, because a stream is gone even
    // when its fclose fails and must not be closed twice. mFileName still names the old file here.
    if (mStream && std::fclose(std::exchange(mStream, nullptr)) != 0)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::WRITE_FAILED);
    mFileName = fullPathname(name);
    mMode = mode;
}

void ZOL_File::openNewFile(int descriptor) {
    mStream = descriptor == -1 ? nullptr : ::fdopen(descriptor, mMode.data());
    if (mStream)
        return;
    const int errorNumber = errno;
    // Descriptor -1 means that open failed, for instance with EEXIST: the file there is not ours
    // and must stay. Only a file just created is removed. errno is saved above because both calls
    // may change it.
    if (descriptor != -1) {
        ::close(descriptor);
        ::unlink(mFileName.data());
    }
    throw ZOL_FileIOException(mFileName, errorNumber, ZOL_FileIOException::OPEN_FAILED);
}

std::FILE* ZOL_File::stream() const {
    if (!mStream)
        throw ZOL_NullPointerException(SOURCE, __LINE__);
    return mStream;
}

bool ZOL_File::eof() {
    return std::feof(stream()) != 0;
}

unsigned long ZOL_File::read(char* buffer, unsigned long count) {
    const unsigned long result = std::fread(buffer, 1, count, stream());
    if (result == 0 && count > 0 && !eof())
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::READ_FAILED);
    return result;
}

ZOL_CString ZOL_File::readToEnd() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_CString result;
    char buffer[32768];
    // With 40000 bytes the reads give 32768 and 7232, and the second sets the end flag. With
    // exactly 32768 the flag is still unset after the first read; a second one returns 0 and ends
    // the loop.
    while (!eof())
        result.append(buffer, read(buffer, sizeof buffer));
    return result;
}

int ZOL_File::getLine(char* buffer, int size) {
    if (size <= 0)
        return 0;
    buffer[0] = '\0';
    if (!std::fgets(buffer, size, stream()) && !eof())
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::READ_FAILED);
    return std::strlen(buffer);
}

ZOL_CString ZOL_File::getLine() {
    char* buffer = nullptr;
    size_t capacity = 0;
    const ssize_t length = ::getline(&buffer, &capacity, stream());
    // getline may allocate even when it fails, so the buffer gets its owner before anything can
    // return or throw.
    const std::unique_ptr<char, decltype(&std::free)> bufferOwner(buffer, std::free);
    if (length >= 0)
        return ZOL_CString(buffer, length);
    if (!eof())
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::READ_FAILED);
    return ZOL_CString();
}

unsigned long ZOL_File::write(const char* data, unsigned long count) {
    if (std::fwrite(data, 1, count, stream()) != count)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::WRITE_FAILED);
    return count;
}

unsigned long ZOL_File::write(const ZOL_CString& text) {
    return write(text.data(), text.length());
}

int ZOL_File::writeLine(const char* text) {
    const int result = std::fputs(text, stream());
    if (result == EOF)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::WRITE_FAILED);
    return result;
}

bool ZOL_File::seekToBegin() {
    // A successful fseeko also clears the end flag, so reading can go on after eof() was true.
    if (::fseeko(stream(), 0, SEEK_SET) != 0)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::READ_FAILED);
    return true;
}

bool ZOL_File::seekToEnd() {
    if (::fseeko(stream(), 0, SEEK_END) != 0)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::READ_FAILED);
    return true;
}

void ZOL_File::sync() {
    // fsync knows only what the kernel has, so the stdio buffer must be flushed first.
    if (std::fflush(stream()) != 0 || ::fsync(::fileno(stream())) != 0)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::WRITE_FAILED);
}

void ZOL_File::close() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_File::close() " << mFileName);
    if (!mStream)
        return;
    // When sync throws, the stream stays open and close can be tried again; after a failed fclose
    // it is gone.
    if (mSyncOnClose)
        sync();
    if (std::fclose(std::exchange(mStream, nullptr)) != 0)
        throw ZOL_FileIOException(mFileName, errno, ZOL_FileIOException::WRITE_FAILED);
}
