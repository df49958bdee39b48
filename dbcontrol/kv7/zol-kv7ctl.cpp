/*
 * Sets up the object, tells the words for on and off apart, and hands out what the collecting
 * operations have stored. The constructors only fill members and do not load the client library;
 * that is left to InitializeLib. The peek methods read members that other operations fill, so they
 * have something to give only after a collection or, for the hosts, after the nodes file has been
 * read.
 */
#include "dbcontrol/kv7/zol-kv7ctl.h"

#include <algorithm>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";
// Appended to the directory of the tools: /opt/kv7/bin gives /opt/kv7/bin/../lib64/libkv7.so.1.
constexpr char LIBRARY[] = "/../lib64/libkv7.so.1";

constexpr const char* TRUE_WORDS[] = {"1", "ON", "Y", "YES", "T", "TRUE"};
constexpr const char* FALSE_WORDS[] = {"0", "OFF", "N", "NO", "F", "FALSE"};

template <unsigned long COUNT>
bool isOneOf(const char* const (&words)[COUNT], const ZOL_CString& text) {
    // Blanks around the word do not count, so " yes " matches YES. A text in neither list is
    // neither true nor false, and callers have to ask both questions to notice it.
    const ZOL_CString word = text.trim();
    return std::any_of(words, words + COUNT, [&](const char* known) {
        return word.compareTo(known, ZOL_CString::ignoreCase) == 0;
    });
}

}  // namespace

ZOL_KV7Ctl::ZOL_KV7Ctl(const ZOL_CString& binDirectory, const ZOL_CString& owner,
                       const ZOL_CString& database)
    : mLibraryPath(binDirectory + LIBRARY),
      mInstanceName(getDefaultInstance(owner)),
      mUser(owner),
      mDBName(database) {
    ZOL_OPERATION(APPLICATION_MIN);
}

ZOL_KV7Ctl::ZOL_KV7Ctl(const ZOL_CString& owner, const ZOL_CString& database)
    : ZOL_KV7Ctl(ZOL_System::getInstallDirectory(), owner, database) {}

ZOL_KV7Ctl::ZOL_KV7Ctl(const ZOL_CString& libraryPath, const ZOL_CString& server,
                       const ZOL_CString& service, const ZOL_CString& owner,
                       const ZOL_CString& password, const ZOL_CString& database,
                       unsigned short authentication)
    : mLibraryPath(libraryPath),
      mDBServer(server),
      mUser(owner),
      mPassword(password),
      mDBName(database),
      mAuthentication(authentication),
      mServiceName(service) {
    ZOL_OPERATION(APPLICATION_MIN);
}

ZOL_KV7Ctl::~ZOL_KV7Ctl() noexcept(false) {}

ZOL_KV7Ctl& ZOL_KV7Ctl::operator=(const ZOL_KV7Ctl& other) {
    // Assigning an object to itself is let through, since nothing would change.
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

bool ZOL_KV7Ctl::isTrueValue(const ZOL_CString& text) {
    return isOneOf(TRUE_WORDS, text);
}

bool ZOL_KV7Ctl::isFalseValue(const ZOL_CString& text) {
    return isOneOf(FALSE_WORDS, text);
}

ZOL_CString ZOL_KV7Ctl::peekLogPath() const {
    ZOL_CString path;
    // Only the current partition is looked up, so the result depends on mPartitionNumber at the
    // time of the call.
    mPartition2LogPath.findValue(mPartitionNumber, path);
    return path;
}

ZOL_KV7Ctl::NameIterator ZOL_KV7Ctl::peekDBTablespaceContainers() const {
    return NameIterator(mTbspContList);
}

ZOL_KV7Ctl::NameIterator ZOL_KV7Ctl::getInvalidTablespacesIterator() const {
    return NameIterator(mInvalidTablespaces);
}

ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> ZOL_KV7Ctl::peekPartitions2Host() const {
    return ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString>(mPartitions2Host);
}
