#!/usr/bin/env python3
"""Plays minutes.script. The server then holds just what the client shows, and the books notice one coin more."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play, stats_of

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, pathlib.Path(__file__).with_suffix(".script"))

    server = Server(folder)
    entities = server.entities()
    holders = [server.model()["stats"]] + [stats_of(entity) for entity in entities.values()]
    totals = {stat: sum(stats.get(stat, 0) for stats in holders) for stat in ("GOLD", "FOOD", "OIL", "GEMS")}
    play(folder, "books\n" + START + "".join(f"expect total {stat} = {total}\n" for stat, total in totals.items()))

    number, hall = next(pair for pair in server.entities().items() if pair[1]["entityId"] == "town_hall")
    if stats_of(hall)["level"] != 2:
        sys.exit(f"The server knows nothing of the second age: {hall}")
    stats_of(hall)["GOLD"] += 1
    server.store_entity(number, hall)
    run = play(folder, "books\n" + START, check=False, capture_output=True, text=True)
    if run.returncode == 0 or "the books:" not in run.stderr:
        sys.exit("The books didn't notice a coin that came from nowhere:\n" + run.stderr)
