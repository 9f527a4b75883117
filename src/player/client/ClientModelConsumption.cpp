/*
 * Settles the record that an attack leaves in battleConsumptionHistory.
 * ProcessBattleConsumptionHistory drives the work in a fixed order: it first settles a battle that
 * was cut short and takes out owed loot, then computes the booties, reports them and stores as
 * much as there is room for. What is left over goes into the note on a raid's lost loot and the
 * window for a broken battle. League rewards and blessing uses follow, and at the end the record
 * is emptied and the player saved. The helpers before it each do one of these steps.
 */
#include <algorithm>
#include <array>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/BattleOutcome.h"
#include "battle/training/UtilTraining.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResourceMessages.h"

// Applies the gains and losses of the last attack at home.
namespace game {

namespace {

// A resource that the attack brings.
struct Booty {
    TagEnum resource;
    int32_t amount;  // with the victory's bonus
    // Excludes the bonus. It is reported as the defender's loss, while amount is what the player
    // gains.
    int32_t fromStorages;
};
using Booties = std::array<Booty, 3>;

// The order is food, gold, oil. BringHomeResources relies on it when it logs the entries by index.
Booties BootiesOf(const BattleConsumptionHistory& history, const PlayerModel& player) {
    // With the setting off, the victory bonus is worked out as for 0 stars.
    const int32_t stars = GlobalVars::EnableOstranceBonus ? history.starRating : 0;
    const auto booty = [&](TagEnum resource, int32_t looted, int32_t stored, bool hasBonus, auto victoryBonus) {
        const int32_t bonus = hasBonus ? victoryBonus(history.defenderAge, &player, stars) : 0;
        if (hasBonus && GlobalVars::EnableOstranceBonus)
            DBG::LogNonShipbuild(
                TextFormat::Format("[ProcessBattleConsumptionHistory] Base {0} looted: {1}, Ostrance! Bonus: {2}",
                                   Tag::GetStringFromTag(resource), looted, bonus));
        // Loot of 1000 with a bonus of 150 gives 1150. The sum is formed in double, where two
        // int32_t values can't overflow.
        return Booty{resource, engine::RoundTowardZero(static_cast<double>(looted) + bonus), stored};
    };
    return {
        booty(TagEnum::FOOD, history.foodLooted, history.storedFoodLooted, history.foodBonus,
              GlobalVars::victoryFoodBonus),
        booty(TagEnum::GOLD, history.goldLooted, history.storedGoldLooted, history.goldBonus,
              GlobalVars::victoryGoldBonus),
        booty(TagEnum::OIL, history.oilLooted, history.storedOilLooted, history.oilBonus, GlobalVars::victoryOilBonus)};
}

// Reports the loot to analytics. A battle that was cut short by closing the game is reported as "disconnect".
class BootyReport {
  public:
    // Reads the battle once, on construction. Without valid battle data the defender stays null,
    // so ChangedHands does nothing, while Earned still reports with the "disconnect" texts.
    explicit BootyReport(const PlayerModel& player)
        : m_player(player), m_defender(BattleMgr::ValidBattleData() ? BattleMgr::GetDefenderModel() : nullptr) {
        if (!m_defender) return;
        const bool isPvp = BattleMgr::GetBattleState() == GamePlayState::Attack_Multi_Player;
        m_action = BattleMgr::GetVictoryCount() > 0 ? "won" : "lost";
        m_type = isPvp ? "pvp" : "pve";
        // Another player is identified by id, any other opponent by the battle's name.
        m_classification = isPvp ? std::to_string(m_defender->id()) : BattleMgr::GetName();
    }

    // Takes the holding and cap from the caller, for goods that are limited by another stat's cap.
    // The shorter overload looks both up under the currency itself.
    void Earned(std::string_view category, TagEnum currency, int32_t amount, int32_t held, int32_t cap) const {
        Analytics::EarnEvent({.action = m_action,
                              .category = category,
                              .classification = m_classification,
                              .currency = currency,
                              .free_amount = amount,
                              .base_amount = amount,
                              .objectName = m_type,
                              .wallet_size = held,
                              .cap = cap});
    }
    void Earned(std::string_view category, TagEnum currency, int32_t amount) const {
        Earned(category, currency, amount, m_player.GetTotalStat(currency), m_player.GetTotalMaxStat(currency));
    }

