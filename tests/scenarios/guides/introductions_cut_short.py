#!/usr/bin/env python3
"""No introduction locks the game: not when its target is missing, and not when it is cut short after any of its steps.

introductions_cut_short.py PLAY
"""
import pathlib
import sys
import tempfile
import xml.etree.ElementTree as xml

sys.dont_write_bytecode = True
from stored import START, play

RAILS = xml.parse(pathlib.Path(__file__).parents[3] / "data/config/rails/introductions.xml").getroot().iter("rail")
STEPS = {rail.get("id"): [{tag.get("value") for tag in step.iter("tag")} for step in rail.iter("railStep")] for rail in RAILS}
SEEN = "stat:STAT_FTUE_ADVISOR=1 stat:FTUE_STAT_EMISSARY=2"
PATIENCE = 8  # a guide ends by itself when its target has been missing for some seconds
USE = "follow-guide 60\ntap marketButton\nwait-for window MarketWin open 3\nkey escape\nwait 1\n"


def holds(step):
    """It refuses all taps but one."""
    return "click" in step and "allow_freedom" not in step


def without_target():
    """In a city that has nothing of what they are about."""
    yield f"start age=8 only house=2 {SEEN}\nguides on\nfollow-guide 30\n"
    for guide in STEPS:
        yield f"start-guide {guide}\nwait {PATIENCE}\n{USE}"


def cut():
    yield f"start age=8 only house=2 {SEEN}\nguides on\nfollow-guide 30\n"
    for guide, steps in STEPS.items():
        if any(map(holds, steps)) and not guide.startswith("Museum"):
            for done in range(len(steps)):
                yield f"start-guide {guide}\nwait 1\nfollow-steps {done}\nkill\n{START}{USE}"


def cut_at_museum(city, *guides):
    """Each guide is cut after so many steps. The next start goes on from what the player has by then."""
    yield f"start age=8 only museum={city} amount:MYSTERIOUS_FRAGMENT=550 {SEEN} stat:STAT_FTUE_MUSEUM_GUNPOWDER=1\n"
    yield "guides on\nfollow-guide 60\n"
    for guide, most in guides:
        for done in range(1, most + 1):
            yield f"look-at museum\ntap museum\nwait 2\nexpect guide {guide}\nfollow-steps {done}\nkill\n{START}{USE}"
    yield f"look-at museum\ntap museum\nwait 2\nexpect guide none\n"


# How many steps there are until there is an artifact, or until it stands in its place: then another guide is due, or none.
for script in (without_target(), cut(), cut_at_museum("1@1", ("Museum_ArtifactInventory", 4)),
               cut_at_museum("1@2 stat:STAT_FTUE_MUSEUM=1 collection=war-jewelry:1", ("Museum_Upgrade", 3), ("Museum_JewelryExhibit", 3))):
    with tempfile.TemporaryDirectory() as name:
        play(pathlib.Path(name), "".join(script) + "expect log severe none\n")
