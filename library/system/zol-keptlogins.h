// A question for a variable of a user's login environment costs a login, which can take long. While
// an object of this class lives, ZOL_SystemExtended::getEnvForUserToTempFile asks for each variable
// of a user once, and for several with one login.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "library/base/zol-cstring.h"

class ZOL_KeptLogins {
public:
    // The variables that the first login of a user tells.
    explicit ZOL_KeptLogins(std::vector<std::string> variables);
    ~ZOL_KeptLogins();
    ZOL_KeptLogins(const ZOL_KeptLogins&) = delete;
    ZOL_KeptLogins& operator=(const ZOL_KeptLogins&) = delete;

    // Null when none lives.
    static ZOL_KeptLogins* current();

    // Raises ZOL_CmdlineException when the login fails.
    ZOL_CString variable(const ZOL_CString& name, const ZOL_CString& user);

private:
    using Values = std::map<std::string, ZOL_CString>;

    const std::vector<std::string> mVariables;
    std::map<std::string, Values> mUsers;
};
