/*
 * Fights wars between two alliances through the server's requests and checks what each side may do
 * and see. A war goes from a search through planning day and battle day to its results, and the
 * tests move it on by shifting stored times back instead of waiting. On battle day an attacker
 * first locks a base and then sends the battle, and a later sync hands out the loot. The first
 * fixture gives four players what a war needs. The second one adds rivals from files, who fill up
 * alliances and stand in as opponents.
 */
#include "features/war/War.h"

#include <algorithm>

#include "core/io/Base64BitSerializer.h"
#include "features/war/WarRules.h"
#include "gameserver/alliance/AllianceFixture.h"
#include "server/requests/ServerWarStatus.h"

namespace gameserver {
namespace {

namespace WarStatus = game::WarStatus;

// Ada and her ally Bob against Cleo and Dan. Most wars are fought by Ada and Cleo alone.
class WarServerTest : public AllianceServerTest {
  protected:
    // The members below are initialized before this body runs, so both alliances exist and their
    // ids are known when Bob and Dan join.
    WarServerTest() {
        bob.Do("alliance/" + own + "/join");
        dan.Do("alliance/" + other + "/join");
        // Ids 1 and 2 are taken for each player from here on, so tests put further buildings at id
        // 3. One test also relies on the command post being id 1.
        for (const Member* player : {&ada, &bob, &cleo, &dan}) {
            Build(*player, 1, "command_post");
            Build(*player, 2, "alliance_gate");
        }
    }

    // Writes a building at level 3 into the stored city, and replaces one that has the same id.
    // The text in more lands right after the statsHelper object, so it has to begin with a comma
    // unless it is empty. The data of the first component comes from places.
    void Build(const Member& player, int id, const char* kind, const char* more = "", const char* places = "") {
        stored.Run("INSERT OR REPLACE INTO objects (player, id, data) VALUES (?, ?, ?)", player.id, id,
                   fmt::format(R"({{"entityId":"{}","components":[{{"componentType":"I2","data":"{}"}},)"
                               R"({{"data":{{"uniqueId":{},"statsHelper":{{"level":3}}{}}}}}]}})",
                               kind, places, id, more));
    }
    // War messages share one address, and msg_subtype tells the server which of them is meant.
    static JsonValue Tell(const Member& who, const char* sort, JsonValue body = JsonValue::MakeMap()) {
        body.Set("msg_subtype", sort);
        return who.Ask("worldwar/v1/hitme", ToJson(body))["data"];
    }
    // Fills in the war and the owner's place in it as seen by who, the one who sends the message.
    // This takes two more requests before the message itself, and both players' alliances must
    // already be at war.
    JsonValue TellOf(const Member& owner, const Member& who, const char* sort, JsonValue body = JsonValue::MakeMap()) {
        body.Set("warId", Look(who)["warId"]);
        body.Set("territory_id", RecordOf(owner, who)["position"]);
        return Tell(who, sort, std::move(body));
    }
    // The leader is a participant in any case, and the ally is added if there is one. Ids are
    // stored as text and have to be sent as numbers. Anything but DONE counts as a refusal.
    static bool Search(const Member& leader, const Member* ally = nullptr) {
        JsonValue ids = JsonValue::MakeList({JsonValue(leader.id).ToInt()});
        if (ally) ids.Append(JsonValue(ally->id).ToInt());
        return Tell(leader, "C2S_START_SEARCH_REQUEST", JsonValue::MakeMap({{"participantIds", ids}}))["status"]
                   .ToInt() == WarStatus::DONE;
    }
    static JsonValue Look(const Member& who) { return Tell(who, "C2S_WAR_DATA_REQUEST")["war_data"]; }
    static std::string StateFor(const Member& who) { return Tell(who, "C2S_WAR_STATUS_REQUEST")["war_state"].ToText(); }
    // Looks through both sides for the owner's record, but with the reader's eyes: the same record
    // can hold more or less for different readers, and several tests compare just that. An empty
    // value comes back if the owner isn't in the war.
    static JsonValue RecordOf(const Member& owner, const Member& reader) {
        const JsonValue war = Look(reader);
        for (const char* side : {"alliance_1_war_data", "alliance_2_war_data"})
            for (const JsonValue& record : war[side].Items())
                if (record["clan_member_user_id"].ToText() == owner.id) return record;
        return {};
    }
    // Shifts the three times by 86400 seconds together, so that the spans between them stay the
    // same. After two searches have met, the first call leads from planning to battle day and the
    // second one past the end. It moves each stored war, but neither searches nor locks, which
    // have times of their own.
    void PassDay() {
        stored.Run(
            "UPDATE wars SET battle_start = battle_start - 86400, last_attack = last_attack - 86400, ends = ends - "
            "86400");
    }
    // Asks for the right to attack a war base, which comes before any battle there. An answer
    // without a status gives -1.
    static int32_t Lock(const Member& attacker, const Member& target) {
        return attacker
            .Ask("attack/" + attacker.id + "/ww_attack_lock", R"({"target_id":)" + target.id + "}")["data"]["status"]
            .ToInt(-1);
    }
    // A battle that has no result yet.
    static void Begin(const Member& attacker, const Member& target) {
        // The record names the two players but has neither stars nor damage, so the server knows
        // that a battle goes on without knowing its outcome. The replay is packed with empty
        // command lists.
        const JsonValue record = JsonValue::MakeMap({{"attackerId", attacker.id}, {"attackeeId", target.id}});
        const std::string replay = game::ContentType::PackAsBase64(R"({"commands":[],"commandTimes":[]})");
        const JsonValue action =
            JsonValue::MakeMap({{"type", "attackHistoryData"},
                                {"action", "insert"},
                                {"key", "5"},
                                {"data", JsonValue::MakeMap({{"record", record}, {"replayData", replay}})}});
        attacker.Ask("users/" + attacker.id + "/batch",
                     ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})));
    }
    // Reads the player's own record. It gives -1 if there is none, so a count of 0 means that he
    // takes part and has not attacked.
    int32_t AttacksOf(const Member& who) { return RecordOf(who, who)["total_attack_count"].ToInt(-1); }
    // Gold with the attacker's bonuses, and what was found, which the game tells while the battle goes on.
    static JsonValue Fight(const Member& attacker, const Member& target, int stars, int64_t gold, int64_t found = 0) {
        // Damage follows from the stars, so 3 stars make 60. The reported gold may be more than
        // the base holds, which some tests use to see what the server makes of it.
        const JsonValue record = JsonValue::MakeMap({{"attackerId", attacker.id},
                                                     {"attackeeId", target.id},
                                                     {"uniqueId", "7"},
                                                     {"stars", stars},
                                                     {"damage", 20 * stars},
                                                     {"attackLength", 90},
                                                     {"goldStolen", gold}});
        const JsonValue action = JsonValue::MakeMap({{"type", "attackHistoryData"},
                                                     {"action", "insert"},
                                                     {"key", "7"},
                                                     {"data", JsonValue::MakeMap({{"record", record}})}});
        const JsonValue event = JsonValue::MakeMap({{"type", "attackHistoryData"},
                                                    {"action", "update"},
                                                    {"key", "7"},
                                                    {"data", JsonValue::MakeMap({{"goldStolen", found}})}});
        // Both actions go in one batch, with the insert first, because the update refers to the
        // record by its key 7. The result follows in a request of its own.
        attacker.Ask("users/" + attacker.id + "/batch",
                     ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action, event})}})));
        return attacker.Ask("users/" + attacker.id + "/attacks",
                            ToJson(JsonValue::MakeMap({{"record", record}})))["data"];
    }
    // Tells that the war's loot is in the saved command post.
    static int32_t ConfirmLoot(const Member& who, const JsonValue& war) {
        // The key is the war's id as the sync told it. The status comes from the single action's
        // result, not from the answer as a whole, since a batch answers for each action.
        const JsonValue action =
            JsonValue::MakeMap({{"type", "warLootClaim"}, {"action", "store"}, {"key", war.ToText()}});
        return who
            .Ask("users/" + who.id + "/batch",
                 ToJson(JsonValue::MakeMap(
                     {{"actions", JsonValue::MakeList({action})}})))["data"]["results"][0]["status_code"]
            .ToInt();
    }
    // Gives the first column of the first row, or -1 if there is no row, which keeps a missing row
    // apart from a stored 0.
    int64_t Count(const char* sql) {
        auto rows = stored.Query(sql);
        return rows.Next() ? rows.Number(0) : -1;
    }

    // Founding makes Ada and Cleo the leaders, who may search for a war. Both strings hold the
    // alliances' ids. They have to stand in the class rather than in the constructor's body, which
    // uses them.
    std::string own = Found(ada, Settings("Own")), other = Found(cleo, Settings("Other"));
    Member dan{*server, "dan"};
    // A connection of the tests' own to the file that the server works with, so a change made here
    // counts from the server's next request.
    Database stored{folder / "data/players.db"};
};

