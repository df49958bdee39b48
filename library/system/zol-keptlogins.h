// What a shell word says in a user's login, as "$PATH" or "$(kv7set KV7_WORKLOAD)", costs a login,
// which can take long. While an object of this class lives, each word of a user is asked for once,
// and several with one login. There is one such object at a time, for one thread.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "library/base/zol-cstring.h"

class ZOL_KeptLogins {
public:
    // The words that the first login of a user tells.
    explicit ZOL_KeptLogins(std::vector<std::string> words);
    ~ZOL_KeptLogins();
    ZOL_KeptLogins(const ZOL_KeptLogins&) = delete;
    ZOL_KeptLogins& operator=(const ZOL_KeptLogins&) = delete;

    // What the word becomes, with a line feed behind it. Without a living object this is a login of
    // its own. Raises ZOL_CmdlineException when the login fails.
    static ZOL_CString expand(const ZOL_CString& word, const ZOL_CString& user);

private:
    using Texts = std::map<std::string, ZOL_CString>;

    ZOL_CString find(const ZOL_CString& word, const ZOL_CString& user);

    const std::vector<std::string> mWords;
    std::map<std::string, Texts> mUsers;
};
