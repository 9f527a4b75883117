/*
 * Turns a kind's tag into the tag of its level, unlock or limit stat by building the stat's name,
 * then reads or changes that stat on the player. Levels are read through ReadLevel, which bounds
 * them and remembers them per kind, and raised through RaiseLevel, which writes the stat but
 * leaves the remembered value alone. Code that changes a level stat must therefore remove the kind
 * from the matching cache afterwards, or later reads return the old level.
 */
#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "config/settings/ArmySettings.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/rules/UtilItemKinds.h"

// How far the player has researched troops, tactics and coalitions. Levels and unlocks are stats named after the kind.
namespace game {

namespace {

TagEnum StatOfKind(TagEnum kind, const char* suffix) {
    return Tag::GetTagFromString(Tag::GetStringFromTag(kind) + suffix, true);
}

// Limits set by buildings.
TagEnum LimitOfKind(TagEnum kind) {
    return Tag::GetTagFromString("LEVEL_" + ToUpperLetters(Tag::GetStringFromTag(kind)), true);
}

}  // namespace

int32_t ClientModel::ReadLevel(TagEnum kind, int32_t most, TagCounts& known) const {
    if (const int32_t* level = known.Find(kind)) return *level;
    // A missing or zero stat reads as level 1. A maximum of 0 or less means that there is no
    // limit.
    int32_t level = std::max(GetTotalStat(StatOfKind(kind, "_level")), 1);
    if (most > 0 && level > most) {
        DBG::Log("Tried to load level {0} {1}, but max level is {2}", DBG::ERROR, DBG::Player, level,
                 Tag::GetStringFromTag(kind), most);
        // Only the returned and remembered level is capped; the stat itself keeps its value.
        level = most;
    }
    known.Set(kind, level);
    return level;
}

// A kind that was never researched has no stat yet, and is on its first level all the same.
void ClientModel::RaiseLevel(TagEnum kind, int32_t level) {
    const TagEnum stat = StatOfKind(kind, "_level");
    if (stat == TagEnum::NULL_TAG) return;
    // Adds the difference to the current total instead of 1: an unresearched kind has stat 0 but
    // level 1, so it gets 1 + 1 - 0 = 2.
    SimAdd(stat, level + 1 - GetTotalStat(stat));
    SpecialDealMgr::refreshSpecialDealsFlag = true;
}

int32_t ClientModel::GetTroopLevel(TagEnum troop) const {
    constexpr int32_t AGE_OF_FIRST_LEVEL = 5;
    const int32_t most = TroopConfig::GetMaxLevel(troop);
    const EntityConfig* definition = EntityConfig::Get(troop);
    if (!definition || !definition->HasTag(TagEnum::event_troop)) return ReadLevel(troop, most, m_cachedTroopLevels);
    if (definition->HasTag(TagEnum::mercenary)) return 1;
    // Event troops follow the player's age and bypass stat and cache: age 5 gives level 1, age 8
    // gives level 4, limited by the maximum. The inner max keeps the upper bound from falling
    // below 1, which std::clamp requires.
    return std::clamp(GetAge() - AGE_OF_FIRST_LEVEL + 1, 1, std::max(most, 1));
}

void ClientModel::UpgradeTroopLevel(TagEnum troop) {
    RaiseLevel(troop, GetTroopLevel(troop));
    // Must come before the comparison below, which would otherwise see the level from before the
    // upgrade.
    m_cachedTroopLevels.Remove(troop);
    const auto definition = TroopConfig::Get(troop);
    if (!definition || definition->type != TagEnum::general) return;
    // The shared general level follows the highest upgraded general: reaching 4 lifts it from 3 to
    // 4, but leaves a 6 as it is.
    if (GetTotalStat(TagEnum::general_level) < GetTroopLevel(troop))
        DebugSetResource(TagEnum::general_level, GetTroopLevel(troop));
    m_cachedTroopLevels.Remove(TagEnum::general);
}

void ClientModel::RemoveTroopLevel(TagEnum troop) {
    SimSubtract(StatOfKind(troop, "_level"), 1);
    m_cachedTroopLevels.Remove(troop);
}

void ClientModel::ResetEventTroopLevel(TagEnum troop) {
    if (Util::IsEventTroop(troop)) m_cachedTroopLevels.Remove(troop);
}

bool ClientModel::IsTroopUnlocked(TagEnum troop) const {
    if (troop == TagEnum::general_orvane) return VipBonusConfig::GetLevelBonus(TagEnum::UNLOCK_GENERAL_ORVANE) >= 1;
    return GetTotalStat(StatOfKind(troop, "_unlocked")) > 0;
}

void ClientModel::UnlockTroop(TagEnum troop) {
    const TagEnum stat = StatOfKind(troop, "_unlocked");
    // Sets the stat instead of adding to it, so a repeated unlock still leaves 1.
    if (stat != TagEnum::NULL_TAG) m_stats.Set(stat, 1);
}

int32_t ClientModel::GetCoalitionLevel(TagEnum coalition) const {
    const CoalitionHelperConfig* config = CoalitionHelperConfig::Get(coalition);
    return ReadLevel(coalition, config ? config->GetMaxLevel() : 0, m_cachedCoalitionLevels);
}

void ClientModel::UpgradeCoalitionLevel(TagEnum coalition) {
    RaiseLevel(coalition, GetCoalitionLevel(coalition));
    m_cachedCoalitionLevels.Remove(coalition);
}

int32_t ClientModel::GetCoalitionLevelAllowed(TagEnum coalition) const {
    return GetTotalStat(LimitOfKind(coalition));
}

int32_t ClientModel::GetSpellLevelAllowed(TagEnum tactic) const {
    return GetTotalStat(LimitOfKind(tactic));
}

int32_t ClientModel::GetMercenaryCap() const {
    // With 10 mercenaries, a camp bonus of 2 and a block size of 5, the cap is 10 + 2 * 5 = 20.
    return GetTotalStat(TagEnum::MERCENARIES) +
           GetTotalStat(TagEnum::TECH_MERCENARY_CAMP_CAPACITY_BONUS) * GlobalVars::MercArmyBlockSize;
}

}  // namespace game