TEST_F(WarServerTest, SearchesMeet) {
    EXPECT_EQ(StateFor(ada), "WAR_STATE_NONE");
    EXPECT_FALSE(Search(bob)) << "only leaders search";
    ASSERT_TRUE(Search(ada));
    EXPECT_EQ(StateFor(bob), "WAR_STATE_LOOKING_FOR_OPPONENT");
    // Bob sees the search of his alliance, but Ada chose nobody beside herself, so one fighter is
    // listed.
    EXPECT_EQ(Look(bob)["good_guys"].Count(), 1);
    EXPECT_EQ(Tell(ada, "C2S_CANCEL_SEARCH_REQUEST")["status"].ToInt(), WarStatus::DONE);
    EXPECT_EQ(StateFor(ada), "WAR_STATE_NONE");
    ASSERT_TRUE(Search(ada));
    // The answer is sent as the text True or False, not as a JSON boolean.
    const auto takePart = [&](const char* answer) {
        cleo.Do("alliance/" + other + "/warPreference",
                R"({"member_id":)" + cleo.id + R"(,"war_preference":")" + answer + "\"}");
    };
    takePart("False");
    EXPECT_FALSE(Search(cleo)) << "somebody who takes no part";
    takePart("True");
    ASSERT_TRUE(Search(cleo, &dan));
    // Cleo's change of mind ends the search that she started with Dan, so Dan finds none either.
    takePart("False");
    EXPECT_EQ(StateFor(dan), "WAR_STATE_NONE") << "she was chosen for it";
    takePart("True");
    // Now one fighter stands on each side, and the searches meet at once, without any time
    // passing. Bob sees the war too, though he doesn't fight.
    ASSERT_TRUE(Search(cleo));
    EXPECT_EQ(StateFor(bob), "WAR_STATE_PLANNING");
    EXPECT_EQ(StateFor(cleo), "WAR_STATE_PLANNING");
    EXPECT_FALSE(Search(ada)) << "in the midst of a war";
}

TEST_F(WarServerTest, ASearchEndsWhenAChosenMemberLeaves) {
    ASSERT_TRUE(Search(ada, &bob));
    EXPECT_EQ(bob.Do("alliance/" + own + "/leave", R"({"target_id":)" + bob.id + "}"), Status::OK);
    EXPECT_EQ(StateFor(ada), "WAR_STATE_NONE");
    EXPECT_EQ(bob.Do("alliance/" + other + "/join"), Status::OK);
    // Bob was in Ada's search and is now in Cleo's. If the first one had outlived his leaving, two
    // searches of the same size would meet with him on both sides.
    ASSERT_TRUE(Search(cleo, &bob));
    EXPECT_EQ(StateFor(cleo), "WAR_STATE_LOOKING_FOR_OPPONENT") << "not against themselves";
}

