"""Reads a LUN's vital product data: the pages on which a SCSI device tells who it is."""

HEADER = 4

# What a designator on page 0x83 names, and how: the LUN itself, by a name unique in the world.
EUI_64 = 0x02
NAA = 0x03


def unit_serial(page):
    """The serial number on page 0x80."""
    return page[HEADER:].decode("ascii", "replace").strip("\0")


def volume_serial(page):
    """The LUN's longest unique name on page 0x83, in hexadecimal digits; None when it has none."""
    names = {}
    position = HEADER
    while position + HEADER <= len(page):
        kind, length = page[position + 1] & 0x3F, page[position + 3]
        position += HEADER
        names[kind] = max(names.get(kind, ""), page[position:position + length].hex(), key=len)
        position += length
    return names.get(NAA) or names.get(EUI_64)
