/*
 * Plays the reward features of the game through to their end and checks what the player has
 * afterwards. A test writes rows to the server's database or gives an item, lets the client sync,
 * then claims through the same calls and buttons as a player. Gold and crowns are read as totals,
 * and items as what the inventory holds. Pauses between the steps let windows open and server
 * answers arrive, so their order matters. Some tests also change configs, the clock or global
 * switches, and the last one reads the source tree itself.
 */
#include <filesystem>
#include <fstream>
#include <regex>

#include "Service.h"
#include "app/saving/MainSaving.h"
#include "battle/campaign/VictoryChest.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Revenge.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "battle/rules/UtilTroopKinds.h"
#include "config/settings/EventsSettings.h"
#include "config/tags/Tag.h"
#include "engine/ui/ScrollView.h"
#include "features/Stock.h"
#include "gameserver/PurchasesFixture.h"
#include "liveops/expeditions/Expeditions.h"
#include "liveops/expeditions/PortHelper.h"
#include "liveops/inbox/InventoryItem.h"
#include "liveops/inbox/windows/LootTiles.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/quests/Achievement.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/quests/TimedQuestMgr.h"
#include "liveops/quests/windows/WinMgrQuests.h"
#include "liveops/rails/RailConfig.h"
#include "liveops/rails/RailsRunner.h"
#include "player/session/Player.h"
#include "ui/hud/HudWinController.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/PopupWinController.h"
#include "ui/toolkit/UIImageConfig.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/TagQuery.h"
#include "world/items/ItemUtil.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/visitors/SupplyDropLoot.h"

namespace game {
namespace {

// Adds to the purchases fixture the ways to bring a reward to the point of being claimed. Several
// helpers write into shared configs through const_cast, so what they change applies to whoever
// reads the same config later in the test.
class RewardsTest : public PurchasesTest {
  protected:
    // Asks for new quests first, so a call can itself bring the timed quest that it returns. A
    // null result therefore means that none is due, not merely that none was listed before.
    static std::shared_ptr<Quest> TimedQuest() {
        QuestMgr::TryGettingMoreQuests();
        for (const auto& quest : QuestMgr::GetCurrentQuests())
            if (quest->IsTimedQuest()) return quest;
        return nullptr;
    }

    // Loot, prizes and wares, wherever the server's rules name them.
    static void CollectItems(const JsonValue& rule, std::set<std::string>& keys) {
        // The name comes from "tag", or from "key" where there is no tag. A tag "caravan" with
        // level 1 is collected as "caravan!1", while a name that already has its "!" keeps the
        // level it carries.
        const std::string name = rule["tag"].ToText(rule["key"].ToText());
        const bool isLevelled = name.find('!') == name.npos && rule["level"].ToInt() > 0;
        // Only a rule that states a quantity or an amount gives something; a bare tag may just
        // refer to an item. The set drops repeats, so each key is tried once.
        if (!name.empty() && (rule.Has("quantity") || rule.Has("amount")))
            keys.insert(isLevelled ? name + "!" + rule["level"].ToText() : name);
        // Lists and maps are both searched to any depth, and a rule that was collected itself is
        // still searched for parts.
        for (const JsonValue& part : rule.Items()) CollectItems(part, keys);
        for (const auto& [key, part] : rule.Entries()) CollectItems(part, keys);
    }

    // A row that ends in a colon names nothing.
    static bool HasEmptyRow(WindowId id) {
        // The window isn't loaded for the sake of the check: if it isn't there, no labels are
        // found and the answer is false.
        engine::SceneObject* window = WinMgr::GetWindow(id, Load::Never);
        std::vector<engine::Label*> labels;
        if (window) window->GetComponentsInChildren(labels);
        // The space after the colon is part of the match: a label "Level: " counts as an empty
        // row, a heading "Level:" doesn't.
        return std::ranges::any_of(labels, [](const auto* label) { return label->Text().ends_with(": "); });
    }

    // The title must be in the list, for the result of the search is used without a comparison
    // with its end.
    static Achievement& AchievementNamed(const std::string& name) {
        return **std::ranges::find(AchievementMgr::achievements(), name, &Achievement::GetTitle);
    }