TEST_F(WarServerTest, AlliesGiveTroopsOnPlanningDay) {
    Search(ada);
    Search(cleo);
    const JsonValue troop =
        JsonValue::MakeList({FromJson(R"({"troopType":"soldier","nation":"greeks","numTroops":4})")});
    const JsonValue gift = JsonValue::MakeMap({{"donated_troops", troop}});
    // The place in the message is that of Cleo's base, so this is a gift from Bob to the other
    // side.
    EXPECT_EQ(TellOf(cleo, bob, "C2S_TROOP_DONATION", gift)["status"].ToInt(), WarStatus::DECLINED) << "to the enemy";
    const JsonValue promise = TellOf(ada, bob, "C2S_TROOP_DONATION", gift);
    ASSERT_EQ(promise["status"].ToInt(), WarStatus::DONE);
    // Cleo reads the record, so the count is what the enemy learns about Ada's defenders.
    const auto given = [&] { return RecordOf(ada, cleo)["territory_donated_defensive_troops"].Count(); };
    EXPECT_EQ(given(), 0) << "promised only";
    // The first answer only hands out a donation id. The troops arrive when Bob's game sends that
    // id back as a warDonation action, and it works a single time.
    EXPECT_EQ(Act(bob, "warDonation", promise["donation"])["status_code"].ToInt(), Status::OK);
    EXPECT_NE(Act(bob, "warDonation", promise["donation"])["status_code"].ToInt(), Status::OK);
    EXPECT_EQ(given(), 1);
    const JsonValue removed = JsonValue::MakeMap({{"removed_troop", troop[0]}});
    // Bob gave the troops but can't take them back. Only the base's owner gets DONE below.
    EXPECT_EQ(TellOf(ada, bob, "C2S_REMOVE_TROOP_DONATION", removed)["status"].ToInt(), WarStatus::DECLINED);
    JsonValue stronger = troop[0];
    // The gift had no level, so a troop that names level 2 doesn't match it, and Ada is refused
    // although the base is hers.
    stronger.Set("level", "2");
    EXPECT_EQ(TellOf(ada, ada, "C2S_REMOVE_TROOP_DONATION", JsonValue::MakeMap({{"removed_troop", stronger}}))["status"]
                  .ToInt(),
              WarStatus::DECLINED);
    EXPECT_EQ(TellOf(ada, ada, "C2S_REMOVE_TROOP_DONATION", removed)["status"].ToInt(), WarStatus::DONE);
    EXPECT_EQ(given(), 0);
    // Battle day begins, and the gift that was welcome before is now declined.
    PassDay();
    EXPECT_EQ(TellOf(ada, bob, "C2S_TROOP_DONATION", gift)["status"].ToInt(), WarStatus::DECLINED);
}

TEST_F(WarServerTest, AlliesGiveTacticsThatTheBaseHasAPlaceFor) {
    const JsonValue gift =
        JsonValue::MakeMap({{"donated_tactics", JsonValue::MakeList({FromJson(R"({"tacticName":"trade_heal!1"})")})}});
    const auto give = [&](const Member& donor) {
        return TellOf(ada, donor, "C2S_TROOP_TACTIC_DONATION", gift)["status"].ToInt(-1);
    };
    stored.Run("INSERT INTO inventory (player, item, count, time) VALUES (?, 'trade_heal!1', 3, 0)", bob.id);
    // Writes six places one after the other: a bit that tells whether the building stands there,
    // followed by two coordinates if it does. A place without the building has no coordinates, so
    // the reader must go by the bit. The fourth place is the war base, which the flag turns on or
    // off while the others stay as they are.
    const auto buildStronghold = [&](bool isInWarBase) {
        std::string places;
        game::Base64BitSerializer bits(&places);
        for (const bool isPlaced : {true, false, true, isInWarBase, true, true}) {
            if (!bits.SyncBit(isPlaced)) continue;
            bits.SyncFixed(6, 1, 4);
            bits.SyncFixed(6, 1, -3);
        }
        // The serializer writes into places, so it is finished before that string is handed on.
        bits.Dispose();
        Build(ada, 3, "stronghold", "", places.c_str());
    };
    buildStronghold(false);
    Search(ada);
    Search(cleo);
    // Bob has tactics to give, but Ada's stronghold stands nowhere in her war base.
    EXPECT_EQ(give(bob), WarStatus::NO_WAR_LAYOUT);
    buildStronghold(true);
    // He owns 3 and has 3 in his army, so none is free. With 2 in the army, 3 - 2 = 1 is left to
    // give.
    stored.Run("INSERT INTO tray VALUES (?, 'trade_heal!1', 3)", bob.id);
    EXPECT_EQ(give(bob), WarStatus::DECLINED) << "all are in his army";
    stored.Run("UPDATE tray SET count = 2");
    EXPECT_EQ(give(bob), WarStatus::DONE);
    EXPECT_EQ(give(bob), WarStatus::DECLINED) << "one place";
    // Of the 3 he owned, the one successful gift took 1. The three refused attempts left the count
    // alone.
    EXPECT_EQ(Count("SELECT count FROM inventory WHERE item = 'trade_heal!1'"), 2) << "a refusal costs nothing";
    EXPECT_EQ(RecordOf(ada, cleo)["territory_donated_troop_tactics"][0]["troopTactic"]["tacticName"].ToText(),
              "trade_heal!1");
}

