"""The running host, as the kernel and lvm2 tell it.

What LVM and the disks tell, and which device stands on which, is asked for once and kept until a
command of ours changes the host, or until refresh(). The table of mounted file systems is always
read as it is now.
"""

from nqf.host import lvm, sysfs, tools
from nqf.host.errors import (CannotOpenDeviceError, CommandFailedError, DeviceInUseError,
                             PartlyNoLogicalVolumeError)
from nqf.host.facts import FileSystem
from nqf.host.memory import changing, decided, forget, kept
from nqf.host.mounts import MountTable

PROBED = 1 << 20  # so many bytes at the beginning tell what a device holds
AMBIVALENT = 8  # blkid's exit code for several marks


class RunningHost:
    refresh = staticmethod(forget)
    disks = staticmethod(sysfs.disks)
    disks_under = staticmethod(sysfs.disks_under)
    inquire = staticmethod(sysfs.inquire)
    character_path = staticmethod(sysfs.character_path)

    def __init__(self):
        self._mounts = MountTable()
        self.file_system_of = self._mounts.of_path
        self.is_mount_point = self._mounts.has

    @changing
    def run(self, *command, accept=(0,)):
        """Changes the host by a system tool."""
        tools.output(*command, accept=accept)

    @changing
    def rescan(self):
        sysfs.scan_for_disks()
        for command in ("udevadm", "settle"), ("pvscan", "--cache"):
            if tools.exists(command[0]):
                tools.output(*command)

    def resign(self, physical_volume):
        self.run("pvchange", "--uuid", physical_volume.path)

    def lun_path(self, disk):
        return sysfs.path_of(_disks_of_lun(disk)[0])

    def contents(self, disks):
        """The volume groups on the disks' LUNs, by their devices the file systems and other data
        outside, and why something there cannot be read."""
        groups, file_systems, failures = set(), {}, []
        physical_volumes = lvm.report().physical_volumes_by_number
        for lun in map(_disks_of_lun, disks):
            there = {number for path in lun
                     for number in sysfs.devices_over(path, below=physical_volumes)}
            for number in there.difference(self._idle_twins(lun, physical_volumes)):
                if number in physical_volumes:
                    groups.add(physical_volumes[number].group)
                    continue
                try:
                    file_system = self._file_system_at(number)
                except (CannotOpenDeviceError, CommandFailedError) as error:
                    failures.append(str(error))
                    continue
                if file_system:
                    file_systems[self._path_of(number)] = file_system
        return groups - {None}, file_systems, failures

    def _idle_twins(self, lun, physical_volumes):
        """Each path to a LUN shows the same disk and partitions. It is enough to look at those in
        use, or at the first where none is."""
        for twins in zip(*map(sysfs.disk_and_partitions, lun)):
            in_use = {number for number in twins if number in physical_volumes
                      or self._mounts.of_device(number) or sysfs.users_of(number)}
            yield from set(twins) - (in_use or {twins[0]})

    @changing
    def eject(self, disk):
        mounted = any(self._mounts.of_device(device.number) for device in [disk, *disk.partitions])
        if mounted or sysfs.has_users(disk):
            raise DeviceInUseError(f"{disk.path} is in use")
        paths = sysfs.paths_to(disk)
        if paths != [disk.number]:
            tools.output("multipath", "-f", disk.path)
        for path in paths:
            sysfs.remove(path)

    def groups(self):
        return lvm.report().groups

    def physical_volumes(self):
        return lvm.report().physical_volumes

    def volume_under(self, file_system):
        """The first one, where a file system has several devices: all must lie in one group."""
        volumes = [self._volume_under(number) for number in file_system.numbers]
        if len({volume and volume.group for volume in volumes}) != 1:
            raise PartlyNoLogicalVolumeError(
                f"the file system on {file_system.device} lies only partly in one volume group")
        return volumes[0]

    def _volume_under(self, number):
        volumes = lvm.report().volumes_by_number
        return next((volumes[device] for device in sysfs.whole_devices_under(number)
                     if device in volumes), None)

    def file_system_on(self, volume):
        if not volume.active:
            raise CannotOpenDeviceError(f"{volume.path} is not active")
        found = map(self._file_system_at, sysfs.devices_over(volume.number))
        return next(filter(None, found), None)

    def _file_system_at(self, number):
        """Where something stands on the device, only a mounted one."""
        mounted = self._mounts.of_device(number)
        if mounted or sysfs.users_of(number):
            return mounted
        return _probe(self._path_of(number), number)

    def _path_of(self, number):
        volume = lvm.report().volumes_by_number.get(number)
        return volume.path if volume else sysfs.path_of(number)


def _disks_of_lun(disk):
    return sysfs.disks_of_lun(disk, _numbers_of_volumes())


@kept
def _numbers_of_volumes():
    """Empty where lvm2 does not answer: the host has disks all the same."""
    try:
        return frozenset(lvm.report().volumes_by_number)
    except CommandFailedError:
        return frozenset()


@decided
def _probe(path, number):
    """Whatever blkid recognises is data. Closed encrypted devices and disks of ASM count as file
    systems."""
    try:
        with open(path, "rb") as device:
            # blkid takes a device that cannot be read for an empty one.
            size = len(device.read(PROBED))
    except OSError as error:
        raise CannotOpenDeviceError(f"{path}: {error.strerror}") from error
    # File systems first: an old mark of a RAID may stand behind one, or behind a disk of ASM.
    for usage in "filesystem,crypto", "raid,other":
        text = tools.output("blkid", "-p", "-u", usage, "-s", "TYPE", "-s", "PTTYPE", "-o", "udev",
                            path, accept=(0, 2, AMBIVALENT))
        found = dict(line.split("=", 1) for line in text.splitlines() if line)
        kind = found.get("ID_FS_TYPE") or _likely(found.get("ID_FS_AMBIVALENT", ""))
        if kind:
            return FileSystem(path, kind, numbers=[number], has_files=usage != "raid,other")
    # A disk's own partitions stand on it, and of an extended one the host shows only the beginning.
    if "ID_PART_TABLE_TYPE" in found and size == PROBED:
        kind = f"{found['ID_PART_TABLE_TYPE']} partition table"
        return FileSystem(path, kind, numbers=[number], has_files=False)
    return None


def _likely(marks):
    """The device has kept marks of earlier uses: "filesystem:ext4:1.0 filesystem:btrfs". That of ASM
    would be gone if others had used the device since."""
    kinds = [mark.split(":")[1] for mark in marks.split()]
    return "oracleasm" if "oracleasm" in kinds else " or ".join(kinds)