    // Whose reward is `amount` of gold, ready to be claimed.
    static std::shared_ptr<Quest> ReachedGoal(int amount) {
        // Fills the list first, because front() needs at least one quest.
        QuestMgr::TryGettingMoreQuests();
        const auto quest = QuestMgr::GetCurrentQuests().front();
        auto& config = const_cast<QuestConfig&>(*quest->config);
        config.quest_type.clear();  // the amounts stay as they are
        // Replaces all rewards of the quest, so that the gold is the only thing a claim can
        // change.
        config.rewards = {DeltaConfig::Get(TagEnum::GOLD, amount)};
        // Progress of 1 out of 1 makes the goal reached without playing it.
        quest->LoadData(JsonValue::MakeMap({{"currentAmount", 1}, {"totalAmount", 1}}));
        return quest;
    }
    // An amount of 0 makes the tier reached whatever its stat says. The result refers into the
    // achievement's own list of tiers, so a test can watch the claim change it.
    static AchievementTier& ReachedTier(const std::string& achievement, int amount) {
        AchievementTier& tier = AchievementNamed(achievement).tiers.front();
        auto& config = const_cast<AchievementTierConfig&>(tier.GetConfig());
        config.amount = 0;
        config.persistentPlayerDeltas = {DeltaConfig::Get(TagEnum::GOLD, amount)};
        return tier;
    }
    // The server offers `amount` of gold, and nothing else.
    void Offer(const char* record, const JsonValue& data) const {
        // Only the stored record changes here. The client learns of the offer at its next sync, so
        // the caller has to write first and sync afterwards.
        gameserver::Database database = Stored();
        gameserver::SetRecord(database, Main::GetUserId(), record, "", data);
    }
};

// Afterwards it is in the inventory or still to be claimed, and the player knows.
TEST_P(RewardsTest, NoRewardIsLostWhereTheStoragesAreFull) {
    constexpr int AMOUNT = 500;
    AdvanceTo(6);
    const JsonValue gold = JsonValue::MakeMap({{"GOLD", AMOUNT}});
    const auto goal = ReachedGoal(AMOUNT);
    const AchievementTier& tier = ReachedTier("achievement_ages", AMOUNT);
    AttackHistoryData defense;
    // With 500 stolen and a refund of 100 percent, the whole 500 come back, which is the sum that
    // the loop below expects of every reward.
    defense.goldStolen = AMOUNT;
    defense.boost_storage_refund = 100;
    gameserver::Database database = Stored();
    database.Run("UPDATE players SET rating = 800 WHERE id = ?", Main::GetUserId());
    Offer("leagueBoat", JsonValue::MakeMap({{"rewards", gold}}));
    gameserver::SetAmount(database, Main::GetUserId(), "victoryStars", 5);
    Offer("victoryRewards", gold);
    // Comes after all the rows above are written, so that one sync brings the league's boat and
    // the chest together.
    Main::player()->Sync(Main::player()->id(), true);
    // Looks the boat up anew at each call, since it may not have arrived yet; the callers test it
    // for null before they use it.
    const auto boat = [] { return TagQuery::FirstOfKind(TagEnum::leagueBoat); };
    // Waits for at most 60 passes. The loop ends quietly either way, so the assertion after it
    // tells whether the boat came.
    for (int i = 0; i < 60 && !(boat() && boat()->CanHarvest()); ++i) Pass(1);
    ASSERT_TRUE(boat() && boat()->CanHarvest());

    // One row for each way to get gold. canClaim tells whether the reward is still waiting at its
    // source; the default of false suits rewards that can't wait there and so have to reach the
    // inventory.
    const struct {
        const char* name;
        std::function<void()> claim;
        std::function<bool()> canClaim = [] { return false; };
    } REWARDS[] = {
        {"goal", [] { WinMgr::ShowAchieveGoalsWin(false), Pass(1), Press("ClaimButton01"); },
         [&] { return QuestMgr::IsQuestActive(goal->config->name); }},
        {"achievement", [] { WinMgr::ShowAchieveGoalsWin(true), Pass(1), Press("achievement_ages/claimButton"); },
         [&] { return tier.CanClaimReward(); }},
        {"defence", [&] { DefenseReward::Claim(defense); }, [&] { return !defense.redeemed; }},
        {"league", [&] { boat()->DoHarvest({}), Pass(1), Press("GOLD/chooseButton"); }},
        {"victory chest",
         [] {
             VictoryChest::FinishClaim({"GOLD", AMOUNT}, [](bool done) { EXPECT_TRUE(done); });
         }},
    };
    const int full = Main::pm()->GetTotalMaxStat(TagEnum::GOLD);
    for (const auto& [name, claim, canClaim] : REWARDS) {
        SCOPED_TRACE(name);
        // Fills the storages to the brim before each reward, so that none of its gold fits.
        SetTotal(TagEnum::GOLD, full);
        // Without this, the banner of the reward before could pass for the message of this one.
        GlobalMessage::ClearAll();
        const int64_t before = Held("GOLD");
        claim();
        Pass(0.5);
        EXPECT_FALSE(Banner().empty());
        Settle();
        // Both outcomes are allowed, but not a mixture. A reward that still waits has added
        // nothing to the inventory; one that doesn't has added exactly 500.
        const bool isWaiting = canClaim();
        EXPECT_EQ(Held("GOLD") - before, isWaiting ? 0 : AMOUNT);
        // Now there is room. A waiting reward is claimed again and must pay 500 into the storages;
        // one that went to the inventory isn't claimed again, and the storages must stay at 0, so
        // nothing is paid twice.
        SetTotal(TagEnum::GOLD, 0);
        if (isWaiting) claim();
        Settle();
        EXPECT_FALSE(canClaim());
        EXPECT_EQ(Total(TagEnum::GOLD), isWaiting ? AMOUNT : 0);
        // The next reward opens windows of its own and presses buttons in them, so it starts
        // without any left open.
        WinMgr::CloseUIs();
        Pass(1);
    }
    // The last reward can't wait, so the loop ends with empty storages, and the total after this
    // claim is just what the inventory held.
    const int64_t held = Held("GOLD");
    InventoryItem::Find("GOLD")->Claim();
    Settle();
    EXPECT_EQ(Total(TagEnum::GOLD), held);
    EXPECT_EQ(Held("GOLD"), 0);
    EXPECT_TRUE(log.empty()) << log;

    // What no storages can take whole can be claimed when they are nearly empty.
    SetTotal(TagEnum::GOLD, full / 2);
    EXPECT_TRUE(Util::RefuseWithoutRoom(TagEnum::GOLD, 2 * full));
    // The same request is refused at half full and let through at 5 percent, so the limit for
    // "nearly empty" lies between the two.
    SetTotal(TagEnum::GOLD, full / 20);
    EXPECT_FALSE(Util::RefuseWithoutRoom(TagEnum::GOLD, 2 * full));

    // The answer of a server of an earlier version: the inventory has no gold.
    SetTotal(TagEnum::GOLD, 0);
    EXPECT_EQ(InventoryItem::Receive("GOLD", AMOUNT, {}), AMOUNT);
    EXPECT_EQ(Total(TagEnum::GOLD), AMOUNT);
}

TEST_P(RewardsTest, ARefusedPaymentComesBackOnceTheStoragesHaveRoom) {
    constexpr int AMOUNT = 500;
    AdvanceTo(6);
    const JsonValue spend = JsonValue::MakeMap({{"resource", "GOLD"}, {"resourceAmount", AMOUNT}});
    gameserver::Database database = Stored();
    gameserver::AddRecord(database, Main::GetUserId(), "refusedPayment", "1",
                          JsonValue::MakeMap({{"id", "1"}, {"kind", "alliance_speedup"}, {"spend", spend}}));
    const int full = Main::pm()->GetTotalMaxStat(TagEnum::GOLD);
    // The same payment meets three states of the storages. With room for only 10, none of the 500
    // comes back and the record has to survive; with empty storages all 500 do; the last round is
    // empty again and gets 0, since a payment returns once.
    for (const auto& [held, gets] : {std::pair(full - 10, 0), {0, AMOUNT}, {0, 0}}) {
        SetTotal(TagEnum::GOLD, held);
        Main::player()->Sync(Main::player()->id(), true);
        Settle();
        EXPECT_EQ(Total(TagEnum::GOLD), held + gets);
    }
}

TEST_P(RewardsTest, EveryItemThatTheServerGivesHasANameAPictureAPageAndAClaim) {
    AdvanceTo(6);
    std::set<std::string> keys;
    CollectItems(gameserver::Rules(), keys);
    keys.erase("vip_points");  // they count at once
    for (const std::string& key : keys) {
        SCOPED_TRACE(key);
        // Only the name is looked up, without its level. A key with no "!" is taken whole, because
        // substr accepts npos as its length.
        if (key.starts_with("archive_")) {  // these lie in the archive
            EXPECT_NE(WinMgr::GetDisplayNameTextOnly(key.substr(0, key.find('!')), 1), "");
            continue;
        }
        // Two are given, so that after one claim fewer than two must be left, whether the claim
        // uses up one or the whole stack.
        Give(key, 2);
        const std::optional<InventoryItem> item = InventoryItem::Find(key);
        ASSERT_TRUE(item);
        EXPECT_NE(item->loot.GetDisplayName(), "");
        EXPECT_TRUE(UIImageConfig::Get(item->loot.GetSpriteName()));
        GlobalMessage::ClearAll();
        WinMgr::ShowInfo(item->loot);
        Pass(0.3);
        // A currency may answer with just a banner. Anything else has to open a window, and which
        // one depends on the kind of item.
        const bool isCurrency = Util::IsResource(item->tag) || item->tag == TagEnum::RUBIES;
        EXPECT_TRUE((isCurrency && !Banner().empty()) ||
                    WinMgr::IsActive(item->IsBox() ? WindowId::MysteryBoxWin : WindowId::infoWin) ||
                    WinMgr::IsActive(WindowId::infoWinTradeItem) || WinMgr::IsActive(WindowId::artifactWin));
        EXPECT_FALSE(HasEmptyRow(WindowId::infoWin));
        WinMgr::CloseUIs();
        Pass(0.3);
        // Earlier keys may have filled the storages, and gold or food that finds no room would
        // stay in the inventory and fail the check below.
        if (item->tag == TagEnum::GOLD || item->tag == TagEnum::FOOD) SetTotal(item->tag, 0);
        // This city can't use these items; it has no museum, for example.
        if (Util::IsArtifact(key) || (Util::IsItem(item->tag) && !ItemUtil::CanClaimItem(item->tag, 1)) ||
            item->tag == TagEnum::OIL || Util::IsStrongholdSpell(item->tag) || Util::IsStrongholdAirMerc(item->tag))
            continue;
        // Buildings and blessings are first set on the map and confirmed there, so they need a
        // longer pause and a second press before they count as used.
        const bool isPlaced = Util::IsBuilding(item->tag) || Util::IsBlessing(item->tag);
        item->Claim();
        Pass(isPlaced ? 2 : 0.5);
        if (item->IsBox()) Press("MysteryBoxWin/openButton");
        if (isPlaced) Press("m_confirmationButton");
        // Sends what the client has gathered so far, so that the count below includes this claim.
        ServerHVMREST::FlushAllBatches();
        Pass(0.5);
        EXPECT_LT(Held(key), 2) << Banner();
        WinMgr::CloseUIs();
        Pass(0.3);
    }
    // 0.1f is slightly more than a tenth, so the text has to be rounded to come out as a plain 10.
    EXPECT_EQ(LootChanceText(0.1f), "10%");
    EXPECT_TRUE(log.empty()) << log;
}

TEST_P(RewardsTest, NewItemsComeFirstThenByName) {
    // Writes the row straight to the database with a quantity of 1; the last value is the time by
    // which an item counts as new.
    const auto add = [this](const char* item, int64_t time) {
        Stored().Run("INSERT INTO inventory VALUES (?, ?, 1, ?)", Main::GetUserId(), item, time);
    };
    // Lies ahead of the present, so the two items that get it are new whenever the client compares
    // them.
    const auto soon = static_cast<int64_t>(Main::getTime()) + 1000;
    // The rows go in exactly opposite to the expected order, so a list that was never sorted can't
    // pass.
    add("item_trap_kit!1", 0);
    add("caravan!1", 0);
    add("food_mine!1", soon);
    add("barracks!1", soon);
    // The client knows nothing of rows written behind its back until it asks for the inventory.
    ServerHVMREST::GetPlayerMailInventory(Main::GetUserId());
    Pass(1);
    std::vector<std::string> keys;
    for (const InventoryItem& item :
         InventoryItem::Sorted(static_cast<int32_t>(AttackHistoryWinController::INVENTORY_SUB_TABS::BUILDING_TAB)))
        keys.push_back(item.key);
    EXPECT_THAT(keys, testing::ElementsAre("barracks!1", "food_mine!1", "caravan!1", "item_trap_kit!1"));
}

TEST_P(RewardsTest, TheSignOfTheInventoryCountsUpTo99) {
    // Each level makes a key of its own, so this gives 150 separate entries and not one large
    // stack. The count itself goes on to 151; only the label stops at 99.
    for (int level = 1; level <= 150; ++level)
        Stored().Run("INSERT INTO inventory VALUES (?, ?, 1, 0)", Main::GetUserId(),
                     "barracks!" + std::to_string(level));
    ServerHVMREST::GetPlayerMailInventory(Main::GetUserId());
    Pass(1);
    EXPECT_EQ(Main::player()->inventoryCount, 151) << "with the starting box";
    EXPECT_EQ(WinMgr::hudWin()->inventoryNotifLabel->Text(), "99");
}

TEST_P(RewardsTest, ThePortSendsShipsAndTakesCrownsForTheirTime) {
    AdvanceTo(6);
    // A town hall has no voyages, and -1 says so; 0 would be a valid slot.
    EXPECT_EQ(TagQuery::FirstOfKind(TagEnum::town_hall)->GetShortestExpedition(), -1);
    PortHelper& dock = *Build(TagEnum::leagueDock, 1).Get<PortHelper>();
    // The offers have to arrive before a slot has a time to read.
    Expeditions::Refresh();
    Settle();
    const double time = dock.GetExpeditionTime(0);
    ASSERT_GT(time, 0);
    EXPECT_EQ(dock.GetUnavailableExpeditionTime(), 0) << "each slot has an offer";
    dock.StartExpedition(0);
    Settle();
    EXPECT_EQ(dock.GetShortestExpeditionIdx(), 0);
    // Settling takes some game time, so the time left may differ from the offer by up to 60
    // seconds.
    EXPECT_NEAR(dock.GetExpeditionTimeLeft(0), time, 60);
    EXPECT_EQ(dock.GetExpeditionTimeLeftAll(), dock.GetExpeditionTimeLeft(0));
    SetTotal(TagEnum::GEMS, 1000);
    // With true, crowns end the voyage early: the gems drop and no time is left. The call with
    // false further down collects from the finished ship, and from then on the slot has to wait
    // for a new offer.
    dock.ClaimExpedition(0, true);
    Settle();
    EXPECT_LT(Total(TagEnum::GEMS), 1000);
    EXPECT_EQ(dock.GetExpeditionTimeLeftAll(), 0);
    dock.ClaimExpedition(0, false);
    Settle();
    WinMgr::CloseUIs();
    const int crowns = Total(TagEnum::GEMS);
    EXPECT_GT(dock.GetUnavailableExpeditionTime(), 0);
    ASSERT_TRUE(dock.CanActivateUnavailableExpedition());
    // Read before paying, for afterwards the slot is open again and there is no wait left to put a
    // price on.
    const int price = dock.GetUnavailableExpeditionCost();
    dock.ActivateUnavailableExpeditionSlot(0);
    Settle();
    EXPECT_EQ(Total(TagEnum::GEMS), crowns - price);
    EXPECT_EQ(dock.GetUnavailableExpeditionTime(), 0);
}

TEST_P(RewardsTest, AsManyVoyagesEndAsCitizensAreNeeded) {
    AdvanceTo(6);
    for (int place = 0; place < 2; ++place) Build(TagEnum::house, 1, 4 * place);
    const auto port = TagQuery::First(TagEnum::port);
    ASSERT_TRUE(port);
    PortHelper& dock = *port->Get<PortHelper>();
    SetTotal(TagEnum::GEMS, 1000);
    Expeditions::Refresh();
    Settle();
    // Taken before the ships leave; the difference afterwards is the number of citizens that the
    // two voyages need.
    const int idle = CitizenManager::GetNumCitizensAvailable();
    for (const int slot : {0, 1}) {
        dock.StartExpedition(slot);
        Settle();
        ASSERT_GT(dock.GetExpeditionTimeLeft(slot), 0);
    }
    const int away = idle - CitizenManager::GetNumCitizensAvailable();
    // Freeing all of them means ending both voyages, so the price is the sum of the two. A single
    // citizen needs only one voyage ended and has to cost less.
    const int price = CitizenManager::GetCostToFreeUpWorkers(away);
    EXPECT_EQ(price, Expeditions::GetCrownCost(0) + Expeditions::GetCrownCost(1));
    EXPECT_LT(CitizenManager::GetCostToFreeUpWorkers(1), price) << "one voyage is enough";
    CitizenManager::FreeUpWorkers(away);
    // The first round looks before the server has answered, the second after it. The client has to
    // show the result at once, and the answer must not change it or charge again.
    for (const bool isAnswered : {false, true}) {
        if (isAnswered) Settle();
        EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), idle);
        EXPECT_EQ(dock.GetExpeditionTimeLeftAll(), 0);
        EXPECT_EQ(Total(TagEnum::GEMS), 1000 - price);
    }
}

