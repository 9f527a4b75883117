/*
 * Backs a pile of gold that can be looted and destroyed during a battle. InitLoot ties it to a
 * caravan and copies that caravan's numbers; from then on each theft lowers the pile's own stat
 * and the caravan's loot together. InitLoot has to run before OnAddedToSimulation, which picks the
 * picture from the fill percent stored there.
 */
#include "world/roads/CaravanLootHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMgr.h"
#include "engine/Math.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/WorldGrid.h"

namespace game {

void CaravanLootHelper::Reset() {
    m_caravan = nullptr;
    m_maxHealth = m_health = 1;
    m_initialLoot = m_fillPercent = 0;
    m_dead = false;
}

void CaravanLootHelper::InitLoot(EntityController* caravan) {
    m_caravan = caravan;
    if (!caravan) return;
    m_maxHealth = m_health = engine::RoundTowardZero(caravan->GetMaxHealth());
    m_initialLoot = caravan->GetInitialBattleResourcesAvailable(TagEnum::GOLD);
    ec.GetStats().Set(TagEnum::GOLD, m_initialLoot);
    m_fillPercent = caravan->GetFillPercent();
}

void CaravanLootHelper::OnAddedToSimulation() {
    // A fill of 70 or more is large, 36 to 69 medium, and 35 still gets the default picture.
    ec.ShowDisplayState(m_fillPercent >= 70 ? "large" : m_fillPercent >= 36 ? "medium" : "default");
}

void CaravanLootHelper::UpdateHealth(float delta, bool) {
    // Damage is a negative delta whose fraction is dropped, so -0.9 changes nothing.
    m_health += engine::RoundTowardZero(delta);
    if (m_health >= 1 || m_dead) return;
    // Set before OnDeath, so that later damage can't record the death twice.
    m_dead = true;
    OnDeath();
}

void CaravanLootHelper::OnDeath() {
    ec.ShowDisplayState(STATE_DESTROYED);
    BattleMgr::RecordDeath(ec);
    World::RemoveObjectBuilding(ec);
}

int CaravanLootHelper::GetInitialBattleResourcesAvailable(TagEnum type) const {
    return type == TagEnum::GOLD ? m_initialLoot : 0;
}

int CaravanLootHelper::GetAvailableBattleResources(TagEnum type) const {
    return ec.GetStats().Get(type);
}

void CaravanLootHelper::StealResource(TagEnum type, int amount) {
    ec.GetStats().Update(type, -amount);
    if (!m_caravan) return;
    m_caravan->UpdateLoot(type, static_cast<float>(amount));
    if (Main::ShouldSaveInBattle()) Main::UpdateEntity(*m_caravan);
}

REGISTER_HELPER(CaravanLootHelper, CaravanLootHelperConfig);

}  // namespace game
