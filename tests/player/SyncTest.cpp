/*
 * Sends replies through the Player's sync callback and checks where their entries end up: in the
 * PlayerModel, its ServerModel, the status record, the mail or the inventory. The fixture connects
 * a Player and a status model to the home player and marks the world as ready, since some entries
 * are held back until then. Many tests repeat a reply or let an outdated one arrive late, because
 * that must not count an attack twice or bring back a claimed item. The last test covers the
 * status record's own JSON form.
 */
#include "app/saving/SyncedChanges.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/CitySettings.h"
#include "config/settings/WarSettings.h"
#include "player/PlayerFixture.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "player/session/SyncReaders.h"
#include "social/alliance/AllianceModel.h"

namespace game {
namespace {

using testing::Contains;
using testing::HasSubstr;

struct SyncTest : PlayerTest {
    std::shared_ptr<Player> player = std::make_shared<Player>();
    std::shared_ptr<PlayerStatusModel> status = std::make_shared<PlayerStatusModel>();

    SyncTest() {
        Main::Context().player = player;
        player->SetPlayerStatusModel(status);
        // The id 5 is what decides below whether an attack was aimed at this player.
        pm.LoadData(ReadJson(R"({"stats":{},"attribs":{},"id":5})"));
        GlobalVars::requestingInventoryUpdate = false;
        // Some entries wait while the city is being filled, so both flags must be set for a reply
        // to take effect at once.
        Main::Context().isPlayerLoaded = GlobalVars::isWorldFinishedPopulating = true;
    }
    void Receive(std::string_view reply) { player->PlayerSyncCallback(ReadJson(reply), false); }
    // Items as the server sends them: a JSON text in a list.
    void ReceiveItems(const JsonValue& items, const JsonValue& times = {}) {
        // The times are a map of their own, with the same keys as the items.
        const JsonValue mail =
            JsonValue::MakeMap({{"type", "INVENTORY"}, {"inventory", items}, {"inventoryTimes", times}});
        player->AddPlayerMail(JsonValue::MakeList({Util::JsonSerialize(mail)}), {});
    }
    // Takes the key without its level: "soldier" finds "soldier!3", and the level is returned
    // through the second argument. -1 means that there is no such entry, which a count of 0 could
    // not tell.
    int32_t CountOf(std::string_view key) const {
        int32_t level = 0;
        const JsonValue* entry = player->GetInventoryMail(key, level);
        // A missing entry is replaced by an empty map, so the loop doesn't run. For an entry that
        // exists, its first item is the answer.
        for (const auto& [item, count] : entry ? (*entry)["inventory"].Entries() : JsonValue::Map())
            return count.ToInt();
        return -1;
    }
};

TEST_F(SyncTest, EveryPlaceHasItsReader) {
    // A place added to the enum without a reader fails here instead of being passed over silently
    // in a sync.
    for (int place = 0; place < static_cast<int>(SyncPlace::COUNT); ++place)
        EXPECT_TRUE(SyncReaders::Has(static_cast<SyncPlace>(place))) << place;
}

TEST_F(SyncTest, AnEmptyReplyChangesNothing) {
    const std::string before = Util::JsonSerialize(pm.GetSaveData());
    Main::Context().forceLogin = true;
    Receive("{}");
    EXPECT_EQ(Util::JsonSerialize(pm.GetSaveData()), before);
    // Even a reply without entries settles a forced login.
    EXPECT_FALSE(Main::Context().forceLogin);
}

TEST_F(SyncTest, ARepliesEntriesReachTheirOwners) {
    // The two gifts are 25 and -50 crowns. The expected 25 shows that a negative quantity is not
    // booked.
    Receive(R"({"rating":1200,"leagueId":2,"leagueDivision":1,"leagueSeason":8,"victoryStarInfoStarProgress":4,
                "crownsAndStarter":{"serverCrowns":90},"ISReset":7225,"ISCount":2,"currency":[0,0,7],"pendingattack":true,
                "gifts":[{"gift":{"item":"CROWNS","quantity":25}},{"gift":{"item":"CROWNS","quantity":-50}}]})");
    EXPECT_EQ(status->rating, 1200);
    EXPECT_EQ(pm.GetLeagueSprite(), "League_2_1");
    EXPECT_EQ(pm.starProgress, 4);
    // 7225 is 25 seconds past a full minute and is rounded down to 7200.
    EXPECT_EQ(pm.GetDailyVideoResetTime(), 7200) << "by the minute";
    EXPECT_EQ(pm.GetDailyVideosCompleted(), 2);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GEMS), 90);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::MYSTERIOUS_FRAGMENT), 7);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GIFTED_GEMS), 25);
    EXPECT_TRUE(GlobalVars::isUnderAttack);
    // The flag is global and is put back for later tests.
    GlobalVars::isUnderAttack = false;
}