TEST_P(RewardsTest, ALateEmissaryStillBringsTheBoxOfHisAge) {
    AdvanceTo(6);
    EntityController& emissary = Build(TagEnum::emissary_bronze, 1);
    for (int i = 0; i < 60 && !emissary.CanHarvest(); ++i) Pass(1);
    ASSERT_TRUE(emissary.CanHarvest());
    emissary.DoHarvest({.single = true});
    // The box comes some time after the harvest, so its arrival is awaited for up to 20 rounds
    // before the assertion.
    for (int i = 0; i < 20 && !TagQuery::First(TagEnum::emissary_supplydrop); ++i) Settle();
    const auto box = TagQuery::First(TagEnum::emissary_supplydrop);
    ASSERT_TRUE(box);
    // The box keeps the 3 of its emissary although the city has already advanced to 6.
    EXPECT_EQ(box->GetSupplyDropLoot()->age, 3);
}

TEST_P(RewardsTest, AFourthSupplyDropTakesThePlaceOfTheOldestAndNoneOutlivesItsEvent) {
    // Four hours between drops and seven days for the event, in seconds.
    constexpr double SECONDS_BETWEEN_DROPS = 14'400, SECONDS_OF_EVENT = 604'800;
    // Stores what is pending, moves the clock while the player is away and starts the game again,
    // so the drops of the whole absence have to be caught up at once.
    const auto boxesAfter = [this](double seconds) {
        ServerHVMREST::FlushAllBatches();
        Pass(1);
        engine::Clock::Advance(seconds);
        Restart();
        Pass(5);
        EntityController::Entities boxes = TagQuery::AllAlive(TagEnum::supplydrop);
        // Sorted so that the oldest box comes first, which the comparison by position below relies
        // on.
        std::ranges::sort(boxes, {}, &EntityController::uniqueId);
        std::vector<std::string> ids;
        for (const auto& box : boxes) ids.push_back(box->GetSupplyDropLoot()->id);
        return ids;
    };
    AdvanceTo(5);
    // An emissary's box isn't one of those that the lambda counts, so the list starts empty; the
    // last check finds it still standing after the event.
    Main::InsertEntity(Build(Tag::GetTagFromString("emissary_bronze_box"), 1));
    EXPECT_THAT(boxesAfter(0), testing::IsEmpty());
    const std::vector<std::string> first = boxesAfter(3 * SECONDS_BETWEEN_DROPS);
    ASSERT_EQ(first.size(), 3);
    // The fourth interval brings a fourth box while only three may stand. The first is gone, the
    // other two move up and the new one comes last.
    const std::vector<std::string> second = boxesAfter(SECONDS_BETWEEN_DROPS);
    EXPECT_THAT(second, testing::ElementsAre(first[1], first[2], testing::_));
    // New boxes may have come by then, so only the old ids are ruled out.
    for (const std::string& id : boxesAfter(SECONDS_OF_EVENT)) EXPECT_THAT(second, testing::Not(testing::Contains(id)));
    EXPECT_TRUE(TagQuery::First(TagEnum::emissary_supplydrop)) << "an emissary's has no end";
}

