#!/usr/bin/env python3
"""Three friends play on one server: two in their own alliance, one in an alliance of rivals. Both alliances get a war,
and everybody can use all attacks. Whoever leaves before a battle begins has lost none."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import play

PLAYERS = ["ada", "bob", "cy"]


def together(*lines):
    """Each player does the same at the same time."""
    return "".join(f"{'& ' if player != PLAYERS[0] else ''}{player}: {line}\n" for line in lines for player in PLAYERS)


HOME = together("wait-for window LoadingWin closed 120", "wait 2")
MAP = "tap worldWarButton\nwait-for window WorldWarHud open 60\nwait 5\n"
CITY = "age=9 fullness=0.5 lag=1 command_post=1 alliance_gate=1@2 troops=soldier:150"
FOUNDING = f"""ada: start {CITY} name=Ada alliance=Oaks
bob: start {CITY} name=Bob alliance=Oaks seed=3
cy: start {CITY} name=Cy seed=4
as cy
tap alliance_gate
tap AllianceUpsellWin/joinButton
wait-for window AllianceWin open 5
tap "River Wardens"
tap AllianceWin/joinButton
wait-for window AllianceLevelUpWin open 60
key escape
tap AllianceWin/allianceTab
expect text participationButton "In wars"
key escape
{MAP}expect widget searchingPanel shown
as ada
{MAP}tap searchButton
wait 2
tap startWarButton
wait-for widget scoreboardWin shown 120
as cy
wait-for widget scoreboardWin shown 120
"""


def attack(base):
    return (f"tap {base}\nwait 2\ntap attackButton\nwait 4\ntap BattlePrepWin/attackButton\n"
            "wait-for widget endBattleButton shown 60\nwait 3\n")


RETURN = "wait-for window LoadingWin closed 60\nwait-for window WorldWarHud open 60\nwait 6\n"
LOOK = f"tap endBattleButton\ntap OkCancelWin/doButton\nwait 1\n{RETURN}"
FIGHT = f"""look-at 18 0
hold-cell 20 0 5
wait-for window BattleResultWin open 300
wait 6
tap BattleResultWin/homeButton
wait 1
{RETURN}try tap RetrainArmyWin/closeButton
wait 2
"""


def left(count):
    return f'expect text myAttacksLabel "Attacks left: {count}"\n'


# Bob attacks the base that Ada has only looked at, before she does.
BATTLES = f"""as ada
{MAP}{left(2)}{attack("Doria01")}{LOOK}{left(2)}as bob
{MAP}{attack("Doria01")}{FIGHT}{left(1)}as ada
{attack("Doria01")}{FIGHT}{left(1)}{attack("Elvia01")}{FIGHT}{left(0)}as bob
{attack("Elvia01")}{FIGHT}{left(0)}as cy
{MAP}{left(1)}{attack("Doria01")}kill
wait-for window LoadingWin closed 120
wait 2
{MAP}{left(1)}{attack("Doria01")}{FIGHT}{left(0)}"""
# The leader cancels a search for the next war, and the last one's results are back.
RESULTS = f"""as ada
{MAP}wait-for window WorldWarPostScreen open 10
tap WorldWarPostScreen/startWarButton
wait 2
tap WorldWarChooseParticipantsWin/startWarButton
wait-for widget cancelSearchButton shown 60
wait 1
tap cancelSearchButton
wait-for window WorldWarPostScreen open 60
as bob
{MAP}wait-for window WorldWarPostScreen open 10
as cy
{MAP}wait-for window WorldWarPostScreen open 10
"""
CLEAN = "".join(f"{player}: expect log error none\n" for player in PLAYERS)

with tempfile.TemporaryDirectory() as name:
    for day in [FOUNDING, HOME + together("restart 86400") + HOME + BATTLES,
                HOME + together("restart 86400") + HOME + RESULTS]:
        play(pathlib.Path(name), f"players {' '.join(PLAYERS)}\n" + day + CLEAN)
