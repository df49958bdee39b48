// What can be done with a backup, and what is being done with it. Containers, segments, backups and
// their descriptions carry these bits, also in their records. The offload states of descriptions
// use the same ones.
#pragma once

struct ZOL_UsabilityState {
    static constexpr unsigned long DELETING = 0x1;
    static constexpr unsigned long TAPE_BACKUP_PENDING = 0x2;
    static constexpr unsigned long TAPE_BACKUP_IN_PROGRESS = 0x4;
    static constexpr unsigned long BACKGROUND_MONITOR_PENDING = 0x8;
    static constexpr unsigned long TAPE_BACKUP_COMPLETE = 0x10;
    static constexpr unsigned long LOCALLY_MOUNTABLE = 0x20;
    static constexpr unsigned long REMOTELY_MOUNTABLE = 0x40;
    static constexpr unsigned long REPETITIVELY_RESTORABLE = 0x80;
    static constexpr unsigned long DESTRUCTIVELY_RESTORABLE = 0x100;
    static constexpr unsigned long SWAP_RESTORABLE = 0x200;
    static constexpr unsigned long PHYSICAL_PROTECTION = 0x400;
    static constexpr unsigned long FULL_COPY = 0x800;
    static constexpr unsigned long FORCED_MOUNT = 0x1000;
    static constexpr unsigned long FAILED = 0x2000;
    // Whatever stands in the way.
    static constexpr unsigned long DELETING_BY_FORCE = 0x4000;
    static constexpr unsigned long WITHOUT_SEGMENTS = 0x8000;
    static constexpr unsigned long DELETED = 0x10000;
    static constexpr unsigned long MOUNTING = 0x20000;
    // MOUNTED is a macro of mntent.h.
    static constexpr unsigned long IS_MOUNTED = 0x40000;
    // Asked for when only the tape is to keep the data.
    static constexpr unsigned long TAPE_BACKUP_ONLY = 0x80000;
    // Asked for when only the latest backup has to reach the tape.
    static constexpr unsigned long TAPE_BACKUP_LATEST = 0x100000;
    static constexpr unsigned long CLONE_DATABASE = 0x200000;
    static constexpr unsigned long RESTORING = 0x400000;
    static constexpr unsigned long TAPE_BACKUP_FAILED = 0x800000;
    static constexpr unsigned long PARTIALLY_DELETED = 0x1000000;
    static constexpr unsigned long CLONING = 0x2000000;

    // Work on an ordinary backup, and on one that serves a clone.
    static constexpr unsigned long IN_PROGRESS =
        DELETING | TAPE_BACKUP_PENDING | TAPE_BACKUP_IN_PROGRESS | BACKGROUND_MONITOR_PENDING |
        MOUNTING | IS_MOUNTED | RESTORING;
    static constexpr unsigned long CLONE_IN_PROGRESS =
        DELETING | BACKGROUND_MONITOR_PENDING | MOUNTING | CLONING;
};
