#!/usr/bin/env python3
"""A player meets the day's offer, buys for crowns and for money, and is served exactly once, whatever happens meanwhile.

offers.py PLAY [PICTURES]    with a folder for pictures of every page
"""
import json
import pathlib
import re
import sqlite3
import sys
import tempfile

sys.dont_write_bytecode = True
from offer_times import OFFERS, best_time, go_to
from stored import play

HOUR = 3600
PICTURES = pathlib.Path(sys.argv[2]) if len(sys.argv) > 2 else None


def shot(name):
    return f"shot {PICTURES}/{name}.png" if PICTURES else ""


START = best_time(OFFERS["sales"])


def show(name):
    return go_to(name, START + 1) + "\nexpect window PopUpWin open"


def page(name):
    return f"{show(name)}\nexpect texts fit\n{shot(name)}"


HOME = "wait-for window LoadingWin closed 60\nwait 3"
AFTER_START = HOME + "\nexpect window PopUpWin closed"  # until the next day
YES = "tap OkCancelWin/doButton"

SCRIPT = f"""
start veteran only house=4 barracks=1 archive=1@2 GEMS=900 name=Ada
offers on
books
# Once a day an offer comes by itself, alone. Closing it leads to all the others.
restart {19 * HOUR}
{HOME}
expect window PopUpWin open
expect widget tray hidden
{shot("daily")}
tap PopUpWin/closeButton
wait 2
expect widget tray shown
{page("treasury")}
{page("royal_steps")}

# Three for each player. A double tap buys once, and a crash leaves both the crowns and the goods, or neither.
{page("three_chests")}
expect text buyRemainingLabel "3 left"
double-tap page/buyButton
wait 1
double-tap OkCancelWin/doButton
wait 4
expect total GEMS = 840
{show("three_chests")}
wait 1
expect text buyRemainingLabel "2 left"
# Who leaves the question is back at the offer.
tap page/buyButton
wait 1
key escape
wait 2
expect window PopUpWin open
tap page/buyButton
wait 1
{YES}
kill
{AFTER_START}
{show("three_chests")}
wait 1
tap page/buyButton
wait 1
{YES}
wait 4

# A step opens the next one.
{show("royal_steps")}
wait 1
tap page/buyButton
wait 1
{YES}
wait 4
{shot("after_first_step")}
expect window PopUpWin open
expect text ribbon/titleLabel "Royal Steps II"
restart
{AFTER_START}
{show("royal_steps")}
wait 1
expect text ribbon/titleLabel "Royal Steps II"
{shot("second_step")}

# For money: a crash between the payment and the goods brings them at the next start, once. It also charges a sale up.
{show("treasury")}
wait 2
tap page/buyButton
wait 1
{YES}
kill
{AFTER_START}
expect total GEMS = 3290
restart
{AFTER_START}
expect total GEMS = 3290
{show("storm_of_crowns")}
wait 1
expect text page/buyLabel "20"
expect widget chargeUpCompleteLabel shown
{shot("charged")}
key escape
wait 1
tap addCrownsButton
wait 1
tap CrownPurchaseWin/purchased_crowns_smalltest
wait 1
{YES}
wait 3
expect log error none
"""


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    (folder / "client").mkdir()
    (folder / "client/clock").write_text(str((START - 18) * HOUR * 1000))
    play(folder, re.sub(r"\n\n+", "\n", SCRIPT))
    database = sqlite3.connect(folder / "server/players.db")
    offers = {offer: json.loads(data) for offer, data in database.execute("SELECT hash, data FROM offers")}
    counted = next(data["points"] for offer, data in offers.items() if offer.startswith("three_visits"))
    assert counted == 1, f"two purchases on one day count {counted} times"