// Only of the enemy with the same rank, and only for the spy's own side.
TEST_F(WarServerTest, SpiesReportToTheirSide) {
    Search(ada);
    Search(cleo);
    const auto spy = [&](const Member& target) { return TellOf(target, ada, "C2S_SPY_REQUEST")["status"].ToInt(-1); };
    EXPECT_EQ(spy(cleo), WarStatus::DECLINED) << "without spies";
    // The researched technology is what gives Ada spies. It goes in through the building's extra
    // text, hence the comma at its start.
    Build(ada, 3, "library", R"(,"libraryHelper":{"m_researchedTechs":[{"id":"mp_strategy_c"}]})");
    EXPECT_EQ(spy(ada), WarStatus::DECLINED);
    EXPECT_EQ(spy(cleo), WarStatus::DONE);
    // Bob doesn't fight in this war, yet he reads the report because it belongs to his side.
    EXPECT_EQ(RecordOf(cleo, bob)["spyLevel"].ToInt(), 1);
    EXPECT_TRUE(RecordOf(cleo, bob)["spyData"].IsMap());
    EXPECT_TRUE(RecordOf(cleo, cleo)["spyData"].IsNull()) << "she doesn't know";
}

// Those of the battle day's beginning fight, and leave after the war.
TEST_F(WarServerTest, CoalitionsLastForTheWar) {
    Build(ada, 3, "embassy");
    Search(ada);
    Search(cleo);
    const auto change = [&](const char* verb) {
        return Act(ada, "coalitions",
                   JsonValue::MakeMap(
                       {{"action", verb}, {"coalitionName", "coalition_egypt"}, {"coalitionLevel", 2}}))["status_code"]
            .ToInt();
    };
    // Read by Cleo, so the enemy sees the coalitions as well. A coalition that isn't active reads
    // as 0.
    const auto levelIn = [&] { return RecordOf(ada, cleo)["active_coalitions"]["coalition_egypt"].ToInt(); };
    EXPECT_EQ(change("add"), Status::OK);
    EXPECT_EQ(levelIn(), 2);
    const JsonValue named = JsonValue::MakeMap({{"coalition", "coalition_egypt"}});
    // On planning day Ada can still dismiss it. The same message is declined once battle day has
    // come.
    EXPECT_EQ(TellOf(ada, ada, "C2S_REMOVE_COALITION", named)["status"].ToInt(-1), WarStatus::DONE);
    EXPECT_EQ(levelIn(), 0);
    EXPECT_EQ(change("add"), Status::OK);
    // Raises the researched level from the 2 that was sent to 3 before the day changes. The war
    // must take over the level of the moment when the battle day begins.
    stored.Run("INSERT OR REPLACE INTO blobs (player, type, boosts, data) VALUES (?, 'model', 0, ?)", ada.id,
               R"({"stats":{"coalition_egypt_level":3},"attribs":{}})");
    PassDay();
    EXPECT_EQ(TellOf(ada, ada, "C2S_REMOVE_COALITION", named)["status"].ToInt(-1), WarStatus::DECLINED);
    EXPECT_EQ(levelIn(), 3) << "researched meanwhile";
    // This is the second day, so the war is over, and the login is the first request to notice it.
    PassDay();
    // Nobody has asked since the war's end.
    const JsonValue login = Post(ada.base + "login", R"({"uniqueDeviceId":"ada","playerId":)" + ada.id + "}")["data"];
    // The coalitions come as JSON text inside the JSON answer, so they are parsed a second time.
    const JsonValue coalitions = FromJson(login["user_coalitions"].ToText());
    // A missing map would also count 0 entries, so its presence is checked first.
    ASSERT_TRUE(coalitions["activeCoalitions"].IsMap());
    EXPECT_EQ(coalitions["activeCoalitions"].Count(), 0);
}

// Ada's lock ends when she goes home, starts anew, or wants to attack another base. Allies can attack at once.
TEST_F(WarServerTest, OnlyABattleUsesUpAnAttack) {
    ASSERT_TRUE(Search(ada, &bob));
    ASSERT_TRUE(Search(cleo, &dan));
    PassDay();
    // Each round begins with Cleo's base free and ends with it free again. The comparisons build a
    // std::string because two char pointers would compare their addresses instead of their text.
    for (const char* way : {"home", "crash", "another base"}) {
        ASSERT_EQ(Lock(ada, cleo), WarStatus::DONE) << way;
        ASSERT_EQ(Lock(bob, cleo), WarStatus::UNDER_ATTACK) << way;
        if (way == std::string("home"))
            ada.Ask("matchmaking/unlock", R"({"players":[)" + cleo.id + "]}");
        else if (way == std::string("crash"))
            ada.token =
                Post(ada.base + "login", R"({"uniqueDeviceId":"ada","playerId":)" + ada.id + "}")["data"]["session"]
                    .ToText();
        else
            EXPECT_EQ(Lock(ada, dan), WarStatus::DONE);
        EXPECT_EQ(AttacksOf(ada), 0) << way;
        EXPECT_EQ(Lock(bob, cleo), WarStatus::DONE) << way;
        // Without this Bob's own lock would keep Ada out at the start of the next round.
        bob.Ask("matchmaking/unlock", R"({"players":[)" + cleo.id + "]}");
    }
    // The lock that this battle needs is left over from the last round, where Ada turned from
    // Cleo's base to Dan's.
    Begin(ada, dan);
    // Once a battle has begun, going home gives nothing back: the attack is counted and the base
    // stays locked for Bob.
    ada.Ask("matchmaking/unlock", R"({"players":[)" + dan.id + "]}");
    EXPECT_EQ(AttacksOf(ada), 1);
    EXPECT_EQ(Lock(bob, dan), WarStatus::UNDER_ATTACK);
}