TEST_P(RewardsTest, ABuildingLeavesTheInventoryOnlyOnceItIsPlaced) {
    Give("caravan!1", 1);
    // Claiming only begins the placing. Cancelled, the caravan must still be held, and so it can
    // be claimed a second time.
    InventoryItem::Find("caravan!1")->Claim();
    Pass(2);
    Press("m_cancelButton");
    Settle();
    EXPECT_EQ(Held("caravan!1"), 1);
    InventoryItem::Find("caravan!1")->Claim();
    Pass(2);
    Press("m_confirmationButton");
    Settle();
    // After a restart the state comes from what was stored, so this shows that the placing was
    // saved and not just displayed.
    Restart();
    EXPECT_EQ(Held("caravan!1"), 0);
    EXPECT_TRUE(TagQuery::FirstOfKind(TagEnum::caravan));
}

TEST_P(RewardsTest, AnEventBuildingTakesThePlaceOfAnotherOfItsCategory) {
    AdvanceTo(6);
    // A global switch that outlives the test, which is why the last line turns it off again.
    GlobalVars::OneEventBuildingAtATime = true;
    Build(TagEnum::event_villa, 1, 0);
    Build(TagEnum::event_zulu_camp, 1, 4);
    Give("event_sovrin_hall!1", 1);
    InventoryItem::Find("event_sovrin_hall!1")->Claim();
    Pass(1);
    // The button shows the seconds until it can be pressed. After one pass it reads "2", a press
    // does nothing, and after three more it works.
    EXPECT_EQ(WinMgr::okCancelWin()->doButtonLabel->Text(), "2");
    Press("OkCancelWin/doButton");
    EXPECT_TRUE(TagQuery::FirstOfKind(TagEnum::event_zulu_camp)) << "it can't be confirmed yet";
    Pass(3);
    Press("OkCancelWin/doButton");
    Pass(2);
    Press("m_confirmationButton");
    Settle();
    EXPECT_FALSE(TagQuery::FirstOfKind(TagEnum::event_zulu_camp));
    EXPECT_TRUE(TagQuery::FirstOfKind(TagEnum::event_sovrin_hall));
    EXPECT_TRUE(TagQuery::FirstOfKind(TagEnum::event_villa)) << "of another category";
    EXPECT_EQ(Held("event_sovrin_hall!1"), 0);
    GlobalVars::OneEventBuildingAtATime = false;
}

