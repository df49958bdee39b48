"""Block devices as the kernel shows them in sysfs. Each is known by its number, "major:minor"."""

import os
import stat

from nqf.host import vpd
from nqf.host.errors import CannotOpenDeviceError
from nqf.host.facts import Device, Inquiry

SYSFS = "/sys"
CD_ROM = "5"


def number_of(path):
    status = os.stat(path)
    if not stat.S_ISBLK(status.st_mode):
        raise CannotOpenDeviceError(f"{path} is no block device")
    return f"{os.major(status.st_rdev)}:{os.minor(status.st_rdev)}"


def disks():
    numbers = [_read(f"{SYSFS}/block/{name}/dev") for name in sorted(os.listdir(f"{SYSFS}/block"))]
    return [_disk(number) for number in numbers if number and _is_disk(number)]


def disk_under(path):
    """The disk that a device is, or that it is a part of. A software RAID stands for its disks."""
    numbers = list(_down_from(number_of(path)))
    return _disk(next(filter(_is_disk, numbers), numbers[-1]))


def inquire(disk):
    """What the disk tells of itself. Disks without SCSI have a model and a serial number too."""
    directory = next((directory for directory in map(_directory, _down_from(disk.number))
                      if os.path.exists(f"{directory}/device")), None)
    if not directory:
        return Inquiry(product="virtual", unit_serial=None, volume_serial=None)
    bus = os.path.basename(os.path.realpath(f"{directory}/device/subsystem"))
    page_80 = _read_bytes(f"{directory}/device/vpd_pg80")
    page_83 = _read_bytes(f"{directory}/device/vpd_pg83")
    return Inquiry(
        product=_read(f"{directory}/device/model") or bus,
        unit_serial=vpd.unit_serial(page_80) or _read(f"{directory}/device/serial")
        or _read(f"{directory}/serial") or None,
        volume_serial=vpd.volume_serial(page_83) or _read(f"{directory}/wwid") or None)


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
    for host in os.listdir(hosts) if os.path.exists(hosts) else []:
        with open(f"{hosts}/{host}/scan", "w", encoding="ascii") as scan:
            scan.write("- - -")


def _directory(number):
    return f"{SYSFS}/dev/block/{number}"


def _read_bytes(path):
    """Empty for an attribute that the device lacks, or that it does not tell when it is asked."""
    try:
        with open(path, "rb") as attribute:
            return attribute.read()
    except OSError:
        return b""


def _read(path):
    return os.fsdecode(_read_bytes(path)).strip()


def _is_multipath(number):
    return _read(f"{_directory(number)}/dm/uuid").startswith("mpath-")


def _is_disk(number):
    directory = _directory(number)
    if os.path.exists(f"{directory}/partition"):
        return False
    is_device = os.path.exists(f"{directory}/device") and _read(f"{directory}/size") != "0"
    return is_device and _read(f"{directory}/device/type") != CD_ROM or _is_multipath(number)


def _neighbours(number, relation):
    """The devices that stand on this one, its holders, or those that it stands on, its slaves."""
    directory = f"{_directory(number)}/{relation}"
    names = sorted(os.listdir(directory)) if os.path.exists(directory) else []
    return [_read(f"{directory}/{name}/dev") for name in names]


def _down_from(number):
    """The device and what lies under it, as long as that is one thing: the whole disk under a
    partition, the one device under a mapping, or the LUN to which several paths lead."""
    while number:
        yield number
        directory = _directory(number)
        if os.path.exists(f"{directory}/partition"):
            number = _read(f"{directory}/../dev")
        else:
            slaves = _neighbours(number, "slaves")
            number = slaves[0] if len(slaves) == 1 or slaves and _is_multipath(number) else None


def _disk(number):
    directory = _directory(number)
    if _is_multipath(number):
        holders = f"{directory}/holders"
        parts = [f"{holders}/{name}" for name in os.listdir(holders)
                 if _read(f"{holders}/{name}/dm/uuid").startswith("part")]
    else:
        name = os.path.basename(os.path.realpath(directory))
        parts = [f"{directory}/{entry}" for entry in os.listdir(directory)
                 if entry.startswith(name)]
    partitions = [Device(_path(part), _read(f"{part}/dev")) for part in parts]
    partitions.sort(key=lambda part: int(part.number.partition(":")[2]))
    return Device(_path(directory), number, _character_path(directory), partitions)


def _path(directory):
    mapped = _read(f"{directory}/dm/name")
    name = os.path.basename(os.path.realpath(directory)).replace("!", "/")
    return f"/dev/mapper/{mapped}" if mapped else f"/dev/{name}"


def _character_path(directory):
    """The device that takes SCSI commands for a disk, where it has one."""
    generic = f"{directory}/device/scsi_generic"
    names = os.listdir(generic) if os.path.exists(generic) else []
    return f"/dev/{names[0]}" if names else ""
