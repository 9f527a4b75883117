/*
 * Carries out what a guided step asks of the city: moving the camera, creating or replacing
 * entities, granting resources and troops, and choosing the selection. The RailsWorld methods
 * finish their own work in one call, reading their parameters from the step's attributes or taking
 * a tag. The RailsRunner coroutines instead wait over frames or fixed steps until an entity
 * exists, then send the camera to it. Because that glide ends later, GlideDuringStep checks that
 * the same step is still current before it goes on. New entities are created first and join the
 * simulation separately, so a failed creation or placement leaves the city as it was.
 */
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/log/DBG.h"
#include "liveops/rails/RailsRunner.h"
#include "player/PlayerModel.h"
#include "presentation/camera/CameraHelper.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/Analytics.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/production/GatherableHelper.h"

// The actions of guided steps on the city and its camera.
namespace game {
namespace {

// The event goes out before SimAdd, so wallet_size is the balance without this grant: with 200 in
// stock and 50 granted, it reports 200.
void GrantForStep(TagEnum resource, int32_t amount, std::string objectName) {
    PlayerModel& player = *Main::pm();
    Analytics::EarnEvent({.action = "step",
                          .category = "ftue",
                          .currency = resource,
                          .free_amount = amount,
                          .base_amount = amount,
                          .objectName = std::move(objectName),
                          .wallet_size = player.GetTotalStat(resource),
                          .cap = player.GetTotalMaxStat(resource)});
    player.SimAdd(resource, amount);
}

// The result may be null and isn't in the simulation yet: a caller has to check it, then either
// add it or dismiss it.
EntityController* CreateForStep(TagEnum kind) {
    return kind == TagEnum::NULL_TAG ? nullptr : EntityFactory::CreateEntityByConfig(kind, *Main::pm());
}

// The position is set before the entity joins the simulation, so it is never added at a place it
// was not meant for.
void AddToCityAt(EntityController& entity, engine::Vector3 position) {
    entity.ForcePosition(position);
    entity.isobody->MarkPositionSafeForPersistence();
    Main::AddToSimulation(&entity);
    Main::InsertEntity(entity);
}

// The camera glides to the entity; `then` runs only if the step and the entity are still there.
void GlideDuringStep(const RailsRunner::Step& step, EntityController& entity,
                     std::function<void(EntityController&)> then) {
    // The lambda holds its own copy of the step, as it may run after the caller's reference has
    // gone. Comparing with the current step keeps a late arrival from acting for a step that is
    // over.
    Util::VisitEntity(entity, [step, then = std::move(then)](EntityController& target) {
        if (RailsMgr::CurrentStep() == step.get()) then(target);
    });
}

}  // namespace

void RailsWorld::PanCamera(const RailStep& step) {
    const std::string_view text = step.GetAttribValue("CAMERA_POSITION");
    if (text.empty()) return DBG::Log("CAMERA_POSITION ({0})is not formatted properly", DBG::ERROR, DBG::Main, text);
    // A lone number is an X with Y taken as 0. For "12,5" the comma is at index 2, which gives
    // "12" and "5"; for "1,2,3" the second part is "2,3", and its extra comma gets it rejected
    // below.
    const size_t comma = text.find(',');
    const std::string_view second = comma == text.npos ? "0" : text.substr(comma + 1);
    // NAN as the fallback makes a failed parse show up in the isfinite checks, where a fallback of
    // 0 would pass for a real coordinate.
    const float x = Util::ParseFloat(text.substr(0, comma), NAN), y = Util::ParseFloat(second, NAN);
    if (!std::isfinite(x) || !std::isfinite(y) || second.find(',') != second.npos)
        return DBG::Log("CAMERA_POSITION ({0})is not formatted properly,  Must be \"X,Y\"", DBG::ERROR, DBG::Main,
                        text);
    const engine::Vector2 camera = CameraHelper::Position();
    // Pan takes an offset, while the attribute holds a target. From (10, 4) to a target of (12, 5)
    // the offset is (2, 1).
    CameraHelper::Pan({x - camera.x, y - camera.y, 0});
}

void RailsWorld::ZoomCamera(const RailStep& step) {
    const std::string_view text = step.GetAttribValue("CAMERA_ORTHOGRAPHIC_SIZE");
    const float size = Util::ParseFloat(text, NAN);
    if (std::isfinite(size)) return CameraHelper::OrthographicSize(size);
    DBG::Log("CAMERA_ORTHOGRAPHIC_SIZE ({0})is not a float", DBG::ERROR, DBG::Main, text);
}

// Without a usable ZOOM_LEVEL the fallback is the camera's present size, so the view moves but
// keeps its zoom.
void RailsWorld::FocusOnObject(const RailStep& step) {
    if (const auto entity = TagQuery::First(step.GetAttribTag("FOCUS_OBJECT")))
        Util::LookAtAndZoom(*entity,
                            Util::ParseFloat(step.GetAttribValue("ZOOM_LEVEL"), CameraHelper::OrthographicSize()));
}

void RailsWorld::GiveTroop(const RailStep& step) {
    if (EntityController* troop = CreateForStep(step.GetAttribTag("TROOP_NAME"))) Main::AddToSimulation(troop);
}

void RailsWorld::EnsureTroops(const RailStep& step) {
    const TagEnum kind = step.GetAttribTag("TROOP_NAME");
    const auto barracks = TagQuery::First(TagEnum::barracks);
    // Gathering comes before the count, which the loop then keeps by itself and doesn't query
    // again. With 3 troops and an AMOUNT of 5 it adds two; with enough troops, or no barracks to
    // add them to, it adds none.
    TroopMgr::GatherTroops();
    for (int32_t count = TroopMgr::GetTroopCount(kind); barracks && count < step.GetAttribInt("AMOUNT"); ++count)
        Util::AddTroopToSimulation(*barracks, kind);
}

void RailsWorld::EmptyTroopCamps(const RailStep&) {
    for (const auto& camp : TagQuery::AllAlive(TagEnum::troop_camp)) camp->RemoveAllTroops();
}

void RailsWorld::CreateObject(const RailStep& step) {
    constexpr int SEARCH_RADIUS = 20;
    const TagEnum kind = step.GetAttribTag("CREATE_NAME");
    // The queue counts too, so an entity that was created but has not yet entered the simulation
    // also prevents a second one.
    EntityController* entity = Main::GetNumInSimulationAndQueue(kind) > 0 ? nullptr : CreateForStep(kind);
    if (!entity) return;
    const auto spot = Util::FindCanPlaceSpot(*entity, {}, SEARCH_RADIUS);
    // Nothing else owns the entity at this point, so it has to be dismissed here when the search
    // finds no room.
    if (!spot) return EntityFactory::DismissObject(*entity);
    AddToCityAt(*entity, *spot);
    if (entity->display) entity->display->FadeIn();
}

void RailsWorld::ReplaceEntities(const RailStep& step) {
    // The list is taken once, before any replacement is added, so new entities aren't visited even
    // if they carry the original's tag.
    const EntityController::Entities originals = TagQuery::AllAlive(step.GetAttribTag("ORIGINAL_ENTITY_NAME"));
    for (auto original = originals.rbegin(); original != originals.rend(); ++original) {
        EntityController* replacement = CreateForStep(step.GetAttribTag("REPLACEMENT_ENTITY_NAME"));
        // Checked before the old entity is touched: if no replacement can be made, the remaining
        // originals stay in place.
        if (!replacement) return;
        EntityController& old = **original;
        // The position has to be read before the old entity is deleted, and the old one leaves
        // before its replacement is put on the same spot.
        const engine::Vector3 position = Util::EntityClamp(old, old.isobody->position());
        Main::DeleteGameObject(old);
        Main::RemoveFromSimulation(&old);
        AddToCityAt(*replacement, position);
        // Saved after each exchange, so a saved state holds whole exchanges and not an original
        // removed without its replacement.
        Main::SavePlayerState();
    }
}

void RailsWorld::GiveResource(const RailStep& step) {
    GrantForStep(step.GetAttribTag("RESOURCE_NAME"), step.GetAttribInt("AMOUNT"), "ftue");
}

void RailsWorld::EnsureResourceMinimum(const RailStep& step) {
    const TagEnum resource = step.GetAttribTag("RESOURCE_NAME");
    // Only the difference is granted: a minimum of 500 with 320 in stock gives 180. At or above
    // the minimum nothing is granted and no event is sent, though an open market window is still
    // refreshed.
    const int32_t shortfall = step.GetAttribInt("AMOUNT") - Main::pm()->GetTotalStat(resource);
    if (shortfall > 0) GrantForStep(resource, shortfall, {});
    if (WinMgr::IsLoaded(WindowId::marketWin)) WinMgr::RefreshMarketSlots();
}

void RailsWorld::EnsureFreeCitizens(const RailStep& step) {
    // If the step wants 3 citizens and 1 is available, 2 are freed; a negative or zero difference
    // leaves the workers alone.
    const int32_t missing = step.GetAttribInt("CITIZENS") - CitizenManager::GetNumCitizensAvailable();
    if (missing > 0) CitizenManager::FreeUpWorkersForFree(missing);
}

void RailsWorld::RefreshGatherables(const RailStep&) {
    for (const auto& entity : TagQuery::AllAlive(TagEnum::gatherable))
        if (auto* gatherable = entity->Get<GatherableHelper>()) gatherable->ForceToBeReady();
}

void RailsWorld::SelectFirst(TagEnum tag) {
    if (const auto entity = TagQuery::First(tag)) GameInputArbitrator::ChangeSelection(entity.Get(), false);
}

// True for whichever selected entity carries the tag, not just for the one that TagQuery::First
// would return.
bool RailsWorld::IsSelected(TagEnum tag) {
    const EntityController* selected = GameInputArbitrator::currentlySelectedObject();
    return selected && selected->HasTag(tag);
}

void RailsWorld::LockSelection(const RailStep& step) {
    const TagEnum tag = step.GetAttribTag("LOCK_OBJECT");
    // If the player has already selected an entity with this tag, that selection stays, rather
    // than jumping to the first one found.
    if (const auto entity = TagQuery::First(tag); entity && !IsSelected(tag))
        GameInputArbitrator::FTUELockSelection(*entity);
}

engine::Task RailsRunner::FindObjects(Step step) {
    constexpr int32_t STEPS_UNTIL_WARNING = 300;
    const TagEnum tag = step->GetTargetTag();
    // Waits without a limit. The warning is logged once, at the 300th search that finds nothing,
    // because the counter is compared for equality.
    for (int32_t tries = 1; TagQuery::AllAlive(tag).empty(); ++tries) {
        if (tries == STEPS_UNTIL_WARNING) DBG::Log("Can't find {0}", DBG::WARN, DBG::Main, step->GetTargetName());
        co_await engine::NextFixedStep();
    }
    // Nothing is awaited between the loop's last search and this one, so the list still has at
    // least one entity.
    for (const auto& entity : TagQuery::AllAlive(tag)) pointer.PointAt(*entity);
    if (!step->HasTags(TagEnum::delayed_arrow))
        GlideDuringStep(step, *pointer.ShownEntity(),
                        [](EntityController& entity) { Instance().pointer.Follow(entity); });
}

// Waits until no emissary of this kind is queued; otherwise the search below could miss it and a
// second one would be created.
engine::Task RailsRunner::DoStartEmissary(Step step, TagEnum kind) {
    while (Main::IsInAddToSimulationQueue(kind)) co_await engine::NextFrame();
    EntityController* emissary = TagQuery::First(kind).Get();
    if (emissary) {
        // An emissary that already stands in the city is set moving and shown again, where a new
        // one is created and queued by the factory. Both then start from the same spawn location.
        emissary->StartEmissaryMove();
        Util::Show(*emissary);
    } else if ((emissary = EntityFactory::CreateEmissaryAndAddToSim(kind))) {
        emissary->isobody->MarkPositionSafeForPersistence();
    } else {
        // With no emissary there is nothing to place or to follow, so the camera stays where it
        // is.
        co_return;
    }
    emissary->ForcePosition(GlobalVars::EmissarySpawnLocation);
    GlideDuringStep(step, *emissary, [](EntityController& entity) { Util::CameraFollowEntity(entity, 1); });
}

engine::Task RailsRunner::DoBoatFollow(Step step) {
    while (!TagQuery::First(TagEnum::leagueBoat)) co_await engine::NextFrame();
    // Unlike the emissary, the boat is not created here: the task just waits for it. The search
    // can be repeated without a check, as no frame passes after the loop.
    GlideDuringStep(step, *TagQuery::First(TagEnum::leagueBoat),
                    [](EntityController& boat) { Util::CameraFollowEntity(boat, 3); });
}

}  // namespace game
