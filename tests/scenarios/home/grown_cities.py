"""Cities of several ages, with all that their age allows, come up without an error. Pictures of them stay in cities/ of
the build folder, to be looked at.

grown_cities.py PLAY [AGE …]
"""
import os
import pathlib
import sys
import tempfile

from city import ROOT, City
from stored import play

pictures = pathlib.Path(os.environ.get("CITYGAME_BUILD", ROOT / "build/development")) / "cities"
pictures.mkdir(exist_ok=True)
for age in map(int, sys.argv[2:] or (3, 9, 16)):
    city = City(age)
    counts = {kind: len(city.all(kind)) for kind in ("house", "food_mine", "road", "wall")}
    counts["wall"] += len(city.all("gate_base")) + len(city.all("bastion"))  # they have the tag too
    stands = "".join(f"expect entities {kind} = {count}\n" for kind, count in counts.items())
    with tempfile.TemporaryDirectory() as folder:
        play(pathlib.Path(folder), f"""start age={age}
            {stands}
            pinch 0.5
            wait 12
            shot {pictures}/age_{age:02}.png
            pinch 2.4
            wait 1
            shot {pictures}/age_{age:02}_close.png
            expect log error none
            expect log severe none
            """)
