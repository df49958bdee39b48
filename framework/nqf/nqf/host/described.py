"""A host described in a file, for machines that lack the storage: a sample, a test, a rehearsal.

    {
      "disks": {
        "/dev/sda": {"product": "LOCAL DISK", "partitions": ["/dev/sda1", "/dev/sda2"]},
        "/dev/sdb": {"product": "DISK-9000", "serial": "75XY123", "wwid": "600a0b80001234"}
      },
      "groups": {
        "rootvg": {
          "disks": ["/dev/sda2"],
          "volumes": {"root": {"fs_type": "ext4", "mount_point": "/"}}
        },
        "datavg": {
          "disks": ["/dev/sdb"],
          "volumes": {
            "data": {"fs_type": "xfs", "mount_point": "/db/data"},
            "spare": {"fs_type": "xfs"},
            "raw": {}
          }
        }
      },
      "file_systems": {"/boot": {"device": "/dev/sda1", "fs_type": "ext2"}}
    }

Every part may be left out. `serial` and `wwid` are the serial numbers on the inquiry pages 0x80 and
0x83; most disks need only the first. A disk may have a `number`, "8:32", from which its partitions
count on. A volume without `mount_point` is not mounted, one without `fs_type` has no file system,
and one with `"active": false` is stopped. A group may have `metadata`, texts by name; with
`"imported": false` it is exported. `file_systems` are those that lie on no volume.

Commands change what is described here, in memory only. `failures` names questions and commands that
are to fail, by the beginning of their line in the framework's log, and how: every time, or once for
each text of a list.

      "failures": {
        "inquire /dev/sdb": "LunInfoUnknownDevice: no such page",
        "eject": ["CannotOpenDeviceError: busy", "CannotOpenDeviceError: still busy"],
        "mount": "IOError: read-only"
      }
"""

import builtins
import json
import os

from nqf.host import errors
from nqf.host.facts import Device, FileSystem, Group, Inquiry, PhysicalVolume, Volume
from nqf.lib.nqflog import log


