// The TARGET_VOLUME lines of one target set.
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "profile/zol-statements.h"
#include "repository/zol-zptfiletargetset.h"

namespace {

constexpr char SOURCE[] = "zol-zptfiletargetset";
// Stands in place of a source.
constexpr char NO_SOURCE[] = "-";
// A target, its source, and a word that nobody reads.
constexpr long MOST_WORDS = 3;

using Element = ZOL_ZptFileTargetSet::Element;

}  // namespace

ZOL_PROTOTYPE(ZOL_ZptFileTargetSet::Element);

const ZOL_ProfileKeywords<Element> Element::KEYWORDS = {
    {K_TARGET, KEYWORDS_OPTIONAL, ZOL_ParameterDescriptor::TYPE_TEXT, "", nullptr,
     [](Element& set, const ZOL_CString&) {
         ZOL_List<ZOL_CString> sources;
         set.getMatchingList(sources);
     },
     nullptr, -1},
};

Element::Element() : ZOL_Profile(VALIDATE_KEYWORDS, "") {
    ZOL_describeKeywords(KEYWORDS, *this);
}

void Element::writeFields(ZOL_Serialization& stream, unsigned int) const {
    ZOL_writeField<int>(stream, mRecommendation);
}

void Element::readFields(ZOL_Serialization& stream, unsigned int) {
    mRecommendation.clear();
    ZOL_readField<int>(stream, mRecommendation);
}

ZOL_Profile::Values Element::getKeywords(KeywordType type, KeywordMode mode) {
    return ZOL_listKeywords(KEYWORDS, *this, type, mode);
}

void Element::validateData(ZOL_CString key) {
    ZOL_checkKeyword(KEYWORDS, *this, key);
}

ZOL_TargetSet::MatchingList Element::getMatchingList(ZOL_List<ZOL_CString>&) {
    MatchingList matches;
    const std::vector<Values> lines = ZOL_statementsOf(*this, K_TARGET);
    for (const Values& line : lines) {
        // An empty line at the end does no harm.
        if (line.isEmpty() && &line == &lines.back())
            break;
        if (line.isEmpty())
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1580, "HVT1580E"));
        const ZOL_CString& target = line.first();
        if (line.entries() > MOST_WORDS)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1581, "HVT1581E", target.data()));
        matches.insert(target, findMatch(target, line.entries() > 1 ? line[1] : NO_SOURCE));
    }
    return matches;
}

ZOL_TargetSet::Match Element::findMatch(const ZOL_CString& target, const ZOL_CString& source) {
    if (source != NO_SOURCE) {
        ZOL_TRACE(APPLICATION_MIN,
                  "found imperative source (" << source << ") target (" << target << ") match");
        return {source, Match::MATCH_IMPERATIVE};
    }
    if (const ZOL_CString* recommended = mRecommendation.peekValue(target)) {
        ZOL_TRACE(APPLICATION_MIN, "found recomended source (" << *recommended << ") target ("
                                                               << target << ") match");
        return {*recommended, Match::MATCH_RECOMMENDED};
    }
    ZOL_TRACE(APPLICATION_MIN, "found unmatched target (" << target << ")");
    return {};
}
