#!/usr/bin/env python3
"""However a won raid ends for the player, it counts in full: loot with its bonus, quests and achievements."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, play

RAID = """tap attackButton
tap findOpponentButton
wait 1
tap BattlePrepWin/attackButton
wait-for widget nextMatchButton shown 30
wait-for widget loading_globe_win hidden 10
look-at 21 0
hold-cell 23 0 2
tap speedToggleButton
tap speedToggleButton
"""
# The end of the fighting shows for three seconds, then the result is sent.
ENDS = {
    "a crash as the city falls": "wait-for battle-stars >= 4 170\nwait-for widget BattleWin/endBattleButton hidden 60\nkill\n",
    "a quit with a star": "wait-for battle-stars >= 1 170\nrestart\n",
    "another app with a star": "wait-for battle-stars >= 1 170\naway 100\n",
    "a crash with a star": "wait-for battle-stars >= 1 170\nwait 6\nkill\n",
    "no connection at the end": "wait-for battle-stars >= 1 170\noffline\ntap endBattleButton\ntap doButton\n"
                                "wait-for window SendingBattleResultsWin open 20\nkill\nonline\n",
}
COUNTED = START + """expect text OkConfirmWin/bodyLabel has "Loot"
tap OkConfirmWin/doButton
wait 1
tap questButton
tap achievementTab
{counted}
key escape
"""


def counted(victories):
    progress = f'text achievement_champion/ProgressLabel has "{victories}/5"'
    return "expect " + (progress if victories < 5 else "widget achievement_champion/claimButton shown")


with tempfile.TemporaryDirectory() as name:
    play(pathlib.Path(name), "start villager troops=soldier:300 stat:soldier_level=8 GOLD=1000 FOOD=1000\nbooks\n"
         + "".join(f"# {way}\n" + RAID + end + COUNTED.format(counted=counted(victories))
                   for victories, (way, end) in enumerate(ENDS.items(), 1)) + "expect log error none\n")
