"""Plays a table of requests, each of which is lost, late or refused. Afterwards the player has the goods or the price.

A row has the request, or the type or topic of a batch's action; the taps that send it; what the player pays and gets.
For goods that aren't a total: how to look at them, and what is seen if they are there, and if not.
"""
import pathlib
import shutil
import subprocess
import sys
import tempfile

from stored import NOW, Server, play

HOUR, DAY = 3600, 86400
FAULT = "the connection fails"  # among the taps, if they take longer than that lasts
IN_BATCH = {"museum", "university", "merchantPurchase", "allianceFounding", "resourceSalePurchase"}
ONLY_NOW = {"BuyProduct", "ReportVideoWatched", "RequestAllianceSpeedup", "CreateChallengeBaseRequest",
            "C2S_START_SEARCH_REQUEST"}  # a restart drops these
# The troop leaves its camp with the answer, and only at home.
PROMISED = {"C2S_TROOP_DONATION"}
# The server deletes what the player may read; a contribution has an answer of its own (social/law_contributions.txt).
NEVER_REFUSED = {"DeleteMail", "allianceResearch"}
# After a restart these still wait to be tapped: a box is then empty if it has paid, and the free army comes.
ASKED_AGAIN = {"ClaimDrop", "ClaimPresent", "ClaimWonderChest", "RetrainWithVIPBonus"}
BATTLE = """go-home
tap attackButton
tap river_tribes/SelectButton
tap CampaignWin/2
tap CampaignWin/attackButton
wait-for window LoadingWin closed 30
wait 8
"""
# What is done to the request, and then to the player; whether it is carried out, or None to leave it out.
MODES = {
    "request lost for five seconds": ("lose request {} 5", "wait 9", lambda name: True),
    "answer lost for five seconds": ("lose answer {} 5", "wait 9", lambda name: True),
    # A sync may tell of the alliance first, and its message would cover the way to the battle.
    "answer late, in a battle": ("delay 8 {}", BATTLE,
                                 lambda name: None if name == "allianceFounding" else name not in PROMISED),
    "refused": ("refuse {}", "wait 2", lambda name: None if name in NEVER_REFUSED else False),
    "refused, and restarted without the answer": ("refuse {}\nlose answer Batch", "wait 1\nrestart",
                                                  lambda name: False if name in IN_BATCH else None),
    "request lost until a restart": ("lose request {}", "wait 3\nrestart",
                                     lambda name: name not in ONLY_NOW | PROMISED),
    "answer lost until a restart": ("lose answer {}", "wait 3\nrestart", lambda name: name not in PROMISED),
}


def script_of(mode, held, rows, only):
    fault, then, outcome = MODES[mode]
    lines, sent = ["books", "wait 2"], []
    for name, taps, changes, *look in rows:
        is_done = outcome(name)
        if is_done is None or (only and name != only):
            continue
        sent.append(name)
        begin = taps if FAULT in taps else f"{FAULT} / {taps}"
        lines += [*begin.replace(FAULT, fault.format(name)).split(" / "), then, "connection good", "go-home"]
        if name in ASKED_AGAIN and then.endswith("restart"):
            lines += [*taps.split(" / "), "wait 2", "go-home"]
        for stat, change in changes.items():
            held[stat] += change if is_done else 0
            lines.append(f"wait-for total {stat} = {held[stat]} 70")  # a sync may have to put it right
        if look:
            lines += [*look[0].split(" / "), "expect " + look[1 if is_done else 2], "go-home"]
    return "\n".join(lines) + "\n", sent


def play_table(city, totals, rows, change=None):
    """The rows begin in that city, after the function has changed what the server has stored of it."""
    mode_asked, request = [*sys.argv[2:], "", ""][:2]
    if request and request not in [row[0] for row in rows]:
        return
    visit = NOW // DAY + 1  # of the merchant
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        (folder / "city/client").mkdir(parents=True)
        (folder / "city/client/clock").write_text(str(((visit + visit % 2) * DAY + HOUR) * 1000))
        play(folder / "city", city + "wait 1\n")
        if change:
            change(Server(folder / "city"))
        for number, mode in enumerate(MODES):
            if mode_asked not in mode:
                continue
            script, sent = script_of(mode, dict(totals), rows, request)
            if not sent:
                continue
            print(f"== {mode}", flush=True)
            shutil.copytree(folder / "city", folder / str(number))
            run = play(folder / str(number), script, check=False, stdout=subprocess.PIPE, text=True)
            print(run.stdout, flush=True)
            if run.returncode:
                sys.exit(f"{mode}: see above")
            # Batches wait for company, so a short failure may be over by then.
            if untouched := [name for name in sent if name[0].isupper() and f"  {name}: " not in run.stdout]:
                sys.exit(f"{mode}: never sent: {untouched}")
