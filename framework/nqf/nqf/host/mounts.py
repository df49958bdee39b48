"""The kernel's table of mounted file systems."""

import os
import select
from collections import Counter

from nqf.host import files, sysfs
from nqf.host.errors import NoFileSystemError
from nqf.host.facts import FileSystem

JOURNAL_DEVICE = 1024 + 0xE4  # where ext3 and ext4 keep its number, in their superblock


class MountTable:
    """Answers from the table as it is now, and reads it only when the kernel tells of a change."""

    def __init__(self):
        self._file = open("/proc/self/mountinfo", encoding="utf-8", errors="surrogateescape",
                          newline="\n")
        self._changes = select.poll()
        self._changes.register(self._file, select.POLLPRI)
        self._read()

    def of_path(self, path):
        """The file system that holds an existing path, wherever links and other mounts lead."""
        mounted = self._current()._mounted_once.get(_number_at(path))
        if mounted:
            return mounted
        descriptor = os.open(path, os.O_PATH)
        try:
            facts = files.read(f"/proc/self/fdinfo/{descriptor}").decode("ascii").split()
        finally:
            os.close(descriptor)
        mounted = self._current()._by_id.get(facts[facts.index("mnt_id:") + 1])
        if not mounted:
            raise NoFileSystemError(f"{path} lies on no mounted file system")
        return mounted

    def of_device(self, number):
        """A file system may be mounted in several places. It is known by the first where all of it
        can be seen."""
        return self._current()._by_device.get(number)

    def has(self, mount_point):
        mounted = self._current()._by_id.values()
        return any(file_system.mount_point == mount_point for file_system in mounted)

    def _current(self):
        if self._changes.poll(0):
            self._read()
        return self

    def _read(self):
        self._file.seek(0)
        mounts = [_parse(line) for line in self._file]
        self._by_id = {identifier: file_system for identifier, _, file_system in mounts}
        # A later mount hides what was mounted in its place.
        on_top = {file_system.mount_point: file_system for _, _, file_system in mounts}
        mounts.sort(key=lambda mount: (on_top[mount[2].mount_point] is not mount[2],
                                       mount[1] != "/"))
        # Their number tells them, and the kernel gives it sooner than the mount of a path.
        mounted = Counter(file_system.numbers[0] for _, _, file_system in mounts)
        self._mounted_once = {file_system.numbers[0]: file_system for _, _, file_system in mounts
                              if mounted[file_system.numbers[0]] == 1}
        self._by_device = {}
        for _, _, file_system in mounts:
            for number in filter(None, file_system.numbers):
                self._by_device.setdefault(number, file_system)


def _number_at(path):
    """That of the path's file system; None where root may not ask it."""
    try:
        device = os.stat(path).st_dev
    except OSError:
        return None
    return f"{os.major(device)}:{os.minor(device)}"


def _parse(line):
    # Only blanks separate fields: users may mount under names with other white space in them.
    mount, _, file_system = line.rstrip("\n").partition(" - ")
    identifier, _, number, root, mount_point, options = mount.split(" ")[:6]
    fs_type, device, settings = file_system.split(" ")[:3]
    device = _unescaped(device)
    if fs_type == "btrfs" and os.path.exists(device):
        # The table shows a number that is no device's.
        numbers = sysfs.devices_of_btrfs(sysfs.number_of(device))
    elif fs_type in ("ext3", "ext4"):
        numbers = [number, *_journal_device(number)]
    else:
        numbers = [number, *_other_devices(settings)]
    return identifier, root, FileSystem(device, fs_type, _unescaped(mount_point), numbers, options)


def _other_devices(settings):
    """Where XFS has its log or its real-time files on devices of their own."""
    for setting in settings.split(","):
        name, _, device = setting.partition("=")
        if name in ("logdev", "rtdev"):
            device = _unescaped(device)
            yield sysfs.number_of(device) if os.path.exists(device) else None


def _journal_device(number):
    """Where ext3 or ext4 has its journal on a device of its own, which only the disk tells."""
    try:
        with open(sysfs.path_of(number), "rb", buffering=0) as device:
            device.seek(JOURNAL_DEVICE)
            journal = int.from_bytes(device.read(4), "little")
    except OSError:
        return
    if journal:
        yield f"{os.major(journal)}:{os.minor(journal)}"


def _unescaped(text):
    """Blanks and backslashes stand in the table as a backslash and three octal digits."""
    first, *others = text.split("\\")
    return first + "".join(chr(int(other[:3], 8)) + other[3:] for other in others)
