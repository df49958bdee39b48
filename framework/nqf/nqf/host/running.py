"""The running host, as the kernel and lvm2 tell it.

What LVM and the disks tell is asked for once and kept until a command of ours changes the host, or
until refresh(). The table of mounted file systems is always read as it is now.
"""

from nqf.host import lvm, sysfs, tools
from nqf.host.errors import CommandFailedError, DeviceInUseError, NoLogicalVolumeError
from nqf.host.facts import FileSystem
from nqf.host.mounts import MountTable


class RunningHost:
    disks = staticmethod(sysfs.disks)

    def __init__(self):
        self._mounts = MountTable()
        self.file_system_of = self._mounts.of_path
        self.is_mount_point = self._mounts.has
        self.refresh()

    def refresh(self):
        self._lvm = None
        self._unmounted = {}
        self._disks = {}
        self._inquiries = {}

    def run(self, *command, accept=(0,)):
        """Changes the host by a system tool."""
        tools.output(*command, accept=accept)
        self.refresh()

    def rescan(self):
        sysfs.scan_for_disks()
        for command in ("udevadm", "settle"), ("pvscan", "--cache"):
            if tools.exists(command[0]):
                tools.output(*command)
        self.refresh()

    def resign(self, physical_volume):
        self.run("pvchange", "--uuid", physical_volume.path)

    def disks_under(self, path):
        return _kept(self._disks, path, lambda: sysfs.disks_under(path))

    def inquire(self, disk):
        return _kept(self._inquiries, disk.path, lambda: sysfs.inquire(disk))

    def eject(self, disk):
        mounted = any(self._mounts.of_device(device.number) for device in [disk, *disk.partitions])
        if mounted or sysfs.has_users(disk):
            raise DeviceInUseError(f"{disk.path} is in use")
        paths = sysfs.paths_to(disk)
        if paths != [disk.number]:
            tools.output("multipath", "-f", disk.path)
        for path in paths:
            sysfs.remove(path)
        self.refresh()

    def groups(self):
        return self._report().groups

    def physical_volumes(self):
        return self._report().physical_volumes

    def volume_under(self, file_system):
        """The first one, where a file system has several devices: all must lie in one group."""
        volumes = [self._volume_under(number) for number in file_system.numbers]
        if len({volume and volume.group for volume in volumes}) != 1:
            raise NoLogicalVolumeError(
                f"the file system on {file_system.device} lies only partly in one volume group")
        return volumes[0]

    def _volume_under(self, number):
        volumes = self._report().volumes_by_number
        return next((volumes[device] for device in sysfs.whole_devices_under(number)
                     if device in volumes), None)

    def file_system_on(self, volume):
        for device in sysfs.devices_over(volume.number):
            mounted = self._mounts.of_device(device)
            if mounted:
                return mounted
        return _kept(self._unmounted, volume.path, lambda: _probe(volume))

    def _report(self):
        if not self._lvm:
            self._lvm = lvm.Report()
        return self._lvm


def _kept(answers, question, ask):
    if question not in answers:
        answers[question] = ask()
    return answers[question]


def _probe(volume):
    try:
        fs_type = tools.output("blkid", "-p", "-u", "filesystem", "-s", "TYPE", "-o", "value",
                               volume.path, accept=(0, 2)).strip()
    except CommandFailedError:
        fs_type = "unknown"  # what cannot be read, or shows signs of several, may well be one
    return FileSystem(volume.path, fs_type, numbers=[volume.number]) if fs_type else None