TEST_P(RewardsTest, TimedQuestsComeOnceADayAndGrowHarder) {
    EXPECT_FALSE(TimedQuest());
    EXPECT_FALSE(QuestMgr::AreQuestsActive()) << "in the first age";
    Main::gameConfig().quests.Clear();  // they would take all rows
    // Both managers are set up again after the list was emptied, so that they don't go on with
    // goals from before.
    QuestMgr::Init();
    TimedQuestMgr::Init();
    AdvanceTo(3);
    for (int claims = 0; claims < 3; ++claims) {
        const auto quest = TimedQuest();
        ASSERT_TRUE(quest) << claims;
        // The introduction is checked in the first round only, as its stat counts it once: it
        // waits while the market is open and comes when that closes.
        if (claims == 0) {
            WinMgr::Show(WindowId::marketWin);
            Pass(2);
            EXPECT_EQ(QuestMgr::GetLifetimeStat(TagEnum::ftue_first_timed_quest), 0) << "introduced over a window";
            WinMgr::Hide(WindowId::marketWin);
            Pass(2);
            EXPECT_EQ(QuestMgr::GetLifetimeStat(TagEnum::ftue_first_timed_quest), 1);
        }
        EXPECT_EQ(ToText(quest->GetQuestDifficulty()), "easy_quest");
        // Adds just what is missing, so the goal is reached whatever its stat and amount are.
        QuestMgr::AddLifetimeStat(quest->GetLifetimeStatId(), quest->GetRemainingAmount());
        const int crowns = Total(TagEnum::GEMS);
        EXPECT_TRUE(QuestMgr::ClaimReward(quest->config->name));
        // The second claim must fail, and the crowns may rise by 3 only once.
        EXPECT_FALSE(QuestMgr::ClaimReward(quest->config->name));
        EXPECT_EQ(Total(TagEnum::GEMS), crowns + 3);
        // The next quest comes after 23 hours, or 82,800 seconds. At 82,790 none is due yet; at
        // 82,801 one is, and the next round, or the check after the loop, picks it up.
        Main::pm()->SetTimedQuestTimestamp(Main::getTime() - 82790);
        EXPECT_FALSE(TimedQuest());
        Main::pm()->SetTimedQuestTimestamp(Main::getTime() - 82801);
    }
    const auto late = TimedQuest();
    ASSERT_TRUE(late);
    // Three easy quests were claimed by now, and the fourth is a harder one.
    EXPECT_EQ(ToText(late->GetQuestDifficulty()), "medium_quest");
    // Leaves the quest one second, and the pause of two lets it run out. Its goal is then reached
    // all the same, but the claim has to fail.
    const_cast<QuestConfig&>(*late->config).availableTime = 1;
    Pass(2);
    QuestMgr::AddLifetimeStat(late->GetLifetimeStatId(), late->GetRemainingAmount());
    EXPECT_FALSE(QuestMgr::ClaimReward(late->config->name));
}