    // Call this before the loot is stored: Earned reads the player's holdings at that moment, so
    // wallet_size shows them without the gain.
    void ChangedHands(const Booties& booties, const TagCounts& tradeGoods) const {
        if (!m_defender) return;
        for (const auto& [resource, amount, fromStorages] : booties) {
            if (amount < 1) continue;
            Earned("battle", resource, amount);
            Lost(resource, fromStorages, m_defender->GetTotalStat(resource), m_defender->GetTotalMaxStat(resource));
        }
        for (const auto& [good, count] : tradeGoods) {
            Earned("battle", good, count);
            Lost(good, count, 0, 0);
        }
    }

  private:
    // Told from the defender's side: the classification is the id of the player who took the
    // goods, and held and cap are the loser's.
    void Lost(TagEnum currency, int32_t amount, int32_t held, int32_t cap) const {
        Analytics::SpendEvent({.action = "lost",
                               .category = "battle",
                               .classification = std::to_string(m_player.id()),
                               .currency = currency,
                               .cost = amount,
                               .objectName = "pvp",
                               .wallet_size = held,
                               .cap = cap,
                               .alternatePlayer = m_defender});
    }

    // Neither the player nor the defender is owned or copied, so the report may be used only while
    // both exist.
    const PlayerModel& m_player;
    const PlayerModel* m_defender;
    std::string m_action = "disconnect", m_classification = "disconnect", m_type = "disconnect";
};

// Returns the amount that found room. Adding 0 is skipped, so that the storages needn't be saved.
int32_t StoreBooty(PlayerModel& player, TagEnum resource, int32_t amount) {
    // SimAdd returns what didn't fit: adding 500 with room for 300 gives back 200, so the result
    // is 300.
    return amount == 0 ? 0 : amount - player.SimAdd(resource, amount);
}

// Returns what found no room.
Booties BringHomeResources(PlayerModel& player, const Booties& booties, int32_t searchCost) {
    int32_t stored[std::tuple_size_v<Booties>];
    for (size_t i = 0; i < booties.size(); ++i) stored[i] = StoreBooty(player, booties[i].resource, booties[i].amount);
    // The cost is taken after the loot is stored. Paying 100 first would free room for 100 more of
    // that currency and change what counts as lost.
    if (searchCost > 0) player.SimSubtract(GlobalVars::nextMatchCostKey, searchCost);
    DBG::LogNonShipbuild(
        TextFormat::Format("[ProcessBattleConsumptionHistory] Updating Resource Event Progress | Earned F:{0} G:{1} "
                           "O:{2} | Transferred (Stored/Counted) F:{3} G:{4} O:{5}",
                           booties[0].amount, booties[1].amount, booties[2].amount, stored[0], stored[1], stored[2]));
    // Events count only what found room, not all that was looted.
    for (size_t i = 0; i < booties.size(); ++i)
        if (stored[i] > 0) Util::UpdateResourceEventProgress(booties[i].resource, stored[i]);
    // Of 1150 looted with 900 stored, 250 remain as the amount. The fromStorages values are
    // carried over unchanged.
    Booties lost = booties;
    for (size_t i = 0; i < lost.size(); ++i) lost[i].amount -= stored[i];
    return lost;
}

void CountStolenTradeGoods(TagEnum good, int32_t count) {
    QuestMgr::AddLifetimeStat(TagEnum::trade_good_stolen, count);
    QuestMgr::AddLifetimeStat(TagEnum::trade_good_collected, count);
    // The lifetime stats above are counted even without a home player; event progress needs one.
    PlayerModel* home = Main::pm();
    if (!home) return;
    const bool isNational = Util::IsNationalCollectible(good);
    home->UpdateEventProgress(TagEnum::event_trade_good_collected, count);
    // A national good advances three events, a collectible_type3 that isn't national two, and any
    // other good one.
    if (isNational) home->UpdateEventProgress(TagEnum::event_collect_national_trade_goods, count);
    if (isNational || good == TagEnum::collectible_type3)
        home->UpdateEventProgress(TagEnum::event_collect_diamonds_and_ntgs, count);
}

// Loot that doesn't fit is lost. Returns the rest.
TagCounts BringHomeTradeGoods(PlayerModel& player, const TagCounts& goods, const BootyReport& report) {
    TagCounts stored;
    for (const auto& [good, count] : goods) {
        const int32_t held = player.GetTotalStat(good), cap = player.GetTotalMaxStat(TagEnum::COLLECTIBLES);
        // The cap of COLLECTIBLES is applied to each good by itself: holding 8 with a cap of 10, a
        // loot of 5 adds 2. The sum is widened to int64_t so that it can't overflow. If the
        // holding is already at or above the cap, the result is below 1 and the good is skipped.
        const int32_t added = int64_t{held} + count > cap ? cap - held : count;
        if (added < 1) continue;
        player.SimAdd(good, added);
        CountStolenTradeGoods(good, added);
        report.Earned("battle", good, added, held, cap);
        stored.Set(good, added);
    }
    return stored;
}

void BringHomeLeagueRewards(PlayerModel& player, const TagCounts& rewards, const BootyReport& report) {
    for (const auto& [reward, amount] : rewards) {
        // Event progress gets the stored part, while the analytics call below reports the full
        // reward.
        Util::UpdateResourceEventProgress(reward, StoreBooty(player, reward, amount));
        report.Earned("league_battle_reward", reward, amount);
    }
}

// Walks a copy, because a blessing that is used up leaves the list.
void UseAttackBlessings(const PlayerModel& player) {
    std::vector<engine::Ref<EntityController>> blessings;
    for (const auto& blessing : TagQuery::All(TagEnum::attack_blessing)) blessings.push_back(blessing);
    // ShouldUpdateBoostUses reads which units fought from battleConsumptionHistory, so this has to
    // run before the record is reset.
    for (const auto& blessing : blessings)
        if (blessing && player.ShouldUpdateBoostUses(blessing->entityId)) blessing->UpdateAttackUses();
}

// Joins the positive amounts with three spaces. The text is empty if there are none, which
// ReportBrokenBattle uses to decide whether there is anything to show.
std::string Describe(const Booties& booties, const TagCounts& goods = {}) {
    std::string text;
    const auto add = [&text](TagEnum kind, int32_t amount) {
        if (amount > 0)
            text += (text.empty() ? "" : "   ") + NumericFormatter::ToDelimitedString(amount) +
                    UIMarkup::GetResourceTextIcon(kind);
    };
    for (const Booty& booty : booties) add(booty.resource, booty.amount);
    for (const auto& [good, count] : goods) add(good, count);
    return text;
}

// The server has learnt since that some of it never left its city.
void LeaveOwedLoot(BattleConsumptionHistory& history) {
    // Changes the record itself, so that the booties, the reports and the storing of trade goods
    // all work with the reduced amounts.
    history.goldLooted = RefusedPayments::WithoutOwedLoot(TagEnum::GOLD, history.goldLooted);
    history.foodLooted = RefusedPayments::WithoutOwedLoot(TagEnum::FOOD, history.foodLooted);
    history.oilLooted = RefusedPayments::WithoutOwedLoot(TagEnum::OIL, history.oilLooted);
    for (auto& [good, count] : history.tradeGoodsLooted)
        count = RefusedPayments::WithoutOwedLoot(Tag::GetTagFromString(good), count);
}

// A crash has cut the battle short. This settles it as the end of the fighting would have.
void SettleBrokenBattle(PlayerModel& player) {
    BattleOutcome::Count(player);
    TroopMgr::GatherTroops();
    Util::RememberLosses(player, player.battleConsumptionHistory.unitsLost);
}

// The player hasn't seen the battle's result.
void ReportBrokenBattle(const BattleConsumptionHistory& history, Booties booties, const Booties& withoutRoom,
                        const TagCounts& goods) {
    int32_t troops = 0;
    for (const auto& [kind, count] : history.unitsLost) troops += count;
    // The booties were passed by value, so this changes only the local copy. It leaves what was
    // stored, and the goods passed in are already limited to that.
    for (size_t i = 0; i < booties.size(); ++i) booties[i].amount -= withoutRoom[i].amount;
    const std::string loot = Describe(booties, goods), rest = Describe(withoutRoom);
    if (troops > 0 || !loot.empty() || !rest.empty()) WinMgr::ReportBrokenBattle(troops, loot, rest);
}

}  // namespace

void ClientModel::ProcessBattleConsumptionHistory() {
    if (!IsHomePlayer())
        return DBG::Log("Trying to process battle consumption history of another player", DBG::SEVERE, DBG::Player);
    BattleConsumptionHistory& history = battleConsumptionHistory;
    if (history.donatedTroopsConsumed) ClearDonatedTroops2();
    // A return from battle without battle data means that the game was started anew in between.
    // The tutorial state IsInFTUE is left out of this handling.
    const bool isNewStart = history.returningFromBattle && !BattleMgr::ValidBattleData() && !IsInFTUE();
    // Read before SettleBrokenBattle and kept as a copy, so the checks below see the outcome as it
    // was on entry. A missing outcome counts as neither settled nor seen, and as no raid or world
    // war.
    const std::optional<BattleOutcome> outcome = BattleOutcome::Read(pm);
    if (isNewStart && !(outcome && outcome->isSettled)) SettleBrokenBattle(pm);
    // Must precede BootiesOf, which copies the looted amounts out of the record.
    LeaveOwedLoot(history);
    const Booties booties = BootiesOf(history, pm);
    const BootyReport report(pm);
    report.ChangedHands(booties, history.GetTradeGoodsLooted());
    const Booties withoutRoom = BringHomeResources(pm, booties, history.findNextMatchCost);
    const TagCounts goods = BringHomeTradeGoods(pm, history.GetTradeGoodsLooted(), report);
    if (outcome && outcome->isRaid) {
        // Starts from all looted goods and takes off the stored ones: 5 looted and 2 stored leave
        // 3. A good that found no room at all isn't in goods and keeps its full count.
        TagCounts lost = history.GetTradeGoodsLooted();
        for (const auto& [good, count] : goods) lost.GetOrAdd(good) -= count;
        for (const Booty& booty : withoutRoom) lost.Set(booty.resource, booty.amount);
        BattleSession::NoteLostLoot(pm, lost);
    }
    if (isNewStart && !(outcome && outcome->isResultSeen)) ReportBrokenBattle(history, booties, withoutRoom, goods);
    BringHomeLeagueRewards(pm, history.GetLeagueBattleRewards(), report);
    const bool isWar = outcome && outcome->isWorldWar;  // blessings have no effect there
    if (history.returningFromBattle && !isWar) UseAttackBlessings(pm);

    // The emptied record must be saved with what it changed, or the next start would apply it again.
    const bool hasChangedCity = history.returningFromBattle || history.donatedTroopsConsumed ||
                                history.findNextMatchCost > 0 || history.leagueBattleRewards.Count() > 0 ||
                                history.GetTradeGoodsLooted().Count() > 0;
    // From here on the record is empty, so hasChangedCity has to be worked out above. The booties
    // are separate copies and stay usable for the check below.
    history.Reset();
    BattleOutcome::Forget(pm);
    // Any resource loot of at least 1 selects the state save, even if none of it found room. Other
    // changes use the model save, and a record that brought nothing saves nothing.
    if (std::ranges::any_of(booties, [](const Booty& booty) { return booty.amount >= 1; }))
        Main::SavePlayerState();
    else if (hasChangedCity)
        Main::SavePlayerModel();
}

}  // namespace game
