/*
 * Puts single units straight into a running battle and reads what happens to their health. A test
 * calls Start() first, then places units with Attacker() and Defender(), wraps them in Tough() or
 * WithHealth() if they must last, and waits with StepsUntil(). Both placing methods work off the
 * simulation queue at once, so a unit can be used without a step in between.
 */
#pragma once

#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopModel.h"
#include "battle/combat/TroopHelper.h"
#include "battle/session/MainBattle.h"
#include "fights/FightFixture.h"
#include "presentation/display/EntityFactory.h"
#include "world/entity/TagQuery.h"

namespace game {

// For tests that put single units on the field and meddle with them, which no replay would repeat.
class DuelTest : public FightTest {
  protected:
    using Unit = EntityController::Ref;

    DuelTest() { Add(TagEnum::barracks, {0, 0}, 16); }
    // ASSERT_TRUE leaves only this method, not the test that called it. The start is signalled by
    // hand, since Attacker() places units without Drop().
    void Start() {
        ASSERT_TRUE(Begin());
        BattleMgr::SignalBattleStart(BattleMgr::BattleStartReason::TroopDrop);
    }
    // -1: not within 20 seconds.
    template <class Condition>
    static int StepsUntil(const Condition& holds) {
        const int first = Main::GetFixedUpdateCount();
        return RunUntil(holds, 20) ? Main::GetFixedUpdateCount() - first : -1;
    }

    static Unit Attacker(TagEnum kind, engine::Vector3 place, int level = 1) {
        const Unit unit = Main::DeployTroopByModel(TroopModel(kind, level, TagEnum::DEFAULT, 1), place, *Main::pm());
        Main::ProcessAddToSimulationQueueNow();
        return unit;
    }
    static Unit Defender(TagEnum kind, engine::Vector3 place) {
        PlayerModel* defender = BattleMgr::GetDefenderModel();  // null outside battles
        const Unit unit = EntityFactory::CreateEntityByConfig(kind, defender ? *defender : *Main::pm());
        unit->SetAttackMode(true);
        unit->ForcePosition(place);
        Main::AddToSimulation(unit.Get());
        Main::ProcessAddToSimulationQueueNow();
        return unit;
    }
    static Unit WithHealth(int health, Unit unit) {
        // Both values are set, so that Lost() starts from 0.
        unit->GetTroopHelper()->SetMaxHealth(health);
        unit->GetTroopHelper()->health(static_cast<float>(health));
        return unit;
    }
    static Unit Tough(Unit unit) { return WithHealth(100'000, unit); }
    static float Lost(const Unit& entity) { return entity->GetMaxHealth() - entity->GetHealth(); }
    static void Kill(const Unit& entity) { entity->UpdateHealth(-entity->GetHealth()); }
    // Looks only among units tagged player_troop, so a defender of that kind is not counted.
    static std::vector<Unit> Living(TagEnum kind) {
        std::vector<Unit> units;
        for (const Unit& unit : TagQuery::AllAlive(TagEnum::player_troop))
            if (unit->entityId == kind) units.push_back(unit);
        return units;
    }
};

}  // namespace game
