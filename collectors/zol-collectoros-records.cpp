/*
 * Copies what the checker needs out of the storage adapter's objects into plain fields, so that a
 * record no longer depends on the adapter once its constructor is done. The constructors do the
 * reading, and most getters then pass through fieldOf, which judges by one key field whether the
 * record was filled. Writing and reading a class go through its fields in the same order, because
 * the stream carries the values without names. A volume group also owns the records of its
 * physical volumes, which are cloned with it and deleted with it.
 */
#include "collectors/zol-collectoros-records.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "osadapter/zol-ownedobjects.h"
#include "osadapter/zol-storageproducts.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

using Storage = ZOL_OsAdapterInterface;

// A field of a record that is empty without its key.
template <class Field>
const Field& fieldOf(const ZOL_CString& key, const Field& field) {
    // The key is the mount point for a file system and the name for a logical volume or a volume
    // group. Nothing else is tested: a logical volume named lv1 without a mount point answers an
    // empty text, while one without a name throws whichever of its fields is asked for.
    if (key.isNull()) {
        ZOL_TRACE(ALL, "Retrieving data from an object that is not initialized.");
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    }
    return field;
}

// What stands for the logical volume among the mount points of its group.
ZOL_CString mountPointOf(Storage::LogicalVolume& volume) {
    // Both calls stand in the try block, so a volume without a file system and one whose mount
    // point cannot be told are treated alike. A failure of getPath in the handler reaches the
    // caller.
    try {
        return volume.getFileSystem()->getMountPoint();
    } catch (const ZOL_Exception&) {
        ZOL_TRACE(APPLICATION_MIN, "no valid file system on logical volume " << volume.getName());
        return volume.getPath();
    }
}

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorOs_FileSystem, nullptr);
ZOL_PROTOTYPE(ZOL_CollectorOs_LogicalVolume, nullptr);
// Two constructors of this class take a pointer, and a bare nullptr would fit both, so the
// prototype comes from the default constructor.
ZOL_PROTOTYPE(ZOL_CollectorOs_PhysicalVolume);
ZOL_PROTOTYPE(ZOL_CollectorOs_VolumeGroup);

ZOL_CollectorOs_FileSystem::ZOL_CollectorOs_FileSystem(Storage::FileSystem* fileSystem) {
    if (!fileSystem)
        return;
    const auto volume = fileSystem->getLogicalVolume();
    // What getVolumeGroup returns lives until the end of this statement, and so through the whole
    // of read, which copies the texts it needs.
    read(*fileSystem, *volume, *volume->getVolumeGroup());
}

void ZOL_CollectorOs_FileSystem::read(Storage::FileSystem& fileSystem,
                                      Storage::LogicalVolume& volume,
                                      Storage::VolumeGroup& volumeGroup) {
    mLogicalVolume = volume.getName();
    mVolumeGroup = volumeGroup.getName();
    mMountPoint = fileSystem.getMountPoint();
    mFsType = fileSystem.getFsType();
}

ZOL_CString ZOL_CollectorOs_FileSystem::getLogicalVolume() const {
    return fieldOf(mMountPoint, mLogicalVolume);
}

ZOL_CString ZOL_CollectorOs_FileSystem::getVolumeGroup() const {
    return fieldOf(mMountPoint, mVolumeGroup);
}

ZOL_CString ZOL_CollectorOs_FileSystem::getMountPoint() const {
    return fieldOf(mMountPoint, mMountPoint);
}

ZOL_CString ZOL_CollectorOs_FileSystem::getFsType() const {
    return fieldOf(mMountPoint, mFsType);
}

void ZOL_CollectorOs_FileSystem::writeFields(ZOL_Serialization& stream, unsigned int) const {
    for (const ZOL_CString* text : {&mLogicalVolume, &mVolumeGroup, &mMountPoint, &mFsType})
        stream.pushString(*text);
}

void ZOL_CollectorOs_FileSystem::readFields(ZOL_Serialization& stream, unsigned int) {
    for (ZOL_CString* text : {&mLogicalVolume, &mVolumeGroup, &mMountPoint, &mFsType})
        *text = stream.popCString();
}

ZOL_CollectorOs_LogicalVolume::ZOL_CollectorOs_LogicalVolume(Storage::LogicalVolume* volume) {
    if (!volume)
        return;
    mName = volume->getName();
    try {
        // The mount point waits in a local variable until the path has been read too. Whichever of
        // the three calls throws, neither member is set, and the two stay empty together.
        const ZOL_CString mountPoint = volume->getFileSystem()->getMountPoint();
        mPath = volume->getPath();
        mMountPoint = mountPoint;
    } catch (const ZOL_Exception& e) {
        ZOL_TRACE(APPLICATION_MIN, e.getMessage().toAscii());
    }
    // Outside the try block: a missing file system is tolerated, but a failure to tell the volume
    // group ends the construction.
    mVolumeGroup = volume->getVolumeGroup()->getName();
}

