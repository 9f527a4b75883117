#!/usr/bin/env python3
"""A reward comes once, or still waits, however the request for it is lost, late or refused.

lost_claims.py PLAY [MODE] [REQUEST]    all modes and requests, or one
"""
import sys

sys.dont_write_bytecode = True
from lost_requests import play_table

CITY = """
start age=9 only house=8 food_storage=4 gold_mine=4 archive=1@1 barracks=1@5 alliance_gate=1@1 leagueDock=1 \
wonders=wonder_stonehenge rating=100 amount:victoryStars=5 amount:vipPoints=70000 troops=soldier:5 \
lost=soldier:3 event_present_workshop_v2=1@4 GOLD=100000 FOOD=100000
wait 5
go-home
look-at leagueDock
tap leagueDock
tap action_expedition
wait 1
tap expedition0/actionButton
wait 2
restart 75000
wait 20
go-home
"""
FRIENDS = "tap combatLogButton / tap recruitTab / wait 1"
# After a restart, or in a battle, goods go to the inventory.
TAKE = "tap combatLogButton / tap inventoryTab / try tap subTab2 / try tap item_{}/claimButton / wait 2"
WORKSHOP = "look-at event_present_workshop_v2 / tap event_present_workshop_v2"
ROWS = [
    ("ClaimExpedition", "look-at leagueDock / tap leagueDock / wait 1 / tap expedition0/actionButton", {},
     TAKE.format("GOLD"), "total GOLD = 401000", "total GOLD = 100000"),
    ("ClaimVictoryBonusReward", "tap attackButton / tap victoryStarButton / tap FOOD/chooseButton", {},
     TAKE.format("FOOD"), "total FOOD = 157000", "total FOOD = 100000"),
    ("JoinAlliance", "tap alliance_gate / tap AllianceUpsellWin/joinButton / tap AllianceWin/searchTab / "
     "tap searchInput / type Elms / tap AllianceWin/searchButton / tap Elms / tap AllianceWin/joinButton",
     {"GEMS": 50}),
    ("DeleteMail", "tap combatLogButton / tap inboxTab / tap mail_1/deleteButton", {},
     "tap combatLogButton / tap inboxTab / wait 1",
     "widget AttackHistoryWin/mail_1 hidden", "widget AttackHistoryWin/mail_1 shown"),
    ("AcceptRecruitCodeInvite", FRIENDS + " / tap recruitCodeButton / tap inputArea / type FRIENDAB / "
     "tap OkCancelInputWin/doButton", {}, FRIENDS, "widget recruitCodeButton hidden", "widget recruitCodeButton shown"),
    ("ClaimRecruitFriendReward", FRIENDS + " / tap recruitClaimButton", {}, FRIENDS,
     "widget recruitClaimButton hidden", "widget recruitClaimButton shown"),
    ("RetrainWithVIPBonus", "tap barracks / tap action_retrain / tap instantVideoButton", {}, "wait 1",
     "army soldier = 8", "army soldier = 5"),
    # Last, as these may hold gold and crowns.
    ("ClaimDrop", "look-at supplydrop / tap supplydrop / tap action_open_present / tap MysteryBoxWin/openButton", {},
     "wait 1", "entities supplydrop = 2", "entities supplydrop = 3"),
    ("ClaimPresent", WORKSHOP + " / tap MysteryBoxWin/openButton", {}, WORKSHOP + " / wait 1",
     "window MysteryBoxWin closed", "window MysteryBoxWin open"),
    ("ClaimWonderChest", "look-at wonder_stonehenge / tap wonder_stonehenge / tap MysteryBoxWin/openButton", {},
     "look-at wonder_stonehenge / tap wonder_stonehenge / wait 1", "window MysteryBoxWin closed",
     "window MysteryBoxWin open"),
]


def add_friends(server):
    """One who has brought the player, leads an alliance, and one whom the player has brought, with one reward left."""
    run = server.database.execute
    for name in "Bob", "Cy":
        friend = run("INSERT INTO players (name, created) SELECT ?, created FROM players WHERE id = ?",
                     [name, server.player]).lastrowid
        run("INSERT INTO blobs SELECT ?, type, data, boosts FROM blobs WHERE player = ?", [friend, server.player])
    run("INSERT INTO alliances (id, name, crest, motto, description, privacy, rating_requirement, language) "
        "VALUES (1, 'Elms', 3, '', '', 'PUBLIC', 0, 'English')")
    run("UPDATE players SET alliance = 1 WHERE name = 'Bob'")
    run("INSERT INTO alliance_standing (player, rank, joined) SELECT id, 3, created FROM players WHERE name = 'Bob'")
    run("INSERT INTO recruit_codes (player, code) SELECT id, 'FRIENDAB' FROM players WHERE name = 'Bob'")
    run("INSERT INTO recruits (player, recruiter) SELECT id, ? FROM players WHERE name = 'Cy'", [server.player])
    run("INSERT INTO recruit_claims (player, age) SELECT player, value FROM recruits, json_each('[2, 3, 4]')")


play_table(CITY, {"GEMS": 100}, ROWS, add_friends)
