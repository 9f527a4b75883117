#!/usr/bin/env python3
"""A forest that is stored twice, or over a house, goes at the next start. One over a tree stays."""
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
    twice, over_house, over_tree = [number for number, record in records.items() if record["entityId"] == "forest_template"][:3]
    for forest, other in ((over_house, first["house"]), (over_tree, first["tree"])):
        records[forest]["components"][0] = records[other]["components"][0]
        server.store_entity(forest, records[forest])
    copy = max(records) + 1
    server.database.execute("INSERT INTO objects (player, id, data) SELECT player, ?, data FROM objects WHERE id = ? AND player = ?",
                            [copy, twice, server.player])

    play(folder, START + "expect entities forest_template = 46\nkill\n" + START + "expect entities forest_template = 46\n")
    left = server.entities()
    assert over_house not in left and over_tree in left
    assert (twice in left) != (copy in left)
