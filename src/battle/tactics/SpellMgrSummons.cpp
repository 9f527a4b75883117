/*
 * Brings the units of a tactic's summon effects onto the battlefield. HelpCastSummonSpell walks
 * through the effects and hands each one to a helper for listed troops, for an army marker or for
 * a single unit. Units that are requested one by one travel as a TroopRequest; PlayTroop queues
 * it, unless its master is the defender's, in which case the unit is created at once. Positions
 * come from the battle's random functions, so adding, dropping or reordering a draw shifts the
 * ones after it.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/ParatrooperTroopUnitHelper.h"
#include "battle/army/TroopMgr.h"
#include "battle/army/TroopModel.h"
#include "battle/combat/TroopHelper.h"
#include "battle/defences/DefenceRules.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellEffects.h"
#include "battle/tactics/SpellMgr.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/UtilRandomPoints.h"

// Units that tactics bring onto the battlefield.
namespace game {
namespace {

// Moves the place by up to 1 on each axis so that units summoned together don't share one point.
// The separate statements fix that x is drawn before y.
engine::Vector3 SomewhereBeside(engine::Vector3 location) {
    const float x = Util::RandomFloatBetweenForBattle(-1, 1);
    const float y = Util::RandomFloatBetweenForBattle(-1, 1);
    return location + engine::Vector3{x, y};
}

TroopRequest SummonRequest(const SpellCast& cast, const TroopModel& unit, engine::Vector3 position,
                           EntityController* master) {
    // Each request gets its own copy of the model, so units summoned in one loop don't share it.
    return {std::make_shared<TroopModel>(unit), position, false, cast.spell.name, master};
}

// The lists of keys, amounts, levels and nations are parallel: entry i of each describes the same
// troop. A nonzero overrideAmount replaces every amount, so amounts of 5 and 3 with an override of
// 2 give 2 of each.
void SummonListedTroops(const SpellCast& cast, const SpellEffectConfig& effect, int32_t overrideAmount) {
    for (size_t i = 0; i < effect.summonedTroopKeys.size(); ++i) {
        // Amounts may be missing when overridden, and levels when the tactic's level is used.
        // Otherwise only the incomplete troop is skipped.
        if (i >= effect.summonedTroopNations.size() || (!overrideAmount && i >= effect.summonedTroopAmounts.size()) ||
            (!effect.troopLevelIsSpellLevel && i >= effect.summonedTroopLevels.size())) {
            DBG::Log("The tactic {0} lacks the amount, level or nation of its troop {1}", DBG::ERROR, DBG::Main,
                     cast.spell.name, effect.summonedTroopKeys[i]);
            continue;
        }
        const int32_t count = overrideAmount ? overrideAmount : effect.summonedTroopAmounts[i];
        const int32_t level = effect.troopLevelIsSpellLevel ? cast.level : effect.summonedTroopLevels[i];
        const TroopModel unit(effect.summonedTroopKeys[i], level, effect.summonedTroopNations[i], 1);
        // From a radius of 1 the group is spawned as a formation by the caster, without regard to
        // the cast's location. Below that, units are requested singly beside the location.
        if (effect.spawnRadius >= 1)
            BattleMgr::SpawnUnitsInFormation(unit.troopType, level, cast.caster, count, effect.spawnRadius,
                                             &cast.casterModel == BattleMgr::GetAttackerModel());
        else
            for (int32_t n = 0; n < count; ++n)
                SpellMgr::PlayTroop(SummonRequest(cast, unit, SomewhereBeside(cast.location), cast.caster));
    }
}

// The marker releases its army by itself.
void PlaceArmyMarker(const SpellCast& cast, const SpellEffectConfig& effect) {
    EntityController* marker = EntityFactory::CreateEntityByConfig(effect.troopType, *SpellMgr::GetPlayerModel());
    if (!marker) return;
    // A coalition marker collects the troops of all active coalition armies into one set of lists;
    // other markers carry the lists of the effect.
    if (effect.targetType == TagEnum::coalition_army_spell_marker) {
        std::vector<TagEnum> keys, nations;
        std::vector<int32_t> amounts, levels;
        for (const TagEnum army : TroopMgr::GetBattleActiveOffensiveCoalitionArmies())
            TroopMgr::AppendOffensiveCoalitionTroopInfoInWarCombat(army, keys, amounts, levels, nations);
        marker->SetArmyInfo(keys, amounts, levels, nations);
    } else {
        marker->SetArmyInfo(effect.summonedTroopKeys, effect.summonedTroopAmounts, effect.summonedTroopLevels,
                            effect.summonedTroopNations);
    }
    // The army and the position are set before the marker enters the simulation, so it is complete
    // from its first step.
    marker->UpdatePositionAndWorldGrid(cast.location);
    Main::AddToSimulation(marker);
}

bool SummonOneUnit(const SpellCast& cast, const SpellEffectConfig& effect) {
    const PlayerModel& player = *SpellMgr::GetPlayerModel();
    // A troop level below 1 is raised to 1.
    const int32_t level =
        effect.troopLevelIsSpellLevel ? cast.level : std::max(player.GetTroopLevel(effect.troopType), 1);
    const TroopModel unit(effect.troopType, level, player.GetNation(), 1);
    // The unit appears beside the chosen place, or exactly where the caster stands if the tactic
    // is cast on oneself. Neither request names a master, so both are queued. The only failure is
    // a self-cast without a caster.
    if (!cast.spell.selfCast) {
        SpellMgr::PlayTroop(SummonRequest(cast, unit, SomewhereBeside(cast.location), nullptr));
    } else if (cast.caster) {
        Main::QueueTroopRequest(SummonRequest(cast, unit, cast.caster->isobody->position(), nullptr));
    } else {
        DBG::Log("Caster should not be null.", DBG::ERROR);
        return false;
    }
    return true;
}

// Creates the unit directly instead of queuing a request. Its master and its defending role are
// set before it is sent into battle, and a unit with a paratrooper helper leaves its transport
// last.
void JoinDefence(const TroopRequest& request, EntityController& master) {
    EntityController* unit =
        Defence::CreateUnit(master.pm, request.model->troopType, request.model->level, request.position);
    if (!unit) return;
    unit->SetTroopMaster(&master);
    unit->SwitchToDefense();
    Defence::SendIntoBattle(*unit);
    const TroopHelper* troop = unit->GetTroopHelper();
    if (troop && troop->GetParatrooperHelper()) troop->GetParatrooperHelper()->DeployFromTransport();
}

}  // namespace

// Without a caster the units belong to GetPlayerModel, which must exist then. False means that a
// unit couldn't be summoned; the rest is given up, but what was summoned before stays.
bool SpellMgr::HelpCastSummonSpell(const SpellConfig& spell, EntityController* caster, engine::Vector3 targetLocation,
                                   int32_t spellLevel, bool forceTroopsOnly, int32_t overrideSummonAmount) {
    const SpellCast cast{spell, spellLevel, targetLocation, caster ? *caster->pm : *GetPlayerModel(), caster};
    for (const SpellEffectConfig* effect : cast.Effects()) {
        // forceTroopsOnly uses the lists of troops and not troopType, so effects without a
        // troopType count then.
        if (effect->troopType == TagEnum::NULL_TAG && !forceTroopsOnly) continue;
        const bool isArmy =
            effect->targetType == TagEnum::spell_marker || effect->targetType == TagEnum::coalition_army_spell_marker;
        // The amount repeats the whole effect: with an amount of 2, listed troops of 5 and 3
        // become 10 and 6.
        for (int32_t i = 0; i < effect->amount; ++i) {
            if (forceTroopsOnly)
                SummonListedTroops(cast, *effect, overrideSummonAmount);
            else if (isArmy)
                PlaceArmyMarker(cast, *effect);
            else if (!SummonOneUnit(cast, *effect))
                return false;
        }
    }
    return true;
}

void SpellMgr::PlayTroop(const TroopRequest& request) {
    EntityController* master = request.master.Get();
    // A request without a master, or whose master is gone, is queued like the attacker's.
    if (master && master->pm == BattleMgr::GetDefenderModel())
        JoinDefence(request, *master);
    else
        Main::QueueTroopRequest(request);
}

// Moves a decoy off a building to a random point on its edge, then off a wall if that point has
// one. The order matters, as the wall is looked for at the moved point. If no free spot turns up,
// the decoy keeps the place on the wall.
engine::Vector3 SpellMgr::FindDecoyPlacement(engine::Vector3 targetLocation, EntityController& marker) {
    constexpr int RINGS = 5;
    static constexpr TagEnum IN_THE_WAY[] = {TagEnum::building, TagEnum::wall, TagEnum::gatherable,
                                             TagEnum::mercenary_camp};
    if (const EntityController* building = Util::GetFirstBuildingByTagByLocation(TagEnum::building, targetLocation))
        targetLocation = Util::GetRandomOnBoundsEdgeForBattle(building->GetBounds(), false);
    if (!Util::GetFirstBuildingByTagByLocation(TagEnum::wall, targetLocation)) return targetLocation;
    return Util::FindNSpotsAroundForBattle(marker, IN_THE_WAY, {}, RINGS).value_or(targetLocation);
}

}  // namespace game
