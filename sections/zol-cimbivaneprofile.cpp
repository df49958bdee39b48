/*
 * Builds, copies and serializes the storage section. A lookup runs through a chain: the section's
 * own values, then the device class, then built-in defaults. The main constructor links that chain
 * before it fills the last part, because some defaults depend on the storage type that is read
 * through it. Descriptors of keywords borrowed from other sections are collected once and given to
 * new sections by the default constructor, to which the main one delegates.
 */
#include "sections/zol-cimbivaneprofile.h"

#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "library/system/zol-system.h"
#include "repository/zol-targetset.h"
#include "sections/zol-zephmarkprofilentrd.h"

namespace {

constexpr char SOURCE[] = "zol-cimbivaneprofile";

using Section = ZOL_CimBivaneProfile;

ZOL_Profile::DescriptorMap describeSharedKeywords() {
    ZOL_Profile::DescriptorMap descriptors;
    const auto take = [&descriptors](ZOL_Profile&& section, const auto&... keywords) {
        (descriptors.insert(keywords, section.getParameterDescriptor(keywords)), ...);
    };
    take(ZOL_ZephmarkProfileDevice(""), Section::K_COPYSERVICES_TYPE,
         Section::K_COPYSERVICES_REMOTE, Section::K_RESTORE_FORCE, Section::K_TARGET_SETS,
         Section::K_VOLUMES_FILE, Section::K_TARGET_NAMING, Section::K_HARDWARE_ID_LVM_MIRROR,
         Section::K_RECONCILE_INTERVAL);
    take(ZOL_ZephmarkProfileNtrd(""), ZOL_ZephmarkProfileNtrd::K_SNAP_PREFIX);
    take(ZOL_ZephmarkProfileClient(0), ZOL_ZephmarkProfileClient::K_BACKUPID,
         ZOL_ZephmarkProfileClient::K_VOLUME_MGR);
    return descriptors;
}

// Keywords of other sections, which describe them. Never destroyed, for sections that outlive main.
const ZOL_Profile::DescriptorMap& sharedKeywords() {
    static const auto& descriptors = *new ZOL_Profile::DescriptorMap(describeSharedKeywords());
    return descriptors;
}

}  // namespace

ZOL_PROTOTYPE(ZOL_CimBivaneProfile);

ZOL_CimBivaneProfile::ZOL_CimBivaneProfile() : ZOL_StorageProfile(VALIDATE_KEYWORDS, "") {
    // The assignment replaces the whole map, so it has to come before the section's own keywords
    // are described.
    peekParameterDescriptors() = sharedKeywords();
    ZOL_describeKeywords(KEYWORDS, *this);
}

ZOL_CimBivaneProfile::ZOL_CimBivaneProfile(ZOL_CString ntrDir, bool trace,
                                           ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
                                           ZOL_OnlyPointer<BivaneReference> reference)
    : ZOL_CimBivaneProfile() {
    ZOL_OPERATION(APPLICATION_MIN);
    mNtrDir = ntrDir;
    mTrace = trace;
    mpoBivaneReference = reference;
    if (device->hasTargetSets())
        mpoTargetSet = device->getTargetSet();
    if (device->hasTransferAttributes()) {
        setTransferAttributes(device->getLvm());
        mProductionHost = device->getProductionHost();
    }

    // Kept because device itself is handed to addDefaults below, while the repository location is
    // still needed after that.
    const ZOL_ZephmarkProfileDevice& section = *device;
    // An empty profile goes behind the device class, which then goes behind this section.
    // builtInDefaults() follows exactly these two links, so it can't be used before both are in
    // place.
    device->addDefaults(ZOL_OnlyPointer<ZOL_Profile>(new ZOL_Profile(VALIDATE_KEYWORDS, "")),
                        DEFAULTS_REPLACE);
    addDefaults(device, DEFAULTS_REPLACE);
    ZOL_replaceDefaults(KEYWORDS, *this, builtInDefaults());
    const CopyServicesType type = getCopyServicesType();
    // The default control directory is the instance name resolved under qpm in the repository:
    // inst1 and /rep give /rep/qpm/inst1. Without a reference there is no instance name to use.
    if (mpoBivaneReference.isValid() && (hasCopyServicesServer(type) || type == TYPE_MVR))
        builtInDefaults().addProperties(
            K_QPM_CONTROL_DIR,
            ZOL_System::getFullPathName(mpoBivaneReference->getInstanceName(),
                                        section.getRepositoryLocation() + "/qpm"));
}

// Reference, target set and transfer attributes are duplicated, so that the copy holds its own.
// Absent attributes stay null, since there would be nothing to dereference.
ZOL_CimBivaneProfile::ZOL_CimBivaneProfile(const ZOL_CimBivaneProfile& other)
    : ZOL_StorageProfile(other),
      mNtrDir(other.mNtrDir),
      mTrace(other.mTrace),
      mpoLvmData(other.hasTransferAttributes() ? new Lvm(*other.mpoLvmData) : nullptr),
      mProductionHost(other.mProductionHost),
      mpoBivaneReference(other.mpoBivaneReference.clone()),
      mpoTargetSet(other.mpoTargetSet.clone()) {}

ZOL_CimBivaneProfile& ZOL_CimBivaneProfile::operator=(const ZOL_CimBivaneProfile& other) {
    if (this == &other)
        return *this;
    ZOL_StorageProfile::operator=(other);
    mNtrDir = other.mNtrDir;
    mTrace = other.mTrace;
    // A source without transfer attributes clears those held here.
    mpoLvmData = other.hasTransferAttributes() ? new Lvm(*other.mpoLvmData) : nullptr;
    return *this;
}

ZOL_CimBivaneProfile::~ZOL_CimBivaneProfile() noexcept(false) {
    ZOL_OPERATION(APPLICATION_MIN);
}

// Order and version tests have to mirror readFields, which takes the fields back one by one. Below
// version 2 the stream holds no target set.
void ZOL_CimBivaneProfile::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    if (version >= 2)
        ZOL_writeField(stream, mpoTargetSet);
    ZOL_writeField(stream, mNtrDir);
    ZOL_writeField(stream, mTrace);
    Lvm::write(stream, mpoLvmData.peek(), version);
    ZOL_writeField(stream, mProductionHost);
    // Of no meaning any more.
    ZOL_writeField(stream, 0);
    ZOL_writeField(stream, mpoBivaneReference);
}

void ZOL_CimBivaneProfile::readFields(ZOL_Serialization& stream, unsigned int version) {
    // Cleared first, so that a stream of version 1, which lacks the field, doesn't leave an
    // earlier target set in place.
    mpoTargetSet = nullptr;
    if (version >= 2)
        ZOL_readField(stream, mpoTargetSet);
    ZOL_readField(stream, mNtrDir);
    ZOL_readField(stream, mTrace);
    Lvm::read(stream, mpoLvmData, version);
    ZOL_readField(stream, mProductionHost);
    // Takes up the constant 0 that writeFields puts here; without this the reference would be read
    // from the wrong position.
    stream.popInt();
    ZOL_readField(stream, mpoBivaneReference);
}
