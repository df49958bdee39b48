// Reads statements that stand in one text, as in an option of a command line:
//
//     TIMEOUT=30 TARGETS=A,B NAME='with blanks' FORCE
//
// Each statement goes to the profile that the caller's map names for its keyword. A keyword without
// value gets "YES".
#pragma once

#include "library/base/zol-hashmap.h"
#include "profile/zol-profile.h"
#include "profile/zol-wordparser.h"

// Cuts texts into words; a derived class chooses the characters.
class ZOL_Profile::StringParser : public ZOL_WordParser {
public:
    using ProfileMap = ZOL_HashMap<ZOL_CString, ZOL_Profile*>;
    using KeywordMap = ZOL_HashMap<ZOL_CString, ZOL_CString>;

    virtual void parse(ProfileMap profiles, KeywordMap keywords) = 0;
    virtual ~StringParser() noexcept(false) {}

    // As that of ZOL_Profile::Parser, but only an open quote makes a statement go on.
    bool parseLine(const ZOL_CString& piece, ZOL_List<ZOL_CString>& words);

protected:
    struct Characters {
        ZOL_CString escapes;
        // What an escape takes for what it is, outside and inside quotes.
        ZOL_CString escaped;
        ZOL_CString escapedInQuotes;
        ZOL_CString quotes;
        ZOL_CString separators;
    };

    StringParser() = default;
    explicit StringParser(const Characters& characters) : mCharacters(characters) {}

private:
    void take(char c, ZOL_List<ZOL_CString>& words);

    char mOpenQuote = 0;
    Characters mCharacters;
};

class ZOL_Profile::StandardStringParser : public StringParser {
public:
    explicit StandardStringParser(ZOL_CString text);
    // The keyword map names the keyword under which the profile keeps the values. A keyword that is
    // missing in either map, or refused by its profile, raises ZOL_IllegalAccessException.
    void parse(ProfileMap profiles, KeywordMap keywords) override;

private:
    ZOL_CString mText;
};
