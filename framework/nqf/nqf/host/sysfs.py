"""Block devices as the kernel shows them in sysfs. Each is known by its number, "major:minor"."""

import contextlib
import functools
import glob
import os
import stat

from nqf.host import vpd
from nqf.host.errors import CannotOpenDeviceError
from nqf.host.facts import Device, Inquiry

SYSFS = "/sys"
CD_ROM = "5"


def refresh():
    """What devices have told is kept until then."""
    _read.cache_clear()


def number_of(path):
    try:
        status = os.stat(path)
    except OSError as error:
        raise CannotOpenDeviceError(f"{path}: {error.strerror}") from error
    if not stat.S_ISBLK(status.st_mode):
        raise CannotOpenDeviceError(f"{path} is no block device")
    return f"{os.major(status.st_rdev)}:{os.minor(status.st_rdev)}"


def disks():
    numbers = [_read(f"{SYSFS}/block/{name}/dev") for name in sorted(os.listdir(f"{SYSFS}/block"))]
    return [_disk(number) for number in numbers if number and _is_disk(number)]


def disks_under(path):
    """The disks on which a device lies, whatever stands between: one below a partition, several
    below a software RAID. It fails when one of them cannot be found."""
    return [_disk(number) for number in dict.fromkeys(_disks_below(number_of(path)))]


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
    """What stands directly on the device: its partitions, and the devices made of it."""
    return _neighbours(number, "holders") + [
        _read(f"{part}/dev") for part in _kernel_partitions(_directory(number))]


def devices_of_btrfs(number):
    """The devices over which btrfs has spread the file system that this one belongs to; None stands
    for each that is missing."""
    for directory in glob.glob(f"{SYSFS}/fs/btrfs/*/devices"):
        numbers = [_read(f"{directory}/{name}/dev") for name in sorted(os.listdir(directory))]
        if number in numbers:
            states = map(_read, glob.glob(f"{directory}/../devinfo/*/missing"))
            return numbers + [None for state in states if state != "0"]
    return [number]


def inquire(disk):
    """What the disk tells of itself. Disks without SCSI have a model and a serial number too."""
    directory = _directory(paths_to(disk)[0])
    bus = _name(f"{directory}/device/subsystem")
    page_80 = _read_bytes(f"{directory}/device/vpd_pg80")
    return Inquiry(
        product=_read(f"{directory}/device/model") or bus,
        unit_serial=vpd.unit_serial(page_80) or _read(f"{directory}/device/serial")
        or _read(f"{directory}/serial") or None,
        volume_serial=_volume_serial(directory) or None)


def _volume_serial(directory):
    """No other LUN in the world has it, but not every disk tells it."""
    page_83 = _read_bytes(f"{directory}/device/vpd_pg83")
    return vpd.volume_serial(page_83) or _read(f"{directory}/wwid")


def paths_by_serial():
    """The numbers of the disks that lead to each LUN, whether multipath joins them or not."""
    luns = {}
    for name in sorted(os.listdir(f"{SYSFS}/block")):
        directory = f"{SYSFS}/block/{name}"
        if os.path.exists(f"{directory}/device"):
            luns.setdefault(_volume_serial(directory), []).append(_read(f"{directory}/dev"))
    luns.pop("", None)
    return luns


def used_for(paths):
    """The multipath maps over these disks, or the disks themselves."""
    return list(dict.fromkeys(next(filter(_is_multipath, _neighbours(path, "holders")), path)
                              for path in paths))


def paths_to(disk):
    """The disks through which a multipath map reaches its LUN; any other disk is its own path."""
    return _neighbours(disk.number, "slaves") if _is_multipath(disk.number) else [disk.number]


def has_users(disk):
    """Whether other block devices stand on the disk or its partitions."""
    own = [disk.number, *(partition.number for partition in disk.partitions)]
    return any(user not in own for number in own for user in _neighbours(number, "holders"))


