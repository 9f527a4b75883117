#!/usr/bin/env python3
"""A war between two alliances of real players, from the search to the loot. The server starts anew on each of its days."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import play

PLAYERS = ["ada", "cleo", "bob", "dan"]


def together(*lines):
    """Each player does the same at the same time."""
    return "".join(f"{'& ' if player != PLAYERS[0] else ''}{player}: {line}\n" for line in lines for player in PLAYERS)


HOME = together("wait-for window LoadingWin closed 60", "wait 2")
NEXT_DAY = together("restart 86400") + HOME
MAP = "tap worldWarButton\nwait-for window WorldWarHud open 20\nwait 5\n"
SEARCH = MAP + "tap searchButton\nwait 3\ntap startWarButton\nwait 3\n"
# The leaders come first. Of equal bases the younger player's has the higher rank: Ada's is in Borea.
FOUNDING = """ada: start age=9 fullness=0.5 lag=1 name=Ada alliance=Oaks troops=soldier:80
& cleo: start age=9 fullness=0.3 lag=4 name=Cleo alliance=Elms troops= seed=4
bob: start age=9 fullness=0.5 lag=1 name=Bob alliance=Oaks troops=soldier:5 seed=3
& dan: start age=9 fullness=0.3 lag=4 name=Dan alliance=Elms troops= seed=5
"""
PLANNING = SEARCH + """wait-for widget scoreboardWin shown 120
expect texts fit
as bob
""" + MAP + """tap Borea01
wait 1
tap donateButton
wait 2
expect texts fit
tap WorldWarDonateTroopsWin/slot
wait 4
expect army soldier = 4
"""
BATTLE = NEXT_DAY + "as ada\n" + MAP + """tap Doria01
wait 2
expect texts fit
tap attackButton
wait 4
tap BattlePrepWin/attackButton
wait-for widget endBattleButton shown 60
wait 3
expect texts fit
look-at 18 0
hold-cell 20 0 8
wait-for window BattleResultWin open 300
wait 6
expect texts fit
tap BattleResultWin/homeButton
wait 1
wait-for window LoadingWin closed 30
wait 3
"""
LOOT = NEXT_DAY + "as ada\n" + MAP + """expect text WorldWarPostScreen/resultLabel has "ictory"
expect texts fit
""" + together("restart") + HOME + """as ada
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
    for day in [FOUNDING + "as ada\n" + SEARCH, HOME + "as cleo\n" + PLANNING, HOME + BATTLE, HOME + LOOT]:
        play(pathlib.Path(name), f"players {' '.join(PLAYERS)}\n" + day + CLEAN)
