#!/usr/bin/env python3
"""What a sale of set times sells, and what an event and its rankings pay, comes once over any connection.

lost_rewards.py PLAY [MODE] [REQUEST]    all modes and requests, or one
"""
import sys

sys.dont_write_bytecode = True
from lost_requests import play_table

# The day of the event's results, when its rankings have been paid out for half an hour.
CITY = """
start age=9 only house=8 food_storage=4 gold_mine=4 archive=1@1 barracks=1@5 troops=soldier:5 GOLD=100000 FOOD=100000 \
GEMS=1000
events on
progress event_train_troops 1000
progress event_destroy_buildings 1000
progress event_spells_cast 100
restart 92000
wait 5
go-home
"""
TAKE = "tap combatLogButton / tap inventoryTab / tap subTab2 / try tap item_{}/claimButton / wait 2"
ROWS = [
    ("resourceSalePurchase", "offers on / go-home / link city://open/type=promo&promoType=sale&"
     "id=three_chests_10408 / wait 1 / tap page/buyButton / wait 1 / tap OkCancelWin/doButton", {"GEMS": -60}),
    ("ClaimEventReward", "events on / tap eventsButton / tap rewardsTab / tap track50/claimButton", {},
     TAKE.format("GOLD"), "total GOLD = 176000", "total GOLD = 100000"),
    ("ClaimEventLeaderboardAward", "events on / tap eventsButton / wait 2 / tap infoPage/claimButton", {},
     TAKE.format("GEMS"), "total GEMS = 1040", "total GEMS = 1000"),
]

play_table(CITY, {"GEMS": 1000}, ROWS)
