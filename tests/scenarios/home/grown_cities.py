#!/usr/bin/env python3
"""Cities of several ages, with all that their age allows: they come up without an error, and again after a restart.
Pictures of them stay in cities/ of the build folder, to be looked at.

grown_cities.py PLAY [AGE …]
"""
import itertools
import json
import os
import pathlib
import re
import subprocess
import sys
import tempfile

ROOT = pathlib.Path(__file__).resolve().parents[3]
sys.dont_write_bytecode = True
sys.path.insert(0, str(ROOT / "tools/balance"))
from balance import ENTITIES, KINDS

REACH = 21  # cells from the middle that can be built on
STREETS = (-19, -11, -3, 4, 12, 20)
CELLS = sorted(itertools.product(range(-REACH, REACH + 1), repeat=2), key=lambda cell: abs(cell[0] - .5) ** 3 + abs(cell[1] - .5) ** 3)


def size_of(kind):
    return int(re.search(r'type="IsoBody" x="(\d+)"', (ENTITIES / f"{kind}.xml").read_text())[1])


class City:
    def __init__(self, age):
        self.age, self.taken, self.entities = age, set(), []
        self.put("town_hall", age, (-1, -1))
        streets = [cell for cell in CELLS if cell[0] in STREETS or cell[1] in STREETS]
        self.put_all("road", streets)
        # A kind after the other, round by round: so they are mixed as in a city that has grown.
        buildings = [name for name, kind in KINDS.items() if not kind.instant and not kind.together]
        for copy in range(max(KINDS[name].count(age) for name in buildings)):
            for name in buildings:
                if copy < KINDS[name].count(age):
                    self.put_first(name, KINDS[name].cap(age), CELLS)
        ring = min(max(max(abs(x), abs(y)) for x, y in self.taken) + 1, REACH)
        self.put_all("wall", sorted(cell for cell in CELLS if max(map(abs, cell)) == ring)[::-1])

    def put(self, kind, level, corner):
        size = size_of(kind)
        cells = set(itertools.product(*(range(start, start + size) for start in corner)))
        if cells & self.taken or max(corner) + size > REACH + 1:
            return False
        self.taken |= cells
        place = {f"position{axis}": start + (size - 1) / 2 for axis, start in zip("XY", corner)} | {"positionZ": 0}
        data = {"statsHelper": {"level": level}, "uniqueId": len(self.entities) + 1}
        self.entities.append({"entityId": kind, "components": [{"componentType": "I2", "data": place},
                                                               {"componentType": "EntityController", "data": data}]})
        return True

    def put_first(self, kind, level, places):
        if not any(self.put(kind, level, place) for place in places if place not in self.taken):
            sys.exit(f"Age {self.age} allows more than there is room for: {kind}")

    def put_all(self, kind, places):
        for place in places[:KINDS[kind].count(self.age)]:
            self.put(kind, KINDS[kind].cap(self.age), place)

    def map(self):
        start = json.loads((ROOT / "data/maps/startingmap.txt").read_text())
        start["player"]["attribs"] = {"AGE": str(self.age), "road_level": str(KINDS["road"].cap(self.age))}
        return json.dumps(start | {"entities": self.entities})


def look_at(age, play, pictures):
    city = City(age)
    stands = "wait-for window LoadingWin closed 60\n" + "".join(
        f"expect entities {kind} = {sum(entity['entityId'] == kind for entity in city.entities)}\n"
        for kind in ("house", "food_mine", "road", "wall"))
    script = f"""{stands}restart
        {stands}wait-for window PickNameWin open 5
        wait 1
        tap nameInput
        type "Ada"
        tap PickNameWin/okButton
        wait 1
        tap DownloadBundleWin/confirmButton
        wait-for downloads done 600
        pinch 0.5
        wait 12
        shot {pictures}/age_{age:02}.png
        pinch 2.4
        wait 1
        shot {pictures}/age_{age:02}_close.png
        expect log error none
        expect log severe none
        """
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        maps = folder / "client/Assets/Resources"  # what lies here goes before the built-in map
        maps.mkdir(parents=True)
        (maps / "startingmap.txt").write_text(city.map())
        (folder / "script.txt").write_text(script)
        subprocess.run([play, "--headless", "--data", folder, "--script", folder / "script.txt"], check=True)


pictures = pathlib.Path(os.environ.get("CITYGAME_BUILD", ROOT / "build/development")) / "cities"
pictures.mkdir(exist_ok=True)
for age in map(int, sys.argv[2:] or (3, 9, 16)):
    look_at(age, sys.argv[1], pictures)
