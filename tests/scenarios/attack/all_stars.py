#!/usr/bin/env python3
"""A campaign with all its stars pays once for the advance and once for the stars, despite double taps and a kill."""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, play

CONQUEST = """tap attackButton
wait 1
tap river_tribes/SelectButton
wait 1
tap CampaignWin/{dot}
tap CampaignWin/attackButton
wait-for window LoadingWin closed 30
wait 2
look-at 17 0
hold-cell 19 0 3
tap speedToggleButton
tap speedToggleButton
wait-for window BattleResultWin open 100
wait 3
tap BattleResultWin/homeButton
wait 1
wait-for window LoadingWin closed 30
restart
""" + START + "expect dot-stars {dot} = 5\n"
CLAIM = """expect total GEMS = 0
tap attackButton
wait 1
expect texts fit
double-tap advanceButton
wait 1
expect total GEMS = 25
expect text campaignTitleLabel "The Desert Kings"
tap gotoWorldMapButton
wait 1
expect texts fit
double-tap river_tribes/claimButton
wait 3
expect total GEMS = 50
kill
""" + START + """tap attackButton
wait 1
expect widget river_tribes/claimButton hidden
expect total GEMS = 50
expect log error none
"""

with tempfile.TemporaryDirectory() as name:
    play(pathlib.Path(name), "start villager GEMS=0 troops=soldier:150 stat:soldier_level=8\nbooks\n"
         + "".join(CONQUEST.format(dot=dot) for dot in range(2, 7)) + CLAIM)
