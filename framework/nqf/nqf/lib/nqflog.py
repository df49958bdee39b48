"""The framework's own log: every question to the host and every command that changes it."""

import os
import stat

_logger = None


def _open(path):
    """Others may have put something there: only a plain file of this user will do, and no link. The
    directory may be a link of root's or of this user."""
    is_own = os.lstat(os.path.dirname(path)).st_uid in (0, os.geteuid())
    directory = os.open(os.path.dirname(path), os.O_DIRECTORY | (0 if is_own else os.O_NOFOLLOW))
    try:
        file = open(os.path.basename(path), "a", encoding="utf-8", errors="backslashreplace",
                    opener=lambda name, flags: os.open(
                        name, flags | os.O_NOFOLLOW | os.O_NONBLOCK, 0o644, dir_fd=directory))
    finally:
        os.close(directory)
    status = os.fstat(file.fileno())
    if not stat.S_ISREG(status.st_mode) or status.st_uid != os.geteuid() or status.st_nlink != 1:
        file.close()
        raise PermissionError(f"{path} is no plain file of this user")
    return file


def configure_to_file(path, level):
    """From now on writes messages of this level and above (10 is everything) to the file."""
    import logging  # takes longer to load than most questions take to answer

    global _logger
    path = os.fsdecode(path)
    # Beside a program that lends the rights of root, nobody else may change anything.
    os.makedirs(os.path.dirname(path), 0o755, exist_ok=True)
    logging.basicConfig(stream=_open(path), level=level, format="%(asctime)s %(message)s",
                        force=True)
    _logger = logging.getLogger()


def log(message):
    if _logger:
        _logger.debug(message)