class DescribedHost:
    def __init__(self, path):
        self._disks = []
        self._inquiries = {}
        self._groups = {}
        self._physical_volumes = {}
        self._file_systems = {}  # each with the volume it lies on, or None
        try:
            with open(path, encoding="utf-8") as file:
                parts = _fields("host", json.load(file), disks={}, groups={}, file_systems={},
                                failures={})
            for device, disk in parts["disks"].items():
                self._add_disk(device, disk)
            for name, group in parts["groups"].items():
                self._add_group(name, group)
            for mount_point, entry in parts["file_systems"].items():
                entry = _fields(mount_point, entry, device=REQUIRED, fs_type=REQUIRED)
                self._file_systems[FileSystem(mount_point=mount_point, **entry)] = None
            self._failures = parts["failures"]
        except (AttributeError, TypeError, ValueError, errors.CannotOpenDeviceError) as error:
            raise errors.DescriptionError(f"{path}: {error}") from error

    def _add_disk(self, path, entry):
        entry = _fields(path, entry, number=f"8:{16 * len(self._disks)}", partitions=[],
                        product="DISK", serial="", wwid=None)
        major, minor = map(int, entry["number"].split(":"))
        partitions = [Device(partition, f"{major}:{minor + position}")
                      for position, partition in enumerate(entry["partitions"], 1)]
        self._disks.append(Device(path, entry["number"], partitions=partitions))
        self._inquiries[path] = Inquiry(entry["product"], lambda: entry["serial"],
                                        entry["wwid"] or entry["serial"])

    def _add_group(self, name, entry):
        entry = _fields(name, entry, disks=[], volumes={}, imported=True, metadata={})
        group = Group(name, entry["imported"], entry["metadata"])
        self._groups[name] = group
        for path in entry["disks"]:
            self._disk_at(path)
            self._physical_volumes[path] = PhysicalVolume(path, f"{name}-{path}", group)
        for volume_name, facts in entry["volumes"].items():
            facts = _fields(volume_name, facts, fs_type=None, mount_point=None, active=True)
            volume = Volume(group, volume_name, facts["active"])
            group.volumes[volume_name] = volume
            if facts["fs_type"]:
                file_system = FileSystem(volume.path, facts["fs_type"], facts["mount_point"])
                self._file_systems[file_system] = volume

    def _asked(self, *question):
        """Logs a question or a command, and fails where the description says so."""
        line = " ".join(question)
        log(line)
        for beginning, failure in self._failures.items():
            if line.startswith(beginning) and failure:
                failure = failure if isinstance(failure, str) else failure.pop(0)
                name, _, text = failure.partition(": ")
                raise (getattr(errors, name, None) or getattr(builtins, name))(text)

    def refresh(self):
        self._asked("refresh")

    def rescan(self):
        self._asked("rescan")

    def run(self, *command, accept=(0,)):
        """The caller changes the facts that the command would have changed."""
        self._asked(*command)

    def resign(self, physical_volume):
        self._asked("resign", physical_volume.path)
        physical_volume.identifier = os.urandom(16).hex()

    def disks(self):
        self._asked("disks")
        return self._disks

    def disks_under(self, path):
        self._asked("disks_under", path)
        return [self._disk_at(path)]

    def _disk_at(self, path):
        for disk in self._disks:
            if path in (device.path for device in [disk, *disk.partitions]):
                return disk
        raise errors.CannotOpenDeviceError(f"there is no disk {path}")

    def inquire(self, disk):
        self._asked("inquire", disk.path)
        return self._inquiries[disk.path]

    def character_path(self, disk):
        return ""

    def lun_path(self, disk):
        return self._disks_of_lun(disk)[0].path

    def _disks_of_lun(self, disk):
        lun = self._lun_of(disk)
        return [other for other in self._disks if other is disk or lun and self._lun_of(other) == lun]

    def _lun_of(self, disk):
        """What all paths to a LUN tell alike; other products may count their LUNs from 1 as well."""
        inquiry = self._inquiries[disk.path]
        return inquiry.volume_serial and (inquiry.product, inquiry.volume_serial)

    def contents(self, disks):
        self._asked("contents", *(disk.path for disk in disks))
        paths = {device.path for disk in disks for path in self._disks_of_lun(disk)
                 for device in [path, *path.partitions]}
        groups = {volume.group for path, volume in self._physical_volumes.items() if path in paths}
        return groups, {file_system.device: file_system for file_system in self._file_systems
                        if file_system.device in paths}, []

    def eject(self, disk):
        self._asked("eject", disk.path)
        self._disks.remove(disk)

    def groups(self):
        self._asked("groups")
        return self._groups

    def physical_volumes(self):
        self._asked("physical_volumes")
        return self._physical_volumes

    def volume_under(self, file_system):
        self._asked("volume_under", file_system.device)
        return self._file_systems[file_system]

    def file_system_on(self, volume):
        self._asked("file_system_on", volume.path)
        return next((file_system for file_system, under in self._file_systems.items()
                     if under is volume), None)

    def file_system_of(self, path):
        self._asked("file_system_of", path)
        mounted = {file_system.mount_point: file_system for file_system in self._file_systems}
        place = os.path.normpath(path)
        while place not in mounted:
            if place == os.path.dirname(place):
                raise errors.NoFileSystemError(f"{path} lies on no mounted file system")
            place = os.path.dirname(place)
        return mounted[place]

    def is_mount_point(self, path):
        self._asked("is_mount_point", path)
        return any(file_system.mount_point == path for file_system in self._file_systems)


REQUIRED = object()


def _fields(name, entry, **defaults):
    """The entry with its defaults; a misspelt or missing field is an error that names it."""
    fields = {**defaults, **entry}
    unknown = [field for field in entry if field not in defaults]
    missing = [field for field, value in fields.items() if value is REQUIRED]
    if unknown:
        raise ValueError(f"{name}: unknown {', '.join(unknown)}")
    if missing:
        raise ValueError(f"{name}: no {', '.join(missing)}")
    return fields
