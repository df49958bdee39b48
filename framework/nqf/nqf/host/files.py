"""The small files by which the kernel answers."""

import os

PAGE = 4096  # none that we read is longer


def read(path):
    """Python's own file objects ask the kernel three times as much."""
    file = os.open(path, os.O_RDONLY)
    try:
        return os.read(file, PAGE)
    finally:
        os.close(file)
