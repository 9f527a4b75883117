/*
 * Feeds extra units into a battle from the edge of the world, some for the building's owner and
 * some for the attacker. SimTick drives it: the first tick of a raging battle that finds a
 * qualifying ground unit calls Gather, which fills a queue and picks a spawn point for each side.
 * That tick and later ones drain the queues, reinforcements at a fixed pace and invaders one per
 * tick. m_hasDeployedTroops records that gathering is done, so Reset has to clear it before the
 * helper can gather again.
 */
#include "battle/defences/ReinforcementHelper.h"

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/defences/DefenceRules.h"
#include "battle/rules/UtilBattleBonuses.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "social/war/WorldWarDotData.h"
#include "social/war/WorldWarMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {

namespace {

// A count of zero or less adds nothing, so callers can pass totals and reduced counts without
// checking them.
template <class Queue>
void Enqueue(Queue& queue, int count, TagEnum kind, int level) {
    for (int i = 0; i < count; ++i) queue.push_back({kind, level});
}

}  // namespace

void ReinforcementHelper::Reset() {
    m_hasDeployedTroops = false;
    m_deployCooldown = 0;
    m_reinforcements.clear();
    m_invaders.clear();
}

bool ReinforcementHelper::IsGroundUnitDeployed() {
    // Units tagged defender_factory_stealth don't count, so they can't trigger the reinforcements
    // by themselves.
    for (const auto& unit : TagQuery::All(TagEnum::player_troop))
        if (unit && Defence::IsOnOrNearGround(*unit) && !unit->HasTag(TagEnum::defender_factory_stealth)) return true;
    return false;
}

void ReinforcementHelper::SimTick() {
    if (Main::IsAtPeacefulHome() || !BattleMgr::IsBattleRaging()) return;
    // Once both queues have run dry, this skips the unit query for the rest of the battle.
    if (m_hasDeployedTroops && m_reinforcements.empty() && m_invaders.empty()) return;
    if (!IsGroundUnitDeployed()) return;
    // The exchange sets the flag and returns its old value, so Gather runs on the first qualifying
    // tick and not again until Reset.
    if (!std::exchange(m_hasDeployedTroops, true)) Gather();
    // The cooldown starts at 0, so the first reinforcement leaves in the tick that gathers. It
    // stands still while no ground unit is deployed, because the check above returns first.
    m_deployCooldown -= Main::FIXED_UPDATE_TIME;
    if (m_deployCooldown <= 0) {
        m_deployCooldown = DEPLOY_RATE;
        if (!m_reinforcements.empty()) SendReinforcement();
    }
    if (!m_invaders.empty()) SendInvader();
}

void ReinforcementHelper::Gather() {
    // This level applies to soldiers, archers and cavalry; coalition troops bring the level of
    // their own army description.
    const int level = BattleMgr::GetForestDefendersLevel();
    Enqueue(m_reinforcements, OwnerTotal(TagEnum::TECH_REINFORCEMENT_DEFENDER_SOLDIER_AMOUNT),
            TagEnum::defender_soldier, level);
    Enqueue(m_reinforcements, OwnerTotal(TagEnum::TECH_REINFORCEMENT_DEFENDER_ARCHER_AMOUNT), TagEnum::defender_archer,
            level);
    GatherInvaders();
    if (Main::ShouldApplyCoalitions()) GatherCoalitionTroops();
    Enqueue(m_reinforcements, CountCavalry(), TagEnum::defender_cavalry, level);
    // Both points are drawn once per gathering, so all units of one side enter at the same place.
    m_spawnLoc = Util::GetRandomPointOnWorldEdgeForBattle();
    m_invaderSpawnLoc = Util::GetRandomPointOnWorldEdgeForBattle();
}

void ReinforcementHelper::GatherInvaders() {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker) return;
    int level = GlobalVars::GetLevelForAge(attacker->GetAge());
    if (level < 1) {
        DBG::Log("Found no appropriate level for troop given players age. Defaulting to level 1.", DBG::ERROR);
        level = 1;
    }
    Enqueue(m_invaders, attacker->GetTotalStat(TagEnum::artifactMod_SpawnForestRaiders),
            TagEnum::event_atomic_rangedcav, level);
}

void ReinforcementHelper::GatherCoalitionTroops() {
    TagCounts coalitions;
    // Replays and friendly battles read the coalitions from the owner's model, other battles from
    // the owner's war entry. Without such an entry the list stays empty and no coalition troops
    // come.
    if (Main::IsInReplay() || Main::IsInFriendlyBattle())
        coalitions = ec.pm->GetDefensiveCoalitionTypeAndLevels();
    else if (const WorldWarDotData* participant = WorldWarMgr::GetDot(ec.pm->id()))
        coalitions = participant->GetDefensiveCoalitionsAndLevels();
    for (const auto& [coalition, level] : coalitions)
        if (const CoalitionTroopConfig* army = Util::GetCoalitionArmyDescription(coalition, level))
            Enqueue(m_reinforcements, army->amount, army->type, army->level);
}

// Tanks are stronger than horsemen, so fewer of them come.
int ReinforcementHelper::CountCavalry() const {
    const int ofTech = OwnerTotal(TagEnum::TECH_REINFORCEMENT_DEFENDER_CAVALRY_AMOUNT);
    const int ofBlessing = OwnerTotal(TagEnum::boost_forest_defenders);
    int count = ofTech + ofBlessing;
    // The two reductions are tested separately. With 8 from tech (threshold 5, reduction 2) and 3
    // from the blessing (threshold 4), the result is 11 - 2 = 9.
    if (!Util::HasTankDefenders(*ec.pm)) return count;
    if (ofTech >= GlobalVars::GetDefenderTechTankThreshold()) count -= GlobalVars::GetDefenderTechTankReduction();
    if (ofBlessing > GlobalVars::GetDefenderBlessingTankThreshold())
        count -= GlobalVars::GetDefenderBlessingTankReduction();
    return count;
}

void ReinforcementHelper::SendReinforcement() {
    // The pair is copied before the pop destroys it. An entry whose unit can't be created is
    // dropped, not tried again.
    const auto [kind, level] = m_reinforcements.front();
    m_reinforcements.pop_front();
    if (EntityController* unit = Defence::CreateUnit(ec.pm, kind, level, m_spawnLoc)) Defence::SendIntoBattle(*unit);
}

void ReinforcementHelper::SendInvader() {
    const auto [kind, level] = m_invaders.front();
    m_invaders.pop_front();
    EntityController* unit = Defence::CreateUnit(BattleMgr::GetAttackerModel(), kind, level, m_invaderSpawnLoc);
    if (!unit) return;
    // The unit gets the tag that IsGroundUnitDeployed queries before it joins the simulation.
    unit->GetTagComponent()->AddTag(TagEnum::player_troop);
    Main::AddToSimulation(unit);
}

REGISTER_HELPER(ReinforcementHelper, ReinforcementHelperConfig);

}  // namespace game
