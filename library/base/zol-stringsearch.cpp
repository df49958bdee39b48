#include "library/base/zol-stringsearch.h"

#include <algorithm>

#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"

namespace {

constexpr char SOURCE[] = "zol-stringsearch";

}  // namespace

void ZOL_StringSearch::setupSearchPatternList(const ZOL_CString& pattern) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, PROLE_MIN);
    ZOL_TRACE(PROLE_MIN, "ZOL_StringSearch::setupSearchPatternList(" << pattern << ")");
    mInitialized = !pattern.isNull();
    mPatternLength = 0;
    mSegments.clear();
    const ZOL_CString wildcard(MULTIPLE_CHARACTER_WILDCARD);
    ZOL_CTokenizer pieces(pattern);
    for (ZOL_CString piece = pieces(wildcard); !piece.isNull(); piece = pieces(wildcard)) {
        ZOL_TRACE(PROLE_MIN, "Segment: " << piece);
        mSegments.emplace_back(piece);
        mPatternLength += piece.length();
    }
}

unsigned int ZOL_StringSearch::match(const ZOL_CString& text, const Depth& depth) const {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, PROLE_MIN);
    ZOL_TRACE(PROLE_MIN, "ZOL_StringSearch::match(" << text << ", " << depth << ")");
    if (!mInitialized)
        return 0;
    if (mSegments.empty())
        return 1;
    unsigned int numPattern = 0;
    HorspoolSearch(text, numPattern, depth);
    ZOL_TRACE_VALUE(PROLE_MIN, numPattern);
    return numPattern;
}

void ZOL_StringSearch::HorspoolSearch(const ZOL_CString& text, unsigned int& count,
                                      const Depth& depth) const {
    ZOL_TRACE(PROLE_MIN, "ZOL_StringSearch::HorspoolSearch(" << text << ")");
    if (mSegments.empty())
        return;
    unsigned long position = 0;
    while (position + mPatternLength <= text.length() && findNext(text, position)) {
        ++count;
        if (depth == FIRST_MATCH)
            break;
    }
}

bool ZOL_StringSearch::findNext(const ZOL_CString& text, unsigned long& position) const {
    const char* const start = text.data();
    for (const ZOL_PatternSegment& segment : mSegments) {
        const auto fits = [&] { return position + segment.length() <= text.length(); };
        while (fits() && !segment.isAt(start + position))
            position += segment.shiftAt(start + position);
        if (!fits())
            return false;
        const bool mayOverlap = mSegments.size() == 1 || !segment.hasWildcard();
        position += mayOverlap ? segment.shiftAt(start + position) : segment.length();
    }
    return true;
}

ZOL_StringSearch::ZOL_PatternSegment::ZOL_PatternSegment(const ZOL_CString& text)
    : mText(text.data(), text.length()) {
    const unsigned long last = mText.length() - 1;
    // A "?" may stand for the character under the last one: no shift moves the segment past it.
    const unsigned long first = std::min(mText.rfind(SINGLE_CHARACTER_WILDCARD) + 1, last);
    mShifts.fill(mText.length() - first);
    for (unsigned long i = first; i < last; ++i)
        mShifts[static_cast<unsigned char>(mText[i])] = last - i;
}

bool ZOL_StringSearch::ZOL_PatternSegment::isAt(const char* place) const {
    return std::equal(mText.begin(), mText.end(), place, [](char own, char other) {
        return own == SINGLE_CHARACTER_WILDCARD || own == other;
    });
}

unsigned long ZOL_StringSearch::ZOL_PatternSegment::shiftAt(const char* place) const {
    return mShifts[static_cast<unsigned char>(place[mText.length() - 1])];
}
