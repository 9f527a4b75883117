#!/usr/bin/env python3
"""Two players in a live event, from its announcement to the last reward and on into the next one. Each is paid exactly
what its track, its stages and its leaderboards promise.

live_event.py PLAY [PICTURES]    with a folder for pictures of every page
"""
import collections
import json
import pathlib
import re
import sqlite3
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import NOW, play

HOUR = 3600
WEEK = 168 * HOUR
RULES = json.loads((pathlib.Path(__file__).parents[3] / "data/server/events.json").read_text())["liveEvents"]
FAIR, GAMES = RULES["rounds"]
START = 12 * HOUR  # of the goals
PICTURES = pathlib.Path(sys.argv[2]) if len(sys.argv) > 2 else None


def shot(name):
    return f"shot {PICTURES}/{name}.png" if PICTURES else ""


def reach(event, goals=3):
    """Reports what the first goals of the first stage ask for; the fourth asks for the others."""
    return "\n".join(f"progress {goal['stat']} {goal['amount']}" for goal in event["stages"][0]["goals"][:goals])


FOUNDING = """
players ada bob
ada: start age=5 only house=2 name=Ada GEMS=10
& bob: start age=5 only house=2 name=Bob GEMS=10
"""

SCRIPT = f"""
players ada bob
ada: events on
bob: events on
bob: wait-for window LoadingWin closed 30
bob: restart

# Announced: what it is about and what there is to win. Nothing counts yet.
as ada
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 2
expect window EventWin open
expect texts fit
expect text EventWin/titleLabel "{FAIR['teaser']}"
{shot("1-announced")}
tap goalsTab
wait 1
expect widget goalsPage hidden
tap rewardsTab
wait 1
expect widget trackPage shown
{shot("2-announced-track")}
progress event_kill_animal 6
key escape
wait 1
expect window EventWin closed

# It runs. The window opens on what it is about, once, and then on what there is to do.
restart {START}
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 2
expect text EventWin/titleLabel "{FAIR['title']}"
expect texts fit
{shot("3-info")}
tap goalsTab
wait 2
expect texts fit
{shot("4-goals")}
tap boardTab
wait 2
expect widget boardTip shown
{shot("5-board-locked")}
key escape
wait 1
{reach(FAIR, 2)}
wait 2
{shot("6-toast")}
{reach(FAIR)}
wait 2
tap eventsButton
wait 2
expect widget trackPage shown
expect texts fit
{shot("7-track")}

# A double tap claims once, and an answer that never comes claims nothing twice.
double-tap track50/claimButton
wait 3
tap track100/claimButton
wait 3
tap track150/claimButton
wait 3
tap goalsTab
wait 2
{shot("8-stage-complete")}
tap stageReward/claimButton
wait 3
tap boardTab
wait 2
expect texts fit
{shot("9-board")}
tap viewRewardsButton
wait 1
expect texts fit
{shot("10-places")}
tap leagueRewardNext
wait 1
tap leagueRewardClose
wait 1
tap viewRewardsButton
wait 1
key escape
wait 1
expect window EventWin open
key escape
wait 1
expect window EventWin closed

# A stage opens while the player looks on.
restart {int(22.9 * HOUR)}
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 2
tap goalsTab
wait 1
expect widget stage2/stageLocked shown
wait 400
expect widget stage2/stageLocked hidden
key escape
restart

# Bob is second, and loses the network with progress in his hands.
as bob
wait-for window LoadingWin closed 30
wait 3
offline
{reach(FAIR, 2)}
tap eventsButton
wait 2
tap rewardsTab
wait 1
tap track50/claimButton
tap boardTab
wait-for text GlobalMessageLabel has "can't be loaded" 60
online
wait 20
kill
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 2
tap rewardsTab
wait 1
expect text track50/stateLabel "Claimed"
expect text rewardPointsLabel "80"
tap boardTab
wait 2
{shot("11-second")}
key escape
restart

# The results. Rewards of the leaderboards come two hours later.
as ada
restart {109 * HOUR}
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 3
expect texts fit
expect text deliveryLabel has "ready in"
{shot("12-results")}
expect widget eventPassBanner hidden
tap rewardsTab
wait 1
expect widget eventPassBanner shown
tap infoTab
wait 1
tap infoPage/claimButton
wait 1
key escape
restart {2 * HOUR}
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 3
{shot("13-claim")}
double-tap infoPage/claimButton
wait 4
expect text infoPage/claimButton "Claimed"
{shot("14-claimed")}
key escape
restart
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 3
expect text infoPage/claimButton "Claimed"
key escape
bob: wait-for window LoadingWin closed 30
bob: wait 3
bob: tap eventsButton
bob: wait 3
bob: tap infoPage/claimButton
bob: wait 4
bob: expect text infoPage/claimButton "Claimed"
bob: restart

# The window closes with the event. The next one begins with nothing.
as ada
restart {int(20.7 * HOUR)}
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait-for window EventWin closed 1500
wait 40
tap eventsButton
wait 2
expect text EventWin/titleLabel "{GAMES['teaser']}"
{shot("15-next")}

# Its pass: a question first, then more rewards and goals, for good.
tap eventPassBanner/passBuyButton
wait 2
tap OkCancelWin/dontButton
wait 2
expect text eventPassBanner/passBuyLabel "$9.99"
tap passInfoButton
wait 1
expect texts fit
{shot("16-pass")}
tap EventPassInfoWin/passBuyButton
wait 2
tap OkCancelWin/doButton
wait 4
expect widget EventPassInfoWin/passBuyButton hidden
{shot("17-bought")}
key escape
wait 1
restart {START}
wait-for window LoadingWin closed 30
wait 3
expect entities event_boost_funky = 1
{reach(GAMES)}
wait 12
tap eventsButton
wait 2
tap rewardsTab
wait 1
expect text eventPassBanner/passBuyLabel "Claimed"
{shot("18-second-row")}
tap eventPassReward/claimButton
wait 3
key escape
expect log error none
bob: wait-for window LoadingWin closed 30
bob: expect log error none
"""


