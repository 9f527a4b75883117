"""Generates cities of any age, for rivals, campaign maps and the stored players of scenarios.

    City(age=6, fullness=0.7, lag=1, seed=3).records()     the entities as they are saved (docs/city-record.md)

The town hall, the storages and some of the defences stand inside a ring of walls; everything else is mixed around it.
The same arguments always give the same city.
"""
import functools
import itertools
import json
import math
import pathlib
import random
import sys
import xml.etree.ElementTree as xml

ROOT = pathlib.Path(__file__).resolve().parents[2]
sys.dont_write_bytecode = sys.pycache_prefix is None  # not beside the sources
sys.path.insert(0, str(ROOT / "tools/balance"))
from balance import KINDS
from roster import TROOPS
from training import is_researched

REACH = 21  # cells from the middle that can be built on
SPAWNERS = ("debrisSpawner", "huntableSpawner", "goodySpawner")
NOT_BUILDINGS = ("road", "wall", "gate_base", *SPAWNERS)
EDGE_PLANTS = ("tree", "tree_pine", "tree_birch", "rock", "tree_maple", "tree", "tree_pine", "tree_birch")
RESOURCES = ("GOLD", "FOOD", "OIL")


@functools.cache
def definitions():
    """The entity elements of the configuration, by kind."""
    texts = (file.read_bytes() for file in sorted((ROOT / "data/config").rglob("*.xml")))
    return {entity.get("id"): entity for text in texts if b"<components" in text
            for entity in xml.fromstring(text).iter("entity") if entity.find("components") is not None}


@functools.cache
def size_of(kind):
    body = definitions()[kind].find("components/component[@type='IsoBody']")
    return int(float(body.get("x"))), int(float(body.get("y")))


@functools.cache
def sum_of_levels(kind, level, deltas, name):
    """Sums what a building's levels up to this one have added to the named stat."""
    levels = definitions()[kind].findall(".//upgradeHelper//upgrade")[:level + 1]
    gains = (delta for each in levels for delta in each.findall(f"{deltas}/*"))
    return sum(int(delta.get("amount")) for delta in gains if delta.get("name") == name)


def room_of(kind, level, resource):
    """How much a building of this level holds."""
    return sum_of_levels(kind, level, "nonPersistentItemDeltas", f"MAX_{resource}")


def is_defence(kind):
    return kind.startswith(("tower_", "defen", "trap_", "cannon", "bastion"))


def distance(cell):
    """The distance from the middle of the town hall. Cells of equal distance form a ring with rounded corners."""
    return (abs(cell[0] - .5) ** 4 + abs(cell[1] - .5) ** 4) ** .25


def ring(radius):
    """The cells of a closed wall around the middle: 8 × radius - 4 of them, in order."""
    sides = range(1 - radius, radius + 1)
    cells = {cell for edge in (1 - radius, radius) for along in sides for cell in ((edge, along), (along, edge))}
    return sorted(cells, key=lambda cell: math.atan2(cell[1] - .5, cell[0] - .5))


