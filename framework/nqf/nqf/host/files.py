"""The small files by which the kernel answers."""

import os

PAGE = 4096  # the kernel may give no more at once


def read(path):
    """Python's own file objects ask the kernel three times as much."""
    file = os.open(path, os.O_RDONLY)
    try:
        pages = [os.read(file, PAGE)]
        while len(pages[-1]) == PAGE:
            pages.append(os.read(file, PAGE))
        return b"".join(pages)
    finally:
        os.close(file)
