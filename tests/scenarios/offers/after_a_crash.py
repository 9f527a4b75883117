#!/usr/bin/env python3
"""The day's offer waits until the player knows of the losses in a battle that a crash has cut short."""
import pathlib
import tempfile

from stored import play

RAID = """players ada bob
ada: start age=4 fullness=0.6 name=Ada troops=soldier:20
& bob: start age=4 fullness=0.5 name=Bob
as ada
tap attackButton
tap findOpponentButton
tap BattlePrepWin/attackButton
wait-for widget nextMatchButton shown 30
wait-for widget loading_globe_win hidden 10
look-at 19 0
hold-cell 21 0 2
wait 4
kill
bob: kill
"""
RETURN = """players ada bob
offers on
as ada
wait-for window LoadingWin closed 60
wait 3
expect text OkConfirmWin/bodyLabel has "Troops lost"
tap OkConfirmWin/doButton
wait-for window PopUpWin open 10
expect log error none
"""

with tempfile.TemporaryDirectory() as name:
    for part in [RAID, RETURN]:
        play(pathlib.Path(name), part)
