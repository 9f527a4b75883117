#!/usr/bin/env python3
"""Troops that an ally has given defend a base in a war, and the battle's replay is the same, step by step."""
import os
import pathlib
import subprocess
import sys
import tempfile

PLAYERS = ["ada", "bob", "cleo", "dan"]
CITY = "age=9 only house=4 barracks=1@3 command_post=1 alliance_gate=1@2"
MAP = "tap worldWarButton\nwait-for window WorldWarHud open 60\nwait 5\n"
SEARCH = "tap searchButton\nwait 2\ntap startWarButton\n"


def together(*lines):
    """Each player does the same at the same time."""
    return "".join(f"{'& ' if player != PLAYERS[0] else ''}{player}: {line}\n" for line in lines for player in PLAYERS)


SCRIPT = f"""players {' '.join(PLAYERS)}
ada: start {CITY} name=Ada alliance=Oaks troops=
bob: start {CITY} name=Bob alliance=Oaks troops=soldier:10 seed=2
cleo: start {CITY} name=Cleo alliance=Elms troops=archer:30 stat:archer_level=6 seed=3
dan: start {CITY} name=Dan alliance=Elms troops= seed=4
as ada
{MAP}{SEARCH}wait-for widget cancelSearchButton shown 60
as cleo
{MAP}{SEARCH}wait-for widget scoreboardWin shown 120
as bob
{MAP}tap Borea01
wait 1
tap donateButton
wait 2
tap WorldWarDonateTroopsWin/slot
wait 4
tap WorldWarDonateTroopsWin/slot
wait 4
expect army soldier = 8
{together("restart 86400", "wait-for window LoadingWin closed 120", "wait 2")}as cleo
{MAP}tap Borea01
wait 2
tap attackButton
wait 4
tap BattlePrepWin/attackButton
wait-for widget endBattleButton shown 60
wait 3
deploy 12 0
wait-for entities soldier = 2 60
wait-for window BattleResultWin open 300
expect log error none
"""

with tempfile.TemporaryDirectory() as name:
    script, battle = pathlib.Path(name) / "script.txt", pathlib.Path(name) / "cleo/Battles/last-battle.txt"
    script.write_text(SCRIPT)
    subprocess.run([sys.argv[1], "--headless", "--developer-tools", "--data", name, "--script", script], check=True)
    os.environ.pop("CITYGAME_EXCHANGES", None)  # a replay has no server, and would delete what was said before
    subprocess.run([sys.argv[1], "--replay", battle], check=True)
