#!/usr/bin/env python3
"""The trade good of a victory comes home although the answer that brings it was lost until the battle was over.

late_goods.py PLAY
"""
import json
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start age=8 troops=soldier:300 stat:soldier_level=8 embassy=1\nwait 1\n")
    server = Server(folder)
    server.database.executescript("""
        CREATE TRIGGER lucky AFTER INSERT ON battles BEGIN
            UPDATE battles SET record = json_set(record, '$.awardTradeGoodRollResults', json('[1,1,1,1,1]')) WHERE id = new.id;
        END;
        CREATE TABLE owed (data TEXT);
        CREATE TRIGGER owing AFTER INSERT ON records WHEN new.kind = 'refusedPayment' BEGIN
            INSERT INTO owed VALUES (new.data);
        END;""")
    play(folder, START + """tap attackButton
tap findOpponentButton
tap BattlePrepWin/attackButton
wait-for widget nextMatchButton shown 30
wait-for widget loading_globe_win hidden 10
look-at 21 0
lose answer attackHistoryData 200
hold-cell 23 0 6
wait-for battle-stars >= 1 170
tap endBattleButton
tap doButton
wait 2
connection good
wait-for window BattleResultWin open 90
wait 1
tap BattleResultWin/homeButton
wait-for window LoadingWin closed 60
wait 4
expect log error none
""")
    good = json.loads(server.database.execute("SELECT data FROM owed").fetchone()[0])["spend"]
    assert server.model()["stats"][good["resource"]] == good["resourceAmount"], "the rival has none of this good"
    assert not server.database.execute("SELECT 1 FROM records WHERE kind = 'refusedPayment'").fetchone()
