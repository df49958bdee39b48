#include "library/system/zol-keptlogins.h"

#include <sstream>
#include <utility>

#include "library/system/zol-usercommand.h"

namespace {

ZOL_KeptLogins* living = nullptr;

}  // namespace

ZOL_KeptLogins::ZOL_KeptLogins(std::vector<std::string> variables)
    : mVariables(std::move(variables)) {
    living = this;
}

ZOL_KeptLogins::~ZOL_KeptLogins() {
    living = nullptr;
}

ZOL_KeptLogins* ZOL_KeptLogins::current() {
    return living;
}

// With a sign in front, every echo prints one line, whatever the value is.
ZOL_CString ZOL_KeptLogins::variable(const ZOL_CString& name, const ZOL_CString& user) {
    Values& values = mUsers[user.data()];
    if (const auto known = values.find(name.data()); known != values.end())
        return known->second;
    std::vector<std::string> unknown = {name.data()};
    if (values.empty())
        unknown.insert(unknown.end(), mVariables.begin(), mVariables.end());
    std::string command;
    for (const std::string& variable : unknown)
        command += (command.empty() ? "{ echo =$" : "; echo =$") + variable;
    std::istringstream lines(ZOL_UserCommand((command + "; }").c_str(), user).answer().data());
    std::string line;
    for (const std::string& variable : unknown) {
        std::getline(lines, line);
        values[variable] = (line.erase(0, 1) + "\n").c_str();
    }
    return values[name.data()];
}
