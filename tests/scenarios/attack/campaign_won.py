#!/usr/bin/env python3
"""The Stone Age pays both rewards of its campaign, also if a crash cuts its last battle short."""
import json
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play

ATTACK = """tap CampaignWin/6
tap CampaignWin/attackButton
wait-for window LoadingWin closed 30
wait 2
look-at 17 0
hold-cell 19 0 3
tap speedToggleButton
tap speedToggleButton
"""
PLAY = START + "tap attackButton\n" + ATTACK + """wait-for battle-stars >= 1 100
wait 0.5
kill
""" + START + """tap OkConfirmWin/doButton
books
wait 1
tap attackButton
expect text CampaignAdvanceWin/bodyLabel has "opens with this age: Bronze Age"
expect widget CampaignAdvanceWin/dontButton hidden
expect texts fit
double-tap advanceButton
wait 1
expect total GEMS = 25
expect widget campaignClaimButton hidden
""" + ATTACK + """wait-for window BattleResultWin open 100
wait 3
tap BattleResultWin/homeButton
wait 1
wait-for window LoadingWin closed 30
tap attackButton
expect window CampaignAdvanceWin closed
expect texts fit
double-tap campaignClaimButton
wait 1
expect widget campaignClaimButton hidden
expect widget rewardRow hidden
wait 11
kill
""" + START + """expect total GEMS = 50
expect log error none
"""

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start age=2 fullness=0.7 GEMS=0 GOLD=0 FOOD=0 troops=soldier:150 stat:soldier_level=8\nwait 6\n")
    server = Server(folder)
    won = {f"river_tribes_{dot}": {"STARS": 5} for dot in range(2, 6)}
    server.database.execute("UPDATE blobs SET data = ? WHERE type = 'campaign' AND player = ?",
                            [json.dumps({"m_currentCampaignIndex": 1, "campaignStats": won}), server.player])
    play(folder, PLAY)
