#include "profile/zol-hvtfile.h"

#include <unistd.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"

namespace {

constexpr char SOURCE[] = "zol-hvtfile";

ZOL_WString widened(const ZOL_CString& text) {
    return ZOL_WString(text, ZOL_WString::ascii);
}

}  // namespace

ZOL_PROTOTYPE(ZOL_HvtFile);
ZOL_PROTOTYPE(ZOL_HvtFile::ServerEntry);

void ZOL_HvtFile::autogeneratePassword() {
    char bytes[50];
    if (::getentropy(bytes, sizeof bytes) != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
    // No byte is 0.
    for (char& byte : bytes)
        byte |= 1;
    mMasterPassword = ZOL_CString(bytes, sizeof bytes);
}

ZOL_CString ZOL_HvtFile::getPassword(ZOL_CString server) const {
    if (server.isNull())
        return mMasterPassword;
    ZOL_UnsafeCollectionIterator<ServerEntry> entry(mServers);
    while (entry())
        if (entry.peek().getServerName().toAscii() == server)
            return entry.peek().getPassword().toAscii();
    return "";
}

void ZOL_HvtFile::addServer(ZOL_WString server, ZOL_WString password) {
    if (server.isNull())
        mMasterPassword = password.toAscii();
    else
        mServers.append(ServerEntry(server, password));
}

void ZOL_HvtFile::removeServer(ZOL_WString server) {
    ZOL_TRACE(PROLE_MIN, "removeServer(" << server.toAscii() << ")");
    takeServer(server);
}

void ZOL_HvtFile::renameServer(ZOL_WString oldName, ZOL_WString newName) {
    ZOL_TRACE(PROLE_MIN,
              "renameServer(" << oldName.toAscii() << " -> " << newName.toAscii() << ")");
    if (oldName == newName)
        return;
    takeServer(newName);
    if (const std::optional<ServerEntry> renamed = takeServer(oldName))
        addServer(newName, renamed->getPassword());
}

std::optional<ZOL_HvtFile::ServerEntry> ZOL_HvtFile::takeServer(const ZOL_WString& name) {
    ZOL_UnsafeCollectionIterator<ServerEntry> entry(mServers);
    while (entry())
        if (entry.peek().getServerName() == name) {
            const ServerEntry taken = entry.key();
            entry.remove();
            return taken;
        }
    return std::nullopt;
}

void ZOL_HvtFile::updatePassword(ZOL_CString server, ZOL_CString password) {
    ZOL_TRACE(PROLE_MIN, "updatePassword(" << server << ")");
    ZOL_UnsafeCollectionIterator<ServerEntry> entry(mServers);
    while (entry())
        if (entry.peek().getServerName().toAscii() == server)
            entry.remove();
    addServer(widened(server), widened(password));
}

ZOL_OnlyPointer<ZOL_UnsafeCollectionIterator<ZOL_HvtFile::ServerEntry>>
ZOL_HvtFile::getServerIterator() {
    using Iterator = ZOL_UnsafeCollectionIterator<ServerEntry>;
    return ZOL_OnlyPointer<Iterator>(new Iterator(mServers));
}

void ZOL_HvtFile::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    ZOL_TRACE(APPLICATION_MIN, "versionToUse=" << version);
    stream.pushInt(mReserved);
    stream.pushInt(mServers.entries());
    ZOL_UnsafeCollectionIterator<ServerEntry> entry(mServers);
    while (entry())
        stream.push(&entry.peek());
    if (version > 1)
        stream.pushPassword(widened(mMasterPassword));
}

void ZOL_HvtFile::readFields(ZOL_Serialization& stream, unsigned int version) {
    mReserved = stream.popInt();
    mServers.clear();
    for (int missing = stream.popInt(); missing > 0; --missing) {
        const ZOL_OnlyPointer<ZOL_Serializable> object(stream.pop());
        ZOL_requireObjects(object);
        const ServerEntry& entry = ServerEntry::cast(*object);
        const ZOL_WString name = entry.getServerName();
        // Device classes once stood without their prefix.
        const bool isDeviceClass = version <= 2 && !name.isNull() && name != L"ORACLE";
        mServers.append(isDeviceClass ? ServerEntry(deviceClassPrefix + name, entry.getPassword())
                                      : entry);
    }
    if (version > 1)
        mMasterPassword = stream.popPassword().toAscii();
}

void ZOL_HvtFile::ServerEntry::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushPassword(mServerName);
    stream.pushPassword(mPassword);
}

void ZOL_HvtFile::ServerEntry::readFields(ZOL_Serialization& stream, unsigned int) {
    mServerName = stream.popPassword();
    mPassword = stream.popPassword();
}
