/*
 * Sets up a small battle that tests advance step by step. Kinds are collected as text in
 * definitions; making the first entity calls Begin, which reads that text, seeds the random
 * numbers and sets the battle raging, so a kind defined later is not read. Put makes an entity and
 * enters it into the simulation, Step advances everything by one tick, and the run helpers repeat
 * it until a condition holds or the time is up. The battle's managers keep static state, which is
 * why it is reset both in Begin and in the destructor.
 */
#pragma once

#include <gmock/gmock.h>

#include "app/simulation/MainSimulation.h"
#include "battle/ArmyFixture.h"
#include "battle/ai/AoeManager.h"
#include "battle/ai/TroopSpreader.h"
#include "battle/combat/Projectile.h"
#include "battle/combat/TroopHelper.h"
#include "battle/paths/FloodSearchManager.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleState.h"
#include "core/random/UtilRandom.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/rules/UtilItemKinds.h"

namespace game {

// A raging battle on an empty map, with the few kinds that a test writes down. Nothing but the units, the scheduler and
// the path search runs, so it neither ends nor shows anything.
struct Stage : ArmyTest {
    using Vector3 = engine::Vector3;
    using Tags = std::vector<TagEnum>;
    using enum TagEnum;

    // Each of these ends in a space so that a test can append more attributes.
    static constexpr const char* MELEE = "damage='10' attackSpeed='1' attackRadius='1' isMeleeUnit='1' ";
    static constexpr const char* RANGED = "damage='10' attackSpeed='1' attackRadius='4' isMeleeUnit='0' ";
    static constexpr const char* FLIGHT = "turningSpeed='180' flightSpeed='8' minHeight='6' ";

    Stage() {
        DefineBuilding(house, 3, 100, {building, attackable});
        DefineBuilding(town_hall, 3, 100000, {building, attackable});
        DefineBuilding(wall, 1, 50, {wall}, "<wallHelper/>");
        DefineBuilding(gate_base, 1, 50, {wall, gate_base}, "<gateHelper/>");
        DefineAttacker(soldier, {ground_unit}, MELEE);
        DefineAttacker(archer, {ground_unit}, RANGED);
        DefineUnit(defender_soldier, {defender, attackable, ground_unit}, MELEE);
        // It stands still and takes a lot.
        DefineAttacker(decoy_tank, {ground_unit, decoy_troop}, "maxHealth='100000' ");
    }
    ~Stage() override {
        ClearBattle();
        EntityFactory::Reset();
        GlobalVars::isWorldFinishedPopulating = false;
    }

    // --- kinds; all before the first entity
    void DefineBuilding(TagEnum kind, int size, int health, Tags tags, const std::string& helpers = "") {
        tags.push_back(path_blocker);
        DefineKind(kind, tags, TextFormat::Format("x='{0}' y='{0}' z='1'", size),
                   TextFormat::Format("<buildingHelper><maxHealth amount='{0}'/></buildingHelper>", health) + helpers);
    }
    void DefineAttacker(TagEnum kind, Tags tags, const std::string& stats, const std::string& details = "") {
        tags.push_back(player_troop);
        DefineUnit(kind, tags, stats, details);
    }
    void DefineUnit(TagEnum kind, const Tags& tags, std::string stats, const std::string& details = "") {
        // A unit has 100 health unless its stats name another amount. The check is needed because
        // an XML element can't carry the same attribute twice.
        if (stats.find("maxHealth") == stats.npos) stats += " maxHealth='100'";
        DefineKind(kind, tags, "x='0.5' y='0.5' z='1' speed='2' fallSpeed='4'", "<troopHelper/>");
        definitions +=
            TextFormat::Format("<troop name='{0}' type='troop' maxLevel='1'><config level='1' {1}>{2}</config></troop>",
                               kind, stats, details);
    }
    void DefineKind(TagEnum kind, Tags tags, const std::string& body, const std::string& helpers) {
        // Every kind also carries itself as a tag, added here unless the caller has listed it.
        if (std::ranges::count(tags, kind) == 0) tags.push_back(kind);
        std::string text = Kind(kind, tags, helpers);
        // The body goes in front of the first component, so the text from Kind has to contain one:
        // without it find returns npos and insert throws.
        definitions += text.insert(text.find("<component "), "<component type='IsoBody' " + body + "/>");
    }

