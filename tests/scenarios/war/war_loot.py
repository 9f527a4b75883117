#!/usr/bin/env python3
"""The loot of a war arrives once in the command post, and once in the storages, also when the game is killed."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import START, Server, play, stats_of

COLLECT = """look-at command_post
wait 1
tap command_post
wait 1
tap action_collect_world_war
wait 1
tap OkCancelWin/doButton
wait 0.3
"""


def stored_gold(server, *kinds):
    return sum(stats_of(entity).get("GOLD", 0) for entity in server.entities().values()
               if not kinds or entity["entityId"] in kinds)


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start age=9 fullness=0.4 command_post=1 GOLD=1000\nwait 1\n")
    server = Server(folder)
    server.database.execute("INSERT INTO wars (map, battle_start, last_attack, ends, frozen, settled) "
                            "VALUES (0, 0, 0, 0, 1, 1)")
    server.database.execute("INSERT INTO war_loot SELECT max(id), ?, '{\"GOLD\": 700}' FROM wars", [server.player])

    play(folder, START + "kill\n" + START + "kill\n" + START + "expect log error none\n")
    assert stored_gold(server, "command_post") == 700
    assert server.database.execute("SELECT count(*) FROM war_loot").fetchone()[0] == 0

    # Whether the collection was saved before the end or not, nothing is lost or doubled.
    before = stored_gold(server)
    play(folder, START + COLLECT + "kill\n" + START)
    assert stored_gold(server) == before, (before, stored_gold(server))
    if stored_gold(server, "command_post") > 0:
        play(folder, START + COLLECT)
    play(folder, START + "expect total GOLD >= 1700\nexpect total GOLD <= 1700\nexpect log error none\n")
    assert stored_gold(server, "command_post") == 0
