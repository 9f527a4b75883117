"""What lies around a city."""
import json

from city import ROOT
from stored_player import on_map


@on_map
def forests(city, state, value):
    """The 47 forests that surround a new city. They leave room for a small one only."""
    new_city = json.loads((ROOT / "data/maps/startingmap.txt").read_text())["entities"]
    for record in new_city:
        if record["entityId"] == "forest_template":
            record["components"][1]["data"]["uniqueId"] = len(city.entities) + 1
            city.entities.append(record)
