/*
 * Derives the player's level from the total experience, schedules the rewards for a new level and
 * can rebuild the persistent experience from what the player owns. The level itself is computed on
 * each call; m_playerLevel holds only the level up to which rewards were processed.
 * UpdatePlayerLevel compares the two and schedules, and DoPlayerLevelUpRewards later brings them
 * together. ValidatePersistentXP adds up research and land clearing and replaces the stored value
 * if it differs.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainLoops.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "player/client/PlayerLevels.h"
#include "progression/armory/ArmoryHelperConfig.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityConfig.h"
#include "world/land/ExpansionsConfig.h"

// The player's level follows from the experience.
namespace game {

namespace {

// Adds the experience of levels 1 to reached, both included: for 3 it is that of levels 1, 2 and
// 3, and for 0 it is 0. The 64-bit sum leaves room until the caller clamps it.
template <class XPOfLevel>
int64_t XPUpToLevel(int32_t reached, XPOfLevel xpOfLevel) {
    int64_t xp = 0;
    for (int32_t level = 1; level <= reached; ++level) xp += xpOfLevel(level);
    return xp;
}

// Troops count only if their type is valid and unlocked. Tactics and coalitions without a
// configuration are skipped, and their levels are capped at the configured maximum so that no
// level beyond it is looked up.
int64_t XPOfResearch(const ClientModel& player, const ArmoryHelperConfig& armory) {
    int64_t xp = 0;
    for (const auto* troops : {&armory.troopTypes, &armory.factoryTypes, &armory.aircraftTypes, &armory.generalTypes})
        for (const TagEnum troop : *troops)
            if (TroopConfig::ValidateType(troop) && player.IsTroopUnlocked(troop))
                xp += XPUpToLevel(player.GetTroopLevel(troop),
                                  [troop](int32_t level) { return TroopConfig::GetUpgradeXP(troop, level); });
    for (const TagEnum tactic : armory.spellTypes)
        if (const SpellConfig* config = SpellConfig::Get(tactic))
            xp += XPUpToLevel(std::min(player.GetSpellLevel(tactic), config->GetMaxLevel()),
                              [config](int32_t level) { return config->GetSpellLevel(level)->xp; });
    for (const TagEnum coalition : armory.coalitionTypes)
        if (const CoalitionHelperConfig* config = CoalitionHelperConfig::Get(coalition))
            xp += XPUpToLevel(std::min(player.GetCoalitionLevel(coalition), config->GetMaxLevel()),
                              [config](int32_t level) { return config->GetXP(level); });
    return xp;
}

// Each purchase has cleared the next tier, from 0 on.
int64_t XPOfClearings(int32_t purchased, const ExpansionsConfig& expansions) {
    int64_t xp = 0;
    for (const ExpansionClearConfig& clear : expansions.expansionClears) {
        // With 3 purchases, the tiers 0, 1 and 2 count. Comparing addresses keeps only the entry
        // that the lookup by number returns, so a number listed twice isn't counted twice.
        if (clear.number < 0 || clear.number >= purchased || expansions.GetExpansionClear(clear.number) != &clear)
            continue;
        const auto reward = std::ranges::find(clear.rewards, TagEnum::XP, &DeltaConfig::tag);
        if (reward != clear.rewards.end()) xp += reward->GetAmount();
    }
    return xp;
}

}  // namespace

int32_t ClientModel::GetLevel(double xp) {
    return PlayerLevels::GetLevelForTotalXP(xp);
}

int32_t ClientModel::GetLevel() const {
    return GetLevel(GetTotalStat(TagEnum::XP));
}

// END is one past the last level: if it were 51, level 50 would be the highest.
bool ClientModel::PlayerIsMaxLevel() const {
    return GetLevel() + 1 >= PlayerLevels::END;
}

int32_t ClientModel::GetXPTowardsNextLevel() const {
    return GetTotalStat(TagEnum::XP) - PlayerLevels::GetTotalXPForLevel(GetLevel());
}

// This is the full width of the current level, not what is still missing. At the highest level it
// is 0, so check for that before dividing by it.
int32_t ClientModel::GetXPForNextLevel() const {
    const int32_t level = GetLevel();
    return level + 1 >= PlayerLevels::END
               ? 0
               : PlayerLevels::GetTotalXPForLevel(level + 1) - PlayerLevels::GetTotalXPForLevel(level);
}

void ClientModel::UpdatePlayerLevel() {
    if (IsHomePlayer() && Main::IsAtPeacefulHome() && GetLevel() > m_playerLevel) Main::SchedulePlayerLevelUpRewards();
}

void ClientModel::DoPlayerLevelUpRewards() {
    const int32_t level = GetLevel();
    // Returning before m_playerLevel changes keeps the level-up pending, so a later
    // UpdatePlayerLevel can schedule it again.
    if (!Main::IsSimulationRunning()) {
        DBG::Log("Trying to process player level up rewards while simulation is not running", DBG::SEVERE, DBG::Player);
        return;
    }
    m_playerLevel = level;
    Main::SavePlayerState();
    Analytics::UserEvent("event_levelup");
}

// Only the persistent part is recomputed. Each building adds to the non-persistent part as it enters the city.
void ClientModel::ValidatePersistentXP() {
    const EntityConfig* armory = EntityConfig::Get(TagEnum::armory);
    const auto& expansions = Main::gameConfig().expansions;
    if (!armory || !armory->armoryHelperConfig || !expansions) {  // without all sources the sum would be too low
        DBG::Log("The player's experience can't be checked: the configuration lacks the armory's research or the land.",
                 DBG::ERROR, DBG::Player);
        return;
    }
    const int64_t sum = XPOfResearch(*this, *armory->armoryHelperConfig) +
                        XPOfClearings(GetTotalStat(TagEnum::EXPANSIONS_PURCHASED), *expansions);
    const auto xp = static_cast<int32_t>(std::clamp<int64_t>(sum, 0, INT32_MAX));
    // An unchanged value is neither set nor saved.
    if (m_stats.GetPersistent(TagEnum::XP) == xp) return;
    m_stats.Set(TagEnum::XP, xp);
    Main::SavePlayerModel();
}

}  // namespace game
