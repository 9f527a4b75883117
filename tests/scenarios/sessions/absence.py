#!/usr/bin/env python3
"""Whoever closes the game for some hours finds what they would have if it had gone on."""
import pathlib
import shutil
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import START, play

UPGRADE = "wait 1\ntap action_upgrade\nwait 1\ntap UpgradeWin/upgradeButton\nwait 2\n"
CITY = f"""start age=6 fullness=0.4 goodySpawner=0 food_mine=2@4 gold_mine=1 road=20@2 toll_hours=1 barracks=1 library=1@3 stock=0.6 GEMS=100 troops=
look-at food_mine
select food_mine
{UPGRADE}select road#3
{UPGRADE}look-at barracks
wait 1
double-tap barracks
wait 1
hold TrainTroopsWin/soldier 1
key escape
wait 1
look-at library
wait 1
double-tap library
wait 1
tap bookcase0/browseButton
wait 1
tap ep_crops_a/researchButton
wait 1
tap OkPurchaseWin/doButton
wait 1
go-home
"""
HOURS = 10000  # seconds

with tempfile.TemporaryDirectory() as name:
    stayed, left = pathlib.Path(name, "stayed"), pathlib.Path(name, "left")
    for folder in (stayed, left):
        (folder / "client").mkdir(parents=True)
    play(stayed, f"{CITY}wait {HOURS + 10}\nremember\nexpect log error none\n")
    shutil.copy(stayed / "client/remembered", left / "client/remembered")
    play(left, f"{CITY}restart {HOURS}\n{START}wait 3\nexpect remembered\nexpect log error none\n")
