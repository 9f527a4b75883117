"""Generates the opponents of players on a server with few others. The data builder runs it:

    opponents.py FOLDER OUTPUT

FOLDER holds maps.json (the campaigns' maps, as arguments of City, and their ground) and rivals.json (names, and how strong each rival of
an age is). OUTPUT gets one JSON map: "maps" and "cities" by their file names, and the list "rivals".
"""
import base64
import json
import pathlib
import sys
import xml.etree.ElementTree as xml

sys.dont_write_bytecode = True
from city import ROOT, City


# What grows around a city, by its ground; kinds that are named twice are more common.
PLANTS = {"default": ["tree", "tree", "tree_pine", "tree_pine", "tree_birch", "tree_maple", "rock"],
          "desert": ["tree_palm", "tree_palm", "rock"]}


def stored(city):
    state = city.state()
    return {"player": state["player"], "entities": state["entities"]}


def campaign_maps(folder):
    """Each map is checked against its dot: its storages must hold the loot. And its walls must keep troops out."""
    descriptions = json.loads((folder / "maps.json").read_text())
    maps = {}
    for dot in xml.parse(ROOT / "data/config/campaign/campaigns.xml").iter("dot"):
        if not (name := dot.get("mapFile")):
            continue
        if name not in descriptions:
            sys.exit(f"{folder / 'maps.json'}: expected an entry for the map {name}")
        loot = {"GOLD": 0, "FOOD": 0, "OIL": 0} | {item.get("name"): int(item.get("amount")) for item in dot.iter("resource")}
        try:
            description = dict(descriptions[name])
            ground = description.pop("ground", "default")
            city = City(**description, stock=loot)
            if gap := city.open_ground():
                raise ValueError(f"troops could land behind the wall, at {gap}: try another seed")
            city.plant(PLANTS[ground])
            if ground != "default":
                city.lay_ground(ground)
            maps[name] = stored(city)
        except ValueError as problem:
            sys.exit(f"{folder / 'maps.json'}: {name}: {problem}")
    return maps


def behind_walls(age, seed, **description):
    """The city with its widest ring of walls that leaves troops no place to land inside."""
    cities = (City(age, seed=seed, reach_of_wall=reach, **description) for reach in range(12, 1, -1))
    return next(city for city in cities if not city.open_ground())


def rivals(folder):
    """Returns the list for the server, and the cities by their keys."""
    plan = json.loads((folder / "rivals.json").read_text())
    listed, cities = [], {}
    for age, names in plan["names"].items():
        for seed, (name, strength) in enumerate(zip(names, plan["strengths"])):
            key = f"age{age}_{strength['id']}"
            city = behind_walls(int(age), seed + 1, **strength["city"] | plan["exceptions"].get(key, {}))
            cities[key] = stored(city)
            cities[key]["player"]["m_playerLevel"] = city.player_level()
            cities[key]["player"]["name64"] = base64.b64encode(name.encode()).decode().replace("+", "-")
            rating = strength["rating"] + plan["ratingPerAge"] * (int(age) - plan["firstAge"])
            listed.append({"key": key, "name": name, "age": int(age), "rating": rating})
    return listed, cities


def main(folder, output):
    listed, cities = rivals(folder)
    output.write_text(json.dumps({"maps": campaign_maps(folder), "rivals": listed, "cities": cities}))


if __name__ == "__main__":
    main(*map(pathlib.Path, sys.argv[1:]))
