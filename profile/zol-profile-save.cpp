// Writes a section as text and judges its content.
#include <typeinfo>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "profile/zol-profile.h"
#include "profile/zol-profileparser.h"
#include "profile/zol-statements.h"

namespace {

constexpr char SOURCE[] = "zol-profile";
constexpr char MISSING_VALUE[] = " !!! WARNING: MANDATORY PARAMETER HAS NO VALUE SET !!!";
constexpr char UNUSABLE_VALUE[] =
    " !!! WARNING: PARAMETER IS USER DEFINED BUT HAS NO VALUE SET !!!";

// Both checkKeywords and validateData end here, so a keyword that is not listed and one that no
// class validates give the same message.
[[noreturn]] void throwNotAllowed(const ZOL_CString& key) {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8310, "HVT8310E", key.data()));
}

// Asks the parser itself instead of imitating its rules: the text passes only when it comes back
// as exactly one word, equal to the value, on a line that is complete. A text that falls into two
// words fails even when the first one matches.
bool readsAs(const ZOL_CString& text, const ZOL_CString& value) {
    ZOL_Profile::Parser parser;
    parser.init();
    ZOL_List<ZOL_CString> words;
    // Profiles are read without what is blank at the end of a line.
    const bool isContinued = parser.parseLine(text.trim(ZOL_CString::trailing), words);
    return !isContinued && words.entries() == 1 && words.first() == value;
}

// What stands behind a line feed would become a statement of its own.
void refuseLineFeed(const ZOL_CString& text) {
    if (text.first('\n') >= 0)
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
}

// Checks only the values. createStatements sends the keyword through quote first, which refuses a
// line feed as well. Without values the line is the keyword, a blank and the line feed.
ZOL_CString lineOf(const ZOL_CString& keyword, const ZOL_CString& values) {
    refuseLineFeed(values);
    return keyword + " " + values + "\n";
}

}  // namespace

// Chooses the plainest text that still reads back as the value. A blank alone asks for quotes, so
// a b becomes "a b". Only when one of the special characters occurs is the parser run, and the
// value is escaped if the simple form does not survive. An empty value stays an empty text,
// without quotes.
ZOL_CString ZOL_Profile::quote(const ZOL_CString& value) {
    refuseLineFeed(value);
    const bool hasBlank = value.first(' ') >= 0;
    const ZOL_CString text = hasBlank ? "\"" + value + "\"" : value;
    const std::string_view characters(value.asConstData(), value.length());
    if (characters.find_first_of("\"\\#\t\r") == characters.npos || readsAs(text, value))
        return text;
    // Backslashes have to be doubled first. The other way round, those just put in front of the
    // quotes would be doubled too, and a quote would end the word again.
    return "\"" + value.replaceAll("\\", "\\\\").replaceAll("\"", "\\\"") + "\"";
}

ZOL_CString ZOL_Profile::quote(const Values& values) {
    // It would get lost among the others.
    if (values.entries() > 1 && values.contains(""))
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    ZOL_CString text;
    // An empty text means that no value has been added yet. That holds because an empty value is
    // refused above unless it is the only one.
    for (ValueIterator value(values); value();)
        text += (text.isNull() ? "" : " ") + quote(value.peek());
    return text;
}

// Raises when neither the section nor its defaults know the keyword, and saveProfile makes its
// warning of that. The case is kept, so that writing a profile does not change the stored values.
// The flag stays as the caller set it.
ZOL_CString ZOL_Profile::createDefaultValueString(ZOL_CString key, int instance, bool&) {
    return quote(getPropertiesForInstance(key, true, instance));
}

// Gives one line for each instance, in their order. An instance without values that gets none from
// the defaults either is written as the bare keyword. One that holds just an empty value gets no
// line, and raises if the defaults would then answer with a value of their own.
ZOL_CString ZOL_Profile::createStatements(const ZOL_CString& key, bool isListed) {
    ZOL_CString lines;
    int instance = 0;
    for (const Values& values : ZOL_statementsOf(*this, key)) {
        ZOL_CString text = quote(values);
        bool computed = false;
        // Only an instance without values can gain something here: one that holds an empty value
        // is answered with that same value by the implementation above.
        if (text.isNull() && isListed)
            text = createDefaultValueString(key, instance, computed);
        ++instance;
        // An empty value is none when it is read again, so it can only be left to the defaults.
        if (!text.isNull() || values.isEmpty())
            lines += lineOf(quote(key), text);
        else if (hasDefault(key))
            throw ZOL_IllegalStateException(SOURCE, __LINE__);
    }
    return lines;
}

// Whether the defaults have a value that is not empty.
bool ZOL_Profile::hasDefault(const ZOL_CString& key) const {
    // The check with hasProperty comes first because reading a keyword that is set nowhere raises.
    // Instance 0 is enough, as the defaults answer with their first instance.
    return mpDefaults.isValid() && mpDefaults->hasProperty(key) &&
           !quote(mpDefaults->getPropertiesForInstance(key, true, 0)).isNull();
}