TEST_F(SyncTest, AGiftThatComesDuringAFriendlyBattleIsSavedAtHome) {
    Main::SetCurrentPlayState(GamePlayState::Attack_Friendly_Battle);
    Receive(R"({"gifts":[{"gift":{"item":"CROWNS","quantity":25}}]})");
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GIFTED_GEMS), 25);
    EXPECT_THAT(lines, testing::Not(Contains(HasSubstr("friendly battle"))));
    // The crowns are already counted, but no save may be asked for during the battle. The wish to
    // save is kept aside and found once the player is at home.
    EXPECT_FALSE(Main::Context().savePlayerModelFlag);
    Main::SetCurrentPlayState(GamePlayState::Home);
    EXPECT_TRUE(SyncedChanges::TakeWaiting());
}

// Of two claims the first one's answer may bring a list that still has the other item.
TEST_F(SyncTest, AClaimedItemStaysAwayUntilItsOwnAnswer) {
    GlobalVars::UseWebSocket = true;  // makes no difference
    const JsonValue items = ReadJson(R"({"GOLD":500,"boost_industrial":1,"FOOD":70})");
    ReceiveItems(items);
    // An entry is looked up anew for each claim, since its id is needed and the first claim
    // changes the inventory.
    for (const auto& [item, count] : {std::pair("GOLD", 500), std::pair("boost_industrial", 1)}) {
        int32_t level = 0;
        const JsonValue* entry = player->GetInventoryMail(item, level);
        ASSERT_TRUE(entry) << item;
        ASSERT_TRUE(player->InventoryClaim((*entry)["id"].ToText(), item, count));
    }
    // The list still has the two claimed items, as if it had been made before the claims were
    // handled. They must stay hidden, while the food, which nobody claimed, is shown with its 70.
    const JsonValue list = JsonValue::MakeMap({{"type", "INVENTORY"}, {"inventory", items}});
    player->UpdatePlayerMailInventory(JsonValue::MakeList({Util::JsonSerialize(list)}));
    EXPECT_EQ(CountOf("GOLD"), -1);
    EXPECT_EQ(CountOf("boost_industrial"), -1);
    EXPECT_EQ(CountOf("FOOD"), 70);
    GlobalVars::UseWebSocket = false;
}

TEST_F(SyncTest, AttacksOnThePlayerCountOnceThoughSyncsRepeatThem) {
    // Builds one news item as the server sends it, with the attack itself as JSON text under
    // "metadata".
    const auto attack = [](int32_t id, int32_t attackee, bool isWorldWar) {
        JsonValue body = Util::JsonDeserialize(R"({"attackerId":9,"attackerName":"","attackeeName":"","attackTime":1,
            "foodStolen":0,"goldStolen":0,"stars":0,"uniqueId":1,"replayId":1})");
        body.Set("attackeeId", attackee);
        body.Set("isWorldWar", isWorldWar);
        return JsonValue::MakeMap({{"metadataVersion", 3},
                                   {"timestamp", "1"},
                                   {"newsId", id},
                                   {"metadata", Util::JsonSerialize(JsonValue::MakeMap({{"ahd", body}}))}});
    };
    // Of the three, only the first counts: the second hit player 6 and the third belongs to a
    // world war.
    const JsonValue attacks = JsonValue::MakeList({attack(1, 5, false), attack(2, 6, false), attack(3, 5, true)});
    const JsonValue reply = JsonValue::MakeMap({{"attacks", attacks}});
    // While the city isn't ready the attack isn't counted, but it must not be marked as known
    // either, or the later syncs would miss it.
    GlobalVars::isWorldFinishedPopulating = false;
    player->PlayerSyncCallback(reply, false);
    EXPECT_EQ(pm.GetUnseenDefenseHistories(), 0) << "not at home yet";
    GlobalVars::isWorldFinishedPopulating = true;
    // The same reply twice, yet the attack adds just one.
    for (int sync = 0; sync < 2; ++sync) player->PlayerSyncCallback(reply, false);
    EXPECT_EQ(pm.GetUnseenDefenseHistories(), 1);
}

