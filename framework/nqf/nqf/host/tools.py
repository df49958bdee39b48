"""Runs the tools of lvm2, util-linux and coreutils.

They may run with root's rights for another user, so neither their place nor their environment comes
from that user.
"""

import os
import subprocess

from nqf.host.errors import CommandFailedError
from nqf.lib.nqflog import log

DIRECTORIES = ["/usr/sbin", "/usr/bin", "/sbin", "/bin"]


def exists(name):
    return any(os.path.exists(os.path.join(directory, name)) for directory in DIRECTORIES)


def output(*command, accept=(0,), needed=""):
    """What the tool prints. It fails with an exit code that is not accepted, and when the needed
    text is missing."""
    log(" ".join(command))
    environment = {"PATH": ":".join(DIRECTORIES), "LC_ALL": "C"}
    done = subprocess.run(command, env=environment, stdin=subprocess.DEVNULL, capture_output=True,
                          encoding="utf-8", errors="surrogateescape")
    if done.returncode not in accept or needed not in done.stdout:
        raise CommandFailedError(f"{command[0]}: {done.stderr.strip()}")
    return done.stdout