TEST_F(WarServerTest, AllSeeTheBattlesOfSomebodyWhoHasLeft) {
    // Asks for battle 1, the first one in this test's new database. A player who may not watch
    // gets an answer without replayData.
    const auto canWatch = [](const Member& who) {
        const auto answer =
            engine::Http::Fetch({.url = who.base + "v2/replays/1?user=" + who.id + "&token=" + who.token});
        return FromJson(answer.body)["data"].Has("replayData");
    };
    ASSERT_TRUE(Search(ada, &bob));
    ASSERT_TRUE(Search(cleo, &dan));
    PassDay();
    ASSERT_EQ(Lock(bob, cleo), WarStatus::DONE);
    Begin(bob, cleo);
    // Bob never sends a result, so the battle is marked as finished by hand.
    stored.Run("UPDATE battles SET settled = 1");
    bob.Do("alliance/" + own + "/leave", R"({"target_id":)" + bob.id + "}");
    // Ada was on Bob's side and Dan on the other, and both may watch. Eve belongs to neither
    // alliance.
    EXPECT_TRUE(canWatch(ada));
    EXPECT_TRUE(canWatch(dan));
    EXPECT_FALSE(canWatch({*server, "eve"}));
}

// Ada may raid Cleo's home while she holds the lock on her war base.
TEST_F(WarServerTest, ARaidIsNoWarAttack) {
    ASSERT_TRUE(Search(ada));
    ASSERT_TRUE(Search(cleo));
    PassDay();
    ASSERT_EQ(Lock(ada, cleo), WarStatus::DONE);
    // Stores a running attack on Cleo's home beside the war lock. The server tells its time in
    // milliseconds, and the column takes seconds, hence the division by 1000.
    stored.Run("INSERT OR REPLACE INTO attacks (defender, attacker, since, stage) VALUES (?, ?, ?, 3)", cleo.id, ada.id,
               ada.Sync()["time"].ToLong() / 1000);
    // Attacker and target are the same for the raid and for the lock, so the server has to decide
    // which of the two this battle belongs to.
    Fight(ada, cleo, 5, 0);
    EXPECT_EQ(AttacksOf(ada), 0);
    EXPECT_EQ(RecordOf(cleo, ada)["total_defenses"].ToInt(-1), 0);
    // Players start with a rating of 200. One of them has more now, which happens after a raid but
    // not after a war attack.
    EXPECT_EQ(Count("SELECT count(*) FROM players WHERE rating > 200"), 1);
}

// Ada's game ends in the midst of her battle. Others have to wait until it can't go on any more.
TEST_F(WarServerTest, OneAfterTheOtherAttacksABase) {
    ASSERT_TRUE(Search(ada, &bob));
    ASSERT_TRUE(Search(cleo, &dan));
    PassDay();
    ASSERT_EQ(Lock(ada, cleo), WarStatus::DONE);
    Begin(ada, cleo);
    EXPECT_EQ(Lock(bob, cleo), WarStatus::UNDER_ATTACK);
    // Puts the lock 400 seconds further into the past, which is longer than a battle can last, so
    // Bob gets the base although Ada never sent a result.
    stored.Run("UPDATE war_attacks SET since = since - 400");
    ASSERT_EQ(Lock(bob, cleo), WarStatus::DONE);
    Fight(bob, cleo, 2, 0);
    // The battle that she didn't finish has used up her attack on Cleo. It is the 1 in her count
    // below, and Dan's base is still open to her.
    EXPECT_EQ(Lock(ada, cleo), WarStatus::DECLINED);
    EXPECT_EQ(RecordOf(ada, dan)["total_attack_count"].ToInt(), 1);
    // Two attacks on Cleo were started, but one defense is counted.
    EXPECT_EQ(RecordOf(cleo, dan)["total_defenses"].ToInt(), 1);
    ASSERT_EQ(Lock(ada, dan), WarStatus::DONE);
    stored.Run("UPDATE war_attacks SET since = since - 4000");  // she fights without a connection
    Fight(ada, dan, 4, 0);

    // Both sides read the same figures.
    const JsonValue forAda = Look(ada), forDan = Look(dan);
    for (const char* key : {"alliance1AvgDmg", "alliance2AvgDmg", "alliance1TotalAttackTime", "winnerAllianceId",
                            "alliance1XPEarned", "alliance1GloryDeltaWin", "alliance2GloryDeltaLoss"})
        EXPECT_EQ(forAda[key], forDan[key]) << key;
    PassDay();
    EXPECT_EQ(StateFor(ada), "WAR_STATE_COMPLETE");
    // Ada attacked both enemy bases, and Bob one of the two. The box tells how far somebody used
    // his attacks, so each kind occurs once.
    EXPECT_EQ(Count("SELECT count(*) FROM inventory WHERE item LIKE 'mystery_box_war_conqueror%'"), 1) << "Ada's";
    EXPECT_EQ(Count("SELECT count(*) FROM inventory WHERE item LIKE 'mystery_box_war_cadet%'"), 1) << "Bob's";
}

