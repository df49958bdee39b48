#include "dbcontrol/oracle/zol-sqlanswer.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <utility>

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

// Takes the next piece between separators out of the text; an empty one at its end.
std::string_view take(std::string_view& text, const char* separators) {
    text.remove_prefix(std::min(text.find_first_not_of(separators), text.size()));
    const std::string_view piece = text.substr(0, text.find_first_of(separators));
    text.remove_prefix(piece.size());
    return piece;
}

ZOL_SqlAnswer::Texts cut(std::string_view text, const char* separators) {
    ZOL_SqlAnswer::Texts pieces;
    for (auto piece = take(text, separators); !piece.empty(); piece = take(text, separators))
        pieces.push_back(textOf(piece));
    return pieces;
}

// An answer may have millions of lines, so they are no texts of their own here.
template <class Work>
void forEachLine(std::string_view text, Work work) {
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        work(line.substr(0, line.find_last_not_of(BLANKS) + 1));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
    }
}

bool beginsWithWords(std::string_view line, std::string_view words) {
    for (auto word = take(words, BLANKS); !word.empty(); word = take(words, BLANKS))
        if (take(line, BLANKS) != word)
            return false;
    return true;
}

// Errors of Oracle stand behind a line that says so, those of sqlplus itself do not.
bool isError(std::string_view line) {
    for (const std::string_view beginning : {"ERROR at line ", "ERROR:", "ORA-", "SP2-"})
        if (line.substr(0, beginning.size()) == beginning)
            return true;
    return false;
}

// How sqlplus refuses SQL, startup and shutdown after a refused logon.
bool tellsNoConnection(const ZOL_CString& answer) {
    return answer.contains("SP2-0640:") || answer.contains("ORA-01031:") ||
           answer.contains("ORA-01012:");
}

// An empty line follows the error and its details. The site's own words may hold others.
std::string_view errorIn(std::string_view logon) {
    logon.remove_prefix(std::min(logon.find("ERROR:\nORA-"), logon.size()));
    return logon.substr(0, logon.find("\n\n"));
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

ZOL_SqlAnswer ZOL_SqlAnswer::ofScript(const ZOL_CString& output) {
    const long end = output.index(ANSWER_FOLLOWS);
    if (end < 0)
        return ZOL_SqlAnswer(output);
    const ZOL_CString answer = output(end + std::strlen(ANSWER_FOLLOWS));
    return ZOL_SqlAnswer(
        tellsNoConnection(answer) ? textOf(errorIn(view(output(0, end)))) + "\n" + answer : answer);
}

ZOL_SqlAnswer::Texts ZOL_SqlAnswer::lines() const {
    Texts lines;
    forEachLine(view(mText), [&](std::string_view line) { lines.push_back(textOf(line)); });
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
    bool isTold = false;
    forEachLine(view(mText),
                [&](std::string_view line) { isTold |= beginsWithWords(line, view(words)); });
    return isTold;
}

bool ZOL_SqlAnswer::hasLineBeginning(const ZOL_CString& text) const {
    return mText.index(text) == 0 || mText.contains("\n" + text);
}

bool ZOL_SqlAnswer::tellsError() const {
    bool isTold = false;
    forEachLine(view(mText), [&](std::string_view line) { isTold |= isError(line); });
    return isTold;
}

// The first error may have its reason in front of all answers: a refused logon.
std::vector<ZOL_SqlAnswer> ZOL_SqlAnswer::answers(unsigned long count) const {
    const std::string_view separator = SEPARATOR;
    std::string_view rest = view(mText);
    std::string_view logon = rest.substr(0, rest.find(separator));
    rest.remove_prefix(std::min(logon.size() + separator.size(), rest.size()));
    std::vector<ZOL_SqlAnswer> answers;
    while (answers.size() < count) {
        const size_t end = rest.find(separator);
        ZOL_SqlAnswer answer(textOf(rest.substr(0, end)));
        if (end == rest.npos && !answer.tellsError())
            answer.mText += "\nERROR: the session ended here\n";
        if (answer.tellsError())
            answer.mText = textOf(std::exchange(logon, {})) + answer.mText;
        answers.push_back(answer);
        rest.remove_prefix(end == rest.npos ? rest.size() : end + separator.size());
    }
    return answers;
}
