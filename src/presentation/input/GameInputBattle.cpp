/*
 * Turns a tap during an away session into an order on the simulation's queues. OnAwayTap notes the
 * touched entity, then OnAwayTerrainTap tries the selections in a fixed order: donated troops,
 * mercenary army, tactic, tray troop. The helpers check everything first and only then queue the
 * order, charge a helicopter or notify the battle. FindDropSpot may move the landing point and
 * name a helicopter in the TroopDrop, which TapWithTroop reads afterwards. The selection flags sit
 * in the state shared through State().
 */
#include <algorithm>
#include <cstdint>

#include "app/MainContext.h"
#include "app/simulation/MainLoops.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/combat/TroopHelper.h"
#include "battle/rules/UtilTroopDrop.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/MainBattle.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextFormat.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/input/GameInputState.h"
#include "presentation/input/InputHandlerHelper.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"
#include "world/rules/UtilNames.h"

// A tap in a battle deploys what the tray has selected. A refusal shows one banner and costs nothing.
namespace game {
namespace {

using Drop = Util::TroopDropResult;

// The message is a text key: the localized text is looked up first, and the arguments then fill
// its placeholders.
template <class... Arguments>
void RefuseDeployment(const char* message, const Arguments&... arguments) {
    GlobalMessage::Add(TextFormat::Format(MiscMessageMgr::GetWithLoc(message), arguments...));
}

// Only a no-troop zone pulses, to show the player where the border runs. Other results, even
// CanPlace for a tap off the map, get the general message.
void RefuseDropSpot(Drop drop) {
    if (drop == Drop::NoTroopZone) NoTroopsZoneManager::Pulse();
    RefuseDeployment(drop == Drop::NoTroopZone ? "input_troop_zone" : "input_invalid_drop");
}

// True when the army is on its way.
bool TryDropArmy(TagEnum marker, const char* alreadyDropped, engine::Vector3 position) {
    // An army counts as deployed from the moment its drop is queued, so a second quick tap is
    // refused before the first drop has been carried out.
    if (Main::GetNumInSimulationAndQueue(marker) > 0 || Main::IsArmyDropQueued(marker)) {
        RefuseDeployment(alreadyDropped);
        return false;
    }
    const Drop drop = Util::CanPlaceTroops(position);
    if (drop == Drop::CanPlace)
        Main::QueueArmyDrop(marker, position);
    else
        RefuseDropSpot(drop);
    return drop == Drop::CanPlace;
}

// The screens and the battle are notified only after the drop was queued. After a refusal the
// donated troops stay available for another tap.
void TapWithDonatedTroops(engine::Vector3 position) {
    if (!Main::pm()->HasDonatedTroops2() ||
        !TryDropArmy(TagEnum::donated_troops_marker, "input_donated_deployed", position))
        return;
    BattleScreens::OnDonatedTroopsDeployed();
    BattleMgr::OnDonatedTroopsDeployed();
}

// Holding deploys troop after troop, but a tactic only takes effect when the finger is lifted: one press never costs
// two.
void TapWithTactic(TagEnum tactic, engine::Vector3 position) {
    if (GameInputArbitrator::State().m_enableRepeatHoldTap) return;
    const SpellConfig* config = SpellConfig::Get(tactic);
    // A combat tactic passes without a count in the player's inventory. With no config, the count
    // alone decides.
    const bool isHeld = Main::pm()->GetSpellCount(tactic) >= 1 || (config && config->combatTactic);
    // With no active troop and no spells left at all, the message is about troops: pick another
    // kind if the tray still has some, otherwise everything is deployed. Running out of just this
    // tactic is told by the next check.
    if (!isHeld && !TroopMgr::HasActiveTroop() && !Main::pm()->HasSpells())
        return RefuseDeployment(TroopMgr::HasTroops() ? "input_select_diff_troop" : "input_deployed_all_troops",
                                UIMarkup::errorColor);
    if (!isHeld) return RefuseDeployment("input_out_of_spell", UIMarkup::errorColor, SpellMgr::GetDisplayName(tactic));
    // This tactic is refused while no troop of the player is alive, before the cast is queued.
    if (tactic == TagEnum::perpetual_rally && TagQuery::AllAlive(TagEnum::player_troop).empty())
        return RefuseDeployment("no_troops");
    Main::QueueSpellCast(tactic, position, nullptr, false);
}

// Starts as the tapped position with null pointers. While carrier is null the troop lands without
// a helicopter, and housing is not charged to anyone.
struct TroopDrop {
    engine::Vector3 position;
    EntityController* carrier = nullptr;   // the support helicopter that sets the troop down
    EntityController* building = nullptr;  // at whose edge it lands
    int32_t housing = 0;
};

// The distance is measured on the ground plane, so height doesn't count, and the radius itself is
// still in range: an offset of (3, 4) is 5 long and passes with a radius of 5.
bool CanUnloadAt(const EntityController& helicopter, engine::Vector3 position) {
    const TroopHelper* troop = helicopter.Get<TroopHelper>();
    return troop && troop->CanSupportHelicopterModeDeployTroops() &&
           (helicopter.isobody->position() - position).XY().Length() <= troop->deployScanRadius();
}

// Pushes the point 100 units away from the building's centre and clamps it back to the bounds,
// which leaves it on the border. With bounds from (8, 8) to (12, 12), a tap at (11, 10) goes to
// (111, 10) and lands at (12, 10). A tap off both axes usually ends in a corner. Without a
// building the position stays as it was.
void LandAtEdgeOfBuilding(TroopDrop& drop) {
    drop.building =
        World::GetBuildingAt(World::GamePosToWorldPosX(drop.position), World::GamePosToWorldPosY(drop.position));
    if (!drop.building) return;
    const engine::Bounds bounds = drop.building->isobody->GetBounds();
    const engine::Vector3 far =
        drop.position + engine::Vector3((drop.position - bounds.center).XY()).Normalized() * 100;
    drop.position = {std::clamp(far.x, bounds.Min().x, bounds.Max().x),
                     std::clamp(far.y, bounds.Min().y, bounds.Max().y)};
}

// Full means that the player has already been told, so the caller must not show a second banner.
// OutOfRange is silent and lets the caller go on with the ordinary rules.
enum class Helicopter : uint8_t { Found, Full, OutOfRange };

// Takes the first helicopter that is in range and has room; a full one is passed over in favour of
// the next. Nothing is charged here, because the troop may still fail to leave the tray.
Helicopter FindHelicopterFor(TagEnum kind, TroopDrop& drop) {
    drop.housing = TroopConfig::GetQueueCost(*Main::pm(), kind, TroopConfig::GetUpgradeLevel(kind));
    bool isAnyInRange = false;
    for (const Main::EntityRef& helicopter : TagQuery::All(TagEnum::support_heli)) {
        if (!CanUnloadAt(*helicopter, drop.position)) continue;
        isAnyInRange = true;
        // A troop that costs 0 still needs one free place, so an exhausted helicopter is skipped
        // even for it. At a cost of 4, a helicopter with 3 places left is skipped too.
        if (helicopter->GetRemainingPopCap() < std::max(1, drop.housing)) continue;
        drop.carrier = helicopter.Get();
        // The carrier may reach this spot, yet the spot itself can still be closed to troops; then
        // the troop is set down at the edge of the building there.
        if (Util::CanSupplyHelicopterDeployTroopAt(drop.position) == Drop::NoTroopZone) LandAtEdgeOfBuilding(drop);
        return Helicopter::Found;
    }
    if (!isAnyInRange) return Helicopter::OutOfRange;
    NoTroopsZoneManager::Pulse();
    RefuseDeployment("input_support_heli_not_enough_space");
    return Helicopter::Full;
}

// False, and the player is told, when the troop can't be dropped at or next to the tapped spot.
bool FindDropSpot(TagEnum kind, TroopDrop& drop) {
    // Kept apart because the search below and the helicopter both overwrite drop.position.
    const engine::Vector3 tapped = drop.position;
    // Transports must also pass the placement check used for spells, before the troop rules are
    // tried.
    if (Util::IsTransportType(kind) && Util::CanCastSpell(tapped) != Drop::CanPlace) {
        RefuseDropSpot(Drop::InvalidLocation);
        return false;
    }
    const Drop result = Util::CanPlaceTroops(tapped);
    // A helicopter can open a no-troop zone to suitable kinds, but not a spot that is invalid for
    // the helicopter's drop as well. If none is in range, the checks below decide as if there were
    // no helicopter.
    if (result == Drop::NoTroopZone && Util::IsValidSupportHelicopterDeployType(kind) &&
        !TagQuery::All(TagEnum::support_heli).IsEmpty() &&
        Util::CanSupplyHelicopterDeployTroopAt(tapped) != Drop::InvalidLocation) {
        const Helicopter helicopter = FindHelicopterFor(kind, drop);
        if (helicopter != Helicopter::OutOfRange) return helicopter == Helicopter::Found;
    }

    const auto level = TroopConfig::GetLevelConfig(kind, TroopConfig::GetUpgradeLevel(kind));
    const bool flies = level && level->maxHeight > 0;
    // Helicopter units may ignore a no-troop zone and search only from an invalid spot. Other
    // flying kinds take the tapped spot as it is, and ground troops search whenever it isn't free.
    const bool needsSearch =
        Util::IsSupportHelicopterUnit(kind) ? result == Drop::InvalidLocation : !flies && result != Drop::CanPlace;
    // Even an aircraft needs a target on the map.
    const bool isOnMap = World::IsValid(World::GamePosToWorldPosX(tapped), World::GamePosToWorldPosY(tapped));
    // If the tapped spot will do, drop.position is left alone. Otherwise the nearby search writes
    // the spot it found there, and its failure is reported with the result for the tapped spot.
    if ((isOnMap && !needsSearch) || Util::CanPlaceTroopsNearby(tapped, drop.position, 1)) return true;
    RefuseDropSpot(result);
    return false;
}

// Cooldowns are reported before the drop spot is looked at. The tray entry is requested only once
// a spot is known, so a bad tap doesn't use up a troop.
void TapWithTroop(engine::Vector3 position) {
    const TagEnum kind = TroopMgr::GetActiveTroopType();
    if (!TroopMgr::HasActiveTroop() && (Util::IsAirFighterUnit(kind) || Util::IsAirBomberUnit(kind)))
        return RefuseDeployment("deploy_troop_cooldown", Util::GetDisplayName(kind, Main::pm()->GetTroopLevel(kind)));
    if (Util::IsTransportType(kind) && !BattleMgr::IsAnyTransportDeployable(kind))
        return RefuseDeployment("deploy_transport_cooldown");
    TroopDrop drop{position};
    if (!TroopMgr::HasActiveTroop() || !FindDropSpot(kind, drop)) return;

    const TroopModel* entry = TroopMgr::RequestActiveTroop();
    if (!entry) return;
    // The target is written to a copy, which the queued request shares; the tray's entry stays
    // unchanged.
    const auto model = std::make_shared<TroopModel>(*entry);
    // Charged only now that the tray has handed over a troop. Returning earlier leaves the
    // helicopter's capacity intact.
    if (drop.carrier) drop.carrier->ModifyRemainingPopCap(-drop.housing);
    if (drop.building) model->targetUniqueId = drop.building->uniqueId();
    Main::QueueTroopRequest({.model = model, .position = drop.position});
    Main::pm()->OnTroopDeployed(kind);
    BattleMgr::SetPlayerStartAttack();
}

}  // namespace

bool GameInputArbitrator::ShouldAllowAwayTap() {
    return !Main::IsVisiting() && !Main::IsInReplay();
}

void GameInputArbitrator::OnAwayTap() {
    if (!ShouldAllowAwayTap()) return;
    const bool castsTactic = State().m_spellSelectedMode || SpellMgr::ActiveSpell() != TagEnum::NULL_TAG;
    // Picked before the terrain tap acts, so that the guide hears of what lay under the finger at
    // that time. Casting a tactic aims at the ground, so nothing is picked.
    const Main::EntityRef picked =
        castsTactic ? nullptr : InputHandlerHelper::pickObject(State().m_onTapFinger, nullptr);
    OnAwayTerrainTap();
    if (picked) RailsMgr::OnEntityTap(*picked);
}

void GameInputArbitrator::OnAwayTerrainTap() {
    if (!Main::TakesBattleInputs()) return;
    const engine::Vector3 position = State().m_onTapIsoPos;
    Main::ParticleAttackTap(IsoTransform::iso2Screen(position), 1);
    // Donated troops win if both army flags are set. An army tap ends here even when refused, so
    // it can't also drop a tray troop or clear the selection.
    if (State().m_selectedDonatedTroops) return TapWithDonatedTroops(position);
    if (State().m_selectedMercenaryArmy) {
        if (TryDropArmy(TagEnum::mercenary_army_marker, "input_mercs_deployed", position))
            BattleScreens::OnMercenaryArmyDeployed();
        return;
    }
    DoBattleAction(position);
    if (RailsMgr::IsEnabled())
        RailsMgr::OnTerrainTap();
    else
        DoUnselect(false);
}

void GameInputArbitrator::DoBattleAction(engine::Vector3 isoPosition) {
    if (const TagEnum tactic = SpellMgr::ActiveSpell(); tactic != TagEnum::NULL_TAG)
        TapWithTactic(tactic, isoPosition);
    else
        TapWithTroop(isoPosition);
}

// Queues a copy of the model without the tray, the cooldowns or the drop checks; the caller
// answers for the position.
void GameInputArbitrator::SummonTroop(const TroopModel& troopModel, engine::Vector3 isoPosition) {
    Main::QueueTroopRequest({.model = std::make_shared<TroopModel>(troopModel), .position = isoPosition});
}

void GameInputArbitrator::SetDonatedTroopsSelected(bool on) {
    State().m_selectedDonatedTroops = on;
}

void GameInputArbitrator::SetMercenaryArmySelected(bool on) {
    State().m_selectedMercenaryArmy = on;
}

void GameInputArbitrator::SpellSelected() {
    State().m_spellSelectedMode = true;
}

void GameInputArbitrator::UnselectSpell() {
    State().m_spellSelectedMode = false;
}

}  // namespace game
