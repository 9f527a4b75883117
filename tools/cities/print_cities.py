"""Prints generated cities as maps, one a line, each with its player's level: print_cities.py AGE,FULLNESS,LAG,SEED ..."""
import json
import sys

from city import City

for city in sys.argv[1:]:
    age, fullness, lag, seed = city.split(",")
    generated = City(int(age), float(fullness), int(lag), int(seed))
    print(json.dumps(generated.state() | {"playerLevel": generated.player_level()}))
