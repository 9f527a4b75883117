#!/usr/bin/env python3
"""A war between two alliances of real players, from the search to the loot. The server starts anew on each of its days."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import Server, play

PLAYERS = ["ada", "cleo", "bob", "dan"]


def together(*lines):
    """Each player does the same at the same time."""
    return "".join(f"{'& ' if player != PLAYERS[0] else ''}{player}: {line}\n" for line in lines for player in PLAYERS)


HOME = together("wait-for window LoadingWin closed 120", "wait 2")
NEXT_DAY = together("restart 86400") + HOME
MAP = "tap worldWarButton\nwait-for window WorldWarHud open 60\nwait 5\n"
SEARCH = "tap searchButton\nwait 2\nexpect texts fit\ntap startWarButton\n"
WEAK = "age=4 only house=3 command_post=1 alliance_gate=1@2"
FOUNDING = f"""ada: start age=9 fullness=0.5 lag=1 name=Ada alliance=Oaks troops=soldier:80
& cleo: start {WEAK} name=Cleo alliance=Elms troops= seed=4
bob: start age=9 fullness=0.5 lag=1 name=Bob alliance=Oaks troops=soldier:25 seed=3
& dan: start {WEAK} name=Dan alliance=Elms troops= seed=5
as ada
{MAP}{SEARCH}wait-for widget cancelSearchButton shown 60
wait 1
tap cancelSearchButton
wait-for widget searchButton shown 60
wait-for window LoadingWin closed 60
{SEARCH}wait-for widget cancelSearchButton shown 60
"""

# Bob sends two warriors, and Ada gives up one of them. Her base is in Elvia: of equal ones the younger player's comes
# first.
PLANNING = f"""as cleo
{MAP}{SEARCH}wait-for widget scoreboardWin shown 120
expect texts fit
as bob
{MAP}tap Elvia01
wait 1
tap donateButton
wait 2
expect texts fit
tap WorldWarDonateTroopsWin/slot
wait 4
tap WorldWarDonateTroopsWin/slot
wait 4
expect army soldier = 23
as ada
{MAP}tap Elvia01
wait 1
tap requestButton
wait 1
expect texts fit
tap level_1_m_soldier
wait 1
tap removeButton
wait 3
expect text WorldWarHud/capacityLabel "1/26"
"""


def attack(base):
    return f"tap {base}\nwait 2\nexpect texts fit\ntap attackButton\nwait 4\ntap BattlePrepWin/attackButton\n"


def fight(seconds):
    return f"wait-for widget endBattleButton shown 60\nwait 3\nlook-at 18 0\nhold-cell 20 0 {seconds}\n"


RETURN = """wait-for window BattleResultWin open 300
wait 6
expect texts fit
tap BattleResultWin/homeButton
wait 1
wait-for window LoadingWin closed 30
wait 6
tap RetrainArmyWin/closeButton
wait 2
"""
# While Bob attacks Dan, Ada can't. Bob's game ends in the midst of it; later she can.
BATTLE = f"""as bob
{MAP}{attack("Arden01")}{fight(1)}wait 2
as ada
{MAP}{attack("Arden01")}wait-for text GlobalMessageLabel "Dan is already under attack." 6
bob: kill
as ada
tap BattlePrepWin/closeButton
wait 1
{attack("Borea01")}{fight(5)}{RETURN}wait 300
{attack("Arden01")}{fight(6)}{RETURN}expect text myAttacksLabel "Attacks left: 0"
tap warReportButton
wait 2
expect texts fit
tap battlesTab
wait 1
expect texts fit
tap allianceTab
wait 1
expect texts fit
"""
LOOT = f"""as ada
key escape
wait 1
{MAP}wait-for window WorldWarPostScreen open 10
expect text WorldWarPostScreen/resultLabel has "ictory"
expect text chestTitle "Conqueror's War Chest"
expect texts fit
as cleo
{MAP}wait-for window WorldWarPostScreen open 10
expect text WorldWarPostScreen/resultLabel "Defeat"
{together("restart")}{HOME}as ada
look-at command_post
wait 1
tap command_post
wait 1
tap action_collect_world_war
wait 1
tap OkCancelWin/doButton
wait 2
tap command_post
wait 1
expect widget action_collect_world_war hidden
"""
CLEAN = "".join(f"{player}: expect log error none\n" for player in PLAYERS)

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    for day in [FOUNDING, HOME + PLANNING, HOME + NEXT_DAY + BATTLE, HOME + NEXT_DAY + LOOT]:
        play(folder, f"players {' '.join(PLAYERS)}\n" + day + CLEAN)
        # The search began long ago, so that no rivals come before Cleo does, however slow the machine is.
        Server(folder).database.execute("UPDATE war_searches SET since = since + 600")
