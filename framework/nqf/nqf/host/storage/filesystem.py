"""Questions about mount points."""

import os

from nqf.host import host


def is_mount_point_in_use(path):
    return host().is_mount_point(os.path.normpath(os.fsdecode(path)))
