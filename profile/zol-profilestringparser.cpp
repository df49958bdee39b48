#include "profile/zol-profilestringparser.h"

#include <string_view>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"

namespace {

bool contains(const ZOL_CString& characters, char c) {
    return characters.first(c) >= 0;
}

// A piece ends with the first blank or tab. Where the text begins with one of them, only the other
// ends it.
std::size_t lengthOfPiece(std::string_view text) {
    const char* ends = text.front() == ' ' ? "\t" : text.front() == '\t' ? " " : " \t";
    const std::size_t end = text.find_first_of(ends);
    return end == text.npos ? text.size() : end + 1;
}

void addStatement(const ZOL_CString& text, ZOL_List<ZOL_CString>& words,
                  ZOL_Profile::StringParser::ProfileMap& profiles,
                  ZOL_Profile::StringParser::KeywordMap& keywords) {
    if (words.isEmpty())
        return;
    ZOL_CString keyword = words.removeAt(0);
    keyword.toUpper();
    if (words.isEmpty())
        words.append(ZOL_Profile::V_YES);
    try {
        ZOL_Profile* profile = profiles(keyword, ZOL_MapCreationType::MUST_EXIST);
        profile->addProperties(keywords(keyword, ZOL_MapCreationType::MUST_EXIST), words);
    } catch (const ZOL_IllegalAccessException&) {
        throw ZOL_IllegalAccessException(
            ZOL_NlsWrapper_getMessage(8305, "HVT8305E", keyword.data(), text.data()));
    }
}

}  // namespace

bool ZOL_Profile::StringParser::parseLine(const ZOL_CString& piece, ZOL_List<ZOL_CString>& words) {
    if (!mIsContinued)
        words.clear();
    for (char c : std::string_view(piece.asConstData(), piece.length()))
        take(c, words);
    mIsContinued = isQuoted();
    if (!mIsContinued) {
        endWord(words);
        mState = NORMAL;
    }
    return mIsContinued;
}

void ZOL_Profile::StringParser::take(char c, ZOL_List<ZOL_CString>& words) {
    if (isEscaped()) {
        if (!contains(isQuoted() ? mCharacters.escapedInQuotes : mCharacters.escaped, c))
            mWord += '\\';
        mWord += c;
        mState = isQuoted() ? QUOTED : NORMAL;
    } else if (contains(mCharacters.escapes, c)) {
        mState = isQuoted() ? ESCAPED_IN_QUOTES : ESCAPED;
    } else if (isQuoted() && c == mOpenQuote) {
        mState = NORMAL;
    } else if (!isQuoted() && contains(mCharacters.quotes, c)) {
        mState = QUOTED;
        mOpenQuote = c;
    } else if (!isQuoted() && contains(mCharacters.separators, c)) {
        endWord(words);
    } else {
        mWord += c;
    }
}

ZOL_Profile::StandardStringParser::StandardStringParser(ZOL_CString text)
    : StringParser({"\\", "\\\"'=,", "'\"", "'", "=, \t"}), mText(text) {}

void ZOL_Profile::StandardStringParser::parse(ProfileMap profiles, KeywordMap keywords) {
    init();
    Values words;
    std::string_view rest(mText.asConstData(), mText.length());
    while (!rest.empty()) {
        const std::size_t length = lengthOfPiece(rest);
        if (!parseLine(ZOL_CString(rest.data(), length), words))
            addStatement(mText, words, profiles, keywords);
        rest.remove_prefix(length);
    }
    exit(words);
    addStatement(mText, words, profiles, keywords);
}
