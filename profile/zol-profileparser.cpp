#include "profile/zol-profileparser.h"

#include <algorithm>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"

namespace {

constexpr char SOURCE[] = "zol-profile";

void openProfile(ZOL_File& file, const ZOL_CString& name) {
    file.open(name, "rb", false);
    if (!ZOL_File::exists(name, ZOL_File::TYPE_FILE))
        throw ZOL_IllegalAccessException(ZOL_NlsWrapper_getMessage(1561, "HVT1561E", name.data()));
}

// Without what is blank at its end.
std::string_view cutLine(std::string_view& text) {
    const std::size_t length = std::min(text.find('\n'), text.size() - 1) + 1;
    const std::string_view line = text.substr(0, length);
    text.remove_prefix(length);
    return line.substr(0, line.find_last_not_of(" \t\r\n") + 1);
}

// The first word is the keyword.
void addStatement(ZOL_Profile& profile, ZOL_List<ZOL_CString>& words) {
    if (!words.isEmpty())
        profile.addProperties(words.removeAt(0), words);
}

// The characters up to the first that is more than a part of a word.
std::string_view plainPart(std::string_view text, bool isQuoted) {
    const auto isSpecial = [isQuoted](char c) {
        return c == '"' || c == '\\' || (!isQuoted && (c == ' ' || c == '\t' || c == '#'));
    };
    return text.substr(0, std::find_if(text.begin(), text.end(), isSpecial) - text.begin());
}

}  // namespace

void ZOL_Profile::Parser::parse(ZOL_Profile&) {
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

bool ZOL_Profile::Parser::parseLine(const ZOL_CString& line, ZOL_List<ZOL_CString>& words) {
    return parseLine(std::string_view(line.asConstData(), line.length()), words);
}

bool ZOL_Profile::Parser::parseLine(std::string_view rest, ZOL_List<ZOL_CString>& words) {
    if (!mIsContinued)
        words.clear();
    while (!rest.empty() && takePart(rest, words)) {
    }
    mIsContinued = isEscaped();
    if (!mIsContinued)
        endWord(words);
    // A quote that is still open ends with the line, unless the line goes on.
    mState = mState == ESCAPED_IN_QUOTES ? QUOTED : NORMAL;
    return mIsContinued;
}

// A backslash that takes nothing for what it is stands for itself.
void ZOL_Profile::Parser::takeEscaped(std::string_view& rest) {
    const std::string_view escapable = isQuoted() ? "\"\\" : "\"#\\";
    mState = isQuoted() ? QUOTED : NORMAL;
    if (escapable.find(rest.front()) == rest.npos) {
        mWord += '\\';
    } else {
        mWord += rest.front();
        rest.remove_prefix(1);
    }
}

// False when a comment ends the line.
bool ZOL_Profile::Parser::takePart(std::string_view& rest, ZOL_List<ZOL_CString>& words) {
    if (isEscaped())
        takeEscaped(rest);
    const std::string_view plain = plainPart(rest, isQuoted());
    mWord += plain;
    rest.remove_prefix(plain.size());
    if (rest.empty())
        return true;

    const char special = rest.front();
    rest.remove_prefix(1);
    if (special == '\\')
        mState = isQuoted() ? ESCAPED_IN_QUOTES : ESCAPED;
    else if (special == '"')
        mState = isQuoted() ? NORMAL : QUOTED;
    else
        endWord(words);
    return special != '#';
}

ZOL_Profile::StandardParser::StandardParser(ZOL_CString fileName) {
    openProfile(mFile, fileName);
}

void ZOL_Profile::StandardParser::parse(ZOL_Profile& profile) {
    init();
    const ZOL_CString text = mFile.readToEnd();
    std::string_view rest(text.asConstData(), text.length());
    ZOL_List<ZOL_CString> words;
    while (!rest.empty()) {
        const std::string_view line = cutLine(rest);
        ++mLine;
        if (!line.empty() && !parseLine(line, words))
            addStatement(profile, words);
    }
    exit(words);
    addStatement(profile, words);
}

ZOL_Profile::SimpleKeyValueParser::SimpleKeyValueParser(ZOL_CString fileName, ZOL_CString separator)
    : mSeparator(separator) {
    openProfile(mFile, fileName);
}

void ZOL_Profile::SimpleKeyValueParser::parse(ZOL_Profile& profile) {
    while (!mFile.eof()) {
        const ZOL_CString line = mFile.getLine().trim(ZOL_CString::trailing);
        if (line.isNull())
            continue;
        const long end = line.index(mSeparator);
        if (end < 0)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
                8414, "HVT8414E", mFile.getFileName().data(), mSeparator.data()));
        profile.addProperties(line(0, end), line(end + mSeparator.length()));
    }
}
