"""Block devices as the kernel shows them in sysfs. Each is known by its number, "major:minor"."""

import glob
import os
import stat

from nqf.host import files, vpd
from nqf.host.errors import CannotOpenDeviceError
from nqf.host.facts import Device, Inquiry
from nqf.host.memory import kept

SYSFS = "/sys"
CD_ROM = "11"  # the major number of all such drives
MULTIPATH = "mpath-"


def number_of(path):
    try:
        status = os.stat(path)
    except OSError as error:
        raise CannotOpenDeviceError(f"{path}: {error.strerror}") from error
    if not stat.S_ISBLK(status.st_mode):
        raise CannotOpenDeviceError(f"{path} is no block device")
    return f"{os.major(status.st_rdev)}:{os.minor(status.st_rdev)}"


@kept
def known_number_of(path):
    """For what LVM and the disks tell; the table of mounts needs the number of now."""
    return number_of(path)


def disks():
    numbers = [_read(f"{SYSFS}/block/{name}/dev") for name in sorted(os.listdir(f"{SYSFS}/block"))]
    return [_disk(number) for number in numbers if number and _is_disk(number)]


@kept
def disks_under(path):
    """The disks on which a device lies, whatever stands between: one below a partition, several
    below a software RAID. It fails when one of them cannot be found."""
    return [_disk(number) for number in dict.fromkeys(_disks_below(known_number_of(path)))]


def whole_devices_under(number):
    """The device, and each that it shows as a whole, such as the one under an encrypted device."""
    while number:
        yield number
        slaves = _neighbours(number, "slaves") if _is_whole_mapping(number) else []
        number = slaves[0] if len(slaves) == 1 else None


def devices_over(number, below=()):
    """The device, and all that stand on it, but not what stands on those below which to stay."""
    yield number
    for user in users_of(number) if number not in below else []:
        yield from devices_over(user, below)


def users_of(number):
    """What stands directly on the device: its partitions, and the devices made of it. A RAID that is
    stopped has no size, and leaves its members as they are."""
    made = [user for user in _neighbours(number, "holders")
            if _read(f"{_directory(user)}/size") != "0"]
    return made + _kernel_partitions(number)


def devices_of_btrfs(number):
    """The devices over which btrfs has spread the file system that this one belongs to; None stands
    for each that is missing."""
    for directory in glob.glob(f"{SYSFS}/fs/btrfs/*/devices"):
        numbers = [_read(f"{directory}/{name}/dev") for name in sorted(os.listdir(directory))]
        if number in numbers:
            states = map(_read, glob.glob(f"{directory}/../devinfo/*/missing"))
            return numbers + [None for state in states if state != "0"]
    return [number]


@kept
def inquire(disk):
    """What the disk tells of itself. Disks without SCSI have a model and a serial number too."""
    directory = _directory(paths_to(disk)[0])
    return Inquiry(
        product=_read(f"{directory}/device/model")
        or os.path.basename(_target(f"{directory}/device/subsystem")),
        unit_serial=lambda: _unit_serial(directory),
        volume_serial=_volume_serial(directory) or None)


@kept
def _unit_serial(directory):
    page_80 = _read_bytes(f"{directory}/device/vpd_pg80")
    return (vpd.unit_serial(page_80) or _read(f"{directory}/device/serial")
            or _read(f"{directory}/serial") or None)


@kept
def _volume_serial(directory):
    """No other LUN in the world has it, but not every disk tells it."""
    page_83 = _read_bytes(f"{directory}/device/vpd_pg83")
    return vpd.volume_serial(page_83) or _read(f"{directory}/wwid")


@kept
def disks_of_lun(disk, volumes):
    """The numbers of all disks that lead to its LUN; a multipath map stands for those it joins. What
    is known to be a logical volume is not looked at."""
    paths_by_serial, maps = _luns(volumes)
    paths = paths_by_serial.get(inquire(disk).volume_serial, [disk.number])
    return list(dict.fromkeys(maps.get(path, path) for path in sorted(paths, key=path_of)))


@kept
def _luns(volumes):
    """The numbers of the disks that lead to each LUN, and the multipath maps over them."""
    paths_by_serial, maps = {}, {}
    for number in set(_entries(f"{SYSFS}/dev/block")) - volumes:
        if "device" in _entries(_directory(number)):
            paths_by_serial.setdefault(_volume_serial(_directory(number)), []).append(number)
        elif _is_multipath(number):
            maps.update(dict.fromkeys(_neighbours(number, "slaves"), number))
    paths_by_serial.pop("", None)
    return paths_by_serial, maps


