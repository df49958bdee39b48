/*
 * Matches containers with what a storage device holds, and streams the volume manager in a layout
 * that depends on the version.
 */
#include "repository/zol-datacontainer.h"

#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"

namespace {

constexpr char SOURCE[] = "zol-datacontainer";

}  // namespace

unsigned int ZOL_DataContainer::mSerializableVersion = 3;

bool ZOL_DataContainer::reconcile(FoundContainers& found, bool force) {
    bool* isUnclaimed = found.peekValue(this);
    // Claimed even with force, so that the entry doesn't stay marked as belonging to no backup.
    if (isUnclaimed)
        *isUnclaimed = false;
    if (force)
        return true;
    ZOL_TRACE(APPLICATION_MAX,
              (isUnclaimed ? "Container has been found on storage device "
                           : "Container has not been found on storage device, deleting it ")
                  << getId());
    return isUnclaimed != nullptr;
}

void ZOL_DataContainer::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    // A number that nobody reads any more.
    if (version >= 2)
        stream.pushInt(0);
    if (version >= 3)
        stream.pushInt(mVolumeManager);
}

void ZOL_DataContainer::readFields(ZOL_Serialization& stream, unsigned int version) {
    // Popped only to reach the next field. Version 1 holds neither number, and streams before
    // version 3 get LVM.
    if (version >= 2)
        stream.popInt();
    mVolumeManager =
        version >= 3 ? static_cast<VolumeManager>(stream.popInt()) : ZOL_ZephmarkProfileClient::LVM;
}
