"""Prints generated cities as maps, one a line: print_cities.py AGE,FULLNESS,LAG,SEED ..."""
import json
import sys

from city import City

for city in sys.argv[1:]:
    age, fullness, lag, seed = city.split(",")
    print(json.dumps(City(int(age), float(fullness), int(lag), int(seed)).state()))
