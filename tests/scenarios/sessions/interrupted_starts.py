#!/usr/bin/env python3
"""A start during an update doesn't go straight through: something can't be had at first. The player tries again, and then
has everything that was there before, and what was won on another device meanwhile."""
import concurrent.futures
import json
import pathlib
import re
import shutil
import sys
import tempfile

sys.dont_write_bytecode = True
from faulty_server import faulty_server
from stored import START, Server, play

ALERT = "wait-for alert open 60\nanswer first\n"
POPUP = "wait-for window OkConfirmWin open 60\ntap OkConfirmWin/doButton\n"
# What is refused, during how many logins, and what the player does each time. The game goes on without new texts.
FAULTS = [(refused, times, answer, language)
          for times in (1, 2)
          for refused, answer, language in (("/krb/login", ALERT, "en-us"), ("/configs/", POPUP, "en-us"),
                                            ("/Loc/", "", "de-de"), ("/Bundles/", POPUP, "en-us"),
                                            ("/Loc/|/Bundles/", POPUP, "de-de"))]
QUEST = "quest_farms_2"
CITY = START + """expect dot-stars 4 = 5
tap marketButton
wait 1
tap MarketWin/road
wait 2
tap m_confirmationButton
wait 10
remember
restart
""" + START + """expect remembered
expect dot-stars 4 = 5
expect log severe none
"""


def progress(server):
    """Stars, a quest that is done, and claimed achievements."""
    stored = dict(server.database.execute("SELECT type, data FROM blobs WHERE player = ?", [server.player]))
    campaign, quests, achievements = (json.loads(stored[kind]) for kind in ("campaign", "quest", "achievement"))
    claims = [(name, tier) for name, tiers in achievements.items() for tier in tiers if tiers[tier]["rewardClaimed"]]
    return campaign["campaignStats"], QUEST in quests["completedQuests"], claims


def campaign(*won):
    return {"m_currentCampaignIndex": 1, "campaignStats": {f"river_tribes_{dot}": {"STARS": 5} for dot in won}}


ACHIEVED = campaign(3, 4)["campaignStats"], True, [("achievement_roads", "1")]


def play_elsewhere(folder):
    """The same player wins a battle on another device."""
    server = Server(folder)
    server.database.execute("UPDATE blobs SET data = ? WHERE type = 'campaign' AND player = ?",
                            [json.dumps(campaign(3, 4)), server.player])


def store_progress(server):
    for kind, data in (("campaign", campaign(3)),
                       ("quest", {"currentQuests": [], "hasStarted": True, "completedQuests": [QUEST]}),
                       ("achievement", {"achievement_roads": {"1": {"rewardClaimed": True}}})):
        server.database.execute("UPDATE blobs SET data = ? WHERE type = ? AND player = ?",
                                [json.dumps(data), kind, server.player])


def outdate(client, language):
    """The configuration, the German texts and the pictures."""
    for profile in client.glob("Profiles/*.xml"):
        profile.write_text(profile.read_text().replace("<language>en-us<", f"<language>{language}<"))
    version = client / "Version/data_version.xml"
    version.write_text(re.sub('DataMinor="[0-9]+"', 'DataMinor="7"', version.read_text()))
    texts = client / "Loc/de-de.csv"
    texts.write_text("7\n" + texts.read_text().partition("\n")[2])
    shutil.rmtree(client / "AssetBundles/Game")


def start(folder, fault):
    refused, times, answer, language = fault
    outdate(folder / "client", language)
    if not answer:  # the city shows after the first login
        play_elsewhere(folder)
    with faulty_server(folder, refused, times, lambda: answer and play_elsewhere(folder)) as server:
        played = play(folder, answer * times + CITY, "--server", server.address, check=False, capture_output=True,
                      text=True)
    after = progress(Server(folder))
    if played.returncode == 0 and after == ACHIEVED and server.refusals >= times:
        return None
    return f"{fault}, refused {server.refusals} times: the player has {after}\n{played.stdout}{played.stderr}"


with tempfile.TemporaryDirectory() as name:
    city = pathlib.Path(name, "city")
    play(city, "start age=2 fullness=0.7 troops=\nwait 6\n")
    store_progress(Server(city))
    play(city, START + "wait 6\n")
    with concurrent.futures.ThreadPoolExecutor(4) as pool:
        folders = [shutil.copytree(city, pathlib.Path(name, str(i))) for i in range(len(FAULTS))]
        if faults := [fault for fault in pool.map(start, folders, FAULTS) if fault]:
            sys.exit("\n".join(faults))
