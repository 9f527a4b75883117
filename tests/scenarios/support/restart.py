#!/usr/bin/env python3
"""Plays a scenario for one player, and then restarts the game, which may forget nothing.

restart.py ./play OPTIONS... SCRIPT"""
import os
import pathlib
import sys

ENDING = """
go-home
wait 1
remember
restart
wait-for window HudWin open 60
wait-for window LoadingWin closed 60
wait 2
expect remembered
"""

play, *options, script = sys.argv[1:]
longer = pathlib.Path(os.environ["CITYGAME_BUILD"], "scenarios", pathlib.Path(script).name)
longer.parent.mkdir(exist_ok=True)
longer.write_text(pathlib.Path(script).read_text() + ENDING)
os.execv(play, [play, *options, "--script", str(longer)])
