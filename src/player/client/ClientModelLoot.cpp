/*
 * Records what the player takes in a battle and what was at home when it began. The table LOOT
 * ties gold, food and oil to their counters and bonuses, so that one path serves all three; any
 * other resource is treated as a trade good. The counters hold raw amounts, and GetResourceLooted
 * applies the bonuses when asked. OnResourceLooted feeds the counters, the battle history and the
 * server.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerAttacks.h"

// Loot, and what stood at home when the battle began.
namespace game {

namespace {

// Holds pointers to members, so an entry works with any ClientModel and its history.
struct LootBonuses {
    TagEnum resource;
    int32_t ClientModel::*raw;
    int32_t BattleConsumptionHistory::*total, BattleConsumptionHistory::*stored;
    TagEnum war, artifact;
};
using History = BattleConsumptionHistory;
constexpr LootBonuses LOOT[] = {
    {TagEnum::GOLD, &ClientModel::m_goldLooted, &History::goldLooted, &History::storedGoldLooted,
     TagEnum::war_profits_gold_bonus, TagEnum::artifactMod_IncreaseLoot_Gold},
    {TagEnum::FOOD, &ClientModel::m_foodLooted, &History::foodLooted, &History::storedFoodLooted,
     TagEnum::war_profits_food_bonus, TagEnum::artifactMod_IncreaseLoot_Food},
    {TagEnum::OIL, &ClientModel::m_oilLooted, &History::oilLooted, &History::storedOilLooted,
     TagEnum::war_profits_oil_bonus, TagEnum::artifactMod_IncreaseLoot_Oil},
};

const LootBonuses* FindLoot(TagEnum resource) {
    for (const LootBonuses& loot : LOOT)
        if (loot.resource == resource) return &loot;
    return nullptr;
}

}  // namespace

// Call this before the first loot of a battle, because it also clears all loot counters.
void ClientModel::GatherHomeResourcesForBattle() {
    m_goldLooted = m_foodLooted = m_oilLooted = 0;
    m_tradeGoodsLooted.Clear();
    // Away from home, GetTotalStat adds amounts that are kept as stats, so they are left out here.
    const auto inStorages = [this](TagEnum stat) { return GetTotalStat(stat) - m_stats.Get(stat); };
    m_goldInStoragesAtHome = inStorages(TagEnum::GOLD);
    m_foodInStoragesAtHome = inStorages(TagEnum::FOOD);
    m_oilInStoragesAtHome = inStorages(TagEnum::OIL);
    m_maxGoldStorageAtHome = GetTotalMaxStat(TagEnum::GOLD);
    m_maxFoodStorageAtHome = GetTotalMaxStat(TagEnum::FOOD);
    m_maxOilStorageAtHome = GetTotalMaxStat(TagEnum::OIL);
    m_donatedTroopsAtHome = GetDonatedTroops2();
}

int32_t ClientModel::GetResourceLooted(TagEnum stat) const {
    const LootBonuses* loot = FindLoot(stat);
    if (!loot) return 0;
    // The bonuses are added up before they are applied, not multiplied with each other. With 1000
    // gold looted, a stealing bonus of 10 and artifact bonuses of 5 and 5, the sum is 120 percent
    // and the result 1200. The war bonuses join the sum only in a world war.
    int32_t percent = 100 + GetTotalStat(TagEnum::STEALING_BONUS);
    if (BattleMgr::IsWorldWar())
        percent += GetTotalStat(TagEnum::alliance_perk_war_food_gold_oil) + GetTotalStat(loot->war);
    percent += GetTotalStat(TagEnum::artifactMod_IncreaseLoot_AllLoot) + GetTotalStat(loot->artifact);
    return engine::RoundTowardZero(static_cast<float>(this->*loot->raw) * static_cast<float>(percent) / 100.0f);
}

int32_t ClientModel::GetGoldLooted() const {
    return GetResourceLooted(TagEnum::GOLD);
}
int32_t ClientModel::GetFoodLooted() const {
    return GetResourceLooted(TagEnum::FOOD);
}
int32_t ClientModel::GetOilLooted() const {
    return GetResourceLooted(TagEnum::OIL);
}

void ClientModel::OnResourceLooted(TagEnum stat, int32_t amount, bool fromStorage) {
    const bool isSaved = Main::ShouldSaveInBattle();
    BattleConsumptionHistory& history = battleConsumptionHistory;
    if (const LootBonuses* loot = FindLoot(stat)) {
        // The raw counter must grow first, since the total below is computed from it.
        this->*loot->raw += amount;
        // The total is replaced, not increased, because GetResourceLooted already covers the whole
        // battle with bonuses. The stored part below grows by raw amounts.
        if (isSaved) history.*loot->total = GetResourceLooted(stat);
        if (isSaved && fromStorage) history.*loot->stored += amount;
        if (!Main::IsInReplay()) ServerHVMREST::AHDResourceStolen(id(), BattleMgr::GetUniqueId(), stat, amount);
    } else {
        const int32_t total = m_tradeGoodsLooted.GetOrAdd(stat) += amount;
        if (isSaved) history.UpdateTradeGoodsLooted(stat, amount);
        // For trade goods the server gets the total so far, while for gold, food and oil it gets
        // this one amount. After thefts of 2 and 3 it is sent 2 and 5 here, but would be sent 2
        // and 3 above.
        if (!Main::IsInReplay()) ServerHVMREST::AHDTradeGoodStolen(id(), BattleMgr::GetUniqueId(), stat, total);
    }
    if (Main::IsInSinglePlayerAttack()) BattleMgr::SaveCampaignData();
    if (isSaved) Main::SavePlayerModel();
}

void ClientModel::OnFindNextMatch(int32_t amount) {
    if (!Main::IsInReplay()) battleConsumptionHistory.findNextMatchCost += amount;
    Main::SavePlayerModel();
}

int32_t ClientModel::GetNextMatchCost() const {
    return GlobalVars::nextMatchCostAmount(GetAge());
}

}  // namespace game
