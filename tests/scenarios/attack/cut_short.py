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
    "no connection at the end": "wait-for battle-stars >= 1 170\noffline\ntap endBattleButton\ntap doButton\n"
                                "wait-for window SendingBattleResultsWin open 20\nkill\nonline\n",
}
CRASH = "wait-for battle-stars >= 1 170\nwait 0.5\nkill\n"  # what was looted after the star may still be on its way
COUNTED = START + """expect text OkConfirmWin/bodyLabel has "Loot"
tap OkConfirmWin/doButton
wait 1
tap questButton
tap achievementTab
expect text achievement_champion/ProgressLabel has "{victories}/"
key escape
"""

with tempfile.TemporaryDirectory() as name:
    begin = "start villager troops=soldier:300 stat:soldier_level=8 GOLD=1000 FOOD=1000\n"
    play(pathlib.Path(name), begin + "books\n"
         + "".join(f"# {way}\n" + RAID + end + COUNTED.format(victories=victories)
                   for victories, (way, end) in enumerate(ENDS.items(), 1)) + "expect log error none\n")
    play(pathlib.Path(name) / "crash", begin + RAID + CRASH + COUNTED.format(victories=1))
