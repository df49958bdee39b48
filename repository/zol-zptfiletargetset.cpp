#include "repository/zol-zptfiletargetset.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "profile/zol-multisegmentprofile.h"
#include "repository/zol-datacontainer.h"

namespace {

constexpr char SOURCE[] = "zol-zptfiletargetset";

}  // namespace

ZOL_PROTOTYPE(ZOL_ZptFileTargetSet);

ZOL_ZptFileTargetSet::ZOL_ZptFileTargetSet() = default;
ZOL_ZptFileTargetSet::~ZOL_ZptFileTargetSet() noexcept(false) = default;

ZOL_ZptFileTargetSet::ZOL_ZptFileTargetSet(const ZOL_ZptFileTargetSet& other)
    : ZOL_TargetSet(other),
      mElements(other.mElements),
      mpSelected(other.mpSelected.isValid() ? new ZOL_CString(*other.mpSelected) : nullptr),
      mPartition(other.mPartition),
      mDeviceClass(other.mDeviceClass),
      mType(other.mType),
      mCloneNames(other.mCloneNames) {}

void ZOL_ZptFileTargetSet::registerSerializable() {
    registerPrototype(new ZOL_ZptFileTargetSet);
    registerPrototype(new Element);
    registerPrototype(new ZOL_MultiSegmentProfile);
}

void ZOL_ZptFileTargetSet::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    ZOL_writeField<int>(stream, mElements);
    ZOL_writeField(stream, mpSelected.isValid());
    if (mpSelected.isValid())
        ZOL_writeField(stream, *mpSelected);
    ZOL_writeField(stream, mPartition);
    ZOL_writeField(stream, mDeviceClass);
    ZOL_writeField(stream, static_cast<int>(mType));
    if (version >= 2)
        ZOL_writeField<int>(stream, mCloneNames);
}

void ZOL_ZptFileTargetSet::readFields(ZOL_Serialization& stream, unsigned int version) {
    mElements.clear();
    ZOL_readField<int>(stream, mElements);
    ZOL_requireObjects(mElements);
    const bool isSelected = stream.popInt() == 1;
    mpSelected = isSelected ? new ZOL_CString(stream.popCString()) : nullptr;
    ZOL_readField(stream, mPartition);
    ZOL_readField(stream, mDeviceClass);
    mType = static_cast<TargetSetType>(stream.popInt());
    if (version < 2)
        return;
    mCloneNames.clear();
    ZOL_readField<int>(stream, mCloneNames);
}

ZOL_List<ZOL_CString> ZOL_ZptFileTargetSet::getTargetSetNames(ZOL_CString cloneName) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "getTargetSetNames - cloneSID='" << cloneName << "'");
    ZOL_List<ZOL_CString> ids;
    for (ZOL_UnsafeMapIterator<ZOL_CString, Element*> set(mElements); set();) {
        const ZOL_CString id = set.key();
        ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> clone(mCloneNames);
        clone.reset(id, true);
        if (!cloneName.isNull()) {
            while (clone()) {
                ZOL_TRACE(APPLICATION_MIN, "found ID " << id << " for sid " << clone.peek());
                if (clone.peek() == cloneName)
                    ids.append(id);
            }
        } else if (clone()) {
            ZOL_TRACE(APPLICATION_MIN,
                      "id " << id << " is reserved for cloning of " << clone.peek());
        } else {
            ids.append(id);
        }
    }
    if (ids.isEmpty())
        throwNoTargetSet(cloneName);
    return ids;
}

void ZOL_ZptFileTargetSet::throwNoTargetSet(const ZOL_CString& cloneName) const {
    const char* const deviceClass = mDeviceClass.data();
    const auto throwFor = [&](const char* kind, const ZOL_CString& name) {
        throw ZOL_IllegalStateException(
            ZOL_NlsWrapper_getMessage(8202, "NO_TARGET_SET_IN_VOLUMES_FILE_FOR_DEVICE_CLASS_AND_X",
                                      deviceClass, kind, name.data()));
    };
    if (mType == PARTITIONS_REQUIRED)
        throwFor(K_PARTITION, mPartition);
    if (mType != PARTITIONS_OPTIONAL)
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    if (!cloneName.isNull())
        throwFor("SID", cloneName);
    throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(
        8205, "NO_TARGET_SET_IN_VOLUMES_FILE_FOR_DEVICE_CLASS", deviceClass));
}

ZOL_ZptFileTargetSet::Element& ZOL_ZptFileTargetSet::elementOf(const ZOL_CString& id) {
    return *mElements(id, ZOL_MapCreationType::MUST_EXIST);
}

void ZOL_ZptFileTargetSet::selectTargetSet(ZOL_CString id, Recommendation& recommendation) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_ZptFileTargetSet::selectTargetSet(" << id << ")");
    mpSelected = new ZOL_CString(id);
    elementOf(id).setTargetSourceRecomendation(recommendation);
}

ZOL_TargetSet::MatchingList ZOL_ZptFileTargetSet::getMatchingList(ZOL_List<ZOL_CString>& sources) {
    return elementOf(*mpSelected).getMatchingList(sources);
}

void ZOL_ZptFileTargetSet::validateTargetSetsForRestore(ZOL_DataContainer& container) {
    ZOL_TargetSet::validateTargetSetsForRestore(container);
    const ZOL_CString id = container.getTargetSetId();
    ZOL_List<ZOL_CString> anySources;
    const MatchingList matches = elementOf(id).getMatchingList(anySources);
    const Recommendation copied = container.getTargetSourceRecomendation();
    for (ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> source(copied); source();)
        if (!matches.contains(source.key()))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
                8562, "MISSING_TARGET_DURING_RESTORE", source.key().data(),
                getHumanReadableTargetSetName(id).data()));
}
