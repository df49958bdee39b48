"""Names each include that leads up into a higher room.

The arguments are the rooms, lowest first; rooms with a comma between them are one layer.
"""
import pathlib
import re
import sys

height = {room: layer for layer, rooms in enumerate(sys.argv[1:]) for room in rooms.split(",")}
faults = 0
for room in height:
    for source in sorted(pathlib.Path(room).glob("*.*")):
        for number, line in enumerate(source.read_text().splitlines(), 1):
            include = re.match(r'#include "(.+)/', line)
            if include and height.get(include[1], 0) > height[room]:
                print(f"{source}:{number}: {include[1]} lies above {room}")
                faults += 1
sys.exit(faults > 0)
