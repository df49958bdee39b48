// One section of a configuration profile: keywords and their values.
//
//     APPLICATION_TYPE ORACLE
//     DEVICE_CLASS     STANDARD USE_AT MON TUE
//     DEVICE_CLASS     MIRROR USE_AT SAT
//
// Each statement of a keyword is one instance of it, counted from 0. All its values stand in one
// list, with the marker NEXT_KEY() between two instances.
//
// What a section does not set is answered by its defaults: a profile that the section owns and that
// may have defaults of its own. Writing turns a keyword to upper case, reading takes it as it is.
// Reading with keepCase false turns the stored values to upper case for good, and the getters of
// sections do so too: a profile belongs to one thread at a time, also while it is only read.
//
// The classes of the sections describe their keywords in a table: see zol-profilekeyword.h.
#pragma once

#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/base/zol-msgstring.h"
#include "library/base/zol-serializable.h"
#include "library/system/zol-file.h"
#include "profile/zol-parameterdescriptor.h"

class ZOL_Exception;

class ZOL_Profile : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_Profile, ZOL_Serializable, L"ZOL_Profile", 3)

public:
    using ParameterDescriptor = ZOL_ParameterDescriptor;
    // The readers of profile texts, in zol-profileparser.h and zol-profilestringparser.h.
    class Parser;
    class StandardParser;
    class SimpleKeyValueParser;
    class StringParser;
    class StandardStringParser;

    // The groups that a keyword can belong to, as bits.
    enum KeywordType {
        KEYWORDS_NONE = 0,
        KEYWORDS_MANDATORY = 1,
        KEYWORDS_OPTIONAL = 2,
        // Written only when they are set.
        KEYWORDS_ADVANCED = 4,
        KEYWORDS_HIDDEN = KEYWORDS_ADVANCED,
        KEYWORDS_ALL = 7
    };
    // What getKeywords does when a value that decides on the list is bad: raise, or answer the list
    // so far.
    enum KeywordMode { KEYWORDS_STRICT = 0, KEYWORDS_TOLERANT = 1 };
    enum InsertionType {
        DEFAULTS_REPLACE = 0,
        // In front of the present defaults.
        DEFAULTS_PREPEND = 1,
        REPLACE_DEFAULTS = DEFAULTS_REPLACE,
        PREPEND_DEFAULTS = DEFAULTS_PREPEND
    };
    // Whether checkKeywords refuses keywords that the section does not list.
    enum ValidationType : int { VALIDATE_KEYWORDS = 0, SKIP_KEYWORD_CHECK = 1 };

    using Values = ZOL_List<ZOL_CString>;
    using ValueIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;
    using ValueMap = ZOL_HashSet<ZOL_CString, Values>;
    using DescriptorMap = ZOL_HashSet<ZOL_CString, ParameterDescriptor>;

    static constexpr const char* V_YES = "YES";
    static constexpr const char* V_NO = "NO";
    static const ZOL_CString& NEXT_KEY();

    ZOL_Profile(ValidationType validationType, ZOL_CString sectionTypeName);
    ZOL_Profile(const ZOL_Profile& other);
    ZOL_Profile& operator=(const ZOL_Profile& other);
    ~ZOL_Profile() noexcept(false) override;

    // The keywords of these groups, in the order in which they are written and validated.
    virtual Values getKeywords(KeywordType type, KeywordMode mode);
    // A copy. ZOL_ResourceNotAvailableException for a keyword without descriptor.
    virtual ParameterDescriptor getParameterDescriptor(const ZOL_CString& key);
    virtual DescriptorMap& peekParameterDescriptors() { return mDescriptors; }

    // The values of one instance, as they stand behind the keyword in a profile. Overrides set
    // computed when the text is of their own making.
    virtual ZOL_CString createDefaultValueString(ZOL_CString key, int instance, bool& computed);
    // Writes the keywords of these groups. One that is not set becomes a comment with its default,
    // unless it is advanced or stands in noDefaultLines. A keyword without the value that it needs
    // becomes a warning, and ZOL_IllegalStateException names it when all is written. Keywords that
    // the section does not list are kept, as advanced ones; the comments of the file that was read
    // are not. Into a ZOL_ReplacedFile a profile is saved whole or not at all.
    virtual void saveProfile(ZOL_File& file, KeywordType type, const Values& noDefaultLines);

    // Takes the defaults over.
    virtual void addDefaults(ZOL_OnlyPointer<ZOL_Profile> defaults, InsertionType insertionType);
    virtual ZOL_Profile& peekDefaults();

    // Adds one instance.
    virtual void addProperties(ZOL_CString key, const Values& values);
    // Replaces all instances, or one that exists.
    virtual void replaceProperties(ZOL_CString key, const Values& values);
    virtual void replacePropertiesForInstance(ZOL_CString key, int instance, const Values& values);

    // Raises when the value of the keyword is bad. Here every keyword is.
    virtual void validateData(ZOL_CString key);
    // Raises for the first bad keyword or value; the message names the section.
    virtual void validate();

    // All values with their markers, changeable in place.
    virtual ValueIterator peekPropertiesForMultiKey(ZOL_CString key, bool keepCase);
    // Raises for a keyword that is set here or in the defaults, but not allowed.
    virtual void checkKeywords(Values& allowed);

    // The names in the section's first line. One that is empty is answered by the defaults.
    virtual void setSectionTypeName(ZOL_CString name) { mSectionTypeName = name; }
    virtual ZOL_CString getSectionTypeName();
    virtual void setSectionInstanceName(ZOL_CString name) { mSectionInstanceName = name; }
    virtual ZOL_CString getSectionInstanceName();
    // Puts the section's name in front of what the exception says.
    virtual void updateExceptionDescription(ZOL_Exception& exception);

    void addProperties(const ZOL_CString& key, const ZOL_CString& value);
    void replaceProperties(const ZOL_CString& key, const ZOL_CString& value);
    // With onlyHere the defaults keep theirs.
    void removeProperty(const ZOL_CString& key, bool onlyHere);
    // Answers the values of the instance.
    Values removeInstanceForMultiKey(const ZOL_CString& key, int instance);

    // Set here or in the defaults.
    bool hasProperty(const ZOL_CString& key) const;
    // Set here, with a value.
    bool isPropertyUserDefined(const ZOL_CString& key, int instance) const;
    // What is set here alone.
    ValueMap& peekAllNonDefaultProperties() { return mValues; }

    // The next step reaches the first value of the instance; a marker or the end closes it. An
    // instance without values is answered by the first one of the defaults.
    ValueIterator peekPropertiesForMultiKey(const ZOL_CString& key, bool keepCase, int instance);
    // The same values as a list.
    Values getPropertiesForInstance(const ZOL_CString& key, bool keepCase, int instance);
    // Values of a keyword that may be given only once.
    ValueIterator peekProperties(const ZOL_CString& key, bool keepCase);
    // One value for each instance.
    Values getSinglePropertyForMultiKey(const ZOL_CString& key, bool keepCase);
    // The one value of a keyword that may be given only once.
    ZOL_CString getSingleProperty(const ZOL_CString& key, bool keepCase);
    int getNumberOfInstancesForMultiKey(const ZOL_CString& key);
    // Counts one instance when multi is set, else the values of a keyword given only once.
    int getNumberOfEntriesForSingleKey(const ZOL_CString& key, bool multi, int instance);

    // Numbers beyond the bounds become the bound, with a warning in the log.
    long getDecimalProperty(const ZOL_CString& key, long min, long max);
    long getDecimalProperty(const ZOL_CString& key, long min, long max, long defaultValue);
    // An absolute path, in which the placeholder is replaced. With mode 1 it exists, with mode 2
    // its directory does.
    ZOL_CString getFileNameProperty(const ZOL_CString& key, ZOL_File::Type type, int mode,
                                    const ZOL_CString& placeholder, const ZOL_CString& replacement);
    // An existing file and its arguments.
    ZOL_CString getCommandProperty(const ZOL_CString& key);

    // Raises when a keyword that is not supported any more is set.
    void complainRemovedParameter(const ZOL_CString& key);

    // Keywords, and the words that they take as values, mean the same in any case. Whoever looks
    // for one asks here.
    static bool isWord(const ZOL_CString& text, const ZOL_CString& word);
    // Its place in a table that null ends, or -1.
    static int findWord(const char* const* words, const ZOL_CString& text);
    // The same for a keyword that accepts only these words.
    static int findOption(const char* const* words, const ZOL_CString& key,
                          const ZOL_CString& value);
    // Says that the keyword does not accept the value, and what it accepts: "5, 6, 7 ...".
    static ZOL_MsgString describeBadValue(const ZOL_CString& key, const ZOL_CString& value,
                                          const ZOL_CString& allowed = "");
    [[noreturn]] static void throwBadValue(const ZOL_CString& key, const ZOL_CString& value,
                                           const ZOL_CString& allowed = "");
    // Says that what the keyword names does not exist.
    [[noreturn]] static void throwNoSuchFile(const ZOL_CString& key, const ZOL_CString& path,
                                             ZOL_File::Type type);
    // For the end of other messages about bad values: what the profile says, and what the keyword
    // accepts. Empty when nothing is given.
    static ZOL_WString describeValue(const ZOL_CString& key, const ZOL_CString& value);
    static ZOL_WString describeAllowed(const ZOL_CString& allowed);
    static ZOL_WString describeAllowed(const char* const* words);
    static ZOL_WString describeAllowed(const Values& words);

protected:
    // The value as a profile holds it: in quotes where it needs them.
    static ZOL_CString quote(const ZOL_CString& value);
    static ZOL_CString quote(const Values& values);

private:
    ZOL_CString createStatements(const ZOL_CString& key, bool isListed);
    bool hasDefault(const ZOL_CString& key) const;
    Values getKeywordsToSave(KeywordType type, const Values& listed);

    ZOL_OnlyPointer<ZOL_Profile> mpDefaults;
    ValueMap mValues;
    DescriptorMap mDescriptors;
    ValidationType mValidationType;
    ZOL_CString mSectionTypeName;
    ZOL_CString mSectionInstanceName;
};