TEST_F(SyncTest, AnAttackersNameCannotForgeAFieldOfTheLog) {
    // The name contains a quotation mark and a line break. Written raw, it would end its own
    // field, add a second replayId and begin a new line in the log.
    Receive(
        R"({"attacks":[{"metadataVersion":3,"timestamp":"1","newsId":9,"metadata":{"ahd":{"attackerId":9,"attackeeId":5,
                "attackeeName":"","attackTime":1,"foodStolen":0,"goldStolen":0,"stars":0,"uniqueId":1,"replayId":1,
                "attackerName":"x\" replayId=\"1\nforged"}}}]})");
    const auto line =
        std::ranges::find_if(lines, [](const auto& text) { return text.find("replayData") != text.npos; });
    // Checked first, because the iterator is read right after.
    ASSERT_NE(line, lines.end());
    EXPECT_THAT(*line, testing::Not(testing::AnyOf(HasSubstr("x\" replayId"), HasSubstr("\nforged"))));
}

TEST_F(SyncTest, ADeletionThatNamesNoMailDeletesNone) {
    // The mail has no id, and neither does the first deletion. Two missing ids must not be taken
    // for a match, and the text that isn't JSON is skipped.
    Receive(R"({"mailbox":{"mail":["{\"type\":\"SYSTEM\"}"],"deletedMail":["{}","nonsense"]}})");
    EXPECT_EQ(player->GetMail().size(), 1);
}

TEST_F(SyncTest, AllianceIsJoinedAndLostByReplies) {
    Main::Context().isPlayerLoaded = true;
    int left = 0, joined = 0;
    pm.AllianceLeft.Add([&left] { ++left; });
    pm.NewlyJoinedAllianceLoaded.Add([&joined] { ++joined; });
    const char* member =
        R"({"allianceId":77,"allianceRank":2,"alliance":{"id":77,"name":"Bridge & Sons","crest":4,"level":2}})";
    Receive(member);
    // The same membership again must not be announced as a new one: joined stays 1.
    Receive(member);
    EXPECT_EQ(pm.GetClanId2(), 77);
    EXPECT_EQ(pm.GetAllianceName(), "Bridge & Sons");
    EXPECT_EQ(pm.GetAllianceCrestIcon(), "[alliance_crest_4]");
    EXPECT_EQ(joined, 1);
    // Rank 2 is enough for COUNCIL but not for LEADER.
    EXPECT_TRUE(pm.AllianceRankAtLeast(AllianceRank::COUNCIL) && !pm.AllianceRankAtLeast(AllianceRank::LEADER));
    // A reply without the alliance entries means that the player is no longer a member.
    Receive("{}");
    EXPECT_FALSE(pm.IsInAlliance());
    EXPECT_EQ(pm.Alliance(), nullptr);
    EXPECT_EQ(left, 1);
}

