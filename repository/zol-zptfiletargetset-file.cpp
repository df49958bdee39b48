// How the target-volumes file is read and checked.
#include <map>

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "profile/zol-multisegmentprofile.h"
#include "profile/zol-profileparser.h"
#include "repository/zol-zptfiletargetset.h"

namespace {

constexpr char SOURCE[] = "zol-zptfiletargetset";

using Values = ZOL_Profile::Values;

}  // namespace

// The file as a profile, which remembers where its sections begin.
class ZOL_ZptFileTargetSet::Reader : public ZOL_MultiSegmentProfile {
public:
    // Keeps the line up to date in which an error would be found.
    Reader(ZOL_ZptFileTargetSet& result, const ZOL_CString& file, int& line);
    void read();

    using ZOL_Profile::addProperties;
    void addProperties(ZOL_CString key, const Values& values) override;

private:
    using SectionIterator = ZOL_UnsafeMapIterator<ZOL_CString, SegmentDescription>;

    void goTo(const ZOL_Profile& section) { mLine = mLines[&section]; }
    void readTargetSet(ZOL_MultiSegmentProfile& set, Values& words);
    bool readDeviceClass(ZOL_Profile& set, Values& words);
    void readVolumes(ZOL_MultiSegmentProfile& set, Values& words);
    void readPartitions(ZOL_MultiSegmentProfile& set, Values& words);
    void addElement(Values& words, const Element& volumes);

    ZOL_ZptFileTargetSet& mResult;
    StandardParser mParser;
    int& mLine;
    // What stands outside the sections belongs to this profile.
    std::map<const ZOL_Profile*, int> mLines;
};

ZOL_ZptFileTargetSet::ZOL_ZptFileTargetSet(const ZOL_CString& file, const ZOL_CString& partition,
                                           const ZOL_CString& deviceClass, TargetSetType type)
    : mPartition(partition), mDeviceClass(deviceClass), mType(type) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "target-volumes file " << file << ", partition " << partition
                                                      << ", device class " << deviceClass
                                                      << ", type " << type);
    int line = 0;
    try {
        Reader(*this, file, line).read();
    } catch (ZOL_Exception& failure) {
        ZOL_MsgString description = failure.getPrivateDescription();
        if (line > 0)
            description = description + ZOL_NlsWrapper_getMessage(1006, "HVT1006E", line);
        failure.setDescription(description +
                               ZOL_NlsWrapper_getMessage(1001, "HVT1001E", file.data()));
        throw;
    }
}

ZOL_CString ZOL_ZptFileTargetSet::createId(Values& words) {
    if (words.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8393, "HVT8393E"));
    if (words.entries() > 1)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8394, "HVT8394E", words.first().data()));
    return words.first();
}

ZOL_ZptFileTargetSet::Reader::Reader(ZOL_ZptFileTargetSet& result, const ZOL_CString& file,
                                     int& line)
    : ZOL_MultiSegmentProfile(ZOL_OnlyPointer<ZOL_Profile>()),
      mResult(result),
      mParser(file),
      mLine(line) {
    ZOL_OnlyPointer<ZOL_MultiSegmentProfile> set(
        new ZOL_MultiSegmentProfile(ZOL_OnlyPointer<ZOL_Profile>()));
    set->addSegment(K_PARTITION, ZOL_OnlyPointer<ZOL_Profile>(new Element));
    addSegment(K_TARGET_SET, set);
}

void ZOL_ZptFileTargetSet::Reader::addProperties(ZOL_CString key, const Values& values) {
    mLine = mParser.getLine();
    ZOL_MultiSegmentProfile::addProperties(key, values);
    if (key == "<<<")
        return;
    ZOL_Profile* section = peekCurrentSection();
    if (section != this)
        section = ZOL_MultiSegmentProfile::cast(*section).peekCurrentSection();
    mLines.emplace(section, mLine);
}

void ZOL_ZptFileTargetSet::Reader::read() {
    mParser.parse(*this);
    goTo(*this);
    validate();
    ZOL_TRACE(APPLICATION_MIN, "Target set file successfully validated");
    for (SectionIterator set(peekFoundSegments()); set();)
        readTargetSet(ZOL_MultiSegmentProfile::cast(*set.peek().profile), set.peek().values);
}

void ZOL_ZptFileTargetSet::Reader::readTargetSet(ZOL_MultiSegmentProfile& set, Values& words) {
    goTo(set);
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
bool ZOL_ZptFileTargetSet::Reader::readDeviceClass(ZOL_Profile& set, Values& words) {
    ValueIterator value = set.peekProperties(K_DEVICE_CLASS, false);
    const ZOL_CString deviceClass = value() ? value.peek() : "";
    if (deviceClass.isNull() || deviceClass != mResult.mDeviceClass) {
        ZOL_TRACE(APPLICATION_MIN,
                  "target set was meant for a different device class: " << deviceClass);
        return false;
    }
    if (value() && value.peek() != K_USE_FOR_CLONING)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8310, "HVT8310E", value.peek().data()));
    while (value()) {
        ZOL_TRACE(APPLICATION_MIN, "use for cloning of: " << value.peek());
        mResult.mCloneNames.insert(createId(words), value.peek());
    }
    return true;
}

void ZOL_ZptFileTargetSet::Reader::readVolumes(ZOL_MultiSegmentProfile& set, Values& words) {
    // That a set has no name is an error of its own.
    const ZOL_CString name = words.isEmpty() ? createId(words) : words.first();
    if (mResult.mType != PARTITIONS_OPTIONAL)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8395, "HVT8395E", name.data()));
    if (!set.peekFoundSegments().isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8396, "HVT8396E", name.data()));
    Element volumes;
    volumes.addDefaults(ZOL_OnlyPointer<ZOL_Profile>(set.clone()), DEFAULTS_REPLACE);
    volumes.removeProperty(K_DEVICE_CLASS, false);
    volumes.validate();
    addElement(words, volumes);
}

// The volumes of other partitions are only checked.
void ZOL_ZptFileTargetSet::Reader::readPartitions(ZOL_MultiSegmentProfile& set, Values& words) {
    for (SectionIterator section(set.peekFoundSegments()); section();) {
        goTo(*section.peek().profile);
        const Values& names = section.peek().values;
        if (names.entries() != 1)
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(8397, "HVT8397E", createId(words).data()));
        Element& volumes = Element::cast(*section.peek().profile);
        volumes.validate();
        ZOL_TRACE(APPLICATION_MIN, names.first() << " == " << mResult.mPartition);
        if (names.first() == mResult.mPartition)
            addElement(words, volumes);
    }
}

void ZOL_ZptFileTargetSet::Reader::addElement(Values& words, const Element& volumes) {
    const ZOL_CString id = createId(words);
    mResult.mElements.insert(id, new Element(volumes));
}
