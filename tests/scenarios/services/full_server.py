#!/usr/bin/env python3
"""On a full server, whoever has logged out of an account can log in again."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import play

LOG_IN = """tap settingsButton
tap kiteLogin
tap nameInput
type ada-of-rome
tap passwordInput
type "correct horse"
tap AccountLoginWin/okButton
"""
with tempfile.TemporaryDirectory() as folder:
    play(pathlib.Path(folder), "start villager GEMS=700 name=Ada\n" + LOG_IN + """type "correct horse"
tap AccountLoginWin/createButton
expect text kiteLoginLabel "Log out"
tap kiteLogin
tap doButton
wait-for total GEMS = 100 60
wait 2
""" + LOG_IN + "expect window AccountSyncWin open\n", "--players", "1")
