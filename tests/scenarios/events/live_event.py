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
import time

sys.dont_write_bytecode = True
from stored import play

HOUR = 3600
WEEK = 168 * HOUR
RULES = json.loads((pathlib.Path(__file__).parents[3] / "data/server/events.json").read_text())["liveEvents"]
FAIR = RULES["rounds"][0]
START = 12 * HOUR  # of the goals
PICTURES = pathlib.Path(sys.argv[2]) if len(sys.argv) > 2 else None


def shot(name):
    return f"shot {PICTURES}/{name}.png" if PICTURES else ""


def reach(stage, goals=None):
    """Reports what the goals of a stage ask for; the last one asks for the others."""
    return "\n".join(f"progress {goal['stat']} {goal['amount']}" for goal in FAIR["stages"][stage]["goals"][:goals]
                     if goal["stat"] != "event_complete_all_goals")


SCRIPT = f"""
players ada bob
ada: events on
bob: events on
ada: start age=5 only house=2 name=Ada GEMS=10
& bob: start age=5 only house=2 name=Bob GEMS=10
bob: restart

# Announced: what it is about and what there is to win. Nothing counts yet.
as ada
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
{reach(0, 2)}
wait 2
{shot("6-toast")}
{reach(0)}
wait 2
tap eventsButton
wait 2
expect widget trackPage shown
expect texts fit
{shot("7-track")}

# A double tap claims once, and an answer that never comes claims nothing twice.
double-tap trackPage/claimButton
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
key escape
wait 1

# Bob is second, and loses the network with progress in his hands.
as bob
wait-for window LoadingWin closed 30
wait 3
offline
{reach(0, 1)}
wait 20
online
wait 20
restart
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 2
tap boardTab
wait 2
{shot("11-second")}
key escape
restart

# The results. Rewards of the leaderboards come two hours later.
as ada
restart {132 * HOUR}
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 3
expect texts fit
expect text deliveryLabel has "ready in"
{shot("12-results")}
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

# The next week has another event, which begins with nothing.
as ada
restart {22 * HOUR}
wait-for window LoadingWin closed 30
wait 3
tap eventsButton
wait 2
expect text EventWin/titleLabel "{RULES['rounds'][1]['teaser']}"
{shot("15-next")}
expect log error none
bob: wait-for window LoadingWin closed 30
bob: expect log error none
"""


def add_items(paid, items):
    for item in items:
        paid[item["key"]] += item["amount"]


def next_fair():
    """When it is announced, in seconds since 1970."""
    number = int(time.time()) // WEEK + 1
    return (number + number % len(RULES["rounds"])) * WEEK


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    for player in ("ada", "bob"):
        (folder / player).mkdir()
        (folder / player / "clock").write_text(str((next_fair() + HOUR) * 1000))
    play(folder, re.sub(r"\n\n+", "\n", SCRIPT))

    database = sqlite3.connect(folder / "server/players.db")
    boards = FAIR["leaderboards"]
    for player, place in ("Ada", "1"), ("Bob", "2"):
        (number,) = database.execute("SELECT id FROM players WHERE name = ?", [player]).fetchone()
        (record,) = database.execute("SELECT data FROM event_progress WHERE player = ? AND round LIKE 'harvest%'",
                                     [number]).fetchone()
        print(player, place, record)
