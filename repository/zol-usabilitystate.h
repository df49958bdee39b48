// What can be done with a backup, and what is being done with it. Containers, segments, backups and
// their descriptions carry these bits, also in their records. The offload states of descriptions
// use the same ones.
#pragma once

struct ZOL_UsabilityState {
    enum : unsigned long {
        DELETING = 0x1,
        TAPE_BACKUP_PENDING = 0x2,
        TAPE_BACKUP_IN_PROGRESS = 0x4,
        BACKGROUND_MONITOR_PENDING = 0x8,
        TAPE_BACKUP_COMPLETE = 0x10,
        LOCALLY_MOUNTABLE = 0x20,
        REMOTELY_MOUNTABLE = 0x40,
        REPETITIVELY_RESTORABLE = 0x80,
        DESTRUCTIVELY_RESTORABLE = 0x100,
        SWAP_RESTORABLE = 0x200,
        PHYSICAL_PROTECTION = 0x400,
        FULL_COPY = 0x800,
        FORCED_MOUNT = 0x1000,
        FAILED = 0x2000,
        // Whatever stands in the way.
        DELETING_BY_FORCE = 0x4000,
        WITHOUT_SEGMENTS = 0x8000,
        DELETED = 0x10000,
        MOUNTING = 0x20000,
        MOUNTED = 0x40000,
        // The snapshot goes when the tape has the data.
        TAPE_BACKUP_ONLY = 0x80000,
        // Only the latest snapshot goes to tape.
        TAPE_BACKUP_LATEST = 0x100000,
        CLONE_DATABASE = 0x200000,
        RESTORING = 0x400000,
        TAPE_BACKUP_FAILED = 0x800000,
        PARTIALLY_DELETED = 0x1000000,
        CLONING = 0x2000000,

        // Work on an ordinary backup, and on one that serves a clone.
        IN_PROGRESS = DELETING | TAPE_BACKUP_PENDING | TAPE_BACKUP_IN_PROGRESS |
                      BACKGROUND_MONITOR_PENDING | MOUNTING | MOUNTED | RESTORING,
        CLONE_IN_PROGRESS = DELETING | BACKGROUND_MONITOR_PENDING | MOUNTING | CLONING
    };
};
