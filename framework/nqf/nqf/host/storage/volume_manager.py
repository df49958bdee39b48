"""File systems, and LVM with its volume groups, logical and physical volumes.

The objects know a name and ask the host for the rest, so that they answer as things are now.
"""

import os

from nqf.host import host
from nqf.host.errors import (CannotOpenDeviceError, DeviceInUseError, NoFileSystemError,
                             NoLogicalVolumeError, OtherDataNoFileSystemError,
                             PhysicalVolumeNotFoundInAnyVolumeManagerError, UnknownVolumeGroupError,
                             UnknownVolumeManagerError)
from nqf.host.storage.disk import Disk, find_disk_by_device_path

NAME = "LVM"
FREEZABLE = {"btrfs", "ext2", "ext3", "ext4", "f2fs", "gfs2", "jfs", "nilfs2", "xfs"}


def get_all_volume_managers():
    return [VolumeManager(NAME)]


def is_device_an_lvm_physical_volume(device_name):
    return _physical_volume_on(os.path.join("/dev", os.fsdecode(device_name))) is not None


def get_lun_contents(path):
    """All that lies on the LUN of a device, whatever stands between and whichever path leads there:
    the names of volume groups that have volumes, and the devices with file systems outside these,
    each with the mount point, or the type while it is not mounted. Of an exported group lvm2 hides
    the volumes, so it counts as one that has some. Other data than file systems stand for
    themselves, and what cannot be read by the reason, with an empty text."""
    groups, found, failures = host().contents(host().disks_under(os.fsdecode(path)))
    places = dict.fromkeys(failures, "")
    for device, data in found.items():
        if data.has_files:
            places[device] = data.mount_point or data.fs_type
        else:
            places[_told(data)] = _told(data)
    return ([os.fsencode(group.name) for group in groups if group.volumes or not group.imported],
            _encoded(places))


class FileSystem:
    def __init__(self, facts):
        self._facts = facts

    @staticmethod
    def init_by_path(path):
        """The mounted file system that holds the path."""
        return FileSystem(host().file_system_of(os.fsdecode(path)))

    @property
    def is_mounted(self):
        return self._facts.mount_point is not None

    @property
    def mount_point(self):
        return os.fsencode(self._facts.mount_point or "")

    @property
    def fs_type(self):
        return os.fsencode(self._facts.fs_type)

    @property
    def metadata(self):
        return _encoded({"device": self._facts.device, "options": self._facts.options})

    @property
    def is_freeze_supported(self):
        return self._facts.fs_type in FREEZABLE

    def get_logical_volume(self):
        volume = host().volume_under(self._facts)
        if not volume:
            raise NoLogicalVolumeError(f"{self._facts.device} lies in no volume group")
        return LogicalVolume(volume.path)

    def freeze(self, timeout):
        """Holds all writes until thaw(). Gives up after so many seconds, if more than none."""
        limit = ["timeout", str(timeout)] if timeout > 0 else []
        host().run(*limit, "fsfreeze", "--freeze", self._facts.mount_point)

    def thaw(self):
        host().run("fsfreeze", "--unfreeze", self._facts.mount_point)

    def flush_buffers(self):
        host().run("sync", "--file-system", self._facts.mount_point)

    def fsck(self):
        """Repairs what can be repaired without a question."""
        host().run("fsck", "-a", self._facts.device, accept=(0, 1))

    def mount(self, mount_point, options):
        mount_point = os.fsdecode(mount_point)
        given = ["--options", ",".join(_words(options))] if options else []
        host().run("mount", "--types", self._facts.fs_type, *given, self._facts.device, mount_point)
        self._facts.mount_point = mount_point

    def umount(self):
        host().run("umount", self._facts.mount_point)
        self._facts.mount_point = None


class LogicalVolume:
    def __init__(self, path):
        self._path = os.fsdecode(path)

    @property
    def _facts(self):
        group, name = self._path.split("/")[-2:]
        try:
            return host().groups()[group].volumes[name]
        except KeyError:
            raise NoLogicalVolumeError(f"{self._path} is no logical volume") from None

    @property
    def name(self):
        return os.fsencode(self._facts.name)

    @property
    def device(self):
        return os.fsencode(self._path)

    @property
    def is_active(self):
        return self._facts.active

    def get_filesystem(self):
        file_system = host().file_system_on(self._facts)
        if not file_system:
            raise NoFileSystemError(f"{self._path} has no file system")
        if not file_system.has_files:
            raise OtherDataNoFileSystemError(_told(file_system))
        return FileSystem(file_system)

    def get_origins(self):
        """The paths of the volumes of which it is a snapshot, the nearest first."""
        volume, origins = self._facts, []
        while volume := volume.group.volumes.get(volume.origin):
            origins.append(os.fsencode(volume.path))
        return origins

    def get_volume_group(self):
        return VolumeGroup(self._facts.group.name)

    def start(self):
        self._activate(True)

    def stop(self):
        self._activate(False)

    def _activate(self, active):
        volume = self._facts
        host().run("lvchange", "--activate", "y" if active else "n", self._path)
        volume.active = active

    def rename(self, name):
        volume = self._facts
        volumes = volume.group.volumes
        name = os.fsdecode(name)
        host().run("lvrename", volume.group.name, volume.name, name)
        volumes[name] = volumes.pop(volume.name)
        volume.name = name
        self._path = volume.path


