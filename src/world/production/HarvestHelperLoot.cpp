/*
 * Tracks what can be looted from a generator in a battle. InitLootable has to run first, since it
 * sets both the remaining and the initial amount; a theft then lowers the remaining and the stored
 * amount, while the initial one stays for comparison.
 */
#include "core/log/DBG.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/entity/EntityController.h"
#include "world/production/HarvestHelper.h"

// Looting a generator.
namespace game {

void HarvestHelper::InitLootable(TagEnum resource, int amount) {
    // A mismatch is logged, but the amount is set all the same.
    if (resource != GetHarvestResourceType()) DBG::Log("Resource mismatch", DBG::ERROR);
    m_lootableResources = m_initialResourcesAvailable = amount;
    // Must come before the reset, because the waiting amount is derived from the last harvest
    // time.
    m_storedResources = GetHarvestResourceAvailable();
    ResetHarvestTime();
}

int HarvestHelper::GetInitialBattleResourcesAvailable(TagEnum resource) const {
    return resource == GetHarvestResourceType() ? m_initialResourcesAvailable : 0;
}

int HarvestHelper::GetAvailableBattleResources(TagEnum resource) const {
    return resource == GetHarvestResourceType() ? m_lootableResources : 0;
}

void HarvestHelper::StealResource(TagEnum resource, int amount) {
    if (resource != GetHarvestResourceType()) return;
    m_storedResources -= amount;
    m_lootableResources -= amount;
}

void HarvestHelper::DoDamageEffect(int) const {
    const TagEnum resource = GetHarvestResourceType();
    ParticleEffectsMgr::Play(resource == TagEnum::GOLD   ? TagEnum::gold_damage
                             : resource == TagEnum::FOOD ? TagEnum::food_damage
                                                         : TagEnum::oil_damage,
                             ec);
}

}  // namespace game
