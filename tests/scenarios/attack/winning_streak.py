#!/usr/bin/env python3
"""A lone player wins ten times in a row and still finds an opponent."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, play

SEARCH = """tap attackButton
tap findOpponentButton
wait 1
tap BattlePrepWin/attackButton
wait-for widget nextMatchButton shown 30
wait-for widget loading_globe_win hidden 10
"""
WIN = """look-at 21 0
hold-cell 23 0 2
tap speedToggleButton
tap speedToggleButton
wait-for battle-stars >= 1 60
tap endBattleButton
wait 0.5
tap doButton
wait-for window BattleResultWin open 20
wait 3
tap BattleResultWin/homeButton
wait 1
wait-for window LoadingWin closed 30
restart
""" + START

with tempfile.TemporaryDirectory() as name:
    play(pathlib.Path(name), "start villager troops=soldier:300 stat:soldier_level=8\n"
         + (SEARCH + WIN) * 10 + SEARCH + "expect rating >= 260\nexpect log error none\n")
