/*
 * Caches the answers of login shells by user and word; expand uses the living object or else runs
 * a single command.
 */
#include "library/system/zol-keptlogins.h"

#include <sstream>
#include <utility>

#include "library/system/zol-usercommand.h"

namespace {

ZOL_KeptLogins* living = nullptr;

}  // namespace

ZOL_KeptLogins::ZOL_KeptLogins(std::vector<std::string> words) : mWords(std::move(words)) {
    living = this;
}

ZOL_KeptLogins::~ZOL_KeptLogins() {
    living = nullptr;
}

ZOL_CString ZOL_KeptLogins::expand(const ZOL_CString& word, const ZOL_CString& user) {
    return living ? living->find(word, user) : ZOL_UserCommand("echo " + word, user).answer();
}

// With a sign in front, every echo prints one line, whatever the text is.
ZOL_CString ZOL_KeptLogins::find(const ZOL_CString& word, const ZOL_CString& user) {
    Texts& texts = mUsers[user.data()];
    if (const auto known = texts.find(word.data()); known != texts.end())
        return known->second;
    std::vector<std::string> unknown = {word.data()};
    // Only while nothing is known of this user; later logins ask for the one missing word.
    if (texts.empty())
        unknown.insert(unknown.end(), mWords.begin(), mWords.end());
    // For $PATH and $HOME this becomes "{ echo =$PATH; echo =$HOME; }", so line n of the answer
    // belongs to word n.
    std::string command;
    for (const std::string& each : unknown)
        command += (command.empty() ? "{ echo =" : "; echo =") + each;
    // If this throws, no text has been stored, and the next call asks again.
    std::istringstream lines(ZOL_UserCommand((command + "; }").c_str(), user).answer().data());
    std::string line;
    for (const std::string& each : unknown) {
        std::getline(lines, line);
        texts[each] = (line.erase(0, 1) + "\n").c_str();
    }
    return texts[word.data()];
}
