#!/usr/bin/env python3
"""By taps alone: a new city wins the first campaign map, grows to the third age, arms its soldiers, raids a rival and spends the loot."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, play


def taps(*names):
    return "".join(f"tap {name}\nwait 1\n" for name in names)


def build(kind, *tab):
    return taps("marketButton", *(f"MarketWin/{name}" for name in tab), f"MarketWin/{kind}") + "wait 1\n" + taps("m_confirmationButton")


def upgrade(*entities):
    return "".join(f"select {entity}\n" + taps("action_upgrade", "UpgradeWin/upgradeButton") for entity in entities)


CARAVANS = ["caravan#2", "caravan#3", "caravan#4"]  # an emissary waits in front of the first
FARMS = ["food_mine#1", "food_mine#2", "food_mine#3", "food_mine#4"]
NEXT_VISIT = ("restart 18000\n" + START + "look-at food_mine\n" + taps("foodGuitarPick") + "look-at caravan\n"
              + taps("goldGuitarPick"))
JOBS_END = "restart 5000\n" + START  # an upgraded generator starts work when the player is back
TUTORIAL = "guides on\n" + START + "follow-guide-to pick_name 400\nwait 1\nfollow-steps 1\nwait 1\n" + """tap nameInput
type "Ada"
tap okButton
follow-guide 20
expect dot-stars 2 >= 1
"""
GROWTH = [
    START + taps("marketButton", "MarketWin/economyButton", "MarketWin/closeButton"),
    build("house") * 2 + build("food_mine") * 2,
    NEXT_VISIT + build("caravan") * 2,
    NEXT_VISIT + build("caravan") + build("food_mine") + upgrade("gold_mine", "food_storage"),
    NEXT_VISIT + build("house") * 2 + upgrade(*CARAVANS, *FARMS),
    JOBS_END + NEXT_VISIT + upgrade("gold_mine", "food_storage") + build("tower_troop", "defensesButton"),
    NEXT_VISIT * 2 + upgrade(*CARAVANS[:2], *FARMS[:2]),
    JOBS_END + NEXT_VISIT + upgrade(*CARAVANS[2:], *FARMS[2:]),
    JOBS_END + NEXT_VISIT + upgrade("barracks", "tower_troop#1", "tower_troop#2"),
    NEXT_VISIT * 2 + "select town_hall\n" + taps("action_ageup", "UpgradeWin/upgradeButton"),
    build("barracks", "armyButton") + JOBS_END + "look-at town_hall\ntap town_hall\nwait 1\n" + taps("ResearchCompleteWin/okButton") + "wait 12\n",
    upgrade("barracks#2") + build("armory", "armyButton") + JOBS_END + "look-at barracks\ndouble-tap barracks\nwait 1\n",
    "tap TrainTroopsWin/soldier\ntap TrainTroopsWin/archer\n" * 11 + "key escape\nwait 1\n",
    "look-at armory\ndouble-tap armory\nwait 1\n" + taps("ResearchWin/soldier", "UpgradeWin/upgradeButton") + JOBS_END,
    "look-at armory\ntap armory\nwait-for window ResearchClaimWin open 5\nwait 1\n" + taps("ResearchClaimWin/claimButton"),
]
RAID = """books
expect total GOLD = 5500
tap attackButton
tap findOpponentButton
wait 1
tap BattlePrepWin/attackButton
wait 1
expect text OkCancelWin/bodyLabel has "ends your peace treaty"
tap doButton
wait-for widget nextMatchButton shown 30
wait-for widget loading_globe_win hidden 10
expect text BattleWin/nationLabel has "Bronze Age"
expect text attackerWin/amountLabel "5,474"
skip-to "Old Tobren"
wait-for widget loading_globe_win hidden 10
look-at 17 0
hold-cell 17 0 4
tap BattleWin/archer
hold-cell 18 0 4
tap speedToggleButton
tap speedToggleButton
wait-for window BattleResultWin open 200
wait 6
expect text victoryLabel has "ictory"
tap BattleResultWin/homeButton
wait 1
wait-for window LoadingWin closed 30
wait 3
restart
""" + START + "expect rating >= 206\nexpect total GOLD >= 6500\n"
SPENDING = "look-at food_mine\n" + taps("foodGuitarPick") + upgrade("tower_troop#1") + "expect total GOLD <= 5400\nexpect total GEMS = 100\n"

with tempfile.TemporaryDirectory() as name:
    play(pathlib.Path(name), TUTORIAL)
    play(pathlib.Path(name), "".join(GROWTH) + RAID + SPENDING + "expect log error none\n")
