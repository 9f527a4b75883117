#!/usr/bin/env python3
"""What a member asks of the alliance happens once or not at all, however the request is lost, late or refused.

lost_orders.py PLAY [MODE] [REQUEST]    all modes and requests, or one
"""
import sys

sys.dont_write_bytecode = True
from lost_requests import FAULT, play_table

CITY = """
start age=5 only house=8 parliament=1@1 alliance_gate=1@2 food_mine=1@4 food_storage=4 gold_mine=4 command_post=1 \
barracks=1@2 leagueDock=1 rating=820 troops=soldier:5 alliance=Oaks laws=SPEEDUPS_BUILDING:5 GOLD=50000 FOOD=50000
wait 5
go-home
"""
CHAT, MEMBERS = "tap chatButton / wait 3", "look-at alliance_gate / tap alliance_gate / tap action_alliance / wait 3"
WAR = "tap worldWarButton / wait 4"
LAW = "tap parliament / tap alliance_laws / tap CityHallWin/SPEEDUPS / tap SPEEDUPS_BUILDING/detailsButton / wait 1"
ROWS = [
    ("ClaimLeagueBonusReward", "look-at leagueDock / tap leagueDock / tap GOLD/chooseButton", {"GOLD": 17200}),
    ("AllianceSendMail", MEMBERS + " / tap sendMailButton / tap subjectInput / type Tonight / tap bodyInput / "
     "type Eight / tap AllianceMessageWin/sendButton", {}, "wait 20 / tap combatLogButton / tap inboxTab / wait 1",
     "widget mail_2 shown", "widget mail_2 hidden"),
    ("RejectAllianceRequest", CHAT + " / tap declineButton", {}, CHAT, 'text ChatWin/titleLabel "Eve"',
     'text ChatWin/titleLabel "Fay"'),
    ("AllianceLawHighlight", LAW + " / tap leaderSelectButton", {}, LAW, "widget leaderDeselectButton shown",
     "widget leaderDeselectButton hidden"),
    ("UpdateAlliance", MEMBERS + " / tap createTab / tap mottoInput / type Onwards / tap AllianceWin/createButton", {},
     MEMBERS, 'text mottoLabel "Onwards"', 'text mottoLabel ""'),
    ("SetWorldWarStatus", f"{WAR} / tap searchButton / wait 1 / {FAULT} / tap activateButton", {},
     WAR + " / tap searchButton / wait 1", 'text activateLabel "Not now"', 'text activateLabel "I\'m in"'),
    ("C2S_START_SEARCH_REQUEST", WAR + " / tap searchButton / tap startWarButton", {}, WAR,
     "widget cancelSearchButton shown", "widget cancelSearchButton hidden"),
    ("SetWorldWarCombatantPreference", MEMBERS + " / tap participationButton / tap dontButton", {}, MEMBERS,
     'text participationButton has "Not"', 'text participationButton "In wars"'),
    ("PromoteAllianceMember", MEMBERS + " / tap AllianceWin/4 / tap promoteButton", {}, MEMBERS,
     'text 4/rankLabel "Council"', 'text 4/rankLabel "Ally"'),
    ("DemoteAllianceMember", MEMBERS + " / tap AllianceWin/2 / tap demoteButton", {}, MEMBERS,
     'text 2/rankLabel "Council"', 'text 2/rankLabel "Co-leader"'),
    ("KickAllianceMember", MEMBERS + " / tap AllianceWin/4 / tap kickButton / tap doButton", {}, MEMBERS,
     "widget AllianceWin/4 hidden", "widget AllianceWin/4 shown"),
    ("AcceptAllianceRequest", CHAT + " / tap acceptButton", {}, MEMBERS, "widget AllianceWin/4 shown",
     "widget AllianceWin/5 hidden"),
    ("RequestAllianceSpeedup", "select food_mine / tap action_upgrade / tap UpgradeWin/upgradeButton / wait 3 / "
     f"tap speedUpGuitarPick / tap SpeedUpWin/requestButton / {FAULT} / tap OkInputWin/DoButton", {},
     "look-at food_mine / wait 1", "widget speedUpGuitarPick hidden", "widget speedUpGuitarPick shown"),
    ("CreateChallengeBaseRequest", CHAT + " / tap ChatWin/challengeButton / tap AllianceBattleWin/sendButton", {}, CHAT,
     "widget challengeResultsButton shown", "widget challengeResultsButton hidden"),
]


def add_allies(server):
    """Three members, one of whom fights in wars, and two who ask to be let in."""
    run = server.database.execute
    for name, rank in ("Bob", 2), ("Cy", 1), ("Dan", 0), ("Eve", None), ("Fay", None):
        ally = run("INSERT INTO players (name, created, last_sync) SELECT ?, created, last_sync FROM players "
                   "WHERE id = ?", [name, server.player]).lastrowid
        run("INSERT INTO blobs SELECT ?, type, data, boosts FROM blobs WHERE player = ?", [ally, server.player])
        if rank is None:
            run("INSERT INTO chat (alliance, sender, time, type, text, extras) SELECT 1, id, "
                "printf('%.3f', created / 1000.0), 'JOIN_REQUEST', '', '{}' FROM players WHERE id = ?", [ally])
            continue
        run("UPDATE players SET alliance = 1 WHERE id = ?", [ally])
        run("INSERT INTO alliance_standing (player, rank, joined) VALUES (?, ?, 0)", [ally, rank])
        if name == "Dan":
            run("INSERT INTO records (player, kind, key, data) VALUES (?, 'warPreference', '', 'true')", [ally])


play_table(CITY, {"GOLD": 50000}, ROWS, add_allies)
