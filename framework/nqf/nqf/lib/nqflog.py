"""The framework's own log: every question to the host and every command that changes it."""

import os

_logger = None


def configure_to_file(path, level):
    """From now on writes messages of this level and above (10 is everything) to the file."""
    import logging  # takes longer to load than most questions take to answer

    global _logger
    path = os.fsdecode(path)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    logging.basicConfig(filename=path, level=level, format="%(asctime)s %(message)s", force=True)
    _logger = logging.getLogger()


def log(message):
    if _logger:
        _logger.debug(message)
