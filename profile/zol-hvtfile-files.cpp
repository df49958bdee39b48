// Password files: a header for people, the length of the body, and the scrambled body.
#include <unistd.h>

#include <filesystem>
#include <string>

#include "library/base/zol-decimal.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-replacedfile.h"
#include "library/system/zol-system.h"
#include "profile/zol-hvtfile.h"

namespace {

constexpr char SOURCE[] = "zol-hvtfile";

// Its zero byte belongs to the file.
constexpr char HEADER[] = "This file contains information for Oskane, do not change or delete.\n\n";
static_assert(sizeof HEADER == 70);
constexpr int LENGTH_DIGITS = 6;
constexpr long LONGEST_BODY = 999999;

// Every program that reads or writes password files has these bytes.
constexpr unsigned char CRYPT_KEY[] = {0x9e, 0xc3, 0xb5, 0xe8};

// Empty at the end of the file.
std::string readBytes(ZOL_File& file, unsigned long count) {
    std::string bytes(count, '\0');
    bytes.resize(file.read(bytes.data(), count));
    return bytes;
}

[[noreturn]] void throwDamaged(ZOL_CString path) {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8691, "INVALID_PASSWORD_FILE", path.data()));
}

// The whole file.
std::string readText(const ZOL_CString& path) {
    ZOL_File file(path, "rb");
    const std::string header = readBytes(file, sizeof HEADER);
    if (header != std::string(HEADER, sizeof HEADER)) {
        ZOL_TRACE(ALL, "header is corrupt: " << header);
        throwDamaged(path);
    }
    const std::string digits = readBytes(file, LENGTH_DIGITS);
    const long length =
        ZOL_toDecimal<long>(ZOL_CString(digits.data(), digits.size()).trim()).value_or(0);
    ZOL_TRACE(PROLE_MIN, "bufLen=" << length);
    if (length < 1)
        throwDamaged(path);
    const std::string body = readBytes(file, length);
    if (body.size() < static_cast<std::size_t>(length)) {
        ZOL_TRACE(ALL, "body is corrupt - header len=" << length << " but could only read "
                                                       << body.size());
        throwDamaged(path);
    }
    return header + digits + body;
}

ZOL_OnlyPointer<ZOL_Serializable> readObject(const ZOL_CString& text, const ZOL_CString& path) {
    try {
        return ZOL_OnlyPointer<ZOL_Serializable>(ZOL_StringSerialization(text).pop());
    } catch (const ZOL_Exception&) {
        throwDamaged(path);
    }
}

std::string textOf(const ZOL_HvtFile& passwords) {
    ZOL_StringSerialization stream;
    stream.push(&passwords);
    const ZOL_CString text = stream.getData();
    const long length = text.length() + 1;
    ZOL_TRACE(PROLE_MIN, "bufLen=" << length);
    if (length > LONGEST_BODY)
        throw ZOL_OverflowException(SOURCE, __LINE__);
    std::string body(length, '\0');
    ZOL_HvtFile::crypt(text.data(), length, body.data());
    const ZOL_CString digits = ZOL_System::toCString(length);
    const std::string lengthField =
        std::string(LENGTH_DIGITS - digits.length(), ' ') + digits.data();
    ZOL_TRACE(PROLE_MIN, "lenStr=" << lengthField);
    return std::string(HEADER, sizeof HEADER) + lengthField + body;
}

void replace(const ZOL_CString& path, const std::string& text) {
    ZOL_ReplacedFile file(path);
    file.write(text.data(), text.size());
    file.close();
}

// Whole from the first moment on. False when somebody else has been quicker.
bool create(const ZOL_CString& path, const std::string& text, mode_t mode) {
    ZOL_ReplacedFile file(path);
    file.write(text.data(), text.size());
    return file.closeAsFirst(mode);
}

// One file may be reached by several links.
ZOL_CString realPath(const ZOL_CString& path) {
    std::error_code unknown;
    return std::filesystem::weakly_canonical(path.data(), unknown).c_str();
}

}  // namespace

void ZOL_HvtFile::crypt(const char* in, int length, char* out) {
    for (int i = 0; i < length; ++i)
        out[i] = in[i] ^ CRYPT_KEY[i % sizeof CRYPT_KEY];
}

void ZOL_HvtFile::saveHvtfile(ZOL_CString path) const {
    ZOL_OPERATION(PROLE_MIN);
    try {
        const bool isThere = ZOL_File::exists(path, ZOL_File::TYPE_FILE);
        const std::string text = textOf(*this);
        const ZOL_Descriptor held = isThere ? ZOL_ReplacedFile::lock(path) : ZOL_Descriptor();
        const bool isChanged = isThere && realPath(path) == mFile && readText(path) != mStored;
        if (isChanged || (!isThere && !create(path, text, 0600)))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8370, "HVT8370E", path.data()));
        if (isThere)
            replace(path, text);
        mFile = realPath(path);
        mStored = text;
    } catch (const ZOL_Exception& failure) {
        ZOL_TRACE(ALL, "Exception: " << failure.getMessage().toAscii());
        throw;
    }
}

ZOL_OnlyPointer<ZOL_HvtFile> ZOL_HvtFile::loadHvtfile(ZOL_CString path) {
    ZOL_TRACE(PROLE_MIN, "loadHvtfile(): " << path);
    if (::access(path.data(), R_OK | W_OK) != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1012, "HVT1012E", path.data()));
    const std::string text = readText(path);
    std::string body = text.substr(sizeof HEADER + LENGTH_DIGITS);
    crypt(body.data(), body.size(), body.data());
    const ZOL_OnlyPointer<ZOL_Serializable> object = readObject(body.c_str(), path);
    if (!object.isValid() || !object->instanceOf(className))
        throw ZOL_Exception(SOURCE, __LINE__);
    ZOL_OnlyPointer<ZOL_HvtFile> passwords = cast(object);
    passwords->mFile = realPath(path);
    passwords->mStored = text;
    return passwords;
}

void ZOL_HvtFile::silentSetPasswords(ZOL_CString path, PasswordMap& passwords, bool keepExisting) {
    if (!ZOL_File::exists(path, ZOL_File::TYPE_FILE))
        create(path, textOf(ZOL_HvtFile()), 0660);
    const ZOL_Descriptor held = ZOL_ReplacedFile::lock(path);
    const ZOL_OnlyPointer<ZOL_HvtFile> file =
        keepExisting ? loadHvtfile(path) : ZOL_OnlyPointer<ZOL_HvtFile>(new ZOL_HvtFile);
    ZOL_UnsafeCollectionIterator<ServerEntry> entry(file->mServers);
    while (entry())
        if (passwords.contains(entry.peek().getServerName()))
            entry.remove();
    for (ZOL_UnsafeMapIterator<ZOL_WString, ZOL_WString> server(passwords); server();)
        if (server.key().isNull() || !server.peek().isNull())
            file->addServer(server.key(), server.peek());
    replace(path, textOf(*file));
}