// Ada's nation brings home 5 % more. What it adds is neither taken from the base, nor limited by it.
TEST_F(WarServerTest, BonusesComeOnTopOfWhatTheBaseHolds) {
    // The bonus hangs on the nation in the stored model, which has to be there before the war is
    // fought.
    stored.Run("INSERT OR REPLACE INTO blobs (player, type, boosts, data) VALUES (?, 'model', 0, ?)", ada.id,
               R"({"attribs":{"nation":"ENGLAND"}})");
    ASSERT_TRUE(Search(ada, &bob));
    ASSERT_TRUE(Search(cleo, &dan));
    PassDay();
    EXPECT_EQ(RecordOf(ada, ada)["warLootGoldBonusPercentage"].ToInt(), 5);
    EXPECT_TRUE(RecordOf(ada, bob)["warLootGoldBonusPercentage"].IsNull()) << "her own affair";
    const auto left = [&] { return RecordOf(cleo, ada)["goldAvailable"].ToLong(); };
    // The rest is worked out by subtraction, so an odd amount isn't lost: 1001 splits into 500 and
    // 501.
    const int64_t half = left() / 2, rest = left() - half;
    Lock(ada, cleo);
    // If half is 1000, Ada reports 1050 and has found 1000. The base must lose 1000, while 1050
    // are credited to her.
    Fight(ada, cleo, 1, half * 105 / 100, half);
    EXPECT_EQ(left(), rest);
    EXPECT_EQ(RecordOf(ada, ada)["totalGoldEarned"].ToLong(), half * 105 / 100);
    Lock(bob, cleo);
    // Bob reports a hundred times what he found. The base loses just what he found, and he is
    // credited with no more than double that.
    Fight(bob, cleo, 2, 100 * rest, rest);
    EXPECT_EQ(left(), 0);
    EXPECT_EQ(RecordOf(bob, bob)["totalGoldEarned"].ToLong(), 2 * rest) << "nobody has such a bonus";
}

TEST_F(WarServerTest, AttacksDecideAndPay) {
    stored.Run("INSERT OR REPLACE INTO blobs (player, type, boosts, data) VALUES (?, 'model', 0, ?)", ada.id,
               R"({"attribs":{"AGE":"2"}})");
    Search(ada);
    Search(cleo);
    EXPECT_EQ(Lock(ada, cleo), WarStatus::DECLINED) << "on planning day";
    PassDay();
    EXPECT_EQ(StateFor(ada), "WAR_STATE_AT_WAR");
    EXPECT_EQ(Lock(bob, cleo), WarStatus::DECLINED) << "somebody who takes no part";
    ASSERT_EQ(Lock(ada, cleo), WarStatus::DONE);
    // Both amounts are read before the fight, because it empties the base and the expectations
    // below are worked out from them.
    const int64_t left = RecordOf(cleo, ada)["goldAvailable"].ToLong();
    const int64_t rubies = RecordOf(cleo, ada)["rubiesAvailable"].ToLong();
    // Fills the command posts until 2 * left fits in. The first index is the level 3 that Build
    // gives, and the second picks gold. With 1000 left there is room for 2000, so the 6000 of a
    // victory overflow.
    stored.Run("UPDATE objects SET data = json_set(data, '$.components[1].data.statsHelper.GOLD', ?) WHERE id = 1",
               WarRules::Get().roomOfPost[3][0] - 2 * left);
    EXPECT_TRUE(Fight(ada, cleo, 3, 1'000'000)["overflow"].ToBool()) << "a victory pays six times as much";
    EXPECT_EQ(RecordOf(cleo, ada)["goldAvailable"].ToInt(), 0) << "no more than there was";
    // Ada reported a million, but she is credited with what the base held, before the victory
    // multiplies it.
    EXPECT_EQ(RecordOf(ada, ada)["totalGoldEarned"].ToLong(), left);
    EXPECT_EQ(RecordOf(ada, ada)["totalRubiesEarned"].ToLong(), rubies * 3 / 4) << "she is an age ahead";
    EXPECT_EQ(Lock(ada, cleo), WarStatus::DECLINED) << "twice the same base";
    EXPECT_EQ(Count("SELECT count(*) FROM players WHERE rating <> 200"), 0) << "medals stay";

    PassDay();
    EXPECT_EQ(StateFor(cleo), "WAR_STATE_COMPLETE");
    EXPECT_EQ(Look(cleo)["winnerAllianceId"].ToText(), own);
    EXPECT_EQ(Tell(cleo, "C2S_ALLIANCE_WAR_HISTORY_REQUEST")["data"].Count(), 1);
    const JsonValue sync = ada.Sync();
    const JsonValue loot = sync["warLoot"][0];
    // The loot is rounded to the nearest hundred: 1234 * 6 = 7404, plus 50 makes 7454, and the
    // integer division leaves 7400. It is the full amount, although the post had no room for it.
    EXPECT_EQ(loot["loot"]["GOLD"].ToLong(), (left * 6 + 50) / 100 * 100);
    EXPECT_GT(sync["currency"][1].ToInt(), 0) << "rubies wait";
    // A sync alone doesn't use the loot up. If the game ended before saving it, the next sync
    // would offer the same again, until ConfirmLoot names the war.
    EXPECT_EQ(ada.Sync()["warLoot"][0], loot) << "until it is saved";
    EXPECT_NE(ConfirmLoot(cleo, loot["war"]), Status::OK) << "not hers";
    EXPECT_EQ(ConfirmLoot(ada, loot["war"]), Status::OK);
    EXPECT_NE(ConfirmLoot(ada, loot["war"]), Status::OK) << "it comes once";
    EXPECT_TRUE(ada.Sync()["warLoot"].IsNull());
    EXPECT_TRUE(cleo.Sync()["warLoot"].IsNull()) << "she took nothing";
    EXPECT_EQ(Count("SELECT count(*) FROM inventory WHERE item LIKE 'mystery_box_war_conqueror%'"), 1)
        << "there was no other base to attack";

    EXPECT_TRUE(Search(ada)) << "the next war";
    Tell(ada, "C2S_CANCEL_SEARCH_REQUEST");
    // With the new search cancelled, Ada's alliance falls back to its finished war instead of to
    // no war at all.
    EXPECT_EQ(StateFor(bob), "WAR_STATE_COMPLETE") << "the last one's results are back";
}