ZOL_CString ZOL_CollectorOs_LogicalVolume::getName() const {
    return fieldOf(mName, mName);
}

ZOL_CString ZOL_CollectorOs_LogicalVolume::getMountPoint() const {
    return fieldOf(mName, mMountPoint);
}

ZOL_CString ZOL_CollectorOs_LogicalVolume::getPath() const {
    return fieldOf(mName, mPath);
}

ZOL_CString ZOL_CollectorOs_LogicalVolume::getVolumeGroup() const {
    return fieldOf(mName, mVolumeGroup);
}

void ZOL_CollectorOs_LogicalVolume::writeFields(ZOL_Serialization& stream, unsigned int) const {
    for (const ZOL_CString* text : {&mName, &mMountPoint, &mPath, &mVolumeGroup})
        stream.pushString(*text);
}

void ZOL_CollectorOs_LogicalVolume::readFields(ZOL_Serialization& stream, unsigned int) {
    for (ZOL_CString* text : {&mName, &mMountPoint, &mPath, &mVolumeGroup})
        *text = stream.popCString();
}

// The rows follow the order of DeviceType, whose values serve as indexes here and in devTypeNr.
// Because read stops at HR5577, the last row gives no record its type.
const ZOL_CString ZOL_CollectorOs_PhysicalVolume::devTypeString[5] = {
    ZOL_MachineType::QOR, ZOL_MachineType::QORG4, ZOL_MachineType::MVR, ZOL_MachineType::HR5577,
    "LUN"};
// The -1 is not used as a length, because getDeviceSerial returns before it looks up OTHER. The
// numbers for QOR and QORG4 are replaced there by a rule on the length of the serial.
const int ZOL_CollectorOs_PhysicalVolume::devTypeNr[5] = {4, 16, 16, 4, -1};
const ZOL_CString ZOL_CollectorOs_PhysicalVolume::UNKNOWN("Unknown");

ZOL_CollectorOs_PhysicalVolume::ZOL_CollectorOs_PhysicalVolume(Storage::PhysicalVolume* volume) {
    if (!volume)
        return;
    mVolumeGroup = volume->getVolumeGroup()->getName();
    read(*volume);
}

// A null device leaves the defaults: an empty path and UNKNOWN_DEVICE, for which getDeviceSerial
// answers UNKNOWN.
ZOL_CollectorOs_PhysicalVolume::ZOL_CollectorOs_PhysicalVolume(Storage::PhysicalDevice* device) {
    if (device)
        read(*device);
}

// A template because the adapter's physical volumes and physical devices are separate types that
// share these three getters by name.
template <class Lun>
void ZOL_CollectorOs_PhysicalVolume::read(Lun& lun) {
    mBlockDevicePath = lun.getLunPath();
    mDeviceTypeString = lun.getStorageSystemType();
    // The loop does not stop at a match, so the last matching row wins. If one entry is the
    // beginning of another, the longer one must have the later row. Without a match the type stays
    // UNKNOWN_DEVICE.
    for (int type = QOR; type <= HR5577; ++type)
        if (mDeviceTypeString.index(devTypeString[type]) == 0)
            mDeviceType = type;
    mLunSerial = lun.getLunSerial();
}

ZOL_CString ZOL_CollectorOs_PhysicalVolume::getDeviceSerial() const {
    if (mDeviceType == UNKNOWN_DEVICE || mDeviceType == OTHER)
        return UNKNOWN;
    // The constructors set nothing outside the enumeration, but readFields takes the number from
    // the stream as it comes. This keeps such a number from indexing the table.
    if (mDeviceType < QOR || mDeviceType > OTHER)
        return "";
    unsigned long lunPart = devTypeNr[mDeviceType];
    // Both generations of QOR have LUNs with short and with long serials.
    if (mDeviceType == QOR || mDeviceType == QORG4)
        lunPart = mLunSerial.length() > 16 ? 16 : 4;
    // Cuts the LUN's part off the end. An HR5577 serial of 12 characters keeps its first 8; a QOR
    // serial of 33 keeps 17, and one of 16 keeps 12. A serial shorter than the part is returned
    // whole, which also keeps the unsigned subtraction from wrapping around.
    return mLunSerial.length() < lunPart ? mLunSerial
                                         : mLunSerial(0, mLunSerial.length() - lunPart);
}

void ZOL_CollectorOs_PhysicalVolume::writeFields(ZOL_Serialization& stream, unsigned int) const {
    for (const ZOL_CString* text :
         {&mVolumeGroup, &mBlockDevicePath, &mLunSerial, &mDeviceTypeString})
        stream.pushString(*text);
    // The type travels as its number, so renumbering DeviceType would change the meaning of
    // streams already written.
    stream.pushInt(mDeviceType);
}

void ZOL_CollectorOs_PhysicalVolume::readFields(ZOL_Serialization& stream, unsigned int) {
    for (ZOL_CString* text : {&mVolumeGroup, &mBlockDevicePath, &mLunSerial, &mDeviceTypeString})
        *text = stream.popCString();
    mDeviceType = stream.popInt();
}

