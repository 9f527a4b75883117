#!/usr/bin/env python3
"""The passes of the dock and of the live event: their windows tell how much they charge up a sale, and one that was paid
for when the game died is there after the next start, once. A look at an opponent adds neither another barge nor another
dock, and both stay when another layout comes into use.

buying_passes.py PLAY
"""
import json
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import NOW, START, Server, play

HOUR, WEEK = 3600, 168 * 3600
CLOSE_OFFERS = "go-home\nwait 5\ngo-home\n"  # the day's, the list behind it, and then the merchant's
DIE_UNVERIFIED = "tap OkCancelWin/doButton\nwait 3\nkill\n"
OPEN_DOCK = "look-at crown_dock\nwait 1\ntap crown_dock\nwait-for window CrownPassWin open 5\nwait 2\n"
OPEN_EVENT = "tap eventsButton\nwait 2\n"
BUY_TREASURES = OPEN_DOCK + "tap CrownPassWin/buyButton\nwait 1\n"
BUY_EVENT_PASS = OPEN_EVENT + "tap eventPassBanner/passBuyButton\nwait 1\n"
LOOK_AT_BOTH = f"""
{OPEN_DOCK}
expect widget CrownPassWin/chargeUpLabel shown
expect texts fit
key escape
wait 1
{OPEN_EVENT}
expect widget eventPassBanner/chargeUpLabel shown
expect texts fit
tap passInfoButton
wait 1
expect widget EventPassInfoWin/chargeUpLabel shown
expect texts fit
"""
LOOK_AT_OPPONENT = """go-home
tap attackButton
tap findOpponentButton
tap BattlePrepWin/attackButton
wait-for widget nextMatchButton shown 30
wait-for widget loading_globe_win hidden 10
tap endBattleButton
tap doButton
wait 1
wait-for window LoadingWin closed 30
wait 3
"""
CHANGE_LAYOUT = """tap editorButton
tap copyButton
tap city_2
tap doButton
expect widget city_2/invalidSign hidden
tap city_2
tap activateButton
tap MapEditorWin/closeButton
wait 2
restart
expect entities event_boost_funky = 1
expect entities crown_dock = 1
"""


def look(folder):
    """The crowns that the server holds, the treasure passes, and what the player has bought for the event."""
    database = Server(folder).database
    crowns = database.execute("SELECT amount FROM amounts WHERE name = 'serverCrowns'").fetchone()
    passes = [row[0] for row in database.execute("SELECT pass FROM treasure_passes")]
    progress = database.execute("SELECT data FROM event_progress").fetchone()
    return crowns[0] if crowns else 0, passes, json.loads(progress[0])["requirementTokens"]


def expect(folder, when, wanted):
    found = look(folder)
    if found != wanted:
        sys.exit(f"{when}: {found} instead of {wanted}")


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    (folder / "client").mkdir()
    # In the first hours of an event's goals.
    (folder / "client/clock").write_text(str(((NOW // WEEK + 1) * WEEK + 13 * HOUR) * 1000))
    play(folder, "start age=8 only house=2 barracks=1 troops=soldier:1 GEMS=10\nevents on\nwait 1\n")
    play(folder, "offers on\nevents on\n" + START + CLOSE_OFFERS + LOOK_AT_BOTH)
    for buy, wanted in ((BUY_TREASURES, (300, ["royal_week"], [])),
                        (BUY_EVENT_PASS, (300, ["royal_week"], ["EVENT_PASS"]))):
        before = look(folder)
        Server(folder).database.execute("CREATE TRIGGER stuck BEFORE UPDATE ON purchases BEGIN SELECT "
                                        "RAISE(ABORT, 'stuck'); END")
        play(folder, "events on\n" + START + buy + DIE_UNVERIFIED)
        expect(folder, "killed before the verification", before)
        Server(folder).database.execute("DROP TRIGGER stuck")
        for start in "started again", "and once more":
            play(folder, "events on\n" + START + "wait 5\nexpect log error none\n")
            expect(folder, start, wanted)
    play(folder, "events on\n" + START + 2 * LOOK_AT_OPPONENT + CHANGE_LAYOUT + "expect log error none\n")
