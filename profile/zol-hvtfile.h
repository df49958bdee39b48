// The passwords that the product's programs need: a master password, and one for each server. The
// server is the name of a device class, "DEVICE_CLASS:STANDARD", "ORACLE" or "ORACLE_CATDB"; an
// empty name stands for the master password. Names and passwords are bytes: a wide character keeps
// its lowest one.
//
// The password file is scrambled, which hides its content from a glance and from nobody else: what
// protects it is its mode.
#pragma once

#include <optional>
#include <string>

#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/base/zol-serializable.h"

class ZOL_HvtFile : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_HvtFile, ZOL_Serializable, L"ZOL_HvtFile", 3)

public:
    class ServerEntry : public ZOL_Serializable {
        ZOL_SERIALIZABLE(ServerEntry, ZOL_Serializable, L"ZOL_HvtFile::ServerEntry", 1)

    public:
        static constexpr auto& mClassName = className;

        ServerEntry() = default;
        ServerEntry(ZOL_WString serverName, ZOL_WString password)
            : mServerName(serverName), mPassword(password) {}

        ZOL_WString getServerName() const { return mServerName; }
        ZOL_WString getPassword() const { return mPassword; }

    private:
        ZOL_WString mServerName;
        ZOL_WString mPassword;
    };

    using PasswordMap = ZOL_HashSet<ZOL_WString, ZOL_WString>;

    static constexpr wchar_t deviceClassPrefix[] = L"DEVICE_CLASS:";

    ZOL_HvtFile() = default;
    ZOL_HvtFile(const ZOL_HvtFile&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_HvtFile)

    // The master password.
    ZOL_CString getPassword() const { return mMasterPassword; }
    void setPassword(ZOL_CString password) { mMasterPassword = password; }
    void autogeneratePassword();

    // Empty for an unknown server.
    ZOL_CString getPassword(ZOL_CString server) const;
    // Appends an entry, also when the server has one; the first one counts.
    void addServer(ZOL_WString server, ZOL_WString password);
    void removeServer(ZOL_WString server);
    void renameServer(ZOL_WString oldName, ZOL_WString newName);
    // Leaves one entry of that server.
    void updatePassword(ZOL_CString server, ZOL_CString password);
    // It may remove entries.
    ZOL_OnlyPointer<ZOL_UnsafeCollectionIterator<ServerEntry>> getServerIterator();

    // A failure leaves the file that was there. Passwords that were read from it are refused when
    // somebody else has changed the file since, and those for a new file when he has created it
    // meanwhile.
    void saveHvtfile(ZOL_CString path) const;
    static ZOL_OnlyPointer<ZOL_HvtFile> loadHvtfile(ZOL_CString path);
    // Creates or changes a password file; others who do so at the same time wait, as for
    // ZOL_ReplacedFile::lock. An empty password removes the server's; without keepExisting only the
    // new ones stay. A new file is open to its group, whatever the mask of the process says.
    static void silentSetPasswords(ZOL_CString path, PasswordMap& passwords, bool keepExisting);
    // Scrambles, and the second time unscrambles.
    static void crypt(const char* in, int length, char* out);

private:
    // Removes the first entry of that name.
    std::optional<ServerEntry> takeServer(const ZOL_WString& name);

    // Carried along; nobody uses it.
    int mReserved = 0;
    ZOL_List<ServerEntry> mServers;
    ZOL_CString mMasterPassword;
    // The file that these passwords were read from or saved to last, and what it held then.
    mutable ZOL_CString mFile;
    mutable std::string mStored;
};