class VolumeGroup:
    def __init__(self, name):
        self._name = name

    @property
    def _facts(self):
        try:
            return host().groups()[self._name]
        except KeyError:
            raise UnknownVolumeGroupError(f"there is no volume group {self._name}") from None

    @property
    def name(self):
        return os.fsencode(self._facts.name)

    @property
    def is_imported(self):
        return self._facts.imported

    @property
    def is_active(self):
        return all(volume.active for volume in self._facts.volumes.values())

    @property
    def metadata(self):
        return _encoded(self._facts.metadata)

    def get_volume_manager(self):
        return VolumeManager(NAME)

    @property
    def _volume_manager_implementor(self):
        return self.get_volume_manager()

    def get_all_logical_volumes(self):
        """Those that are active."""
        return [LogicalVolume(volume.path) for volume in self._facts.volumes.values()
                if volume.active]

    def get_inactive_logical_volumes(self):
        return [LogicalVolume(volume.path) for volume in self._facts.volumes.values()
                if not volume.active]

    def get_logical_volume_by_name(self, name):
        return LogicalVolume(f"/dev/{self._name}/{os.fsdecode(name)}")

    def get_all_physical_volumes(self):
        """One for each disk below the group; a software RAID stands for several."""
        try:
            return [PhysicalVolume(path, disk) for path in self._facts.devices
                    for disk in host().disks_under(path)]
        except CannotOpenDeviceError as error:
            raise CannotOpenDeviceError(f"volume group {self._name}: {error}") from error

    def start(self):
        self._activate(True)

    def stop(self):
        self._activate(False)

    def _activate(self, active):
        group = self._facts
        host().run("vgchange", "--activate", "y" if active else "n", self._name)
        for volume in group.volumes.values():
            volume.active = active

    def export_volume_group(self):
        group = self._facts
        host().run("vgexport", self._name)
        group.imported = False

    def delete(self):
        groups = host().groups()
        host().run("vgremove", "--yes", self._name)
        del groups[self._name]

    def resignature(self):
        """Gives the group and its physical volumes new identities, so that a copy can join it."""
        for device in self._facts.devices:
            PhysicalVolume(device).resignature()
        host().run("vgchange", "--uuid", self._name)

    def rename(self, name):
        name = os.fsdecode(name)
        self._become(name, "vgrename", self._name, name)

    def _become(self, name, *command):
        groups = host().groups()
        host().run(*command)
        groups[name] = groups.pop(self._name)
        groups[name].name = self._name = name


class PhysicalVolume:
    def __init__(self, place, disk=None):
        """The place is a path, or a partition that has one. Where it lies on several disks, this
        object stands for the given one."""
        self._path = place if isinstance(place, str) else os.fsdecode(place.get_device_filepath())
        self._disk = disk

    @property
    def _facts(self):
        facts = _physical_volume_on(self._path)
        if not facts:
            raise PhysicalVolumeNotFoundInAnyVolumeManagerError(f"{self._path} is not LVM's")
        return facts

    @property
    def disk(self):
        return Disk(self._disk) if self._disk else find_disk_by_device_path(self._facts.path)

    def get_id(self):
        return os.fsencode(self._facts.identifier)

    def get_volume_group(self):
        group = self._facts.group
        if not group:
            raise UnknownVolumeGroupError(f"{self._path} belongs to no volume group")
        return VolumeGroup(group.name)

    def resignature(self):
        host().resign(self._facts)

    def prepare_for_removal(self):
        """Writes out what is buffered; the volume group must have been given up before."""
        host().refresh()  # another program may have done so
        group = self._facts.group
        if group and group.imported and any(volume.active for volume in group.volumes.values()):
            raise DeviceInUseError(f"{self._path} is used by volume group {group.name}")
        host().run("blockdev", "--flushbufs", self._path)


class VolumeManager:
    def __init__(self, name):
        if os.fsdecode(name) != NAME:
            raise UnknownVolumeManagerError(f"{os.fsdecode(name)} is not {NAME}")
        self.name = os.fsencode(NAME)
        self._device_mapper = DeviceMapper()

    def get_all_volume_groups(self):
        return [VolumeGroup(name) for name in host().groups()]

    def get_volume_group_by_name(self, name):
        return VolumeGroup(os.fsdecode(name))

    def get_all_physical_volumes(self):
        """Those of all groups."""
        return [volume for group in self.get_all_volume_groups()
                for volume in group.get_all_physical_volumes()]

    def import_volume_group(self, name, new_name, options, is_clone):
        """Makes an exported group, or a copy of a group, usable under its own or a new name.

        The options are long options of the tool that imports it, such as {"force": None}.
        """
        group = VolumeGroup(os.fsdecode(name))
        facts = group._facts
        new_name = os.fsdecode(new_name or name)
        options = [f"--{option}" for option in _words(options)]
        if is_clone:
            # Asked for the name that the copy has, vgimportclone waits for its own lock.
            free_name = new_name if new_name != facts.name else f"{new_name}_{os.urandom(4).hex()}"
            group._become(free_name, "vgimportclone", *options, "--import", "--basevgname",
                          free_name, *facts.devices)
        else:
            host().run("vgimport", *options, facts.name)
        if new_name != facts.name:
            group.rename(new_name)
        facts.imported = True
        group.start()
        return group

    def rescan(self):
        host().rescan()


class DeviceMapper:
    def reload_entries(self):
        host().refresh()


def _physical_volume_on(path):
    """A device may go by several paths."""
    volumes = host().physical_volumes()
    place = os.path.realpath(path)
    return volumes.get(path) or next((volume for other, volume in volumes.items()
                                      if os.path.realpath(other) == place), None)


def _told(data):
    return f"{data.device} ({data.fs_type})"


def _encoded(texts):
    return {os.fsencode(name): None if value is None else os.fsencode(value)
            for name, value in texts.items()}


def _words(options):
    """The options as a tool takes them: "name", or "name=value" where there is a value."""
    return [os.fsdecode(name if value is None else name + b"=" + value)
            for name, value in options.items()]