TEST_P(RewardsTest, WhileTheHardGoalsRestEasierOnesCome) {
    Main::gameConfig().quests.Clear();
    QuestMgr::Init();
    TimedQuestMgr::Init();
    AdvanceTo(3);
    std::vector<std::string> kinds;
    for (int day = 0; day < 6; ++day) {
        // The points are set again each day, so they ask for a hard quest every time; any change
        // of kind comes from the hard ones being used up.
        TimedQuestMgr::SetCompletedPoints(6);
        // Puts the last quest so far back that the wait is over on each day.
        Main::pm()->SetTimedQuestTimestamp(0);
        const auto quest = TimedQuest();
        ASSERT_TRUE(quest) << day;
        kinds.push_back(ToText(quest->GetQuestDifficulty()));
        // Frees the place for the next day's quest. After four hard ones the last two days bring
        // medium ones, with the points still at 6.
        QuestMgr::DismissQuest(quest->config->name);
    }
    EXPECT_THAT(kinds, testing::ElementsAre("hard_quest", "hard_quest", "hard_quest", "hard_quest", "medium_quest",
                                            "medium_quest"));
}

TEST_P(RewardsTest, ASaleThatBeginsClosesNoWindow) {
    AdvanceTo(3);
    // An empty promotion is enough for the sale to have something to begin with.
    Main::gameConfig().supplyDropEventPromoConfig = std::make_shared<PromoConfig>();
    WinMgr::Show(WindowId::marketWin);
    Pass(1);
    // The sale starts while the market is open. The market has to stay, and the sale's
    // introduction is counted only after it closes.
    WinMgr::hudWin()->ActivateSale();
    EXPECT_TRUE(WinMgr::IsActive(WindowId::marketWin));
    EXPECT_EQ(Total(TagEnum::SALE_FTUE), 0);
    WinMgr::Hide(WindowId::marketWin);
    Pass(1);
    EXPECT_EQ(Total(TagEnum::SALE_FTUE), 1) << "introduced afterwards";
}

