// The keywords of a section class as a table. Descriptors, defaults, lists of keywords and
// validation follow from it:
//
//     using Value = ZOL_ParameterDescriptor;
//
//     const ZOL_ProfileKeywords<ZOL_Printer> ZOL_Printer::KEYWORDS = {
//         {K_QUEUE, KEYWORDS_MANDATORY, Value::TYPE_TEXT, "", nullptr,
//          ZOL_checkBy<&ZOL_Printer::getQueue>},
//         {K_PAPER, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_PAPER, "A4",
//          ZOL_checkBy<&ZOL_Printer::getPaper>, [](ZOL_Printer& s) { return !s.isPlotter(); }},
//         {K_TRAY, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "AUTO", "AUTO"},
//     };
//
//     ZOL_Printer::ZOL_Printer() : ZOL_Profile(VALIDATE_KEYWORDS, "") {
//         ZOL_describeKeywords(KEYWORDS, *this);
//         addDefaults(ZOL_defaultsOf(KEYWORDS), DEFAULTS_REPLACE);
//     }
//     ZOL_Profile::Values ZOL_Printer::getKeywords(KeywordType type, KeywordMode mode) {
//         return ZOL_listKeywords(KEYWORDS, *this, type, mode);
//     }
//     void ZOL_Printer::validateData(ZOL_CString key) {
//         ZOL_checkKeyword(KEYWORDS, *this, key);
//     }
//
// As a static member of its class the table may use private members.
#pragma once

#include <initializer_list>

#include "library/base/zol-exception.h"
#include "profile/zol-profile.h"

// Option words: a table that null ends, or one text with bars between them.
struct ZOL_OptionWords {
    constexpr ZOL_OptionWords(const char* text) : text(text) {}
    constexpr ZOL_OptionWords(const char* const* table) : table(table) {}

    const char* text = nullptr;
    const char* const* table = nullptr;
};

// A keyword that changes its group has a row for each: the first one describes it, and checks it.
template <class Section>
struct ZOL_ProfileKeyword {
    const char* keyword;
    // KEYWORDS_NONE for a keyword that is never listed, and so never allowed.
    ZOL_Profile::KeywordType group;
    // Without a type there is no descriptor.
    ZOL_ParameterDescriptor::Type type = ZOL_ParameterDescriptor::TYPE_NONE;
    ZOL_OptionWords options = "";
    // Null for none, which is not the same as an empty value.
    const char* defaultValue = nullptr;
    // Raises when the value is bad. Null when every value is good.
    void (*check)(Section& section, const ZOL_CString& keyword) = nullptr;
    // Whether the section lists the keyword in its present state. Null for always.
    bool (*condition)(Section& section) = nullptr;
    int multiplicity = 1;
};

template <class Section>
using ZOL_ProfileKeywords = std::initializer_list<ZOL_ProfileKeyword<Section>>;

// The check that a getter makes by itself.
template <auto getter, class Section>
void ZOL_checkBy(Section& section, const ZOL_CString&) {
    (section.*getter)();
}

template <class Section>
void ZOL_describeKeywords(ZOL_ProfileKeywords<Section> rows, Section& section) {
    using Descriptor = ZOL_ParameterDescriptor;
    ZOL_Profile::DescriptorMap& descriptors = section.peekParameterDescriptors();
    for (const auto& row : rows) {
        if (row.type == Descriptor::TYPE_NONE)
            continue;
        descriptors.insert(
            row.keyword,
            row.options.table
                ? Descriptor(row.keyword, row.type, row.options.table, row.multiplicity)
                : Descriptor(row.keyword, row.type, row.options.text, row.multiplicity));
    }
}

template <class Section>
ZOL_OnlyPointer<ZOL_Profile> ZOL_defaultsOf(ZOL_ProfileKeywords<Section> rows) {
    ZOL_OnlyPointer<ZOL_Profile> defaults(new ZOL_Profile(ZOL_Profile::VALIDATE_KEYWORDS, ""));
    for (const auto& row : rows)
        if (row.defaultValue)
            defaults->addProperties(row.keyword, ZOL_CString(row.defaultValue));
    return defaults;
}

// For defaults that depend on the section: those of the rows that it lists in its present state
// take the place of what the profile holds.
template <class Section>
void ZOL_replaceDefaults(ZOL_ProfileKeywords<Section> rows, Section& section,
                         ZOL_Profile& defaults) {
    for (const auto& row : rows)
        if (row.defaultValue && (!row.condition || row.condition(section)))
            defaults.replaceProperties(row.keyword, ZOL_CString(row.defaultValue));
}

template <class Section>
ZOL_Profile::Values ZOL_listKeywords(ZOL_ProfileKeywords<Section> rows, Section& section,
                                     ZOL_Profile::KeywordType type, ZOL_Profile::KeywordMode mode) {
    ZOL_Profile::Values keywords;
    try {
        for (const auto& row : rows)
            if ((row.group & type) && (!row.condition || row.condition(section)))
                keywords.append(row.keyword);
    } catch (const ZOL_Exception&) {
        if (mode != ZOL_Profile::KEYWORDS_TOLERANT)
            throw;
    }
    return keywords;
}

// A keyword that is not in the table passes: checkKeywords finds it.
template <class Section>
void ZOL_checkKeyword(ZOL_ProfileKeywords<Section> rows, Section& section,
                      const ZOL_CString& keyword) {
    for (const auto& row : rows)
        if (keyword == row.keyword) {
            if (row.check)
                row.check(section, keyword);
            return;
        }
}
