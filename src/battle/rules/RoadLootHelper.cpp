/*
 * Lets part of the gold waiting in the roads' tolls be looted through a building. InitLoot must
 * run before the battle's looting, StealResource lowers what is left, and ProcessLootTaken charges
 * the difference to TollMgr.
 */
#include "battle/rules/RoadLootHelper.h"

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/BattleSettings.h"
#include "world/entity/HelperTypes.h"
#include "world/roads/TollMgr.h"

namespace game {

void RoadLootHelper::InitLoot() {
    m_allTolls = BattleMgr::IsWorldWar() ? 0 : TollMgr::GetResourceAvailable();
    // Despite its name, the factor is the share that can be stolen: 1000 gold at 0.5 gives 500,
    // with fractions dropped.
    m_initialLoot = m_lootAvailable =
        engine::RoundTowardZero(static_cast<float>(m_allTolls) * GlobalVars::RESOURCE_GENERATOR_LOOT_PROTECTION);
}

int RoadLootHelper::GetInitialBattleResourcesAvailable(TagEnum resource) const {
    return resource == TagEnum::GOLD ? m_initialLoot : 0;
}

int RoadLootHelper::GetAvailableBattleResources(TagEnum resource) const {
    return resource == TagEnum::GOLD && !Main::IsInSinglePlayerAttack() ? m_lootAvailable : 0;
}

void RoadLootHelper::StealResource(TagEnum resource, int amount) {
    if (resource == TagEnum::GOLD) m_lootAvailable -= amount;
}

// The loss is passed on as a fraction of all tolls, not of the loot: with 1000 in tolls, 500
// lootable and 200 left, 300 were taken and 0.3 is removed. At least 1 in tolls is required, which
// also rules out a division by zero. The fields aren't reset here, so a second call would charge
// the same loss again.
void RoadLootHelper::ProcessLootTaken() {
    if (!Main::IsAttackingRealPerson() || !Main::ShouldSaveInBattle()) return;
    const int32_t taken = m_initialLoot - m_lootAvailable;
    if (m_allTolls >= 1 && taken <= m_allTolls)
        TollMgr::RemovePercentage(static_cast<float>(taken) / static_cast<float>(m_allTolls));
}

REGISTER_HELPER(RoadLootHelper, RoadLootHelperConfig);

}  // namespace game
