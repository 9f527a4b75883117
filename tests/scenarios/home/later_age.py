#!/usr/bin/env python3
"""The restless player in a later age, with crowns enough to buy whatever is tapped: the books still add up.

later_age.py PLAY [AGE SEED SECONDS [bad]]    "bad" loses and delays some requests
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play, stats_of

age, seed, seconds = map(int, sys.argv[2:5] or (9, 1, 14400))
line = "connection bad {0}\n" if sys.argv[5:] == ["bad"] else ""
RISING = ("town_hall", "food_mine", "food_storage", "gold_mine")

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, START)
    server = Server(folder)
    model = server.model()
    model["attribs"] |= {"AGE": str(age), "nation": "CHINA"}
    model["stats"]["GEMS"] = 1_000_000
    server.store_model(model)
    for number, entity in server.entities().items():
        if entity["entityId"] in RISING:
            stats_of(entity)["level"] = age
            server.store_entity(number, entity)

    name_the_city = 'tap nameInput\ntype "Ada"\ntap okButton\nwait 1\n'
    session = line + f"random {{0}} {seconds // 2}\nexpect log error none\nexpect log severe none\n"
    play(folder, START + name_the_city + "books\n" + session.format(seed) + "restart 3600\n" + START + session.format(seed + 1000))
