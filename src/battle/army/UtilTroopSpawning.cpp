/*
 * Adds troops to the buildings of the home base and creates the figures that stand there for them.
 * The count in the container and the visible figure are handled separately: AddTroopToSimulation
 * raises the count first and may then decide against a figure, so a null result doesn't mean that
 * the troop wasn't added. Other functions choose a factory for troops that arrive instantly, send
 * entities off the map and refresh figures whose level or art has changed.
 */
#include "battle/rules/UtilTroopSpawning.h"

#include <algorithm>

#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/TagQuery.h"

namespace game::Util {
namespace {

// An air barracks shows at most two figures whatever its capacity: with 2 parked, 2 < 2 fails.
// Other buildings go by their troop capacity, and one without a camp helper has no room at all.
bool HasRoomForFigure(const EntityController& barracks) {
    constexpr int32_t PARKED_AIRCRAFT = 2;
    const auto* camp = barracks.Get<TroopCampHelper>();
    const int32_t places = barracks.HasTag(TagEnum::air_barracks) ? PARKED_AIRCRAFT : barracks.GetTroopCapacity();
    return camp && std::ssize(camp->GetTroops()) < places;
}

}  // namespace

bool IsEventHangar(TagEnum building) {
    return building == TagEnum::event_hanger || building == TagEnum::event_transport_hangar ||
           building == TagEnum::event_nato_hangar;
}

EntityController* CreateFigure(EntityController& barracks, TagEnum kind, engine::Vector3 place) {
    const EntityConfig* config = EntityConfig::Get(kind);
    // The troop helper is used without a check further down, so kinds configured without one are
    // turned away before an entity is created.
    if (!config || !config->troopHelperConfig.Get()) return nullptr;
    EntityController* unit = EntityFactory::CreateEntityByConfig(kind, *barracks.pm);
    if (!unit) return nullptr;
    unit->Get<TroopHelper>()->SetTroopHome(&barracks);
    unit->SetLevel(barracks.pm->GetTroopLevel(kind));
    // As an attacker it would be shot at by its own city's towers while somebody visits.
    Tag& tags = *unit->GetTagComponent();
    if (tags.HasTag(TagEnum::player_troop)) tags.RemoveTag(TagEnum::player_troop);
    // The unit enters the simulation only after its home, level and tags are set, so it isn't
    // present there as an attacker even briefly.
    Main::AddToSimulation(unit);
    unit->ForceDirection({0, -1, 0});
    unit->ChangeDisplayState(TagEnum::idle);
    unit->ForcePosition(place);
    return unit;
}

EntityController* AddTroopToSimulation(EntityController& barracks, TagEnum kind, const TroopArrival& arrival) {
    if (auto* container = arrival.addToTroopCamp ? barracks.Get<TroopContainerHelper>() : nullptr) {
        container->AddTroop(kind);
        container->UpdateSecondaryDisplay();
        TroopMgr::SetDirty();
    }
    // From here on it is only about the figure. Generals, single-battle kinds and troops of event
    // hangars get none, though they may just have been counted above.
    if (IsGeneral(kind) || KindHasTag(kind, TagEnum::single_battle_type)) return nullptr;
    if (IsEventHangar(barracks.entityId) || !HasRoomForFigure(barracks)) return nullptr;
    const EntityController& origin = arrival.spawnPoint ? *arrival.spawnPoint : barracks;
    const engine::Vector3 start = origin.isobody->position() + engine::Vector3{0, 1, 0};
    EntityController* unit = CreateFigure(barracks, kind, start);
    // The camp helper can't be null here, because HasRoomForFigure refuses a building without one.
    if (unit && arrival.joinsFormation) barracks.Get<TroopCampHelper>()->AddTroopToCamp(*unit);
    return unit;
}

bool CanTrainAt(const EntityController& factory, TagEnum kind) {
    const auto* helper = factory.Get<TroopFactoryHelper>();
    // An oil barracks must also report the kind as available; for other factories the list of
    // troop types is enough.
    return helper && std::ranges::count(helper->GetTroopTypes(), kind) > 0 &&
           (!factory.HasTag(TagEnum::oil_barracks) || helper->IsTroopAvailableHere(kind));
}

EntityController* GetInstantFactory(TagEnum kind) {
    EntityController* chosen = nullptr;
    for (const EntityController::Ref& factory : TagQuery::All(TagEnum::troop_factory)) {
        if (!CanTrainAt(*factory, kind)) continue;
        // Each match replaces the previous one until a factory with room ends the search. With
        // loads of 5/5, 3/5 and 0/5 the second is chosen; if all are full, the last match is
        // returned, so null means that no factory can train the kind.
        chosen = factory.Get();
        if (chosen->GetTroopCount() < chosen->GetTroopCapacity()) break;
    }
    return chosen;
}

void InstantAddTroopToHomeBase(TagEnum kind) {
    EntityController* factory = GetInstantFactory(kind);
    if (!factory) return;
    AddTroopToSimulation(*factory, kind);
    Main::UpdateEntity(*factory);
}

bool WalkOffMap(EntityController& entity) {
    const EntityController::Ref exit = TagQuery::First(TagEnum::emissary_spawn_point);
    if (!exit) return false;
    // The removal runs later, when the entity may already be gone, so the callback holds a Ref and
    // tests it first.
    entity.PathTo(exit->isobody->position(), [walker = engine::Ref(&entity)] {
        if (walker) Main::RemoveFromSimulation(walker.Get());
    });
    return true;
}

void UpdateTroopDisplay(TagEnum kind, bool invalidateCache) {
    for (const EntityController::Ref& unit : TagQuery::AllAlive(kind)) {
        // The query goes by tag, so units of another kind that carry this tag are skipped.
        if (unit->entityId != kind) continue;
        unit->SetLevel(unit->pm->GetTroopLevel(kind));
        if (invalidateCache) {
            unit->InvalidateCachedArtset();
            if (unit->display) unit->display->InvalidateDisplay();
        }
        unit->ChangeDisplayState(TagEnum::idle);
    }
}

}  // namespace game::Util