// All logins and syncs advance all wars. The result of Ada's first war can't be stored.
TEST_F(WarServerTest, AWarThatFailsStopsNothingElse) {
    const auto countCities = [&] { return Count("SELECT count(*) FROM war_bases WHERE city IS NOT NULL"); };
    // Plays a war without battles from the searches to the end. An ASSERT in here leaves just the
    // lambda, so the test itself goes on after a failure.
    const auto fight = [&] {
        ASSERT_TRUE(Search(ada) && Search(cleo));
        // Applies to the first war alone. Its summary row is taken in advance, so the server's own
        // insert for war 1 fails.
        if (Count("SELECT count(*) FROM wars") == 1) stored.Run("INSERT INTO war_summaries VALUES (1, '{}')");
        PassDay();
        PassDay();
        EXPECT_EQ(StateFor(ada), "WAR_STATE_COMPLETE");
        // Bob's sync moves the broken war on again, and it still has to give a full answer.
        EXPECT_TRUE(bob.Sync().Has("time"));
    };
    fight();
    EXPECT_EQ(Count("SELECT count(*) FROM wars WHERE settled"), 0);
    // The second war is settled while the first one still isn't, so the count becomes 1 and not 2.
    fight();
    EXPECT_EQ(Count("SELECT count(*) FROM wars WHERE settled"), 1);

    // Nor does a search: here Ada would fight on both sides.
    ASSERT_TRUE(Search(ada));
    // Copies Ada's search, players included, to Cleo's alliance. The two would meet but can't
    // become a war, and asking for the state must work all the same.
    stored.Run("INSERT INTO war_searches SELECT ?, size, players, since FROM war_searches", other);
    EXPECT_EQ(StateFor(ada), "WAR_STATE_COMPLETE");
    // Both searches have to go, or the pair would stand in the way of the next war.
    stored.Run("DELETE FROM war_searches");
    // The last war's bases keep their saved cities as long as its results are shown. When a new
    // war takes its place, they are cleared, and on planning day the new one has none yet.
    EXPECT_EQ(countCities(), 2);
    ASSERT_TRUE(Search(ada) && Search(cleo));
    EXPECT_EQ(countCities(), 0) << "nobody can see them any more";
}

// They come from files of the data builder. Each has a city with a command post.
class RivalsWarTest : public WarServerTest {
  protected:
    // The server is already running, as the base class has founded alliances with it, so these
    // files appear while it works. Ages 3 to 16 with three strengths each make 42 rivals.
    RivalsWarTest() {
        std::filesystem::create_directories(folder / "files/rivals");
        JsonValue rivals = JsonValue::MakeList();
        for (int age = 3; age <= 16; ++age) {
            for (const char* strength : {"weak", "middling", "strong"}) {
                const std::string key = fmt::format("age{}_{}", age, strength);
                rivals.Append(JsonValue::MakeMap({{"key", key}, {"name", key}, {"age", age}, {"rating", 200}}));
                std::ofstream(folder / "files/rivals" / (key + ".json"))
                    << R"({"entities":[],"player":{"attribs":{"AGE":")" << age << R"("}}})";
            }
        }
        // The list is written last, when the files of the rivals that it names are complete.
        std::ofstream(folder / "files/rivals/rivals.json") << ToJson(rivals);
    }
    // Takes the first alliance that the search finds. The request also makes the server put the
    // rivals' alliances in order, and one test calls it for that effect alone.
    std::string IdOf(const char* alliance) {
        const JsonValue found = ada.Ask("alliance/search", fmt::format(R"({{"search_like":"{}"}})", alliance));
        return found["data"]["alliances"][0]["id"].ToText();
    }
    // Moves the start of the searches back, as PassDay does for wars. Calls add up.
    void PassTime(int64_t seconds) { stored.Run("UPDATE war_searches SET since = since - ?", seconds); }
};

TEST_F(RivalsWarTest, TheirAlliesGetWarsAndOpponents) {
    const Member eve{*server, "eve"};
    for (const char* type : {"model", "playerStatusModel"})
        stored.Run("INSERT OR REPLACE INTO blobs (player, type, boosts, data) VALUES (?, ?, 0, ?)", eve.id, type,
                   R"({"attribs":{"AGE":"8"}})");
    const std::string wardens = IdOf("River Wardens");
    ASSERT_EQ(eve.Do("alliance/" + wardens + "/join"), Status::OK);
    EXPECT_EQ(StateFor(eve), "WAR_STATE_NONE") << "without a command post";
    // Nobody leads this alliance by hand, so the server starts the search itself as soon as Eve
    // has a base to defend.
    Build(eve, 1, "command_post");
    EXPECT_EQ(StateFor(eve), "WAR_STATE_LOOKING_FOR_OPPONENT");
    PassTime(700);
    EXPECT_EQ(StateFor(eve), "WAR_STATE_PLANNING");
    PassDay();
    PassDay();
    EXPECT_EQ(StateFor(eve), "WAR_STATE_COMPLETE") << "she can see how it ended";
    // The results stay for a while. A further day later the alliance looks for its next war
    // without being asked.
    PassDay();
    EXPECT_EQ(StateFor(eve), "WAR_STATE_LOOKING_FOR_OPPONENT");

    // Earlier servers had all rivals of an age in one alliance.
    stored.Run("UPDATE players SET alliance = ? WHERE id IN (SELECT player FROM rivals WHERE age BETWEEN 6 AND 9)",
               wardens);
    // Eve is at age 8 and opponents may be one age away. The update above made the rivals of ages
    // 7 to 9 her allies, so she is offered somebody only if the server has moved some of them
    // elsewhere.
    const JsonValue found = eve.Ask("matchmaking", R"({"lowerStep":100,"upperStep":100,"excluded":[]})");
    EXPECT_GT(found["data"]["players"].Count(), 0);
    for (const JsonValue& rival : found["data"]["players"].Items()) {
        auto rows = stored.Query("SELECT age, alliance FROM rivals JOIN players ON id = player WHERE id = ?",
                                 rival["id"].ToLong());
        ASSERT_TRUE(rows.Next());
        EXPECT_LE(std::abs(rows.Number(0) - 8), 1);
        EXPECT_NE(rows.Text(1), wardens) << "nobody attacks allies";
    }
}

