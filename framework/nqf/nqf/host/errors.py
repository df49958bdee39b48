"""What can go wrong with a host's storage. Callers tell the cases apart by the classes' names."""


class CannotOpenDeviceError(IOError):
    """There is no such disk, or it does not answer."""


class CommandFailedError(Exception):
    """A system tool refused; the text is what it said."""


class DescriptionError(Exception):
    """The description of the host is wrong."""


class DeviceInUseError(Exception):
    """A device cannot be removed while something lies on it."""


class LunInfoUnknownDevice(Exception):
    """The device does not tell its storage product or serial number."""


class NoFileSystemError(Exception):
    """The path or the logical volume has no file system."""


class NoLogicalVolumeError(Exception):
    """The file system lies on no logical volume."""


class OtherDataNoFileSystemError(NoFileSystemError):
    """The logical volume has no file system, but is not empty; the text says what it holds."""


class PartlyNoLogicalVolumeError(NoLogicalVolumeError):
    """The devices of the file system do not all lie in one volume group."""


class PhysicalVolumeNotFoundInAnyVolumeManagerError(Exception):
    """The device is no physical volume."""


class UnknownVolumeGroupError(Exception):
    """No volume group has this name."""


class UnknownVolumeManagerError(Exception):
    """LVM is the one volume manager."""
