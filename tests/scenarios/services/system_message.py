#!/usr/bin/env python3
"""What whoever runs the server tells a player is shown once.

system_message.py PLAY
"""
import json
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play

MESSAGE = {"displayTime": 1900000000000, "message": "The harbour [will] be closed tomorrow."}

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start villager\nwait 1\n")
    server = Server(folder)
    server.database.execute("INSERT INTO records (player, kind, key, data) VALUES (?, 'message', '', ?)",
                            [server.player, json.dumps(MESSAGE)])
    play(folder, START + """
wait-for text OkConfirmWin/bodyLabel has "The harbour [will] be closed" 60
expect texts fit
tap OkConfirmWin/doButton
wait 70
expect window OkConfirmWin closed
""".lstrip())