// Those whom nobody has attacked yet have to change, too.
TEST_F(RivalsWarTest, AnUpdateChangesTheirCities) {
    // Creates Eve anew in each call, because the server is restarted between the two. It tells
    // three results apart: the rival isn't among the first three offered, he is there without
    // walls, or he is there with them.
    const auto search = [this] {
        const Member eve{*server, "eve"};
        stored.Run(R"(INSERT OR REPLACE INTO blobs VALUES (?, 'model', '{"attribs":{"AGE":"3"}}', 0))", eve.id);
        const JsonValue found = eve.Ask("matchmaking")["data"]["players"];
        auto rows = stored.Query(
            "SELECT data ->> '$.walls' FROM blobs JOIN rivals USING (player) WHERE type = 'model' "
            "AND key = 'age3_weak' AND player IN (?, ?, ?)",
            found[0]["id"].ToLong(), found[1]["id"].ToLong(), found[2]["id"].ToLong());
        return rows.Next() ? rows.Text(0) : "not offered";
    };
    // An empty text means that the rival was offered and has the old city. It also makes sure that
    // he is stored before his file changes.
    EXPECT_EQ(search(), "");
    std::ofstream(folder / "files/rivals/age3_weak.json")
        << R"({"entities":[],"player":{"attribs":{"AGE":"3"},"walls":"lower"}})";
    // The server has to take over the changed file when it starts, even for a rival whom it has
    // stored already.
    StopServer();
    StartServer();
    EXPECT_EQ(search(), "lower");
}

// Four players don't make a war, so one of their alliance's rivals fights beside them.
TEST_F(RivalsWarTest, AllPlayersAmongRivalsFight) {
    const std::string wardens = IdOf("River Wardens");
    // The four are put into the alliance directly in the database, with rank 0, so none of them is
    // its leader.
    std::vector<Member> players;
    for (const char* name : {"eve", "fay", "gil", "hal"}) {
        players.emplace_back(*server, name);
        Build(players.back(), 1, "command_post");
        stored.Run("UPDATE players SET alliance = ? WHERE id = ?", wardens, players.back().id);
        stored.Run("INSERT INTO alliance_standing (player, rank, joined) VALUES (?, 0, 5)", players.back().id);
    }
    // An earlier server has other rivals there. One of them mustn't fight on both sides.
    stored.Run("UPDATE players SET alliance = ? WHERE id IN (SELECT player FROM rivals WHERE age >= 8)", wardens);
    // Makes one of the added rivals the highest and longest member, a likely choice when the
    // server picks somebody to fight beside the players or against them.
    stored.Run(
        "UPDATE alliance_standing SET rank = 3, joined = 0 WHERE player = (SELECT player FROM rivals WHERE key = "
        "'age8_strong')");
    EXPECT_EQ(StateFor(players.front()), "WAR_STATE_LOOKING_FOR_OPPONENT");
    const JsonValue fighters = Look(players.front())["good_guys"];
    // Four players and one rival fill the side. The loop below makes sure that no player was left
    // out in favour of a rival.
    EXPECT_EQ(fighters.Count(), 5);
    for (const Member& player : players)
        EXPECT_TRUE(
            std::ranges::any_of(fighters.Items(), [&](const JsonValue& id) { return id.ToText() == player.id; }));
    // A rival who stood on both sides would keep the war from starting, so reaching planning day
    // shows that the opponents are others.
    PassTime(700);
    EXPECT_EQ(StateFor(players.front()), "WAR_STATE_PLANNING");
}

// Rivals come at once for those who are alone, and later if another leader could still join.
TEST_F(RivalsWarTest, RivalsLeaveTimeForOthers) {
    ASSERT_TRUE(Search(ada));
    PassTime(60);
    EXPECT_EQ(StateFor(ada), "WAR_STATE_LOOKING_FOR_OPPONENT") << "Cleo was here today";
    // Together with the first 60 seconds Ada has now waited 660, and rivals step in although Cleo
    // could have searched.
    PassTime(600);
    EXPECT_EQ(StateFor(ada), "WAR_STATE_PLANNING");
    ASSERT_TRUE(Search(cleo));
    // The same 60 seconds that were too short for Ada are enough here, because the other leader is
    // already in a war.
    PassTime(60);
    EXPECT_EQ(StateFor(cleo), "WAR_STATE_PLANNING") << "nobody else is left";
}

// An alliance that was founded with all rivals of an age gives some away.
TEST_F(RivalsWarTest, EachAllianceHasOneRivalOfAnAge) {
    const std::string wardens = IdOf("River Wardens");
    // Each age has a weak, a middling and a strong rival, so the alliance now holds three of age
    // 5.
    stored.Run("UPDATE players SET alliance = ? WHERE id IN (SELECT player FROM rivals WHERE age = 5)", wardens);
    IdOf("River Wardens");
    EXPECT_EQ(Count("SELECT count(*) FROM players JOIN rivals ON player = id WHERE age = 5 AND alliance = (SELECT id "
                    "FROM alliances WHERE name = 'River Wardens')"),
              1);
    // The two who had to go need another alliance. None of the rivals may be left with -1, which
    // stands for having none.
    EXPECT_EQ(Count("SELECT count(*) FROM players JOIN rivals ON player = id WHERE alliance = -1"), 0);
}

}  // namespace
}  // namespace gameserver