def paths_to(disk):
    """The disks through which a multipath map reaches its LUN; any other disk is its own path."""
    return _neighbours(disk.number, "slaves") if _is_multipath(disk.number) else [disk.number]


def disk_and_partitions(number):
    return [number, *(partition.number for partition in _disk(number).partitions)]


def has_users(disk):
    """Whether other block devices stand on the disk or its partitions."""
    own = disk_and_partitions(disk.number)
    return any(user not in own for number in own for user in _neighbours(number, "holders"))


def remove(number):
    with open(f"{_directory(number)}/device/delete", "w", encoding="ascii") as delete:
        delete.write("1")


def scan_for_disks():
    hosts = f"{SYSFS}/class/scsi_host"
    for host in _entries(hosts):
        with open(f"{hosts}/{host}/scan", "w", encoding="ascii") as scan:
            scan.write("- - -")


@kept
def _directory(number):
    """Its last part is the kernel's own name for the device."""
    return _target(f"{SYSFS}/dev/block/{number}")


def _target(link):
    """Where the link leads; the path itself where there is no link."""
    try:
        return os.path.join(os.path.dirname(link), os.readlink(link))
    except OSError:
        return link


@kept
def _entries(directory):
    try:
        return sorted(os.listdir(directory))
    except FileNotFoundError:
        return []


def _read_bytes(path):
    """Empty for an attribute that the device lacks, or that it does not tell when it is asked."""
    try:
        return files.read(path)
    except OSError:
        return b""


@kept
def _read(path):
    return os.fsdecode(_read_bytes(path)).strip()


def _mapping(number, attribute):
    """What the device mapper tells of a device that is its own; empty for any other."""
    directory = _directory(number)
    return _read(f"{directory}/dm/{attribute}") if "dm" in _entries(directory) else ""


def _is_multipath(number):
    return _mapping(number, "uuid").startswith(MULTIPATH)


def _is_whole_mapping(number):
    return ("dm" in _entries(_directory(number))
            and not _mapping(number, "uuid").startswith("part"))


def _is_disk(number):
    directory = _directory(number)
    entries = _entries(directory)
    if "partition" in entries:
        return False
    if "device" in entries and _read(f"{directory}/size") != "0":
        return number.partition(":")[0] != CD_ROM
    return _is_multipath(number) and _neighbours(number, "slaves") != []


def _neighbours(number, relation):
    """The devices that stand on this one, its holders, or those that it stands on, its slaves."""
    directory = f"{_directory(number)}/{relation}"
    return [_read(f"{directory}/{name}/dev") for name in _entries(directory)]


def _kernel_partitions(number):
    directory = _directory(number)
    name = os.path.basename(directory)
    return [_read(f"{directory}/{entry}/dev") for entry in _entries(directory)
            if entry.startswith(name)]


def _disks_below(number):
    if _is_disk(number):
        return [number]
    directory = _directory(number)
    if "partition" in _entries(directory):
        return _disks_below(_read(f"{directory}/../dev"))
    under = _neighbours(number, "slaves")
    if not under:
        raise CannotOpenDeviceError(f"{path_of(number)} lies on no disk that is known")
    if _read(f"{directory}/md/degraded") not in ("", "0"):
        raise CannotOpenDeviceError(f"the RAID {path_of(number)} is degraded")
    if _mapping(number, "uuid").startswith("LVM-"):
        # A snapshot of these disks would copy another volume group as well.
        raise CannotOpenDeviceError(f"{path_of(number)} is a logical volume itself")
    return [disk for device in under for disk in _disks_below(device)]


@kept
def _disk(number):
    if _is_multipath(number):
        parts = [holder for holder in _neighbours(number, "holders")
                 if _mapping(holder, "uuid").startswith("part")]
    else:
        parts = _kernel_partitions(number)
    parts.sort(key=lambda part: int(part.partition(":")[2]))
    return Device(path_of(number), number, [Device(path_of(part), part) for part in parts])


def path_of(number):
    mapped = _mapping(number, "name")
    name = os.path.basename(_directory(number))
    return f"/dev/mapper/{mapped}" if mapped else f"/dev/{name.replace('!', '/')}"


def character_path(disk):
    """The device that takes SCSI commands for a disk; empty where it has none."""
    names = _entries(f"{_directory(disk.number)}/device/scsi_generic")
    return f"/dev/{names[0]}" if names else ""
