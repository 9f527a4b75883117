#!/usr/bin/env python3
"""Offers come and go while the game runs, and some begin with what the player does.

schedule.py PLAY
"""
import json
import pathlib
import re
import sqlite3
import sys
import tempfile

sys.dont_write_bytecode = True
from offer_times import go_to
from stored import NOW, play

HOUR = 3600
# When the treasury ends and a new gift of the day comes, in the middle of the royal steps.
END = next(hour for hour in range(NOW // HOUR + 48, 10 ** 9) if hour % 96 == 72 and hour % 120 == 72)
HOME = "wait-for window LoadingWin closed 60\nwait 3"
BUY = "tap page/buyButton\nwait 1\ntap OkCancelWin/doButton\nwait 4"


def show(name):
    return go_to(name, END - 1)


SCRIPT = f"""
start veteran only house=4 archive=1 GEMS=800 name=Ada
offers on
restart
{HOME}

# The gift of the day needs no answer, and there is one a day.
{show("daily_gift")}
expect text page/buyLabel "Free"
tap page/buyButton
wait 4
expect window PopUpWin open
key escape
wait 1
{show("daily_gift")}
expect window PopUpWin closed

# What an event makes cheaper has its old price struck out, and a tap leads to it.
{show("learning_season")}
tap page/linkButton
wait 1
expect widget strikethroughCostLabel shown
tap DiscountWin/buyButton
wait 2
expect window UpgradeWin open
key escape
wait 1

# A sale waits for a player with fewer than 500 crowns.
{show("royal_steps")}
{BUY}
expect total GEMS = 770
expect text ribbon/titleLabel "Royal Steps II"
{BUY}
expect total GEMS = 700
expect text ribbon/titleLabel "Royal Steps III"
{BUY}
expect total GEMS = 560
expect window PopUpWin open
{show("three_chests")}
{BUY}
expect total GEMS = 500
expect window PopUpWin open
expect text ribbon/titleLabel "For Your Treasury"
expect text timeLabel has "1d 23h"
restart 7200
{HOME}

# One that ends while the player looks at it gives way to another, and new ones come.
{show("treasury")}
expect text ribbon/titleLabel "Royal Treasury"
wait 600
expect window PopUpWin open
expect widget slotGrid/treasury hidden
expect widget slotGrid/daily_gift shown
restart
{HOME}
expect window PopUpWin open
expect log error none
"""


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    (folder / "client").mkdir()
    (folder / "client/clock").write_text(str((END * HOUR - 7200 - 300) * 1000))
    play(folder, re.sub(r"\n\n+", "\n", SCRIPT))
    database = sqlite3.connect(folder / "server/players.db")
    offers = {offer: json.loads(data) for offer, data in database.execute("SELECT hash, data FROM offers")}
    # The treasury was seen, and not bought: another sale begins in its place.
    assert "second_thought" in offers, offers
