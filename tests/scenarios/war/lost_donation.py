#!/usr/bin/env python3
"""A troop that is given to an ally's base is there once over any connection, or back in its camp.

lost_donation.py PLAY [MODE]    all modes, or one
"""
import sys

sys.dont_write_bytecode = True
from lost_requests import FAULT, play_table

CITY = """
start age=9 fullness=0.3 lag=1 name=Ada alliance=Oaks command_post=1 alliance_gate=1@2 troops=soldier:10
"""
SEEN = 'text WorldWarDonateTroopsWin/troopsCapacityLabel "{}/14"\nexpect army soldier = {}'
ROWS = [
    ("C2S_TROOP_DONATION", "tap worldWarButton / wait 4 / tap searchButton / tap startWarButton / "
     f"wait-for widget scoreboardWin shown 120 / wait 2 / tap Arden01 / tap donateButton / {FAULT} / "
     "tap WorldWarDonateTroopsWin/slot", {},
     "tap worldWarButton / wait 4 / tap Borea01 / wait 1 / tap Arden01 / tap donateButton", SEEN.format(1, 9),
     SEEN.format(0, 10)),
]


def add_ally(server):
    """Another member, with the same city."""
    run = server.database.execute
    ally = run("INSERT INTO players (name, created, alliance) SELECT 'Bob', created, alliance FROM players WHERE id = ?",
               [server.player]).lastrowid
    run("INSERT INTO blobs SELECT ?, type, data, boosts FROM blobs WHERE player = ?", [ally, server.player])
    run("INSERT INTO objects (player, id, data) SELECT ?, id, data FROM objects WHERE player = ?", [ally, server.player])
    run("INSERT INTO alliance_standing (player, rank, joined) VALUES (?, 1, 0)", [ally])


play_table(CITY, {}, ROWS, add_ally)
