"""Prints the full army of each city that is named, one a line, as [[kind, level, count] ...]: print_armies.py AGE,FULLNESS,LAG ..."""
import collections
import json
import sys

from city import City, data_of
from traits.army import army

for description in sys.argv[1:]:
    age, fullness, lag = description.split(",")
    city, state, counts = City(int(age), float(fullness), int(lag)), {"player": {"stats": {}}}, collections.Counter()
    army(city, state, "")
    for record in city.records():
        for entry in data_of(record).get("troopContainerHelper", []):
            counts[entry["type"]] += int(entry["count"])
    print(json.dumps([[kind, state["player"]["stats"].get(f"{kind}_level", 1), count] for kind, count in counts.items()]))
