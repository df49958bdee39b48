#include "profile/zol-multisegmentprofile.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-multisegmentprofile";
constexpr char OPENING[] = ">>>";
constexpr char CLOSING[] = "<<<";

using Values = ZOL_Profile::Values;

ZOL_CString upperCased(ZOL_CString text) {
    return text.toUpper();
}

void appendAll(Values& target, const Values& values, long from) {
    for (long i = from; i < values.entries(); ++i)
        target.append(values[i]);
}

}  // namespace

ZOL_PROTOTYPE(ZOL_MultiSegmentProfile);

ZOL_MultiSegmentProfile::ZOL_MultiSegmentProfile()
    : ZOL_MultiSegmentProfile(
          ZOL_OnlyPointer<ZOL_Profile>(new ZOL_Profile(VALIDATE_KEYWORDS, ""))) {}

ZOL_MultiSegmentProfile::ZOL_MultiSegmentProfile(ZOL_OnlyPointer<ZOL_Profile> defaultPrototype)
    : ZOL_Profile(VALIDATE_KEYWORDS, ""), mpDefaultPrototype(defaultPrototype) {}

ZOL_MultiSegmentProfile::ZOL_MultiSegmentProfile(const ZOL_MultiSegmentProfile& other)
    : ZOL_Profile(other),
      mpDefaultPrototype(other.mpDefaultPrototype.clone()),
      mPrototypes(other.mPrototypes) {
    copyFoundSegments(other);
}

ZOL_MultiSegmentProfile& ZOL_MultiSegmentProfile::operator=(const ZOL_MultiSegmentProfile& other) {
    if (this == &other)
        return *this;
    // The other may be a section of this profile.
    const ZOL_MultiSegmentProfile copy(other);
    ZOL_Profile::operator=(copy);
    clean();
    mpDefaultPrototype = copy.mpDefaultPrototype;
    mPrototypes = copy.mPrototypes;
    copyFoundSegments(copy);
    return *this;
}

void ZOL_MultiSegmentProfile::copyFoundSegments(const ZOL_MultiSegmentProfile& other) {
    for (SegmentIterator segment(other.mFoundSegments); segment();)
        addFoundSegment(segment.key(), segment.peek().values, copyOf(*segment.peek().profile));
}

ZOL_MultiSegmentProfile::~ZOL_MultiSegmentProfile() noexcept(false) {
    clean();
}

void ZOL_MultiSegmentProfile::clean() {
    mDepth = 0;
    mpCurrentSection = this;
    mPrototypes.clear();
    for (SegmentIterator segment(mFoundSegments); segment();)
        ZOL_protectedDelete(segment.peek().profile);
    mFoundSegments.clear();
}

void ZOL_MultiSegmentProfile::addProperties(ZOL_CString key, const Values& values) {
    if (key == OPENING)
        openSection(values);
    else if (key == CLOSING)
        closeSection(values);
    else if (mpCurrentSection == this)
        ZOL_Profile::addProperties(key, values);
    else
        peekCurrentSection()->addProperties(key, values);
}

// A section that cannot be opened leaves everything as it was.
void ZOL_MultiSegmentProfile::openSection(const Values& words) {
    if (words.isEmpty())
        throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(8337, "HVT8337E"));
    if (mDepth == 0 || mpCurrentSection == this) {
        openOwnSection(splitFoundName(words));
    } else {
        ZOL_Profile* outer = peekCurrentSection();
        if (!outer->instanceOf(className))
            throw ZOL_IllegalStateException(
                ZOL_NlsWrapper_getMessage(8338, "HVT8338E", upperCased(words.first()).data()));
        outer->addProperties(OPENING, words);
    }
    ++mDepth;
}

void ZOL_MultiSegmentProfile::openOwnSection(const Values& words) {
    ZOL_CString type = upperCased(words.first());
    ZOL_CString instance = words.entries() > 1 ? upperCased(words[1]) : "";
    ZOL_TRACE(APPLICATION_MAX, "sectionName.data()=" << type);
    const ZOL_OnlyPointer<ZOL_Profile> section = createSection(type, instance);
    section->setSectionTypeName(type);
    section->setSectionInstanceName(instance);

    const ZOL_CString name = instance.isNull() ? type : type + K_TYPE_INSTANCE_SEPARATOR + instance;
    if (isFoundSegment(name))
        throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(8340, "HVT8340E", name.data()));
    Values further;
    appendAll(further, words, 1);
    mpCurrentSection = addFoundSegment(name, further, section);
}

void ZOL_MultiSegmentProfile::closeSection(const Values& words) {
    if (mDepth > 0)
        --mDepth;
    if (mDepth == 0)
        mpCurrentSection = this;
    else
        peekCurrentSection()->addProperties(CLOSING, words);
}

// Saved profiles hold the name under which a section was found, "DEVICE_CLASS:STANDARD", in place
// of type and instance. A further word belongs to the instance, as it does to every found name.
ZOL_MultiSegmentProfile::Values ZOL_MultiSegmentProfile::splitFoundName(const Values& words) {
    const ZOL_CString& name = words.first();
    const long end = name.index(K_TYPE_INSTANCE_SEPARATOR);
    if (end <= 0 || mPrototypes.contains(upperCased(name)))
        return words;
    const ZOL_CString type = upperCased(name(0, end));
    if (!mPrototypes.contains(type) && !isDefaultType(type))
        return words;
    Values split;
    split.append(type);
    split.append(name(end + 1) + (words.entries() > 1 ? K_TYPE_INSTANCE_SEPARATOR + words[1] : ""));
    appendAll(split, words, 2);
    return split;
}

// Whether the default prototype leaves a section of this type as it is.
bool ZOL_MultiSegmentProfile::isDefaultType(const ZOL_CString& type) {
    if (!mpDefaultPrototype.isValid())
        return false;
    const ZOL_CString ownType = mpDefaultPrototype->getSectionTypeName();
    return ownType.isNull() || ownType == type;
}

// A default prototype with a type of its own gives that to the section, and the word in the type's
// place is the instance.
ZOL_OnlyPointer<ZOL_Profile> ZOL_MultiSegmentProfile::createSection(ZOL_CString& type,
                                                                    ZOL_CString& instance) {
    ZOL_Profile* prototype = nullptr;
    if (mPrototypes.findValue(type, prototype))
        return copyOf(*prototype);
    if (!mpDefaultPrototype.isValid())
        throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(8339, "HVT8339E", type.data()));
    if (!isDefaultType(type)) {
        instance = type;
        type = mpDefaultPrototype->getSectionTypeName();
    }
    return copyOf(*mpDefaultPrototype);
}

ZOL_Profile* ZOL_MultiSegmentProfile::addFoundSegment(const ZOL_CString& name, const Values& values,
                                                      const ZOL_OnlyPointer<ZOL_Profile>& profile) {
    mFoundSegments.insert(name, {values, profile.peek()});
    return profile.pop();
}

ZOL_Profile* ZOL_MultiSegmentProfile::peekCurrentSection() {
    if (!mpCurrentSection)
        throw ZOL_NullPointerException(SOURCE, __LINE__);
    return mpCurrentSection;
}
