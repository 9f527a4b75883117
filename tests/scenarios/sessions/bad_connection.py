#!/usr/bin/env python3
"""However a request is lost, late or refused, the player has either the goods or the price.

bad_connection.py PLAY [MODE] [REQUEST]    all modes and requests, or one
"""
import sys

sys.dont_write_bytecode = True
from lost_requests import FAULT, play_table

CITY = """
start age=9 only museum=1@5 university=1@3 house=9 gold_mine=4 food_storage=4 leagueDock=1 archive=1@1 barracks=1@5 \
alliance_gate=1@2 collection=weapon:1,armor:1 item:mystery_box_bronze=1 amount:vipPoints=700 troops=soldier:5 \
GOLD=1000000 FOOD=500000 GEMS=4700 amount:ARTIFACT_SUPPLIES=60 amount:ARTIFACT_UNLOCK1=5 \
amount:MYSTERIOUS_FRAGMENT=550 stat:STAT_FTUE_MUSEUM=1 stat:STAT_FTUE_ARCHIVE_UPGRADE_MANUALS=1
wait 3
look-at crown_dock
tap crown_dock
wait 1
tap pass_royal_week/saleSlot
tap CrownPassWin/buyButton
wait 1
tap OkCancelWin/doButton
wait 5
"""
HELD = {"GOLD": 1000000, "FOOD": 500000, "GEMS": 5000, "PAID_GEMS": 300, "ARTIFACT_SUPPLIES": 60,
        "MYSTERIOUS_FRAGMENT": 550}
MEMBER = """
start age=5 only house=8 parliament=1@1 alliance_gate=1@2 food_storage=4 alliance=Sunrise laws=SPEEDUPS_BUILDING:5 \
contributions=0:5489 FOOD=50000 barracks=1@2 troops=soldier:5
"""

ROWS = [
    ("BreakdownArtifact", "double-tap museum / tap MuseumWin/inventoryButton / tap ArtifactInventory/breakButton / "
     "tap ArtifactInventory/topCard / tap ArtifactInventory/breakDoneButton / tap OkCancelWin/doButton",
     {"MYSTERIOUS_FRAGMENT": 20}),
    ("StartUpgradeArtifact", "double-tap museum / tap MuseumWin/inventoryButton / tap ArtifactInventory/topCard / "
     "tap ArtifactInfoWin/upgradeButton / tap UpgradeArtifactWin/upgradeButton", {"ARTIFACT_SUPPLIES": -15}),
    ("CraftArtifact", "double-tap museum / tap MuseumWin/craftButton / tap SingleCraftButton",
     {"MYSTERIOUS_FRAGMENT": -100}),
    ("museum", "double-tap museum / tap MuseumWin/inventoryButton / tap addInventoryCapButton / "
     "tap OkCancelWin/doButton", {"GEMS": -100, "PAID_GEMS": -100}),
    ("university", "double-tap university / tap a001_001_merchant / tap skill101 / tap UpgradeWin/upgradeButton",
     {"GOLD": -14000}),
    ("merchantPurchase", "look-at traveling_merchant / tap traveling_merchant / wait 1 / "
     "try tap action_traveling_merchant / tap trade_1/tradeButton / tap OkCancelWin/doButton",
     {"GOLD": -15200, "FOOD": 20300}),
    ("BuyProduct", "tap addCrownsButton / tap CrownPurchaseWin/purchased_crowns_smalltest / wait 1 / "
     "tap OkCancelWin/doButton", {"GEMS": 550, "PAID_GEMS": 550}),
    ("VerifyPurchase", "tap addCrownsButton / tap CrownPurchaseWin/purchased_crowns_smalltest / wait 1 / "
     "tap OkCancelWin/doButton", {"GEMS": 550, "PAID_GEMS": 550}),
    ("ConfirmVipStorePurchase", "tap vipButton / tap storeTab / tap mystery_box_gold/buyButton / "
     "tap OkCancelWin/doButton", {"GEMS": -120, "PAID_GEMS": -120}),
    ("HarvestTreasurePass", "look-at crown_dock / tap crown_dock", {"GEMS": 60}),
    ("ReportVideoWatched", f"link city://open/type=video / tap watchButton / wait 9 / {FAULT} / wait 1", {"GEMS": 2}),
    ("Expedition", "look-at leagueDock / tap leagueDock / tap action_expedition / tap expedition0/actionButton", {},
     "wait 1", "crews >= 1", "crews = 0"),
    ("allianceFounding", "tap alliance_gate / tap AllianceUpsellWin/createButton / tap nameInput / type Oaks / "
     "tap AllianceWin/createButton", {"GOLD": -10000}),
    ("consumable", "tap barracks / tap action_upgrade / tap UpgradeWin/upgradeButton / tap action_finish / "
     "tap archive_speedup_building!1/plusButton / tap SpeedUpWin/speedUpButton", {}, "double-tap archive",
     'text archive_speedup_building!1/amountLabel "x4"', 'text archive_speedup_building!1/amountLabel "x5"'),
    # Last, as the chest may hold gold.
    ("ClaimInventoryBox", "tap combatLogButton / tap inventoryTab / tap item_mystery_box_bronze/claimButton / "
     "tap MysteryBoxWin/openButton", {}, "tap combatLogButton / tap inventoryTab",
     "widget item_mystery_box_bronze hidden", "widget item_mystery_box_bronze shown"),
]
ROWS_OF_MEMBER = [
    ("allianceResearch", "tap parliament / tap alliance_laws / tap CityHallWin/EDUCATION / "
     "tap EDUCATION_FOOD_BUDGET/donateButton", {"FOOD": -2750}),
    ("LeaveAlliance", "tap alliance_gate / tap action_alliance / tap bookmarkButton / tap leaveButton / tap doButton", {},
     "tap alliance_gate / wait 1", "window AllianceUpsellWin open", "window AllianceUpsellWin closed"),
]

play_table(CITY, HELD, ROWS)
play_table(MEMBER, {"FOOD": 50000}, ROWS_OF_MEMBER)