TEST_P(RewardsTest, ATierCountsItsOwnStatAndAReachedStreakStays) {
    AchievementMgr::Init();
    const Achievement& raider = AchievementNamed("achievement_raider");
    // Enough for two tiers. The third counts stolen oil, so more gold alone wouldn't complete it.
    QuestMgr::AddLifetimeStat(Tag::GetTagFromString("gold_stolen"), 500000);
    EXPECT_EQ(raider.GetNumTiersCompleted(), 2) << "the third tier asks for oil";
    QuestMgr::AddLifetimeStat(Tag::GetTagFromString("oil_stolen"), 50000);
    EXPECT_EQ(raider.GetNumTiersCompleted(), 3);

    Achievement& streak = AchievementNamed("achievement_streak");
    // The order of the steps matters. If streaks were added up, the third step would make 2 + 2 =
    // 4 wins and reach the tier too soon. The last step falls from 3 wins to 0 and must keep the
    // tier.
    for (const auto& [wins, tiers] : {std::pair{2, 0}, {0, 0}, {2, 0}, {3, 1}, {0, 1}}) {
        QuestMgr::SetLifetimeStat(Tag::GetTagFromString("current_mp_win_streak"), wins);
        EXPECT_EQ(streak.GetNumTiersCompleted(), tiers) << wins;
    }
    // Ten wins reach all tiers, so each of them, the first included, can be claimed once.
    QuestMgr::SetLifetimeStat(Tag::GetTagFromString("current_mp_win_streak"), 10);
    for (AchievementTier& tier : streak.tiers) EXPECT_TRUE(tier.ClaimReward()) << tier.GetTotalAmount();
}

