// sqlplus for described instances: "sqlplus [-s] /nolog" or "sqlplus [-s] / as sysdba".
#include <iostream>

#include "platform/oracle/session.h"

using namespace oracle;

namespace {

int run(const std::string& command, std::string logon) {
    const Home home;
    home.record(command);
    const Database& database = home.database();
    if (const described::Played* const played = database.playedTools.find(command))
        return played->play(home);
    const bool isSilent = logon.compare(0, 3, "-s ") == 0;
    if (isSilent)
        logon.erase(0, 3);
    Session session(isSilent);
    if (logon.compare(0, 5, "/ as ") == 0)
        session.connect(logon.substr(5));
    else if (logon != "/nolog")
        throw Refusal("ORA-01017: invalid username/password; logon denied");
    return session.run();
}

}  // namespace

int main(int count, char** arguments) {
    std::string logon;
    for (int i = 1; i < count; ++i)
        logon += (i > 1 ? " " : "") + std::string(arguments[i]);
    try {
        return run("sqlplus " + logon, logon);
    } catch (const std::exception& failure) {
        std::cout << "ERROR:\n" << failure.what() << '\n';
        return 1;
    }
}
