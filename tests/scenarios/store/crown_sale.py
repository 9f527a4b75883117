#!/usr/bin/env python3
"""While a sale runs, packages of crowns tell how much more they hold, and hold it.

crown_sale.py PLAY
"""
import pathlib
import sys
import tempfile
import time

sys.dont_write_bytecode = True
from offer_times import OFFERS, best_time
from stored import play

SCRIPT = """
start age=3 only house=7 GEMS=500
offers on
wait 3
key escape
wait 1
tap addCrownsButton
wait 1
expect widget saleBanner shown
expect text purchased_crowns_largetest/salePercentLabel "+30%"
expect text purchased_crowns_largetest/saleText "+2,600"
expect texts fit
tap CrownPurchaseWin/purchased_crowns_largetest
wait 1
tap OkCancelWin/doButton
wait 3
expect total GEMS = 3880
expect log error none

# What was paid during the sale also holds more if the connection is back only after it.
lose request VerifyPurchase
tap addCrownsButton
wait 1
tap CrownPurchaseWin/purchased_crowns_largetest
wait 1
tap OkCancelWin/doButton
wait 3
restart 259200
wait 3
expect total GEMS = 7260
"""

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    (folder / "client").mkdir()
    (folder / "client/clock").write_text(str(best_time(OFFERS["crownSales"]) * 3600 * 1000))
    play(folder, SCRIPT)
