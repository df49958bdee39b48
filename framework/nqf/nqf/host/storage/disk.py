"""Disks, their partitions, and what a LUN tells of itself."""

import os

from nqf.host import host
from nqf.host.errors import CannotOpenDeviceError, LunInfoUnknownDevice


def get_all_disks():
    return [Disk(disk) for disk in host().disks()]


def find_disk_by_device_path(path):
    """The disk that has this path, or that holds the partition of this path."""
    disks = host().disks_under(os.fsdecode(path))
    if len(disks) > 1:
        raise CannotOpenDeviceError(f"{os.fsdecode(path)} lies on several disks")
    return Disk(disks[0])


def refresh_block_storage_devices():
    host().refresh()


class Partition:
    """A part of a disk, or the whole of one that has no parts."""

    def __init__(self, device, disk):
        self._device = device
        self._disk = disk

    def get_unix_device_devno(self):
        return tuple(int(number) for number in self._device.number.split(":"))

    def get_device_filepath(self):
        return os.fsencode(self._device.path)

    def get_parent(self):
        return Disk(self._disk)


class Disk(Partition):
    def __init__(self, disk):
        super().__init__(disk, disk)

    def get_lun_path(self):
        """The same for all disks that lead to one LUN."""
        return os.fsencode(host().lun_path(self._disk))

    def get_raw_device_filepath(self):
        """The character device; empty when the disk has none."""
        return os.fsencode(host().character_path(self._device))

    def get_native_device_path(self):
        """The path by the kernel's own name."""
        return os.fsencode(os.path.realpath(self._device.path))

    def get_device_name(self):
        return os.fsencode(self._device.path.removeprefix("/dev/"))

    def get_partitions(self):
        return [Partition(partition, self._disk) for partition in self._disk.partitions]

    def as_partition(self):
        return Partition(self._disk, self._disk)

    def get_lun_info(self):
        return LunInfo(host().inquire(self._disk))

    def eject(self):
        """Takes the disk away from this host; it must not be in use."""
        host().eject(self._disk)


class LunInfo:
    """The storage product and the serial numbers of a LUN."""

    def __init__(self, inquiry):
        self.product_id = os.fsencode(inquiry.product)
        self.populator = Populator(inquiry)
        self._inquiry = inquiry

    @property
    def volume_serial(self):
        return _told(self._inquiry.volume_serial)


class Populator:
    def __init__(self, inquiry):
        self._inquiry = inquiry

    def _get_page80(self):
        return _told(self._inquiry.unit_serial())


def _told(serial):
    if serial is None:
        raise LunInfoUnknownDevice("the device tells no such serial number")
    return os.fsencode(serial)