TEST_P(RewardsTest, AStepLocksTheListOfAWindowThatWasNotLoaded) {
    // Unloads the window, for the point is a step that acts on a window that isn't there yet.
    WinMgr::TryToFreeUpMemory();
    ASSERT_FALSE(WinMgr::IsLoaded(WindowId::trainTroopsWin));
    // The first round meets an unloaded window. The check loads it, so the second undoes the lock
    // on one that is loaded but hidden.
    for (const TagEnum tag : {TagEnum::barracks_scroll_lock_on, TagEnum::barracks_scroll_lock_off}) {
        RailsRunner::Instance().StartStep(
            std::make_shared<RailStep>(std::make_shared<RailStepConfig>(RailStepConfig{{tag}, {}})));
        EXPECT_FALSE(WinMgr::IsActive(WindowId::trainTroopsWin));
        std::vector<engine::ScrollView*> lists;
        // Loads the window without showing it, only to read the state of its lists.
        WinMgr::GetWindow(WindowId::trainTroopsWin, Load::IfNeeded)->GetComponentsInChildren(lists, true);
        ASSERT_FALSE(lists.empty());
        for (const auto* list : lists) EXPECT_EQ(list->IsLocked(), tag == TagEnum::barracks_scroll_lock_on);
    }
    // The runner is shared, so the steps started here are ended before another test uses it.
    RailsRunner::Instance().EndRail();
}

TEST_P(RewardsTest, EveryGuidedSequenceThatTheCodeStartsExists) {
    // Captures the quoted name that is passed to one of these functions, as the first argument or
    // after others. In Go(Tag("a"), "b") the inner call is skipped with its quotes, and "b" is
    // captured.
    const std::regex start(
        R"re(\b(?:Go|GoOrQueue|CheckAndGo|GoOnceIfIdle|ReadyFTUE)\((?:[^";]*(?:\("\w+"\))?, )?"(\w+)"[,)])re");
    int found = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/src")) {
        std::ifstream source(file.path());
        std::smatch match;
        // Directories are listed too; they are ruled out before anything is read from them.
        for (std::string line; file.is_regular_file() && std::getline(source, line);) {
            // A plain search is much cheaper than the pattern and sorts out most lines. "Go" also
            // covers GoOrQueue, CheckAndGo and GoOnceIfIdle.
            if (line.find("Go") == line.npos && line.find("ReadyFTUE") == line.npos) continue;
            if (!std::regex_search(line, match, start)) continue;
            ++found;
            EXPECT_TRUE(RailConfig::GetRailConfig(match[1].str())) << line;
        }
    }
    // Without a lower bound the test would pass with nothing checked if the path or the pattern
    // stopped matching.
    EXPECT_GT(found, 30);
}

// The tests above run once for each value listed here. Some compare English texts, so another
// language would need expectations of its own.
INSTANTIATE_TEST_SUITE_P(InEnglish, RewardsTest, testing::Values("en_US"));

}  // namespace
}  // namespace game
