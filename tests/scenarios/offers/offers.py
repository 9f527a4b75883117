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
import time

sys.dont_write_bytecode = True
from stored import play

HOUR = 3600
SALES = json.loads((pathlib.Path(__file__).parents[3] / "data/server/offers.json").read_text())["offers"]["sales"]
PICTURES = pathlib.Path(sys.argv[2]) if len(sys.argv) > 2 else None


def shot(name):
    return f"shot {PICTURES}/{name}.png" if PICTURES else ""


def best_time():
    """The hour since 1970 from which on all sales run for as long as possible."""
    def left(sale, hour):
        into = (hour - sale["fromHours"]) % sale["everyHours"]
        return sale["forHours"] - into

    first = int(time.time()) // HOUR + 48
    return max(range(first, first + 10080), key=lambda hour: min(left(sale, hour) for sale in SALES))


START = best_time()


def go_to(name):
    """By a link: the list may have to be scrolled."""
    sale = next(sale for sale in SALES if sale["id"] == name)
    number = (START + 1 - sale["fromHours"]) // sale["everyHours"]
    return f"link city://open/type=promo&promoType=sale&id={name}_{number}\nwait 1\nexpect window PopUpWin open"


def page(name):
    return f"{go_to(name)}\nexpect texts fit\n{shot(name)}"


HOME = "wait-for window LoadingWin closed 60\nwait 3"
AFTER_START = HOME + "\nexpect window PopUpWin open"  # with what the player hasn't seen yet
YES = "tap OkCancelWin/doButton"

SCRIPT = f"""
start veteran only house=4 barracks=1 archive=1@2 GEMS=900 name=Ada
offers on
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
{go_to("three_chests")}
wait 1
expect text buyRemainingLabel "2 left"
tap page/buyButton
wait 1
{YES}
kill
{AFTER_START}
{go_to("three_chests")}
wait 1
tap page/buyButton
wait 1
{YES}
wait 4

# A step opens the next one.
{go_to("royal_steps")}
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
{go_to("royal_steps")}
wait 1
expect text ribbon/titleLabel "Royal Steps II"
{shot("second_step")}

# For money: a crash between the payment and the goods brings them at the next start, once. It also charges a sale up.
{go_to("treasury")}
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
{go_to("storm_of_crowns")}
wait 1
expect text page/buyLabel "20"
expect widget chargeUpCompleteLabel shown
{shot("charged")}
expect log error none
"""


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    (folder / "client").mkdir()
    (folder / "client/clock").write_text(str((START - 18) * HOUR * 1000))
    play(folder, re.sub(r"\n\n+", "\n", SCRIPT))
    database = sqlite3.connect(folder / "server/players.db")
    bought = {offer: json.loads(data) for offer, data in database.execute("SELECT hash, data FROM offers")}
    print(bought)