// Each keyword once. What the section holds without listing it may be known to another program, or
// to a later one: it counts as advanced. A plain profile lists nothing, and everything that it
// holds counts.
ZOL_Profile::Values ZOL_Profile::getKeywordsToSave(KeywordType type, const Values& listed) {
    Values keywords;
    // The type is compared exactly, so a class derived from ZOL_Profile does not count as plain.
    // With mandatory and optional keywords alone, 1 + 2 = 3, the bit 4 is missing and such a
    // section leaves its unlisted keywords out.
    if ((type & KEYWORDS_ADVANCED) || typeid(*this) == typeid(ZOL_Profile)) {
        // Asks for all groups, not just those to be saved. Otherwise a keyword of a group that was
        // left out would pass for an unlisted one and be written after all.
        const Values known = getKeywords(KEYWORDS_ALL, KEYWORDS_STRICT);
        for (ZOL_UnsafeMapIterator<ZOL_CString, Values> entry(mValues); entry();)
            if (!known.contains(entry.key()))
                keywords.append(entry.key());
    }
    for (ValueIterator keyword(listed); keyword();)
        if (!keywords.contains(keyword.peek()))
            keywords.append(keyword.peek());
    return keywords;
}

void ZOL_Profile::saveProfile(ZOL_File& file, KeywordType type, const Values& noDefaultLines) {
    // Drops the advanced bit: from 7 remains 3. An advanced keyword that is not set therefore gets
    // no line at all.
    const int shown = type & (KEYWORDS_MANDATORY | KEYWORDS_OPTIONAL);
    const Values listed = getKeywords(type, KEYWORDS_STRICT);
    const Values keywords = getKeywordsToSave(type, listed);
    const Values withDefaultLine = getKeywords(KeywordType(shown), KEYWORDS_STRICT);
    const Values optional = getKeywords(KeywordType(type & KEYWORDS_OPTIONAL), KEYWORDS_STRICT);

    ZOL_CString withoutValue;
    for (ValueIterator keyword(keywords); keyword();) {
        const ZOL_CString& key = keyword.peek();
        // Looks at this section only. A keyword that just the defaults set is written as a
        // comment.
        const bool isSet = mValues.contains(key);
        ZOL_CString lines;
        // Each keyword has its own try, so that a bad one costs only its own line and the rest is
        // still written.
        try {
            bool computed = false;
            if (isSet)
                lines = createStatements(key, listed.contains(key));
            else if (withDefaultLine.contains(key) && !noDefaultLines.contains(key))
                lines = lineOf("# " + key, createDefaultValueString(key, 0, computed));
        } catch (const ZOL_Exception&) {
            // An optional keyword may lack a value: it becomes a bare comment, and the empty
            // warning keeps it out of the list of failures below.
            const char* warning = isSet                    ? UNUSABLE_VALUE
                                  : optional.contains(key) ? ""
                                                           : MISSING_VALUE;
            // A line feed in the keyword would end the comment and turn the rest into a statement.
            lines = "# " + key.replaceAll("\n", " ") + warning + "\n";
            if (*warning)
                withoutValue += (withoutValue.isNull() ? "" : ", ") + key;
        }
        // Stands outside the try, so a failure to write ends the saving instead of passing for a
        // missing value.
        file.write(lines);
    }
    if (!withoutValue.isNull())
        throw ZOL_IllegalStateException(
            ZOL_NlsWrapper_getMessage(8273, "KEYWORDS_WITHOUT_VALUE", withoutValue.data()));
}

void ZOL_Profile::validate() {
    try {
        Values keywords = getKeywords(KEYWORDS_ALL, KEYWORDS_STRICT);
        // Keywords are checked before values, so an unlisted one is reported first.
        checkKeywords(keywords);
        for (ValueIterator keyword(keywords); keyword();)
            validateData(keyword.peek());
    } catch (ZOL_Exception& failure) {
        // Changes the caught object itself, and the bare throw passes that same object on with its
        // type intact.
        updateExceptionDescription(failure);
        throw;
    }
}

// Skipping returns before the defaults are asked, so it exempts them too. Otherwise they are held
// against the same list, each by its own validation type, and their bad keywords are reported
// before those set here.
void ZOL_Profile::checkKeywords(Values& allowed) {
    if (mValidationType == SKIP_KEYWORD_CHECK)
        return;
    if (mpDefaults.isValid())
        mpDefaults->checkKeywords(allowed);
    for (ZOL_UnsafeMapIterator<ZOL_CString, Values> entry(mValues); entry();)
        if (!allowed.contains(entry.key()))
            throwNotAllowed(entry.key());
}

// A class that lists keywords has to override this, or validate raises for the first of them.
void ZOL_Profile::validateData(ZOL_CString key) {
    throwNotAllowed(key);
}

// A keyword that only the defaults set raises too.
void ZOL_Profile::complainRemovedParameter(const ZOL_CString& key) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (hasProperty(key))
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6623, "PARAMETER_NOT_SUPPORTED_ANYMORE", key.data()));
}

void ZOL_Profile::updateExceptionDescription(ZOL_Exception& exception) {
    ZOL_CString section = getSectionTypeName();
    if (section.isNull())
        return;
    const ZOL_CString instance = getSectionInstanceName();
    if (!instance.isNull())
        section += ":" + instance;
    exception.setDescription(ZOL_NlsWrapper_getMessage(8304, "HVT8304W", section.data()) +
                             exception.getPrivateDescription());
}
