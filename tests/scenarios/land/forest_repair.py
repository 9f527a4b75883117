#!/usr/bin/env python3
"""A forest that is stored twice, or over a house, goes at the next start. One over a tree stays, and so do those that a
mine and a chest can leave."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import START, Server, play

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, START + "expect entities forest_template = 47\n")

    server = Server(folder)
    records = server.entities()
    first = {kind: next(number for number, record in records.items() if record["entityId"] == kind) for kind in ("house", "tree")}
    forests = [number for number, record in records.items() if record["entityId"] == "forest_template"]
    twice, over_house, over_tree = forests[:3]
    for forest, other in ((over_house, first["house"]), (over_tree, first["tree"])):
        records[forest]["components"][0] = records[other]["components"][0]
        server.store_entity(forest, records[forest])
    copy = max(records) + 1
    server.database.execute("INSERT INTO objects (player, id, data) SELECT player, ?, data FROM objects WHERE id = ? AND player = ?",
                            [copy, twice, server.player])
    hidden = {copy + 1 + i: (kind, forests[10 + i]) for i, kind in enumerate(("GoldMine", "GoodyChest"))}
    for number, (kind, forest) in hidden.items():
        server.database.execute("INSERT INTO objects (player, id, data) VALUES (?, ?, '{}')", [server.player, number])
        data = {"uniqueId": number, "statsHelper": {}}
        server.store_entity(number, {"entityId": kind, "components": [records[forest]["components"][0],
                                                                      {"componentType": "EntityController", "data": data}]})

    play(folder, START + "expect entities forest_template = 46\nkill\n" + START + "expect entities forest_template = 46\n")
    left = server.entities()
    assert over_house not in left and over_tree in left
    assert (twice in left) != (copy in left)
    for number, (kind, forest) in hidden.items():
        assert forest in left and left[number]["components"][0] != left[forest]["components"][0], kind
