// Finds a pattern anywhere in texts. "*" stands for any text and "?" for any one character:
//
//     ZOL_StringSearch search("backup*online");
//     bool found = search.match(text, ZOL_StringSearch::FIRST_MATCH) != 0;
//
// Building a search computes its tables: keep it for many texts.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "library/base/zol-cstring.h"

class ZOL_StringSearch {
public:
    enum Depth { ALL_MATCHES = 0, FIRST_MATCH = 1 };

    static constexpr char SINGLE_CHARACTER_WILDCARD = '?';
    static constexpr char MULTIPLE_CHARACTER_WILDCARD = '*';

    // An empty pattern matches nothing, a pattern of nothing but "*" every text.
    explicit ZOL_StringSearch(const ZOL_CString& pattern) { setupSearchPatternList(pattern); }

    // Searches for another pattern from now on.
    void setupSearchPatternList(const ZOL_CString& pattern);

    // How often the text holds the pattern, each time from where the last one ended. A pattern
    // without "*" also counts where it overlaps itself.
    unsigned int match(const ZOL_CString& text, const Depth& depth) const;
    // The same, added to a count. A pattern without any text is left to match.
    void HorspoolSearch(const ZOL_CString& text, unsigned int& count, const Depth& depth) const;

private:
    // The pattern between two "*".
    class ZOL_PatternSegment {
    public:
        explicit ZOL_PatternSegment(const ZOL_CString& text);

        unsigned long length() const { return mText.length(); }
        bool hasWildcard() const { return mText.find(SINGLE_CHARACTER_WILDCARD) != mText.npos; }
        bool isAt(const char* place) const;
        // How far the segment may move on from there without passing an occurrence.
        unsigned long shiftAt(const char* place) const;

    private:
        std::string mText;
        // By the character under the segment's last one.
        std::array<unsigned int, 256> mShifts;
    };

    // Moves the position behind the next occurrence of all segments in their order.
    bool findNext(const ZOL_CString& text, unsigned long& position) const;

    std::vector<ZOL_PatternSegment> mSegments;
    // The shortest text that can match.
    unsigned long mPatternLength = 0;
    bool mInitialized = false;
};
