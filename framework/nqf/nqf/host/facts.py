"""What a host knows of its storage. Whoever changes the host changes its facts as well."""


class Device:
    """A block device: a disk with its partitions, or one of these. `number` is "major:minor"."""

    def __init__(self, path, number, partitions=()):
        self.path = path
        self.number = number
        self.partitions = list(partitions)


class Inquiry:
    """A LUN's answers to a SCSI inquiry; a serial number that the device does not tell is None. The
    unit's is a function, because few products are known by it."""

    def __init__(self, product, unit_serial, volume_serial):
        self.product = product
        self.unit_serial = unit_serial
        self.volume_serial = volume_serial


class PhysicalVolume:
    """A device given to LVM; its group is None until it joins one."""

    def __init__(self, path, identifier, group=None):
        self.path = path
        self.identifier = identifier
        self.group = group
        if group:
            group.devices.append(path)


class Group:
    """A volume group. An exported one is known but not imported."""

    def __init__(self, name, imported=True, metadata=None):
        self.name = name
        self.imported = imported
        self.metadata = metadata or {}
        self.devices = []  # the paths of its physical volumes
        self.volumes = {}  # by name


class Volume:
    """A logical volume. `number` is that of its block device, which only an active one has, and
    `origin` the name of the volume of which it is a snapshot."""

    def __init__(self, group, name, active=True, number=None, origin=None):
        self.group = group
        self.name = name
        self.active = active
        self.number = number
        self.origin = origin

    @property
    def path(self):
        return f"/dev/{self.group.name}/{self.name}"


class FileSystem:
    """A file system on a device; `mount_point` is None while it is not mounted. `numbers` are those
    of all devices that hold it. Without `has_files` it is something else that holds data, such as
    swap space."""

    def __init__(self, device, fs_type, mount_point=None, numbers=(), options="", has_files=True):
        self.device = device
        self.fs_type = fs_type
        self.mount_point = mount_point
        self.numbers = numbers
        self.options = options
        self.has_files = has_files