class City:
    """`fullness`: the share of the allowed copies that stand. `lag`: by how many levels they are behind. `stock`: how
    full the storages are, as a share or as amounts by resource. `counts` and `levels` override these for single kinds.
    With `only`, no other kinds than those of `counts` stand beside the town hall. `reach_of_wall`: how far from the
    middle the inner wall stands at most."""

    def __init__(self, age, fullness=1.0, lag=0, seed=0, stock=0.5, counts=None, levels=None, only=False,
                 reach_of_wall=12):
        self.age, self.lag, self.levels, self.only = age, lag, levels or {}, only
        self.taken, self.entities = set(), []
        self.random = random.Random(seed * 100 + age)
        self.cells = sorted(itertools.product(range(-REACH, REACH + 1), repeat=2), key=distance)
        allowed = {} if only else {name: math.ceil(kind.count(age) * fullness) for name, kind in KINDS.items()}
        self.counts = allowed | {"gate_base": 0} | (counts or {})

        self.put("town_hall", (-1, -1), self.levels.get("town_hall", age))
        walls = self.counts.get("wall", 0)
        radius = min((walls + 4) // 8, 6 if age < 5 else 9 if age < 11 else 12, reach_of_wall)
        inner_wall = ring(radius) if radius >= 3 else []
        self.behind_wall = [cell for cell in self.cells if inner_wall and 1 - radius < min(cell) and max(cell) < radius]
        for cell in inner_wall:
            self.put("wall", cell)
        spare_walls = walls - len(inner_wall)
        for cell in self.streets(radius + 1 if inner_wall else 6)[:self.counts.get("road", 0)]:
            self.put("road", cell)
        for kind in self.building_order():
            self.put_nearest(kind)
        outside = min(max(max(map(abs, cell)) for cell in self.taken) + 2, REACH)
        for cell in [cell for cell in ring(outside) if cell not in self.taken][:spare_walls if spare_walls >= 20 else 0]:
            self.put("wall", cell)
        for resource in RESOURCES:
            self.fill(resource, stock)

    def streets(self, radius):
        """A ring road, and four streets that lead out from it."""
        spokes = [cell for cell in self.cells if 0 in cell and max(abs(cell[0] - .5), abs(cell[1] - .5)) > radius]
        return ring(radius) + spokes[:4 * (2 + self.age // 2)]

    def building_order(self):
        """From the middle outwards. Small things come last and fill the gaps."""
        def rank(kind):
            if size_of(kind) == (1, 1):
                return 2
            stores = kind in KINDS and KINDS[kind].stores
            return self.random.uniform(*((0, .3) if stores else (0, .8) if is_defence(kind) else (.2, 1)))

        kinds = [kind for kind, count in self.counts.items() if kind not in NOT_BUILDINGS for _ in range(count)]
        area = sum(math.prod(size_of(kind)) for kind in kinds) + len(self.taken)
        if area > .7 * len(self.cells):  # a crowded city has room only if the large buildings come first
            return sorted(kinds, key=lambda kind: rank(kind) - math.prod(size_of(kind)) / 12)
        return sorted(kinds, key=rank)

    def level_of(self, kind):
        highest = KINDS[kind].cap(self.age) if kind in KINDS else 1
        return self.levels.get(kind, max(1, highest - self.lag))

    def put(self, kind, corner, level=None, reach=REACH):
        """Returns the new record, or None where there is no room."""
        size = size_of(kind)
        cells = set(itertools.product(*(range(start, start + length) for start, length in zip(corner, size))))
        if cells & self.taken or max(map(max, cells), default=0) > reach or min(corner) < -reach:
            return None
        self.taken |= cells
        place = {f"position{axis}": start + max(0, length - 1) / 2 for axis, start, length in zip("XY", corner, size)} | {"positionZ": 0}
        if self.counts.get("command_post"):  # a city that takes part in wars stands there as it does at home
            place = place | {"world_war_layout0": place}
        data = {"statsHelper": {"level": self.level_of(kind) if level is None else level},
                "uniqueId": len(self.entities) + 1}
        self.entities.append({"entityId": kind, "components": [{"componentType": "I2", "data": place},
                                                               {"componentType": "EntityController", "data": data}]})
        return self.entities[-1]

    def put_nearest(self, kind, level=None):
        """Puts the kind as near to the middle as there is room, and returns its record."""
        width, depth = size_of(kind)
        for x, y in self.cells:
            if (x, y) not in self.taken and (record := self.put(kind, (x - width // 2, y - depth // 2), level)):
                return record
        raise ValueError(f"a city of age {self.age} has no room for another {kind}")

    def plant(self, kinds, belt=4):
        """Puts groups of trees and rocks around the city. An army has room between them and the buildings, and in four
        lanes that lead there."""
        edge, reach = max(map(distance, self.taken)) + belt, REACH + 6
        free = [cell for cell in itertools.product(range(-reach, reach + 1), repeat=2) if distance(cell) > edge]
        self.random.shuffle(free)
        for x, y in free[:len(free) // 50]:
            for _ in range(self.random.randint(2, 7)):
                cell = x + self.random.randint(-2, 2), y + self.random.randint(-2, 2)
                if distance(cell) > edge and min(map(abs, cell)) > 2:
                    self.put(self.random.choice(kinds), cell, reach=reach)

    def grow_wild(self):
        """Adds what nobody builds: trees at the edge of the map, and what lets trees, animals and chests come."""
        edge = [cell for cell in ring(REACH + 2) if cell not in self.taken]
        if not self.only and not self.all("forest_template"):
            for kind, cell in zip(EDGE_PLANTS, self.random.sample(edge, len(EDGE_PLANTS))):
                self.put(kind, cell, 0, REACH + 2)
        for kind in SPAWNERS:
            if self.counts.get(kind, not self.only):
                self.put(kind, (0, 0), 0)

    def lay_ground(self, ground):
        """The ground of a city that doesn't stand on grass."""
        keeper = next(record for cell in reversed(self.cells) if (record := self.put("tilesetter", cell)))
        data_of(keeper)["tilesetHelper"] = {"m_tileset": ground}

    def fill(self, resource, stock):
        stores = [record for record in self.entities
                  if record["entityId"] == "town_hall" or getattr(KINDS.get(record["entityId"]), "stores", "") == resource]
        rooms = [room_of(record["entityId"], stats_of(record)["level"], resource) for record in stores]
        left = stock.get(resource, sum(rooms) // 2) if isinstance(stock, dict) else int(sum(rooms) * stock)
        if left > sum(rooms):
            raise ValueError(f"the storages hold {sum(rooms)} {resource}, not {left}")
        for index, (record, room) in enumerate(zip(stores, rooms)):
            if room:
                stats_of(record)[resource] = amount = min(room, -(-left * room // sum(rooms[index:])))
                left -= amount

    def open_ground(self):
        """Where troops can land behind the inner wall: buildings keep them off the cells around them."""
        closed = set()
        for record in self.entities:
            tags = {tag.get("value") for tag in definitions()[record["entityId"]].findall("components/component[@type='Tag']//tag")}
            if tags & {"building", "no_troops_zone"} and "caravan" not in tags:
                body, (width, depth) = record["components"][0]["data"], size_of(record["entityId"])
                closed |= {cell for cell in self.behind_wall if abs(cell[0] - body["positionX"]) <= (width + 1) / 2
                           and abs(cell[1] - body["positionY"]) <= (depth + 1) / 2}
        return [cell for cell in self.behind_wall if cell not in closed]

    def all(self, kind):
        return [record for record in self.entities if record["entityId"] == kind]

    def records(self):
        return self.entities

    def state(self):
        """The whole of a map: the player's record and the entities."""
        state = json.loads((ROOT / "data/maps/startingmap.txt").read_text())
        state["player"]["attribs"] |= {"AGE": str(self.age), "road_level": str(self.level_of("road"))}
        state["player"]["stats"] = {stat: amount for stat, amount in state["player"]["stats"].items()
                                    if stat not in RESOURCES}
        state["player"]["stats"] |= {f"{kind}_unlocked": 1 for kind in self.researched()}
        state["player"]["stats"]["STAT_MAP_EXPANSION"] = 1  # without forests
        return state | {"entities": self.entities}

    def player_level(self):
        """What the buildings' experience leads to (PlayerLevels.h)."""
        left = sum(sum_of_levels(record["entityId"], stats_of(record)["level"], "nonPersistentPlayerDeltas", "XP")
                   for record in self.entities)
        level, step = 1, 100
        while left >= step:
            left, level, step = left - step, level + 1, step + 105
        return level

    def researched(self):
        """The troops that a city of this age has unlocked in its armory."""
        return [kind for kind, troop in TROOPS.items() if is_researched(kind, KINDS) and troop.levels[0][0] <= self.age]


def data_of(record):
    """What an entity's helpers have saved."""
    return next(part["data"] for part in record["components"] if part["componentType"] == "EntityController")


def stats_of(record):
    return data_of(record).setdefault("statsHelper", {})
