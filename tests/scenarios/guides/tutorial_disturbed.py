#!/usr/bin/env python3
"""Whatever happens in the tutorial, following the arrow still leads through it, and nothing is built twice.

One player is killed once at each step of each part; the others tap at random between the steps.
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
sys.path.append(str(pathlib.Path(__file__).parents[3] / "tools/balance"))
from stored import START, play
from tutorial import RAILS

END = """follow-guide-to pick_name 400
wait 1
follow-steps 1
wait 1
tap nameInput
type "Ada"
tap okButton
follow-guide 20
expect total STAT_FTUE_INITIAL_FINISHED = 1
expect entities caravan = 1
expect entities tower_troop = 1
expect entities barracks = 1
expect log error none
"""


def killed():
    for rail in ("ftue1", "build_a_tower", "barb_attack", "barracks", "train", "attack", "survivors", "age_up"):
        yield f"follow-guide-to {rail} 200\nwait 2\n"
        for steps in range(len(RAILS[rail]) - 1):
            yield f"follow-steps {steps}\nexpect log error none\nkill\n{START}expect guide {rail}\n"


def restless(seed):
    for turn in range(12):
        yield f"random {seed + turn} 6\nfollow-steps 1\n"


for script in (killed(), restless(600), restless(800)):
    with tempfile.TemporaryDirectory() as name:
        play(pathlib.Path(name), "guides on\n" + START + "".join(script) + END)