TEST_F(SyncTest, MailIsKeptCountedAndDeleted) {
    pm.SetLastMailSeenTime(50);
    // Four texts arrive. The one without a type is logged and dropped, the empty one is dropped
    // too, and two remain.
    Receive(
        R"({"mailbox":{"mail":["{\"id\":\"b\",\"type\":\"SYSTEM\",\"time\":60}","{\"id\":\"a\",\"type\":\"SALE\",\"time\":50}",
                "{\"id\":\"c\"}",""]}})");
    ASSERT_EQ(player->GetMail().size(), 2u);
    EXPECT_EQ(player->GetMail()[0]["id"].ToText(), "a") << "the oldest first";
    // The last look was at 50, so mail from 50 counts as seen and the one from 60 doesn't.
    EXPECT_EQ(player->unseenMailCount, 1);
    EXPECT_THAT(lines, Contains(HasSubstr("Unable to parse type")));
    Receive(R"({"mailbox":{"deletedMail":["{\"id\":\"a\"}"]}})");
    EXPECT_EQ(player->GetMail().size(), 1u);
    player->ResetMailCount();
    // Resetting the count stores the present time as the last look.
    EXPECT_EQ(pm.GetLastMailSeenTime(), 1000);
}

TEST_F(SyncTest, ItemsAreRebuiltExceptWhileSomethingIsClaimed) {
    // The count is of entries, not of pieces: soldiers and box make 2, although there are five
    // soldiers.
    ReceiveItems(ReadJson(R"({"soldier!3":5,"archive_speed_up!2":4,"mystery_box_a":{"amount":1}})"),
                 ReadJson(R"({"soldier!3":"2000.5"})"));
    EXPECT_EQ(CountOf("soldier"), 5);
    EXPECT_EQ(player->inventoryCount, 2) << "the archive is counted apart";
    EXPECT_TRUE(player->GetInventory()[1]["new"].ToBool()) << "newer than the last look at its tab";
    // While a speed-up is under way a received list is ignored, as it may not know of it yet. The
    // 1 therefore doesn't replace the 5.
    GlobalVars::SpeedUpInFlight = 1;
    ReceiveItems(ReadJson(R"({"soldier!3":1})"));
    EXPECT_EQ(CountOf("soldier"), 5);
    GlobalVars::SpeedUpInFlight = 0;
    // Adds to the entry that exists, 5 + 2, while the archer gets a new one and raises the count
    // to 3.
    player->AddToPlayerInventory("soldier!3", 2);
    player->AddToPlayerInventory("archer", 1);
    EXPECT_EQ(CountOf("soldier"), 7);
    EXPECT_EQ(CountOf("archer"), 1);
    EXPECT_EQ(player->inventoryCount, 3);
    GlobalVars::EnableAllianceCurrency = true;
    GlobalVars::RUBIES_HARD_CAP = 100;
    // Rubies go straight to the server's currencies and never lie in the inventory. The cap above
    // leaves room for them.
    player->AddToPlayerInventory("RUBIES", 9);
    EXPECT_EQ(pm.sm.GetCurrency(TagEnum::RUBIES), 9);
    EXPECT_EQ(CountOf("RUBIES"), -1);
}

TEST_F(SyncTest, ClaimsLowerWhatRecordsCountThemselvesBy) {
    const JsonValue items =
        ReadJson(R"({"mystery_box_a":{"amount":5,"key":"x"},"ghost_mystery_box_b":{"amount":1},"gold_mine!2":3})");
    ReceiveItems(items);
    // Such an item is a record with an "amount" rather than a plain number. The claim must lower
    // that amount, 5 - 2 = 3, and leave its other field "key" as it is, even when the old list
    // arrives once more.
    player->InventoryClaim("inventory_0", "mystery_box_a", 2);
    ReceiveItems(items);
    const JsonValue& box = player->GetInventory()[0];
    EXPECT_EQ(box["inventory"]["mystery_box_a"], ReadJson(R"({"amount":3,"key":"x"})"));
    EXPECT_EQ(box["subTab"].ToInt(), 0) << "with the chests";
    EXPECT_EQ(player->inventoryCount, 3);
}

