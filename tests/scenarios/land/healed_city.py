#!/usr/bin/env python3
"""A city with faults that earlier versions have left: troops and citizens among its objects, a second dock and barge, and
roads that lie below the town hall in the other layouts. The next start heals it."""
import collections
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import START, Server, play

LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-"
LAYOUTS, BITS = 6, 15  # of a place: whether there is one, x and y
LEFT_OVER = ["soldier", "citizen", "crown_dock", "event_boost_funky", "event_boost_funky"]


def in_the_middle(place):
    """The same place in the first layout, and 0, 0 in the others."""
    bits = sum(LETTERS.index(letter) << 6 * index for index, letter in enumerate(place)) % (1 << BITS)
    bits += sum(1 << BITS * layout for layout in range(1, LAYOUTS))
    return "".join(LETTERS[bits >> 6 * index & 63] for index in range(LAYOUTS * BITS // 6))


def spoil(server):
    entities = server.entities()
    keeper, record = next((number, record) for number, record in entities.items() if record["entityId"] == "roadManager")
    places = record["components"][-1]["data"]["roadManagementHelper"]["roadIdToPositionData"]
    places.update({road: in_the_middle(place) for road, place in places.items()})
    server.store_entity(keeper, record)
    house = next(record for record in entities.values() if record["entityId"] == "house")
    for number, kind in enumerate(LEFT_OVER, max(entities) + 1):
        server.database.execute("INSERT INTO objects (player, id, data) VALUES (?, ?, '{}')", [server.player, number])
        body = house["components"][0]
        data = {"uniqueId": number, "statsHelper": {}}
        server.store_entity(number, {"entityId": kind, "components": [body, {"componentType": "EntityController", "data": data}]})


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start age=9 only command_post=1 road=4 house=4\nrestart\nwait 2\n")
    server = Server(folder)
    spoil(server)
    play(folder, f"""{START}restart
wait 1
expect entities road = 4
tap editorButton
expect widget city_1/emptyLabel hidden
expect widget city_2/emptyLabel shown
expect log error none
""")
    kinds = collections.Counter(record["entityId"] for record in server.entities().values())
    assert [kinds[kind] for kind in ("soldier", "citizen", "crown_dock", "event_boost_funky")] == [0, 0, 1, 0], kinds
