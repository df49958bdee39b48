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
    try:
        done = subprocess.run(command, env=environment, stdin=subprocess.DEVNULL,
                              capture_output=True, encoding="utf-8", errors="surrogateescape")
    except OSError as error:
        raise CommandFailedError(f"{command[0]}: {error.strerror}") from error
    if done.returncode not in accept or needed not in done.stdout:
        reason = done.stderr.strip() or f"return code {done.returncode}"
        raise CommandFailedError(f"{command[0]}: {reason}")
    return done.stdout
