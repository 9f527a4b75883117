#!/usr/bin/env python3
"""Bob names Ada as the friend who has brought him, and she claims what his age earns her. After the last reward his place is free."""
import pathlib
import tempfile

from stored import Server, play

PAGE = "wait 2\ntap combatLogButton\nwait 2\ntap recruitTab\nwait 2\nexpect texts fit\n"
HOME = "ada: wait-for window LoadingWin closed 60\n& bob: wait-for window LoadingWin closed 60\n"
CLEAN = "ada: expect log error none\nbob: expect log error none\n"

FOUNDING = """ada: start veteran name=Ada GEMS=100
bob: start age=3 only house=4 name=Bob
"""
NAMING = f"""{HOME}as bob
{PAGE}tap recruitCodeButton
wait 2
expect texts fit
tap inputArea
type FRIENDAB
wait 1
tap OkCancelInputWin/doButton
wait 2
expect widget recruitCodeButton hidden
"""
# All that Bob has earned is claimed, and more will come.
LOOKING = f"""{HOME}as ada
expect widget RecruitNotifPanel shown
{PAGE}key escape
wait 2
expect widget RecruitNotifPanel hidden
"""
CLAIMING = f"""{HOME}as ada
{PAGE}expect text recruitRewardName "Building speed-up: 1h"
tap recruitRewardSlot
wait 1
expect window InfoWin open
key escape
wait 1
tap recruitClaimButton
wait 3
tap recruitClaimButton
wait 3
expect widget recruitClaimButton hidden
expect text recruitSlotName "Invite a friend"
expect texts fit
restart
wait-for window LoadingWin closed 60
wait 2
tap combatLogButton
wait 2
tap inventoryTab
wait 1
tap subTab2
wait 1
tap item_GEMS/claimButton
wait 2
expect total GEMS = 122
"""

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    # The ages whose rewards count as claimed after each part.
    for part, claimed in [(FOUNDING, []), (NAMING, [2, 3]), (LOOKING, [4, 5]), (CLAIMING, [])]:
        play(folder, "players ada bob\n" + part + CLEAN)
        server = Server(folder)
        server.database.execute("UPDATE recruit_codes SET code = 'FRIENDAB' WHERE player = ?", [server.player])
        server.database.execute("DELETE FROM recruit_claims")
        for age in claimed:
            server.database.execute("INSERT INTO recruit_claims SELECT player, ? FROM recruits", [age])
        if part == NAMING:  # Ada can no longer be recruited herself
            server.database.execute("UPDATE players SET created = created - 8 * 86400000 WHERE id = ?", [server.player])
