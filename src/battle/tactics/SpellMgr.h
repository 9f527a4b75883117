#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class PlayerModel;

// Tactics that are cast in battles.
struct SpellMgr {
    PENDING("battles: casting tactics, and projectiles");
    static void Init() {}
    static void Reset() {}
    static void SelectMissileTargets() {}
    static void StopAllProjectiles() {}

    static PlayerModel* GetPlayerModel();  // at home the player, otherwise the attacker, if there is one
    static int32_t GetSpellLevel(TagEnum spellName, bool isAttacking);

    // --- of the player's level (SpellMgrCosts.cpp); a tactic that isn't defined is logged. Times are seconds.
    static std::string GetDisplayName(TagEnum name);
    static std::string GetDisplayLevel(TagEnum name);
    static TagEnum GetBuildCostKey(TagEnum spellName);
    static int32_t GetBuildCostAmount(TagEnum spellName);
    static double GetBuildTime(TagEnum spellName);
    static bool HasBuildTimeBoost();
    static bool IsMaxLevel(TagEnum spellName);

    // --- researching the next one; at the highest there is nothing to pay or to wait for
    static TagEnum GetUpgradeCostKey(TagEnum spellName);
    static int32_t GetOriginalUpgradeCostAmount(TagEnum spellName);
    static int32_t GetUpgradeCostAmount(TagEnum spellName);
    static int32_t GetUpgradePercentDiscount(TagEnum spellName);
    static double GetUpgradeTime(TagEnum spellName);
    static double GetUpgradeTimeScale(TagEnum spellName);
};

}  // namespace game
