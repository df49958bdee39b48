// Readers of profile files. Every statement goes to the profile's addProperties.
//
//     ZOL_Profile::StandardParser(fileName).parse(profile);
//
// A statement is a keyword and its values, with blanks or tabs between them:
//
//     KEYWORD value "value with blanks" # comment
//
// Quotes may stand around any part of a word. A backslash in front of a quote, a "#" or a backslash
// takes that character for what it is; at the end of the line it lets the statement go on in the
// next one; elsewhere it is a character like others. A word made of quotes alone is none.
#pragma once

#include <string_view>

#include "profile/zol-profile.h"
#include "profile/zol-wordparser.h"

// Cuts lines into words.
class ZOL_Profile::Parser : public ZOL_WordParser {
public:
    virtual ~Parser() noexcept(false) {}
    // Here it only raises ZOL_IllegalAccessException.
    virtual void parse(ZOL_Profile& profile);

    // True while the statement goes on in the next line, which adds its words to the list.
    bool parseLine(const ZOL_CString& line, ZOL_List<ZOL_CString>& words);

protected:
    bool parseLine(std::string_view line, ZOL_List<ZOL_CString>& words);

private:
    void takeEscaped(std::string_view& rest);
    bool takePart(std::string_view& rest, ZOL_List<ZOL_CString>& words);
};

class ZOL_Profile::StandardParser : public Parser {
public:
    explicit StandardParser(ZOL_CString fileName);
    void parse(ZOL_Profile& profile) override;
    // The number of the line that was read last, for a profile that wants to know it.
    int getLine() const { return mLine; }

private:
    ZOL_File mFile;
    int mLine = 0;
};

// For files with a keyword, a separator and a value in each line. Everything around the separator
// is taken as it is.
class ZOL_Profile::SimpleKeyValueParser : public Parser {
public:
    SimpleKeyValueParser(ZOL_CString fileName, ZOL_CString separator);
    void parse(ZOL_Profile& profile) override;

private:
    ZOL_File mFile;
    ZOL_CString mSeparator;
};
