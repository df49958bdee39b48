"""The storage framework: from a path to its file system, logical volume, volume group and disks.

`nqf.host.storage` answers the storage adapter. Texts come in and go out as byte strings.
"""
