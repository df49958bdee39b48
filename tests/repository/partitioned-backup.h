// Fills backups of databases whose participants are partitions, told by their numbers.
#pragma once

#include "library/base/zol-number.h"
#include "repository/zol-snapshotbackup.h"
#include "tests/repository/volumes.h"

// Only the name varies, so backups made with different names differ in their device alone.
inline ZOL_SnapshotBackup::BivaneReference device(const char* name) {
    return {name, ZOL_CopyServicesTypes::TYPE_MVR, "prd", "host1", "YES"};
}

// Adds one container to a group and ties it to the given partitions.
inline void addVolumes(ZOL_SnapshotBackup& backup, int groupId, const Volumes& volumes,
                       std::initializer_list<int> partitions,
                       const char* deviceName = "DEVICE_CLASS:STD") {
    using Entry = ZOL_SnapshotBackup::DataEntry;
    std::vector<Entry> entries;
    for (const int partition : partitions)
        entries.emplace_back(ZOL_OnlyPointer<ZOL_Serializable>(new ZOL_Number(partition)), true);
    // The pointers are taken in a loop of their own, because a vector that grows may move its
    // entries and leave earlier pointers dangling. The entries live until this function returns.
    ZOL_List<Entry*> given;
    for (Entry& entry : entries)
        given.append(&entry);
    ZOL_SnapshotBackup::BivaneReference reference = device(deviceName);
    // The backup gets a clone, so the caller keeps its volumes and may pass a temporary.
    backup.addDataContainer(
        reference, groupId, ZOL_OnlyPointer<ZOL_DataContainer>(volumes.clone()),
        ZOL_OnlyPointer<ZOL_GroupInformation>(new ZOL_EmptyGroupInformation("G")), given);
}

// The description carries the same partition number as the participant it is stored under, so the
// two cannot disagree.
inline void addDescription(ZOL_SnapshotBackup& backup, int partition,
                           const char* dbmsName = "KV7") {
    ZOL_OnlyPointer<ZOL_BackupObjectDescription> description(new ZOL_BackupObjectDescription(
        8, 11, 1, 5, "", partition, "PRD", "prd", "host1", "prdadm", "BID"));
    description->setDbmsName(dbmsName);
    ZOL_Number participant(partition);
    backup.addMetaData(participant, ZOL_SnapshotBackup::KEY_DESCRIPTION, description);
}
