#!/usr/bin/env python3
"""A search costs nothing if the opponent's city can't be loaded.

unreadable_city.py PLAY
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start veteran GOLD=1000\nwait 1\n")
    server = Server(folder)
    server.database.execute(f"""CREATE TRIGGER unreadable AFTER INSERT ON blobs
        WHEN new.type = 'model' AND new.player <> {server.player}
        BEGIN UPDATE blobs SET data = 'null' WHERE type = 'model' AND player = new.player; END""")
    play(folder, START + """books
tap attackButton
tap findOpponentButton
tap BattlePrepWin/attackButton
wait-for text GlobalMessageLabel has "can't be reached" 30
restart
wait 2
expect total GOLD = 1000
""")
