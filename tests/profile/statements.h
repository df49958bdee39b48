// Profiles as texts, for tests.
#pragma once

#include <string>

#include "library/base/zol-exceptionfamily.h"
#include "profile/zol-multisegmentprofile.h"
#include "profile/zol-profileparser.h"
#include "tests/scratch.h"

// The values with bars between them; a slash stands between two instances.
inline std::string textOf(const ZOL_Profile::Values& values) {
    std::string text;
    const char* separator = "";
    for (ZOL_Profile::ValueIterator value(values); value(); separator = "|") {
        const bool isMarker = value.peek() == ZOL_Profile::NEXT_KEY();
        text += separator + (isMarker ? "/" : std::string(value.peek().data()));
    }
    return text;
}

inline std::string valuesOf(ZOL_Profile& profile, const char* key) {
    const ZOL_Profile::Values* values = profile.peekAllNonDefaultProperties().peekValue(key);
    return values ? textOf(*values) : "not set";
}

inline std::string valuesIn(ZOL_MultiSegmentProfile& profile, const char* section,
                            const char* key) {
    return valuesOf(*profile.peekUniqueSegment(section), key);
}

inline ZOL_Profile::Values listOf(std::initializer_list<const char*> texts) {
    ZOL_Profile::Values values;
    for (const char* text : texts)
        values.append(text);
    return values;
}

inline void parse(const std::string& text, ZOL_Profile& profile) {
    ScratchDirectory scratch;
    writeFile(scratch / "profile", text);
    ZOL_Profile::StandardParser((scratch / "profile").c_str()).parse(profile);
}

inline ZOL_Profile parsed(const std::string& text) {
    ZOL_Profile profile(ZOL_Profile::VALIDATE_KEYWORDS, "");
    parse(text, profile);
    return profile;
}

// What saveProfile writes for all keywords, also when it raises afterwards.
inline std::string save(ZOL_Profile& profile,
                        ZOL_Profile::KeywordType type = ZOL_Profile::KEYWORDS_ALL) {
    ScratchDirectory scratch;
    ZOL_File file((scratch / "profile").c_str(), "w");
    try {
        profile.saveProfile(file, type, {});
    } catch (const ZOL_IllegalStateException&) {
        file.write("incomplete");
    }
    file.close();
    return readFile(scratch / "profile");
}