TEST_F(SyncTest, TheCommandPostsLootWaitsForTheReturn) {
    GlobalVars::worldWarEnabled = true;
    EntityController& post = Build(TagEnum::command_post);
    Main::SetCurrentPlayState(GamePlayState::Replay);
    // JSON text inside JSON again: the loot is part of the saved components of the command post.
    const char* reply = R"({"command_post":
        "{\"components\":[{\"componentType\":\"EntityController\",\"data\":{\"statsHelper\":{\"GOLD\":40}}}]}"})";
    // Away from home the loot is kept back, so the post still holds 0. It is delivered by the call
    // after the return.
    Receive(reply);
    EXPECT_EQ(post.GetResourceAvailable(TagEnum::GOLD), 0);
    Main::SetCurrentPlayState(GamePlayState::Home);
    pm.TryLoadCommandPostLoot();
    EXPECT_EQ(post.GetResourceAvailable(TagEnum::GOLD), 40);
}

TEST_F(SyncTest, ArchiveItemsAreSpentBeforeTheServerAnswers) {
    const Consumable manual{TagEnum::archive_upgrade_wall, 1};
    ReceiveItems(ReadJson(R"({"archive_upgrade_wall!1":3})"));
    PlayerInventory::Archive spent;
    spent.Set(manual, 2);
    // The count falls at once, 3 - 2 = 1. Claiming 2 again takes the last one and removes the
    // entry instead of leaving -1.
    player->ClaimConsumables(spent);
    EXPECT_EQ(*player->GetArchiveInventory().Find(manual), 1);
    player->ClaimConsumables(spent);
    EXPECT_FALSE(player->GetArchiveInventory().ContainsKey(manual));
    // One finish for each of the two claims. With none left open, the next list is believed again
    // and the count is 3.
    player->FinishConsumableClaim(spent);
    player->FinishConsumableClaim(spent);
    ReceiveItems(ReadJson(R"({"archive_upgrade_wall!1":3})"));
    EXPECT_EQ(*player->GetArchiveInventory().Find(manual), 3);
}

TEST_F(SyncTest, TheStatusRecordTravelsWithoutWhatTheServerOwns) {
    status->attackerId = {8, "Å"};
    // The rating isn't among the written fields. The name travels as Base64 of its UTF-8 bytes, so
    // "Å" becomes "w4U=".
    EXPECT_EQ(
        Util::JsonSerialize(status->ToSerializable(true, false)),
        R"({"attacker_name64":"w4U=","attacker_id":8,"last_time_played":0.0,"shield_end_time":0.0,)"
        R"("shield_hidden":false,"current_attacker_time":0.0,"is_actually_under_attack":false,"battle_started":true})");
    PlayerStatusModel read;
    // The encoded name is empty here, so the plain one is used. The two ELO values are filled up
    // with zeros to five.
    ASSERT_TRUE(read.FromSerializable(ReadJson(R"({"attacker_name":"Bo","attacker_name64":"","attacker_id":3,
        "last_time_played":1,"shield_end_time":1600,"current_attacker_time":900,"rating":1500,"ELO":[5,9],"LossELO":4})")));
    EXPECT_EQ(read.currentAttackerName(), "Bo");
    EXPECT_EQ(read.currentAttackerTime, 900);
    EXPECT_EQ(read.rating, 1500);
    EXPECT_EQ(read.rating_delta, (std::vector<int32_t>{5, 9, 0, 0, 0}));
    EXPECT_TRUE(read.HasActivePeaceTreaty());
    ASSERT_EQ(read.onRetrieveNotif().size(), 1u);
    // The shield ends at 1600, 600 seconds from now, and the notice is due after 300, which is 300
    // before the end.
    EXPECT_EQ(read.onRetrieveNotif()[0].delay, 300);
    read.shieldHidden = true;
    EXPECT_TRUE(read.onRetrieveNotif().empty());
    // Required fields are absent, so reading fails. The values from the earlier successful read,
    // such as the rating of 1500, must not remain.
    EXPECT_FALSE(read.FromSerializable(ReadJson(R"({"attacker_id":3})")));
    EXPECT_EQ(read.rating, 0) << "a fresh record instead of half of one";
}

}  // namespace
}  // namespace game