def remove(number):
    with open(f"{_directory(number)}/device/delete", "w", encoding="ascii") as delete:
        delete.write("1")


def scan_for_disks():
    hosts = f"{SYSFS}/class/scsi_host"
    for host in _entries(hosts):
        with open(f"{hosts}/{host}/scan", "w", encoding="ascii") as scan:
            scan.write("- - -")


def _directory(number):
    return f"{SYSFS}/dev/block/{number}"


def _read_bytes(path):
    """Empty for an attribute that the device lacks, or that it does not tell when it is asked."""
    try:
        with open(path, "rb", buffering=0) as attribute:
            return attribute.read()
    except OSError:
        return b""


@functools.cache
def _read(path):
    return os.fsdecode(_read_bytes(path)).strip()


def _is_multipath(number):
    return _read(f"{_directory(number)}/dm/uuid").startswith("mpath-")


def _is_disk(number):
    directory = _directory(number)
    if os.path.exists(f"{directory}/partition"):
        return False
    is_device = os.path.exists(f"{directory}/device") and _read(f"{directory}/size") != "0"
    if is_device:
        return _read(f"{directory}/device/type") != CD_ROM
    return _is_multipath(number) and _neighbours(number, "slaves") != []


def _is_whole_mapping(number):
    uuid = f"{_directory(number)}/dm/uuid"
    return os.path.exists(uuid) and not _read(uuid).startswith("part")


def _neighbours(number, relation):
    """The devices that stand on this one, its holders, or those that it stands on, its slaves."""
    directory = f"{_directory(number)}/{relation}"
    return [_read(f"{directory}/{name}/dev") for name in _entries(directory)]


def _disks_below(number):
    if _is_disk(number):
        return [number]
    directory = _directory(number)
    if os.path.exists(f"{directory}/partition"):
        return _disks_below(_read(f"{directory}/../dev"))
    under = _neighbours(number, "slaves")
    if not under:
        raise CannotOpenDeviceError(f"{_path(directory)} lies on no disk that is known")
    if _read(f"{directory}/md/degraded") not in ("", "0"):
        raise CannotOpenDeviceError(f"the RAID {_path(directory)} is degraded")
    if _read(f"{directory}/dm/uuid").startswith("LVM-"):
        # A snapshot of these disks would copy another volume group as well.
        raise CannotOpenDeviceError(f"{_path(directory)} is a logical volume itself")
    return [disk for device in under for disk in _disks_below(device)]


def _disk(number):
    directory = _directory(number)
    if _is_multipath(number):
        holders = f"{directory}/holders"
        parts = [f"{holders}/{name}" for name in os.listdir(holders)
                 if _read(f"{holders}/{name}/dm/uuid").startswith("part")]
    else:
        parts = _kernel_partitions(directory)
    partitions = [Device(_path(part), _read(f"{part}/dev")) for part in parts]
    partitions.sort(key=lambda part: int(part.number.partition(":")[2]))
    return Device(_path(directory), number, _character_path(directory), partitions)


def _kernel_partitions(directory):
    name = _name(directory)
    return [f"{directory}/{entry}" for entry in _entries(directory) if entry.startswith(name)]


def path_of(number):
    return _path(_directory(number))


def _path(directory):
    mapped = _read(f"{directory}/dm/name")
    return f"/dev/mapper/{mapped}" if mapped else f"/dev/{_name(directory).replace('!', '/')}"


def _name(directory):
    """The kernel's, whatever link leads there."""
    with contextlib.suppress(OSError):
        directory = os.readlink(directory)
    return os.path.basename(directory)


def _entries(directory):
    try:
        return sorted(os.listdir(directory))
    except FileNotFoundError:
        return []


def _character_path(directory):
    """The device that takes SCSI commands for a disk, where it has one."""
    generic = f"{directory}/device/scsi_generic"
    names = _entries(generic)
    return f"/dev/{names[0]}" if names else ""
