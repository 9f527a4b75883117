#!/usr/bin/env python3
"""However a request is lost, late or refused, the player has either the goods or the price.

bad_connection.py PLAY [MODE] [REQUEST]    all modes and requests, or one
"""
import pathlib
import shutil
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import NOW, play

HOUR, DAY = 3600, 86400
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

# The request, or the type or topic of a batch's action; the taps that send it; what the player pays and gets. For goods
# that aren't a total: how to look at them, and what is seen if they are there, and if not.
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
    ("ReportVideoWatched", "link city://open/type=video / tap watchButton / wait 10", {"GEMS": 2}),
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
IN_BATCH = {"museum", "university", "merchantPurchase", "allianceFounding"}
ONLY_NOW = {"BuyProduct", "ReportVideoWatched"}  # a restart drops these
BATTLE = """go-home
tap attackButton
tap river_tribes/SelectButton
tap CampaignWin/2
tap CampaignWin/attackButton
wait-for window LoadingWin closed 30
wait 8
"""
# What is done to the request, and then to the player; whether it is carried out, or None to leave it out.
MODES = {
    "request lost for five seconds": ("lose request {} 5", "wait 9", lambda name: True),
    "answer lost for five seconds": ("lose answer {} 5", "wait 9", lambda name: True),
    # A sync may tell of the alliance first, and its message would cover the way to the battle.
    "answer late, in a battle": ("delay 8 {}", BATTLE, lambda name: None if name == "allianceFounding" else True),
    # A refused contribution has an answer of its own: social/law_contributions.txt.
    "refused": ("refuse {}", "wait 2", lambda name: None if name == "allianceResearch" else False),
    "refused, and restarted without the answer": ("refuse {}\nlose answer Batch", "wait 1\nrestart",
                                                  lambda name: False if name in IN_BATCH else None),
    "request lost until a restart": ("lose request {}", "wait 3\nrestart", lambda name: name not in ONLY_NOW),
    "answer lost until a restart": ("lose answer {}", "wait 3\nrestart", lambda name: True),
}


def script_of(mode, held, rows, only):
    fault, then, outcome = MODES[mode]
    lines = ["books", "wait 2"]
    for name, taps, changes, *look in rows:
        is_done = outcome(name)
        if is_done is None or (only and name != only):
            continue
        lines += [fault.format(name), *taps.split(" / "), then, "connection good", "go-home"]
        for stat, change in changes.items():
            held[stat] += change if is_done else 0
            lines.append(f"wait-for total {stat} = {held[stat]} 70")  # a sync may have to put it right
        if look:
            lines += [*look[0].split(" / "), "expect " + look[1 if is_done else 2], "go-home"]
    return "\n".join(lines) + "\n"


visit = NOW // DAY + 1  # of the merchant
for city, totals, rows in (CITY, HELD, ROWS), (MEMBER, {"FOOD": 50000}, ROWS_OF_MEMBER):
    if len(sys.argv) > 3 and sys.argv[3] not in [row[0] for row in rows]:
        continue
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        (folder / "city/client").mkdir(parents=True)
        (folder / "city/client/clock").write_text(str(((visit + visit % 2) * DAY + HOUR) * 1000))
        play(folder / "city", city + "wait 1\n")
        for number, mode in enumerate(MODES):
            if len(sys.argv) > 2 and sys.argv[2] not in mode:
                continue
            print(f"== {mode}", flush=True)
            shutil.copytree(folder / "city", folder / str(number))
            play(folder / str(number), script_of(mode, dict(totals), rows, sys.argv[3] if len(sys.argv) > 3 else None))