    // --- entities
    EntityController& Make(TagEnum kind, Vector3 place) {
        if (!isRaging) Begin();
        // The player_troop tag alone decides the owner: kinds that have it belong to the attacking
        // player, all others to the city.
        const bool attacks = Util::KindHasTag(kind, player_troop);
        EntityController& entity = *EntityFactory::CreateEntityByConfig(kind, attacks ? *Main::pm() : *city);
        entity.isobody->ForcePosition2(place);
        entity.SetAttackMode(true);
        return entity;
    }
    static EntityController& Enter(EntityController& entity) {
        // The queue is worked off at once, so the entity is in the simulation when this returns
        // and doesn't wait for the next step.
        Main::AddToSimulation(&entity);
        Main::ProcessAddToSimulationQueueNow();
        return entity;
    }
    EntityController& Put(TagEnum kind, Vector3 place) { return Enter(Make(kind, place)); }
    // A square of walls around the middle of the map, with something else or nothing in one place.
    void PutRing(int radius, std::optional<Vector3> opening = {}, TagEnum inOpening = NULL_TAG) {
        // A cell belongs to the ring when the larger of its two distances from the middle equals
        // the radius, so radius 4 gives 32 pieces. An opening that is empty or off the ring leaves
        // it closed. The match is exact, so an opening needs whole coordinates.
        for (int x = -radius; x <= radius; ++x)
            for (int y = -radius; y <= radius; ++y) {
                const Vector3 place(static_cast<float>(x), static_cast<float>(y));
                const TagEnum kind = place == opening ? inOpening : wall;
                if (std::max(std::abs(x), std::abs(y)) == radius && kind != NULL_TAG) Put(kind, place);
            }
    }
    static Vector3 At(const EntityController& entity) { return entity.isobody->position(); }
    static float Lost(const EntityController& entity) { return entity.GetMaxHealth() - entity.GetHealth(); }
    static bool StandsOnWall(const EntityController& unit) {
        const FloodCell cell = FloodCell::At(At(unit));
        return World::IsWall(cell.x, cell.y) && !World::HasCode(cell.x, cell.y, World::GridCode::Gate);
    }
    int DamagedWalls() const {
        return static_cast<int>(std::ranges::count_if(
            Main::GetObjectsInSimulation(), [](const auto& entity) { return entity->IsWall() && Lost(*entity) > 0; }));
    }

    // --- time
    void Step(int count = 1) {
        for (; count > 0; --count, ++steps) {
            Projectile::StepTick();
            // A tick may add or remove entities, so the loops run over a copy, and InSimulation is
            // asked just before each tick because an earlier one may have taken the entity out.
            const auto entities = Main::GetSimEntitiesCopy();
            for (const auto& entity : entities)
                if (entity && entity->InSimulation) entity->SimTick(true);
            BattleSession::Scheduler().Tick();
            FloodSearchManager::FixedUpdate();
            for (const auto& entity : entities)
                if (entity && entity->isobody) entity->isobody->FixedUpdate();
        }
    }
    template <class Condition>
    bool RunUntil(const Condition& isMet, float seconds = 60) {
        // The condition is tested before each step, so one that already holds costs no step. The
        // seconds are simulated time.
        for (; seconds > 0 && !isMet(); seconds -= Main::FIXED_UPDATE_TIME) Step();
        return isMet();
    }
    bool RunUntilDead(const EntityController& entity, float seconds = 60) {
        return RunUntil([&entity] { return entity.IsDead(); }, seconds);
    }
    // The steps from each change of the entity's health to the next.
    std::vector<int> GapsBetweenHits(const EntityController& victim, size_t count) {
        std::vector<int> gaps;
        // The first change only sets the starting point, so count gaps need one change more than
        // that. Two hits within a step count as one, and healing counts as well. After 20 seconds
        // without a change the list stays short, so a test's comparison fails instead of waiting
        // forever.
        for (int last = -1; gaps.size() < count; last = steps) {
            if (!RunUntil([&victim, before = victim.GetHealth()] { return victim.GetHealth() != before; }, 20)) break;
            if (last >= 0) gaps.push_back(steps - last);
        }
        return gaps;
    }

    void Begin() {
        isRaging = true;
        Define(definitions);
        ClearBattle();
        Util::InitPRNG();
        // The seed is fixed so that a test draws the same random numbers on each run.
        Util::SetGlobalRandomSeedForBattle(1);
        auto config = std::make_shared<BattleConfig>();
        config->gameState = GamePlayState::Attack_Single_Player;
        config->attackerModel = Main::Context().pm;
        config->defenderModel = city;
        Main::SetBattleConfig(config);
        Main::SetCurrentPlayState(config->gameState);
        GlobalVars::battlePhase = BattlePhase::Raging;
        GlobalVars::isWorldFinishedPopulating = true;
    }
    static void ClearBattle() {
        BattleMgr::Reset();
        Projectile::StopAllProjectiles();
        FloodSearchManager::Reset();
        TroopSpreader::Reset();
        AoeManager::Reset();
    }

    std::string definitions;
    std::shared_ptr<PlayerModel> city = PlayerModel::CreateForLocalPlayer();
    int steps = 0;
    bool isRaging = false;
};

}  // namespace game
