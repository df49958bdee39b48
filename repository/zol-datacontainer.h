// A set of storage volumes that is copied and restored as a unit. The storage adapters derive their
// containers from this class and say what they know about the copy.
#pragma once

#include "profile/zol-zephmarkprofileclient.h"

class ZOL_DataContainer : public ZOL_Serializable {
    ZOL_SERIALIZABLE_FRAME(ZOL_DataContainer, ZOL_Serializable, L"ZOL_DataContainer")
    ZOL_SERIALIZABLE_CAST(ZOL_DataContainer)

public:
    using VolumeManager = ZOL_ZephmarkProfileClient::VolumeManager;

    // Finds containers by their identifiers.
    template <class Container>
    struct PtrHashById {
        static unsigned long hash(const Container* container) { return container->getId().hash(); }
        static bool equals(const Container* a, const Container* b) {
            return a->getId() == b->getId();
        }
    };
    // What a storage device holds, each with true until a backup claims it.
    using FoundContainers = ZOL_HashSet<ZOL_DataContainer*, bool, PtrHashById<ZOL_DataContainer>>;

    // Lowered by a program that writes for readers of an older release.
    static unsigned int mSerializableVersion;
    // The target set of a container that was copied without one.
    static constexpr const char* NO_TARGETSETS = "";

    explicit ZOL_DataContainer(VolumeManager volumeManager) : mVolumeManager(volumeManager) {}
    ZOL_DataContainer(const ZOL_DataContainer&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_DataContainer)
    ZOL_DataContainer* clone() const override = 0;

    virtual ZOL_CString getId() const = 0;
    virtual ZOL_CString getIdForExternalization() const { return getId(); }
    // Bits of ZOL_UsabilityState.
    virtual long getUsabilityState() const { return 0; }
    // 0 while the total is unknown.
    virtual long getBytesTotal() const { return 0; }
    virtual long getBytesProcessed() const { return 0; }
    virtual long getBytesToBeProcessed() const { return 0; }
    virtual long getBytesPending() const { return 0; }

    virtual ZOL_CString getTargetSetId() = 0;
    virtual ZOL_CString getHumanReadableTargetSetId() = 0;
    // The source that was copied to each target volume.
    virtual ZOL_HashSet<ZOL_CString, ZOL_CString> getTargetSourceRecomendation() = 0;

    // Claims the container among those that the device holds. False when the device has lost it;
    // with force nobody minds.
    virtual bool reconcile(FoundContainers& found, bool force);

    VolumeManager getVolumeManager() const { return mVolumeManager; }

private:
    VolumeManager mVolumeManager;
};
