#!/usr/bin/env python3
"""Bought once, an offer brings crowns at once and with each new age, also over a restart: with its visitor, or when it is
reached, if the offer was bought while its upgrade ran.

advancement.py PLAY
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from offer_times import OFFERS, best_time
from stored import START as HOME, Server, play

OFFER = OFFERS["advancement"][0]
START = best_time([OFFER])
RUN = (START - OFFER["fromHours"]) // OFFER["everyHours"]
BUYING = f"""link city://open/type=promo&promoType=sale&id=advancement_{RUN}_age_4
wait 1
expect window PopUpWin open
expect texts fit
tap page/buyButton
wait 1
tap OkCancelWin/doButton
wait 4
expect total GEMS = 5250
"""
BEFORE = f"""
start age=4 stock=1 GEMS=5000 stat:FTUE_STAT_EMISSARY=2
offers on
wait 3
{BUYING}guides on
follow-guide 30
tap town_hall
wait 1
tap action_ageup
wait 1
tap UpgradeWin/upgradeButton
wait 2
expect entities emissary_classical = 1
follow-guide 30
wait 3
expect total GEMS = 5350
kill
wait-for window LoadingWin closed 60
expect total GEMS = 5350
expect log error none
"""
# The visitor has come before the purchase.
MEANWHILE = f"""
start age=4 stock=1 GEMS=5000 stat:FTUE_STAT_EMISSARY=2
offers on
wait 3
go-home
wait 1
tap town_hall
tap action_ageup
tap UpgradeWin/upgradeButton
wait 3
go-home
{BUYING}go-home
restart 20000
wait 4
go-home
wait 1
tap town_hall
tap ResearchCompleteWin/okButton
wait 4
expect total GEMS = 5350
kill
wait 2
expect total GEMS = 5350
expect log error none
"""

for script in BEFORE, MEANWHILE:
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        (folder / "client").mkdir()
        (folder / "client/clock").write_text(str((START * 3600 + 60) * 1000))
        play(folder, script.lstrip())

# Earlier versions paid for an age with the next visitor only, so never for the last one.
with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start age=16 only house=1 food_mine=1 food_storage=1 stock=0.1 GEMS=100\nwait 2\n")
    server = Server(folder)
    for amount in ("ADVANCEMENT_REWARDS", 1), ("advancement paid", 15):
        server.database.execute("INSERT OR REPLACE INTO amounts VALUES (?, ?, ?)", [server.player, *amount])
    server.database.close()
    harvest = "restart 7200\nwait 2\nlook-at food_mine\ntap food_mine\nwait 5\nrestart\nwait 2\nexpect total GEMS = 420\n"
    play(folder, HOME + harvest * 2)