// Once the other constructor has made the record empty, its destructor deletes what was read until
// the adapter failed.
ZOL_CollectorOs_VolumeGroup::ZOL_CollectorOs_VolumeGroup(Storage::VolumeGroup* volumeGroup)
    : ZOL_CollectorOs_VolumeGroup() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!volumeGroup)
        return;
    // The name comes first because readPhysicalVolumes hands it to the records it makes.
    mName = volumeGroup->getName();
    readLogicalVolumes(*volumeGroup);
    readPhysicalVolumes(*volumeGroup);
}

void ZOL_CollectorOs_VolumeGroup::readLogicalVolumes(Storage::VolumeGroup& volumeGroup) {
    for (const auto& volume : ZOL_takeObjects(volumeGroup.getLogicalVolumes())) {
        mLogicalVolumes.insert(volume->getName());
        // Three volumes, one mounted on /db, one answering "n/a" and one without a file system at
        // /dev/lv3, give three names but only the mount points /db and /dev/lv3.
        const ZOL_CString mountPoint = mountPointOf(*volume);
        if (mountPoint.compareTo("N/A", ZOL_CString::ignoreCase) == 0)
            ZOL_TRACE(ALL, "Mount point 'N/A' ignored for volume group " << mName);
        else if (!mountPoint.isNull())
            mMountPoints.insert(mountPoint);
    }
}

void ZOL_CollectorOs_VolumeGroup::readPhysicalVolumes(Storage::VolumeGroup& volumeGroup) {
    // Records appended before the exception stay in the list. An exception of another kind leaves
    // the constructor.
    try {
        for (const auto& volume : ZOL_takeObjects(volumeGroup.getPhysicalVolumes()))
            mPhysicalVolumes.append(new ZOL_CollectorOs_PhysicalVolume(*volume, mName));
    } catch (const ZOL_IllegalAccessException& e) {
        // A volume group on NFS has none.
        ZOL_TRACE(APPLICATION_MIN, e.getMessage().toAscii());
    }
}

// Delegating first makes the object count as constructed, so if a clone fails halfway, the
// destructor deletes the clones already appended.
ZOL_CollectorOs_VolumeGroup::ZOL_CollectorOs_VolumeGroup(const ZOL_CollectorOs_VolumeGroup& other)
    : ZOL_CollectorOs_VolumeGroup() {
    mName = other.mName;
    mLogicalVolumes = other.mLogicalVolumes;
    mMountPoints = other.mMountPoints;
    // Copying the pointers instead would let two destructors delete the same records.
    auto volume = other.getPhysicalVolumes();
    while (volume())
        mPhysicalVolumes.append(volume.key()->clone());
}

// Pointers obtained through getPhysicalVolumes end with the record. A null entry, which readFields
// refuses only after filling the list, does no harm to delete.
ZOL_CollectorOs_VolumeGroup::~ZOL_CollectorOs_VolumeGroup() noexcept(false) {
    auto volume = getPhysicalVolumes();
    while (volume())
        delete volume.key();
}

ZOL_CString ZOL_CollectorOs_VolumeGroup::getName() const {
    return fieldOf(mName, mName);
}

ZOL_Set<ZOL_CString> ZOL_CollectorOs_VolumeGroup::getLogcialVolumes() const {
    return fieldOf(mName, mLogicalVolumes);
}

ZOL_Set<ZOL_CString> ZOL_CollectorOs_VolumeGroup::getMountPoints() const {
    return fieldOf(mName, mMountPoints);
}

// Does not ask for a name, unlike the other getters here: the copy constructor and the destructor
// use it on empty records too.
ZOL_UnsafeCollectionIterator<ZOL_CollectorOs_PhysicalVolume*>
ZOL_CollectorOs_VolumeGroup::getPhysicalVolumes() const {
    return mPhysicalVolumes.getUnsafeCollectionIterator();
}

bool ZOL_CollectorOs_VolumeGroup::liesOnDisk(const ZOL_CString& path) const {
    auto volume = getPhysicalVolumes();
    while (volume())
        if (volume.key()->getBlockDevicePath() == path)
            return true;
    return false;
}

void ZOL_CollectorOs_VolumeGroup::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushString(mName);
    ZOL_writeField(stream, mLogicalVolumes);
    ZOL_writeField(stream, mMountPoints);
    ZOL_writeField(stream, mPhysicalVolumes);
}

void ZOL_CollectorOs_VolumeGroup::readFields(ZOL_Serialization& stream, unsigned int) {
    mName = stream.popCString();
    ZOL_readField(stream, mLogicalVolumes);
    ZOL_readField(stream, mMountPoints);
    ZOL_readField(stream, mPhysicalVolumes);
    // The copy constructor and liesOnDisk use the entries without testing them, so a null must not
    // get past this point.
    if (mPhysicalVolumes.contains(nullptr))
        throw ZOL_InstantiationException(ZOL_CollectorOs_PhysicalVolume::className, SOURCE,
                                         __LINE__);
}
