#include "dbcontrol/oracle/zol-sqlanswer.h"

#include <algorithm>
#include <string_view>

#include "library/system/zol-file.h"
#include "library/system/zol-system.h"

namespace {

constexpr char BLANKS[] = " \t\r\n";

std::string_view view(const ZOL_CString& text) {
    return {text.data(), text.length()};
}

ZOL_CString textOf(std::string_view text) {
    return {text.data(), text.size()};
}

ZOL_SqlAnswer::Texts cut(std::string_view text, const char* separators) {
    ZOL_SqlAnswer::Texts pieces;
    size_t begin = text.find_first_not_of(separators);
    while (begin != text.npos) {
        const size_t end = std::min(text.find_first_of(separators, begin), text.size());
        pieces.emplace_back(text.data() + begin, end - begin);
        begin = text.find_first_not_of(separators, end);
    }
    return pieces;
}

bool beginsWith(const ZOL_CString& text, const ZOL_CString& beginning) {
    return text.index(beginning) == 0;
}

// Errors of Oracle stand behind a line that says so, those of sqlplus itself do not.
bool isError(const ZOL_CString& line) {
    for (const char* beginning : {"ERROR at line ", "ERROR:", "ORA-", "SP2-"})
        if (beginsWith(line, beginning))
            return true;
    return false;
}

ZOL_CString firstOf(const ZOL_SqlAnswer::Texts& texts) {
    return texts.empty() ? ZOL_CString() : texts.front();
}

ZOL_CString lastOf(const ZOL_SqlAnswer::Texts& texts) {
    return texts.empty() ? ZOL_CString() : texts.back();
}

}  // namespace

ZOL_SqlAnswer ZOL_SqlAnswer::ofFile(const ZOL_CString& name) {
    return ZOL_SqlAnswer(ZOL_File(name, "r").readToEnd());
}

ZOL_SqlAnswer::Texts ZOL_SqlAnswer::lines() const {
    Texts lines;
    std::string_view rest = view(mText);
    while (!rest.empty()) {
        const size_t end = std::min(rest.find('\n'), rest.size());
        const size_t length = rest.substr(0, end).find_last_not_of(BLANKS) + 1;
        lines.emplace_back(rest.data(), length);
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return lines;
}

ZOL_SqlAnswer::Texts ZOL_SqlAnswer::values() const {
    Texts values = cut(view(mText), "\n");
    for (ZOL_CString& value : values)
        value = value.trim();
    values.erase(std::remove(values.begin(), values.end(), ZOL_CString()), values.end());
    return values;
}

ZOL_SqlAnswer::Texts ZOL_SqlAnswer::words() const {
    return wordsOf(mText);
}

ZOL_SqlAnswer::Texts ZOL_SqlAnswer::wordsOf(const ZOL_CString& line) {
    return cut(view(line), BLANKS);
}

std::vector<ZOL_SqlAnswer::Texts> ZOL_SqlAnswer::rows(unsigned long size) const {
    const Texts all = words();
    std::vector<Texts> rows;
    for (auto word = all.begin(); all.end() - word >= static_cast<long>(size); word += size)
        rows.emplace_back(word, word + size);
    return rows;
}

ZOL_CString ZOL_SqlAnswer::firstValue() const {
    return firstOf(values());
}

ZOL_CString ZOL_SqlAnswer::lastValue() const {
    return lastOf(values());
}

ZOL_CString ZOL_SqlAnswer::lastWord() const {
    return lastOf(words());
}

ZOL_CString ZOL_SqlAnswer::lastWordOfFirstLine() const {
    return lastOf(wordsOf(firstOf(lines())));
}

bool ZOL_SqlAnswer::tells(const ZOL_CString& words) const {
    const Texts wanted = wordsOf(words);
    const Texts all = lines();
    return std::any_of(all.begin(), all.end(), [&](const ZOL_CString& line) {
        const Texts found = wordsOf(line);
        return found.size() >= wanted.size() &&
               std::equal(wanted.begin(), wanted.end(), found.begin());
    });
}

bool ZOL_SqlAnswer::hasLineBeginning(const ZOL_CString& text) const {
    return mText.index(text) == 0 || mText.contains("\n" + text);
}

bool ZOL_SqlAnswer::tellsError() const {
    const Texts all = lines();
    return std::any_of(all.begin(), all.end(), isError);
}

// An error may have its reason in front of all answers: a refused logon.
std::vector<ZOL_SqlAnswer> ZOL_SqlAnswer::answers(unsigned long count) const {
    const std::string_view separator = SEPARATOR;
    std::string_view rest = view(mText);
    const std::string_view logon = rest.substr(0, rest.find(separator));
    rest.remove_prefix(std::min(logon.size() + separator.size(), rest.size()));
    std::vector<ZOL_SqlAnswer> answers;
    while (answers.size() < count) {
        const size_t end = rest.find(separator);
        ZOL_SqlAnswer answer(textOf(rest.substr(0, end)));
        if (end == rest.npos && !answer.tellsError())
            answer.mText += "\nERROR: the session ended here\n";
        if (answer.tellsError())
            answer.mText = textOf(logon) + answer.mText;
        answers.push_back(answer);
        rest.remove_prefix(end == rest.npos ? rest.size() : end + separator.size());
    }
    return answers;
}
