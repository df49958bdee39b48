// The sections of a profile as its users ask for them, and on their way into files and streams.
#include <optional>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "profile/zol-multisegmentprofile.h"

namespace {

constexpr char SOURCE[] = "zol-multisegmentprofile";

}  // namespace

void ZOL_MultiSegmentProfile::addSegment(ZOL_CString typeName,
                                         ZOL_OnlyPointer<ZOL_Profile> prototype) {
    if (mPrototypes.contains(typeName))
        ZOL_TRACE(APPLICATION_MAX, "overwrite existing segment " << typeName);
    mPrototypes.insert(typeName, prototype.pop());
}

bool ZOL_MultiSegmentProfile::isFoundSegment(ZOL_CString name) {
    return mFoundSegments.contains(name);
}

bool ZOL_MultiSegmentProfile::containsSegment(ZOL_CString name) {
    return mFoundSegments.contains(name) || mPrototypes.contains(name);
}

ZOL_MultiSegmentProfile::Values ZOL_MultiSegmentProfile::getFoundSegmentNames() {
    Values names;
    for (SegmentIterator segment(mFoundSegments); segment();)
        if (!names.contains(segment.key()))
            names.append(segment.key());
    return names;
}

ZOL_MultiSegmentProfile::Values ZOL_MultiSegmentProfile::getSegments() {
    Values names = getFoundSegmentNames();
    for (ZOL_UnsafeMapIterator<ZOL_CString, ZOL_Profile*> type(mPrototypes); type();)
        if (!mFoundSegments.contains(type.key()))
            names.append(type.key());
    return names;
}

ZOL_Profile* ZOL_MultiSegmentProfile::peekUniqueSegment(ZOL_CString name) {
    SegmentIterator segment(mFoundSegments);
    segment.reset(name, true);
    if (segment()) {
        ZOL_Profile* found = segment.peek().profile;
        if (segment())
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8340, "HVT8340E", name.data()));
        return found;
    }
    ZOL_Profile* prototype = nullptr;
    if (!mPrototypes.findValue(name, prototype))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8341, "HVT8341E", name.data()));
    return addFoundSegment(name, {}, copyOf(*prototype));
}

ZOL_OnlyPointer<ZOL_Profile> ZOL_MultiSegmentProfile::getUniqueSegment(ZOL_CString name) {
    return copyOf(*peekUniqueSegment(name));
}

ZOL_OnlyPointer<ZOL_Profile> ZOL_MultiSegmentProfile::getSegmentWithID(ZOL_CString typeName,
                                                                       ZOL_CString id) {
    ZOL_Profile* match = nullptr;
    bool isExact = false;
    SegmentIterator segment(mFoundSegments);
    for (segment.reset(typeName, true); !isExact && segment();) {
        const Values& values = segment.peek().values;
        isExact = !values.isEmpty() && values.first() == id;
        if (isExact || values.isEmpty())
            match = segment.peek().profile;
    }
    if (!match)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(8303, "HVT8303E", typeName.data(), id.data()));
    return copyOf(*match);
}

// Raises before anything is written: for a name that no profile can hold, and for a section that a
// bad value keeps from telling its keywords.
void ZOL_MultiSegmentProfile::assertCanBeSaved(KeywordType type) {
    for (SegmentIterator segment(mFoundSegments); segment();) {
        ZOL_Profile& section = *segment.peek().profile;
        quote(segment.key());
        try {
            section.getKeywords((type & KEYWORDS_ADVANCED) ? KEYWORDS_ALL : type, KEYWORDS_STRICT);
        } catch (ZOL_Exception& failure) {
            section.updateExceptionDescription(failure);
            throw;
        }
        if (section.instanceOf(className))
            cast(section).assertCanBeSaved(type);
    }
}

void ZOL_MultiSegmentProfile::saveProfile(ZOL_File& file, KeywordType type) {
    assertCanBeSaved(type);
    std::optional<ZOL_IllegalStateException> incomplete;
    const auto save = [&](ZOL_Profile& part) {
        try {
            part.saveProfile(file, type, {});
        } catch (ZOL_IllegalStateException& failure) {
            // It is written, with a warning in it. What follows must not be lost.
            part.updateExceptionDescription(failure);
            if (incomplete)
                failure.setDescription(incomplete->getPrivateDescription() +
                                       failure.getPrivateDescription());
            incomplete = failure;
        }
    };

    // As a plain profile, which writes all that it holds.
    ZOL_Profile outside(*this);
    save(outside);
    for (SegmentIterator segment(mFoundSegments); segment();) {
        file.write(">>> " + quote(segment.key()) + "\n");
        save(*segment.peek().profile);
        file.write("<<<\n");
    }
    if (incomplete)
        throw *incomplete;
}

void ZOL_MultiSegmentProfile::saveProfile(ZOL_File& file, KeywordType type, const Values&) {
    saveProfile(file, type);
}

void ZOL_MultiSegmentProfile::writeFields(ZOL_Serialization& stream, unsigned int) const {
    ZOL_writeField(stream, mpDefaultPrototype);
    ZOL_writeField<int>(stream, mPrototypes);
    stream.pushInt(mFoundSegments.entries());
    for (SegmentIterator segment(mFoundSegments); segment();) {
        stream.pushString(segment.key());
        stream.push(segment.peek().profile);
        ZOL_writeField<int>(stream, segment.peek().values);
    }
}

void ZOL_MultiSegmentProfile::readFields(ZOL_Serialization& stream, unsigned int) {
    clean();
    ZOL_readField(stream, mpDefaultPrototype);
    ZOL_readField<int>(stream, mPrototypes);
    ZOL_requireObjects(mPrototypes);
    for (int missing = stream.popInt(); missing > 0; --missing) {
        const ZOL_CString name = stream.popCString();
        ZOL_OnlyPointer<ZOL_Profile> profile;
        ZOL_readField(stream, profile);
        ZOL_requireObjects(profile);
        Values values;
        ZOL_readField<int>(stream, values);
        addFoundSegment(name, values, profile);
    }
}
