#!/usr/bin/env python3
"""A visit of the traveling merchant, from his arrival to his leave.

merchant.py PLAY
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import NOW, play

HOUR, DAY = 3600, 86400
SCRIPT = """
start age=5 only house=7 archive=1@1 GOLD=2800 FOOD=9000 GEMS=100 amount:RUBIES=40
books
wait 3
expect entities traveling_merchant = 1
look-at traveling_merchant
wait 1
tap traveling_merchant
wait 1
expect texts fit
expect text trade_6/lockedInfo has "2"
expect text trade_2/tradeCount "Archive level 2"

# 200 gold are missing, and are offered for crowns.
tap trade_1/tradeButton
wait 1
expect texts fit
tap OkCloseWin/dontButton
wait 1
expect total GOLD = 2800
tap trade_1/tradeButton
wait 1
tap OkCloseWin/doButton
wait 2
expect total GEMS = 98
expect total GOLD = 0
expect total FOOD = 13000

# A lost connection only delays it. Two trades open the last one.
offline
tap trade_5/tradeButton
wait 1
tap OkCancelWin/doButton
wait 3
online
wait 20
expect total GOLD = 3000
expect total FOOD = 8000
expect widget trade_6/lockedSlot hidden
tap trade_3/tradeButton
wait 1
tap OkCancelWin/doButton
wait 3
expect total RUBIES = 0
expect widget trade_3/tradeButton hidden
tap trade_4/videoButton
wait 12
expect texts fit

# His button in the HUD outlives a purchase.
key escape
wait 1
expect widget specialDealButton shown
tap addCrownsButton
wait 1
tap CrownPurchaseWin/purchased_crowns_smalltest
wait 1
tap OkCancelWin/doButton
wait 5
expect widget specialDealButton shown
kill
wait-for window LoadingWin closed 30
wait 3
expect total GOLD = 3000
expect total FOOD = 8000
look-at traveling_merchant
wait 1
tap traveling_merchant
wait 1
tap action_traveling_merchant
wait 1
expect text trade_4/tradeCount has "1/2"
expect widget trade_3/tradeButton hidden

# He leaves while the player looks, and comes back the next day.
restart 68000
wait-for window LoadingWin closed 30
wait 3
look-at traveling_merchant
wait 1
tap traveling_merchant
wait 1
tap action_traveling_merchant
wait 1
expect window TravelingMerchantWin open
wait 400
expect window TravelingMerchantWin closed
expect entities traveling_merchant = 0
wait 60
expect entities traveling_merchant_debris = 1
restart 18000
wait-for window LoadingWin closed 30
wait 3
expect entities traveling_merchant = 1
expect entities traveling_merchant_debris = 0
expect log error none
"""

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    visit = NOW // DAY + 1
    (folder / "client").mkdir()
    (folder / "client/clock").write_text(str(((visit + visit % 2) * DAY + HOUR) * 1000))
    play(folder, SCRIPT)
