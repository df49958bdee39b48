"""Makes the host look for new disks, and for LVM on them."""

from nqf.host import host


def rescan_disks_and_lvms():
    host().rescan()
