// How the target-volumes file is read and checked.
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "profile/zol-multisegmentprofile.h"
#include "profile/zol-profileparser.h"
#include "repository/zol-zptfiletargetset.h"

namespace {

constexpr char SOURCE[] = "zol-zptfiletargetset";

using Element = ZOL_ZptFileTargetSet::Element;
using Values = ZOL_Profile::Values;
using SectionIterator =
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_MultiSegmentProfile::SegmentDescription>;

// A profile with sections of one type alone.
ZOL_OnlyPointer<ZOL_MultiSegmentProfile> profileOf(const char* type, ZOL_Profile* prototype) {
    ZOL_OnlyPointer<ZOL_MultiSegmentProfile> profile(
        new ZOL_MultiSegmentProfile(ZOL_OnlyPointer<ZOL_Profile>()));
    profile->addSegment(type, ZOL_OnlyPointer<ZOL_Profile>(prototype));
    return profile;
}

// For messages about a target set. That it has no name is an error of its own.
ZOL_CString labelOf(Values& words) {
    return words.isEmpty() ? ZOL_ZptFileTargetSet::createId(words) : words.first();
}

}  // namespace

ZOL_CString ZOL_ZptFileTargetSet::createId(Values& words) {
    if (words.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8393, "HVT8393E"));
    if (words.entries() > 1)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8394, "HVT8394E", words.first().data()));
    return words.first();
}

ZOL_ZptFileTargetSet::ZOL_ZptFileTargetSet(const ZOL_CString& file, const ZOL_CString& partition,
                                           const ZOL_CString& deviceClass, TargetSetType type)
    : mPartition(partition), mDeviceClass(deviceClass), mType(type) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "target-volumes file " << file << ", partition " << partition
                                                      << ", device class " << deviceClass
                                                      << ", type " << type);
    try {
        const ZOL_OnlyPointer<ZOL_MultiSegmentProfile> sets =
            profileOf(K_TARGET_SET, profileOf(K_PARTITION, new Element).pop());
        ZOL_Profile::StandardParser(file).parse(*sets);
        sets->validate();
        for (SectionIterator set(sets->peekFoundSegments()); set();)
            readTargetSet(ZOL_MultiSegmentProfile::cast(*set.peek().profile), set.peek().values);
    } catch (ZOL_Exception& failure) {
        failure.setDescription(failure.getPrivateDescription() +
                               ZOL_NlsWrapper_getMessage(1001, "HVT1001E", file.data()));
        throw;
    }
}

void ZOL_ZptFileTargetSet::readTargetSet(ZOL_MultiSegmentProfile& set, Values& words) {
    Values keywords;
    keywords.append(K_DEVICE_CLASS);
    keywords.append(Element::K_TARGET);
    set.checkKeywords(keywords);
    if (set.hasProperty(K_DEVICE_CLASS) && !readDeviceClass(set, words))
        return;
    if (set.hasProperty(Element::K_TARGET))
        readVolumes(set, words);
    else
        readPartitions(set, words);
}

// False for a set that belongs to another device class.
bool ZOL_ZptFileTargetSet::readDeviceClass(ZOL_Profile& set, Values& words) {
    ZOL_Profile::ValueIterator value = set.peekProperties(K_DEVICE_CLASS, false);
    if (!value() || value.peek() != mDeviceClass) {
        ZOL_TRACE(APPLICATION_MIN, "the target set is meant for a different device class");
        return false;
    }
    if (value() && value.peek() != K_USE_FOR_CLONING)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8310, "HVT8310E", value.peek().data()));
    while (value())
        mCloneNames.insert(createId(words), value.peek());
    return true;
}

void ZOL_ZptFileTargetSet::readVolumes(ZOL_MultiSegmentProfile& set, Values& words) {
    if (mType != PARTITIONS_OPTIONAL)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8395, "HVT8395E", labelOf(words).data()));
    if (!set.peekFoundSegments().isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8396, "HVT8396E", labelOf(words).data()));
    Element volumes;
    volumes.addDefaults(ZOL_OnlyPointer<ZOL_Profile>(set.clone()), ZOL_Profile::DEFAULTS_REPLACE);
    volumes.removeProperty(K_DEVICE_CLASS, false);
    volumes.validate();
    addElement(words, volumes);
}

// The volumes of other partitions are only checked.
void ZOL_ZptFileTargetSet::readPartitions(ZOL_MultiSegmentProfile& set, Values& words) {
    for (SectionIterator section(set.peekFoundSegments()); section();) {
        const Values& names = section.peek().values;
        if (names.entries() != 1)
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(8397, "HVT8397E", createId(words).data()));
        Element& volumes = Element::cast(*section.peek().profile);
        volumes.validate();
        ZOL_TRACE(APPLICATION_MIN, names.first() << " == " << mPartition);
        if (names.first() == mPartition)
            addElement(words, volumes);
    }
}

void ZOL_ZptFileTargetSet::addElement(Values& words, const Element& volumes) {
    const ZOL_CString id = createId(words);
    mElements.insert(id, new Element(volumes));
}
