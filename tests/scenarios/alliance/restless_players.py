#!/usr/bin/env python3
"""Four restless players in two alliances: they tap at random, and so chat, fight wars and shop. From the second visit on
they also raid, help and challenge each other on purpose. At each visit one of them stays away, and one crashes. Wherever
they have got to, there is a way home, and nobody's books show anything that was made out of nothing.

restless_players.py PLAY [VISITS SEED MINUTES [FOLDER [bad]]]
There are three visits a day. FOLDER keeps all players' data. "bad" loses and delays some requests.
"""
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import play

visits, seed, minutes = map(int, sys.argv[2:5] or (1, 1, 4))
PLAYERS = ["ada", "cleo", "bob", "dan"]
ALLIANCES = {"ada": "Oaks", "bob": "Oaks", "cleo": "Elms", "dan": "Elms"}
CITY = ("age=9 fullness=0.5 lag=1 stock=0.6 GEMS=3000 rating=400 army laws=SPEEDUPS_BUILDING:40 alliance_gate=1@2 "
        "command_post=1 embassy=1 stronghold=1 parliament=1@1")
FAVOURITES = ("attackButton findOpponentButton BattlePrepWin/attackButton OkCancelWin/doButton worldWarButton "
              "searchButton startWarButton chatButton troopRequestButton ChatWin/sendButton OkCancelInputWin/doButton "
              "donateButton challengeButton watchButton alliance_gate action_alliance alliance_laws joinButton "
              "requestButton parliament")
ERRANDS = "errands tests/scenarios/alliance/neighbours.script 3"
HOME = "wait-for window LoadingWin closed 120"
HOURS_AWAY = 8
HAS_BAD_LINE = sys.argv[6:] == ["bad"]


def together(players, *lines):
    """Each does the same at the same time; a line may depend on the player."""
    return "".join(f"{'& ' if player != players[0] else ''}{player}: {line(player) if callable(line) else line}\n"
                   for line in lines for player in players)


def visit(number):
    """At the first one all are there."""
    present = [player for player in PLAYERS if number == 0 or PLAYERS.index(player) != number % 4]
    seeds = {player: seed * 10000 + number * 10 + place for place, player in enumerate(present)}
    crashing = present[number % 3]
    lines = together(present, HOME, "wait 3", ERRANDS) if number > 0 else ""
    if HAS_BAD_LINE:
        lines += together(present, lambda player: f"connection bad {seeds[player]}")
    lines += together(present, lambda player: f"random {seeds[player]} {minutes * 60} {FAVOURITES}")
    lines += f"{crashing}: kill\n{crashing}: {HOME}\n"
    lines += together(present, "go-home", "expect log error none", "expect log severe none")
    if number == visits - 1:
        return lines
    # Who misses the next visit comes back after it: somebody with an earlier clock would hold up the others.
    pause, missing = HOURS_AWAY * 3600, PLAYERS[(number + 1) % 4]
    return lines + together(present, lambda player: f"restart {2 * pause + minutes * 60 + 300 if player == missing else pause}")


script = f"players {' '.join(PLAYERS)}\n"
for number, player in enumerate(PLAYERS):
    script += f"{player}: start {CITY} name={player.title()} alliance={ALLIANCES[player]} seed={number + 1}\n"
script += together(PLAYERS, "events on", "offers on", "invitations on", "books")
script += "".join(visit(number) for number in range(visits))

ROOM = ("--players", "10000")  # whoever logs out of an account founds another city
if len(sys.argv) > 5:
    play(pathlib.Path(sys.argv[5]), script, *ROOM)
else:
    with tempfile.TemporaryDirectory() as name:
        play(pathlib.Path(name), script, *ROOM)