def promised(place, points=0, stages=(), others=()):
    """What the free row of the track, the stages and both leaderboards pay."""
    items = [step["free"] for step in FAIR["track"] if step["points"] <= points] + list(others)
    for stage in stages:
        items += FAIR["stages"][stage]["rewards"]
    for board in "globalBrackets", "groupBrackets":
        items += FAIR["leaderboards"][board][place]
    paid = collections.Counter()
    for item in items:
        paid[item["key"]] += item["amount"]
    return paid


def holdings(folder):
    """Of the items and currencies that the server keeps, by player."""
    database = sqlite3.connect(folder / "server/players.db")
    held = {}
    for number, player in database.execute("SELECT id, name FROM players WHERE name IN ('Ada', 'Bob')").fetchall():
        held[player] = collections.Counter()
        for table in "SELECT item, count FROM inventory", "SELECT name, amount FROM amounts":
            held[player].update(dict(database.execute(table + " WHERE player = ?", [number]).fetchall()))
    return held


def next_fair():
    """When it is announced, in seconds since 1970."""
    number = NOW // WEEK + 1
    return (number + number % 2) * WEEK


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    for player in ("ada", "bob"):
        (folder / player).mkdir()
        (folder / player / "clock").write_text(str((next_fair() + HOUR) * 1000))
    play(folder, FOUNDING)
    before = holdings(folder)
    play(folder, re.sub(r"\n\n+", "\n", SCRIPT))
    after = holdings(folder)
    first_of_pass = GAMES["track"][0]["pass"]
    for player, paid in (("Ada", promised("1", points=180, stages=[0], others=[first_of_pass])),
                         ("Bob", promised("2", points=80))):
        got = {item: after[player][item] - before[player][item] for item in paid}
        if got != paid:
            sys.exit(f"{player} should have got {dict(paid)}, and got {got}")
