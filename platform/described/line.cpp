#include "platform/described/line.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <stdexcept>

namespace described {

namespace {

bool isBlank(char letter) {
    return letter == ' ' || letter == '\t' || letter == '\r';
}

int numberOf(const std::string& text) {
    char* end = nullptr;
    errno = 0;
    const long number = std::strtol(text.c_str(), &end, 0);
    if (text.empty() || *end != '\0' || errno != 0 || number != static_cast<int>(number))
        throw std::runtime_error("'" + text + "' is no number");
    return static_cast<int>(number);
}

bool flagOf(const std::string& text) {
    if (text != "yes" && text != "no")
        throw std::runtime_error("'" + text + "' is neither yes nor no");
    return text == "yes";
}

}  // namespace

Line::Line(std::string_view text) {
    const char* at = std::find_if_not(text.begin(), text.end(), isBlank);
    while (at != text.end()) {
        const bool quoted = *at == '"' || *at == '\'';
        const char* const begin = at + quoted;
        const char* const end =
            quoted ? std::find(begin, text.end(), *at) : std::find_if(begin, text.end(), isBlank);
        if (quoted && end == text.end())
            throw std::runtime_error("a quote is not closed");
        mWords.emplace_back(begin, end - begin);
        at = std::find_if_not(end + quoted, text.end(), isBlank);
    }
}

std::string Line::next() {
    if (mNext == mWords.size())
        throw std::runtime_error("a value is missing");
    return std::string(mWords[mNext++]);
}

int Line::nextNumber() {
    return numberOf(next());
}

bool Line::nextFlag() {
    return flagOf(next());
}

std::vector<std::string> Line::options(const std::string& name) {
    std::vector<std::string> values;
    for (size_t i = mNext; i + 1 < mWords.size();) {
        if (mWords[i] == name) {
            values.emplace_back(mWords[i + 1]);
            mWords.erase(mWords.begin() + i, mWords.begin() + i + 2);
        } else {
            i += 2;
        }
    }
    return values;
}

std::string Line::option(const std::string& name, const std::string& otherwise) {
    const std::vector<std::string> values = options(name);
    return values.empty() ? otherwise : values.back();
}

int Line::option(const std::string& name, int otherwise) {
    const std::vector<std::string> values = options(name);
    return values.empty() ? otherwise : numberOf(values.back());
}

bool Line::option(const std::string& name, bool otherwise) {
    const std::vector<std::string> values = options(name);
    return values.empty() ? otherwise : flagOf(values.back());
}

std::vector<std::string> Line::rest() {
    const std::vector<std::string> words(mWords.begin() + mNext, mWords.end());
    mNext = mWords.size();
    return words;
}

void Line::finish() const {
    if (mNext != mWords.size())
        throw std::runtime_error("'" + std::string(mWords[mNext]) + "' is not understood");
}

}  // namespace described
