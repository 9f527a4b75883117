#!/usr/bin/env python3
"""A purchase ends with its goods, once, or with nothing paid, at whichever step the game dies.

cut_off_purchase.py PLAY
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play

CROWNS, PAID, VERIFIED, FINISHED = 550, 0, 1, 2
# The game goes on asking. Something may have been paid, so it doesn't say that nothing was.
UNANSWERED = "wait 9\nexpect window OkCloseWin closed\n"
BUY = "tap addCrownsButton\nwait 1\ntap CrownPurchaseWin/purchased_crowns_smalltest\nwait 1\ntap OkCancelWin/doButton\n"
# The server gets stuck at a step, and then the game dies: what the database refuses, and the purchase's state then.
STEPS = [
    ("the payment", "INSERT ON purchases", None),
    ("the verification", f"UPDATE ON purchases WHEN new.state = {VERIFIED}", PAID),
    ("the save with the goods", f"UPDATE ON purchases WHEN new.state = {FINISHED}", VERIFIED),
]


def read(folder):
    server = Server(folder)
    return server.model()["stats"]["GEMS"], [row[0] for row in server.database.execute(
        "SELECT state FROM purchases ORDER BY rowid")]


def expect(folder, when, crowns, states):
    found = read(folder)
    if found != (crowns, states):
        sys.exit(f"{when}: {found[0]} crowns instead of {crowns}, purchases {found[1]} instead of {states}")


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, "start villager GEMS=500\nwait 1\n" + BUY.replace("doButton", "dontButton") + "wait 2\n")
    expect(folder, "after a No", 500, [])
    crowns, states = 500, []
    for step, refusal, state in STEPS:
        Server(folder).database.execute(f"CREATE TRIGGER stuck BEFORE {refusal} BEGIN SELECT RAISE(ABORT, 'stuck'); END")
        play(folder, START + BUY + ("wait 3\n" if state == VERIFIED else UNANSWERED) + "kill\n")
        expect(folder, f"killed at {step}", crowns, states + ([] if state is None else [state]))
        Server(folder).database.execute("DROP TRIGGER stuck")
        if state is not None:
            crowns += CROWNS
            states.append(FINISHED)
        play(folder, START)
        expect(folder, f"started again after {step}", crowns, states)

    # The game dies at once, or so soon after that it may have got anywhere.
    for wait in (0, 0.03, 0.1, 0.5):
        play(folder, START + BUY + f"wait {wait}\nkill\n" + START)
        crowns, states = 500 + CROWNS * len(read(folder)[1]), [FINISHED] * len(read(folder)[1])
        expect(folder, f"killed {wait} seconds after the Yes", crowns, states)
