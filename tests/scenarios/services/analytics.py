#!/usr/bin/env python3
"""What the game tells about its use reaches the server, without a popup and without secrets.

analytics.py PLAY
"""
import json
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, Server, play

# 150 crowns for a finished job, 100 of them paid; and an upgrade that is given up.
SPEND = """tap gold_mine
wait 1
tap gold_mine
wait 1
tap action_upgrade
wait 1
tap UpgradeWin/upgradeButton
wait 2
tap gold_mine
wait 1
tap action_cancel
wait 1
tap OkCancelWin/doButton
wait 1
"""

# For 66 crowns, 40 of them paid.
INSTANT = """start age=5 lag=1 stock=0.05 GEMS=3000 stat:PAID_GEMS=40
tap food_storage
wait 1
tap action_upgrade
wait 1
tap UpgradeWin/instantButton
wait 1
tap doButton
wait 2
"""

# An invitation brings 50 crowns, and the day's video 2.
GIFTS = """start age=4 fullness=0.5 lag=1 GEMS=10 alliance_gate=1@1 invited
invitations on
wait-for window AllianceInviteWin open 10
wait 1
tap AllianceInviteWin/joinButton
wait-for total GEMS = 60 30
wait 2
key escape
link city://open/type=video
wait 1
tap watchButton
wait 12
expect total GEMS = 62
"""

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, GIFTS)
    database = Server(folder).database
    events = [json.loads(row[0]) for row in database.execute("SELECT data FROM analytics ORDER BY id")]
    earned = [(event["action"], event["total_amount"]) for event in events if event["om_event_type"] == "om_econ_earn"]
    assert ("fyber_reward", "2") in earned and ("join_alliance", "50") in earned, earned
    popups = [event["action"] for event in events if event.get("name") == "faux_alliance"]
    assert popups == ["open", "join_alliance", "close"], popups
    assert database.execute("SELECT count(*) FROM attribution WHERE token = 'iv2jr9'").fetchone()[0] == 1

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, INSTANT)
    database = Server(folder).database
    spent = [json.loads(row[0]) for row in database.execute("SELECT data FROM analytics WHERE data LIKE '%\"instant_upgrade\"%'")]
    assert [(event["paid_amount"], event["free_amount"]) for event in spent] == [("40", "26")], spent
    assert database.execute("SELECT count(*) FROM attribution WHERE token = 'qkhbro'").fetchone()[0] == 1
    assert "user_country\tUS" in (folder / "client/preferences").read_text()  # some countries ask for notices

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, START + "pause\nwait 700\nresume\nwait 10\nkill\n" + START)
    server = Server(folder)

    def events(kind):
        rows = server.database.execute("SELECT data FROM analytics ORDER BY id").fetchall()
        return [event for event in (json.loads(row[0]) for row in rows) if event["om_event_type"] == kind]

    loads = [event["load_type"] for event in events("om_load")]
    assert loads[0] == "install" and loads[-1] == "hard_reset", loads
    steps = events("om_funnel_load")[-1]
    assert "total" in steps and sum(key.startswith("step_") for key in steps) == 5, steps
    assert len({event["user_code"] for event in events("om_load")}) == 1, "the user code outlives the program"

    # Of a soft reset only the login is told, not its steps.
    steps = len(events("om_funnel_load"))
    play(folder, START + "tap settingsButton\nwait 1\ntap languageButton\nwait 1\ntap language1\nwait 1\n"
         "tap doButton\nwait 2\n" + START)
    assert [event["load_type"] for event in events("om_load")][-2:] == ["hard_reset", "soft_reset"]
    assert len(events("om_funnel_load")) == steps // 2 * 3, "each of the three cold starts has the same steps"

    play(folder, START + SPEND + "offline\ntap house\nwait 5\nonline\nwait 5\nexpect alert closed\n"
         "expect window PopupWin closed\nexpect log error none\n")
    upgrades = [event for event in events("om_econ_spend") if event["category"] == "building"]
    assert int(upgrades[0]["total_amount"]) > 0 > int(upgrades[1]["total_amount"]), upgrades
    assert upgrades[1]["quantity"] == "-1", upgrades

    secrets = [(folder / "client" / file).read_text().split()[0] for file in ["installation", "platform"]]
    for path in (folder / "server").iterdir():
        for secret in secrets:
            assert secret.encode() not in path.read_bytes(), f"{path} holds a secret"
