#!/usr/bin/env python3
"""A reward is there once, wherever it lies, when a crash or a lost connection cuts its claim in the middle.

cut_off_rewards.py PLAY
"""
import collections
import pathlib
import shutil
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play, stats_of

# A stored player, and the taps that claim. The last one asks the server, or is to be saved.
CLAIMS = {
    "victory chest": ("age=5 only house=8 food_storage=2 GOLD=1000 amount:victoryStars=5", [
        "tap attackButton", "tap victoryStarButton", "wait-for window ChooseRewardWin open 5", "wait 1",
        "tap GOLD/chooseButton"]),
    "league's gift": ("age=4 only house=8 food_storage=2 GOLD=1000 rating=820\nwait 16", [
        "tap boatGuitarPick", "wait 1", "tap GOLD/chooseButton"]),
    "wonder": ("age=5 only house=8 archive=1 wonders=wonder_pyramid", [
        "look-at wonder_pyramid", "tap wonder_pyramid"]),
    "goal": ("age=2 GOLD=0 house=7\nwait 3", ["tap questButton", "wait 1", "tap ClaimButton01"]),
}
RECONNECT = "wait-for window OkConfirmWin open 70\nonline\ntap OkConfirmWin/doButton\n"
CUTS = {  # what comes before and after the last tap
    "crash": ("", "wait 0.1\nkill\n"),
    "lost connection": ("offline\n", "wait 3\nrestart\n" + RECONNECT),
}


def wealth(folder):
    """All that the player owns, in the storages, the record and the inventory."""
    server, owned = Server(folder), collections.Counter()
    for stats in [server.model()["stats"], *map(stats_of, server.entities().values())]:
        for stat in ("GOLD", "FOOD", "GEMS", "XP"):
            owned[stat] += stats.get(stat, 0)
    owned.update(dict(server.database.execute("SELECT item, count FROM inventory WHERE player = ?", [server.player])))
    return +owned


for claim, (player, taps) in CLAIMS.items():
    with tempfile.TemporaryDirectory() as name:
        begun, whole = pathlib.Path(name, "begun"), pathlib.Path(name, "whole")
        play(begun, f"start {player}\nwait 8\n")
        shutil.copytree(begun, whole)
        play(whole, START + "\n".join(taps) + "\nwait 8\n")
        if wealth(whole) == wealth(begun):
            sys.exit(f"{claim}: nothing came")
        for cut, (before, after) in CUTS.items():
            folder = pathlib.Path(name, cut)
            shutil.copytree(begun, folder)
            again = "".join(f"try {tap}\n" for tap in taps)  # the player claims what still waits
            play(folder, START + "\n".join(taps[:-1]) + f"\n{before}{taps[-1]}\n{after}{START}{again}wait 8\n")
            if wealth(folder) != wealth(whole):
                sys.exit(f"{claim}, {cut}: {dict(wealth(folder))} instead of {dict(wealth(whole))}")
