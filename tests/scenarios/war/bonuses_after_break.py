#!/usr/bin/env python3
"""An attack in a war brings home its bonuses, too, when the game is away for so long that it starts anew."""
import json
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import Server, play

with tempfile.TemporaryDirectory() as name:
    play(pathlib.Path(name), """start veteran alliance=Eagles command_post=1 alliance_gate=1@2 troops=soldier:60 stat:soldier_level=8 stat:STEALING_BONUS=50
wait 3
tap worldWarButton
wait 4
tap searchButton
wait 2
tap startWarButton
wait 66
restart 86500
wait 3
tap worldWarButton
wait 8
tap Doria01
tap attackButton
tap BattlePrepWin/attackButton
wait-for window BattleWin open 40
wait 5
look-at 23 0
hold-cell 23 0 8
wait-for battle-stars >= 1 200
away 100
wait 2
""")
    database = Server(pathlib.Path(name)).database
    record, = database.execute("SELECT record FROM war_attacks").fetchone()
    events = [json.loads(data) for data, in database.execute("SELECT data FROM battle_events")]
    taken, brought = sum(event.get("goldStolen", 0) for event in events), json.loads(record)["goldStolen"]
    assert taken > 0 and brought == taken * 3 // 2, (taken, brought)
