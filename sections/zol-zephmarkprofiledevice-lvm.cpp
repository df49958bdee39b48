#include "library/base/zol-streamedfields.h"
#include "sections/zol-zephmarkprofiledevice.h"

namespace {

// The fields in the order of the streams, for both directions.
template <class Attributes, class Action>
void forEachField(Attributes& attributes, unsigned int version, Action act) {
    act(attributes.externalLvmPlugin);
    act(attributes.automaticFreezePolicy);
    act(attributes.lvmFreezeThaw);
    act(attributes.lvmFreezeTimeout);
    act(attributes.diskMapperScript);
    act(attributes.ignoreLvmMirrorCheckError);
    if (version >= 3) {
        act(attributes.originalDatabaseName);
        act(attributes.cloneDatabaseName);
        act(attributes.originalInstance);
        act(attributes.cloneInstance);
    }
    if (version >= 4)
        act(attributes.isForceClone);
    if (version >= 5)
        act(attributes.volumeManager);
}

}  // namespace

void ZOL_ZephmarkProfileDevice::Lvm::write(ZOL_Serialization& stream, const Lvm* attributes,
                                           unsigned int version) {
    ZOL_writeField(stream, attributes != nullptr);
    if (attributes)
        forEachField(*attributes, version,
                     [&](const auto& field) { ZOL_writeField(stream, field); });
}

void ZOL_ZephmarkProfileDevice::Lvm::read(ZOL_Serialization& stream,
                                          ZOL_OnlyPointer<Lvm>& attributes, unsigned int version) {
    bool hasAttributes = false;
    ZOL_readField(stream, hasAttributes);
    if (!hasAttributes)
        return;
    attributes = new Lvm;
    forEachField(*attributes, version, [&](auto& field) { ZOL_readField(stream, field); });
}
