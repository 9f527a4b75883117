/*
 * Puts the embassy, docks, museum, boosts and outer forests into the shown city, and clears
 * forests that collide with other things. AddNewFeatureObjectsCheck is the main entry: it works
 * out whether the city is the player's own, a foreign one or a single player target, and from that
 * decides what is placed and whether it is saved. Features with a configured location go through
 * EnsureFeature, which can be called repeatedly because it looks for an existing entity first.
 * Stats on the player model mark what is given only once.
 */
#include "app/simulation/MainFeatureObjects.h"

#include <algorithm>
#include <optional>
#include <span>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/CitySettings.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/MuseumSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "liveops/FirstAges.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/passes/CrownDockHelper.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"
#include "world/land/Spawning.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/visitors/SupplyDropSpawnerHelper.h"

// Objects that a city has without buying them.
namespace game {
namespace {

// Matched against a kind's own tag and against the tags it carries. The embassy, the museum and
// both docks stand at configured places that a forest may cover, so taking one of them out would
// cost the forest there.
constexpr TagEnum MAY_STAND_IN_FORESTS[] = {
    TagEnum::tilesetter,
    TagEnum::embassy,
    TagEnum::alliance_gate,
    TagEnum::museum,
    TagEnum::crown_dock,
    TagEnum::leagueDock,
    TagEnum::emissary_supplydrop,
    TagEnum::supplydrop,
    TagEnum::citizen,
    TagEnum::emissary,
    TagEnum::OilSpill,
    TagEnum::huntable,
    TagEnum::debris,
    TagEnum::invisible,
    TagEnum::exclude_war_base,
};

// What EnsureFeature sends to the saved city. Nothing is for cities that are only looked at,
// WhenNew inserts an entity that was just created, and Moves also updates one that stood
// elsewhere. With the first two an existing entity is still moved on screen, but the move is not
// saved.
enum class Saves : uint8_t { Nothing, WhenNew, Moves };

// Makes sure that the city has this entity at this place. Returns it if it was created now.
EntityController* EnsureFeature(TagEnum kind, engine::Vector3 place, PlayerModel* owner, int32_t level, Saves saves) {
    // An existing entity gives nullptr even if it was moved, so callers can do first-time work on
    // a result that is not null. A failed creation gives nullptr too.
    if (const Main::EntityRef existing = Main::Context().tagQuery->GetOne(kind)) {
        if (!existing->isobody || existing->isobody->position() == place) return nullptr;
        existing->ForcePosition(place);
        existing->SyncLayouts();
        if (saves == Saves::Moves) Main::UpdateEntity(*existing);
        return nullptr;
    }
    EntityController* entity = owner ? EntityFactory::CreateEntityByConfig(kind, *owner) : nullptr;
    if (!entity) return nullptr;
    // Level 0 means that the level from the entity's creation is kept.
    if (level > 0) entity->SetLevel(level);
    if (auto* levels = entity->Get<UpgradeHelper>()) levels->FinalFactory();  // what its level gives
    entity->ForcePosition(place);
    entity->SyncLayouts();
    Main::AddToSimulation(entity);  // after it was placed: a foreign city refuses entities at invalid positions
    if (saves != Saves::Nothing) Main::InsertEntity(*entity);
    return entity;
}

bool ShowsForeignCity() {
    return Main::IsInRealMultiplayerPlayerAttack() || Main::IsVisiting() || Main::IsInReplay() ||
           Main::IsInFriendlyBattle();
}

void EnsureEmbassy(PlayerModel* owner, Saves saves) {
    if (GlobalVars::EmbassyEnable) EnsureFeature(TagEnum::embassy, GlobalVars::EmbassyLocation, owner, 0, saves);
}

// The stat makes the filling happen once for the player's own city, where the forests are also
// saved. A foreign city without the stat is filled on every call, since nothing is written for it.
// Later calls at home only remove forests that collide. The museum and the crown dock are tried in
// either case.
void EnsureExpansions(PlayerModel& owner, bool isAtHome) {
    if (owner.GetTotalStat(TagEnum::STAT_MAP_EXPANSION) < 1) {
        Main::FillInExpansions(owner, isAtHome, false);
        if (isAtHome) {
            owner.SimAdd(TagEnum::STAT_MAP_EXPANSION, 1);
            Main::SavePlayerModel();
        }
    } else if (isAtHome) {
        Main::RemoveOverlappingForests();
    }
    Main::TryPlaceMuseum();
    Main::PlaceCrownDock();
}

// Land that was cleared nearby may have put a mine, ruins or a chest there.
bool LeavesForest(EntityController& entity) {
    constexpr TagEnum FINDS[] = {TagEnum::mine, TagEnum::ruins, TagEnum::merc_camp};
    const bool isChest = entity.HasTag(TagEnum::exclude_war_base) && entity.HasTag(TagEnum::moveable);
    const bool isFind = isChest || std::ranges::any_of(FINDS, [&](TagEnum tag) { return entity.HasTag(tag); });
    // This test has a side effect: a find is moved as part of asking. True means that it was moved
    // out of the forest, so the forest may stay. Entities that are not finds are left where they
    // are.
    return isFind && Spawning::MoveAside(entity);
}

// The child is named by ChangeTileset, so the name here must match the one used there. Before any
// tileset was made the answer is false.
bool ShowsMeadow() {
    const auto& tilesets = Main::Context().tilesets;
    const engine::SceneObject* meadow = tilesets ? tilesets->FindChild("default") : nullptr;
    return meadow && meadow->IsActiveSelf();
}

}  // namespace

void Main::AddNewFeatureObjectsCheck() {
    const bool isAtHome = IsAtPeacefulHome();
    // Away from home the owner may be missing, for example when no defender is loaded. The embassy
    // is then not created and the expansions are skipped.
    PlayerModel* owner = isAtHome ? pm() : BattleMgr::GetDefenderModel();
    if (isAtHome) {
        EnsureEmbassy(owner, Saves::Moves);
        if (owner->GetAge() >= FIRST_AGE_OF_DOCKS) CheckDockOnBlob();
        TryPlaceEventFunkyBoost();
        SupplyDropSpawnerHelper::EnsureSpawner();
        Spawning::MakeRoomForBuildings();  // the game may have ended before the layout editor did it
    } else if (ShowsForeignCity()) {
        EnsureEmbassy(owner, Saves::Nothing);
        if (GlobalVars::EnableExpeditions)
            EnsureFeature(TagEnum::leagueDock, GlobalVars::LeagueDockLoc, pm(), 1, Saves::Nothing);
    }
    if (!GlobalVars::DoMapExpansion || !owner) return;
    // A single player target gets its forests only on the meadow. They are never saved, and their
    // outer layer is shown, while EnsureExpansions hides it.
    if (!IsInSinglePlayerAttack())
        EnsureExpansions(*owner, isAtHome);
    else if (ShowsMeadow())
        FillInExpansions(*owner, false, true);
}

void Main::CheckDockOnBlob() {
    if (!GlobalVars::EnableExpeditions) return;
    // A result means that the dock was created just now, so the icon is prepared once and not on
    // each check.
    if (EntityController* dock = EnsureFeature(TagEnum::leagueDock, GlobalVars::LeagueDockLoc, pm(), 1, Saves::Moves))
        dock->ReadyFTUE({}, GuitarPick::Icon::FTUE);
}

void Main::EnsureIndustrialBlessing() {
    constexpr int32_t SEARCH_RADIUS = 20, FIRST_AGE = 3;
    if (!GlobalVars::BlessingEventActive || !pm() || pm()->GetTotalStat(TagEnum::STAT_INDUSTRIAL_BLESSING) > 0 ||
        pm()->GetAge() < FIRST_AGE)
        return;
    EntityController* blessing = EntityFactory::CreateEntityByConfig(TagEnum::boost_industrial, *pm());
    if (!blessing) return;
    // Counted only after the creation worked, so a failed attempt can be repeated on a later call.
    pm()->SimAdd(TagEnum::STAT_INDUSTRIAL_BLESSING, 1);
    // Searches around the origin and falls back to the origin itself if no spot within the radius
    // is free.
    blessing->ForcePosition(Util::FindCanPlaceSpot(*blessing, {}, SEARCH_RADIUS).value_or(engine::Vector3()));
    blessing->isobody->MarkPositionSafeForPersistence();
    AddToSimulation(blessing);
    InsertEntity(*blessing, "blessing_event");
    blessing->ReadyFTUE({}, GuitarPick::Icon::FTUE);
    SavePlayerModel();
}

// Without a configured location the museum is sold in the market instead.
void Main::TryPlaceMuseum() {
    if (GlobalVars::MuseumLocation == engine::Vector3() || !pm() ||
        pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1)
        return;
    EnsureFeature(TagEnum::museum, GlobalVars::MuseumLocation, pm(), 0,
                  IsAtPeacefulHome() ? Saves::WhenNew : Saves::Nothing);
}

// --- the outer forests of the larger map

void Main::FillInExpansions(PlayerModel& owner, bool insert, bool showOuterLayer) {
    constexpr float PLOT = 6, WEST = -24.5f, SOUTH = -18.5f, NORTH = 23.5f;
    constexpr int32_t ROWS = 8;
    // The forests form an L of 15 plots. The first loop sets 8 along the west edge, from -18.5 up
    // to -18.5 + 6 * 7 = 23.5, which is the north edge. The second starts at 1 because the corner
    // is already taken, and sets 7 more from x = -18.5 to 17.5.
    for (int32_t i = 0; i < ROWS; ++i) AddForest({WEST, SOUTH + PLOT * static_cast<float>(i)}, owner, insert);
    for (int32_t i = 1; i < ROWS; ++i) AddForest({WEST + PLOT * static_cast<float>(i), NORTH}, owner, insert);
    // The new forests have to be in the simulation before the query below, or their outer layer
    // would keep its former state.
    ProcessAddToSimulationQueueNow();
    for (const auto& plot : TagQuery::All(TagEnum::expansion)) {
        if (!plot) continue;
        if (showOuterLayer)
            plot->ShowOuterLayer();
        else
            plot->HideOuterLayer();
    }
}

void Main::AddForest(engine::Vector3 place, PlayerModel& owner, bool insert) {
    EntityController* forest = EntityFactory::CreateEntityByConfig(TagEnum::forest_template, owner);
    if (!forest) return;
    forest->ForcePosition(place);
    forest->SyncLayouts();
    forest->isobody->MarkPositionSafeForPersistence();
    forest->OnNewWorldWakeup();
    AddToSimulation(forest);
    if (insert) InsertEntity(*forest);
}

bool Main::MayStandInForests(const EntityConfig& kind) {
    return std::ranges::any_of(MAY_STAND_IN_FORESTS, [&](TagEnum tag) { return kind.tag == tag || kind.HasTag(tag); });
}

void Main::RemoveOverlappingForests() {
    const auto remove = [](EntityController& forest) {
        RemoveFromSimulation(&forest);
        DeleteGameObject(forest);
    };
    EntityController::Entities forests = TagQuery::AllAlive(TagEnum::expansion);
    // Drops forests that share a place with an earlier one. With places A, B, A the last is
    // compared with the first two and removed, then B is compared with A and stays. Going
    // backwards keeps the remaining indices valid after an erase, and the first of each group
    // survives.
    for (size_t i = forests.size(); i-- > 1;) {
        const engine::Vector3 place = forests[i]->isobody->position();
        const auto earlier = std::span(forests).first(i);
        if (std::ranges::none_of(earlier, [&](const auto& other) { return other->isobody->position() == place; }))
            continue;
        remove(*forests[i]);
        forests.erase(forests.begin() + static_cast<std::ptrdiff_t>(i));
    }
    for (const auto& forest : forests) {
        // A forest that the player is already clearing is left to finish.
        if (forest->IsBeingCleared()) continue;
        const auto inArea = World::GetBuildsInEntityOfType(*forest, TagEnum::NULL_TAG);
        // The order matters: a find is first asked to move aside, and only if that fails does its
        // kind decide. A mine that cannot move therefore costs the forest, unless its kind is on
        // the list. The search stops at the first thing in the way, so finds behind it are not
        // moved.
        const auto isInTheWay = [&](const EntityRef& other) {
            return other && other != forest.Get() && !LeavesForest(*other) && !MayStandInForests(*other->c);
        };
        const auto found = std::ranges::find_if(inArea->List, isInTheWay);
        if (found == inArea->List.end()) continue;
        DBG::Log("Found entity {0} under a forest, deleting forest)", DBG::ERROR, DBG::Main, (*found)->entityId);
        remove(*forest);
    }
}

// It belongs to those who have bought the event's pass.
void Main::TryPlaceEventFunkyBoost() {
    const PlayerModel* player = pm();
    if (!player || !IsAtPeacefulHome() || player->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    if (EventConfig::HasEventStarted() && player->HasPurchasedEventPass())
        EnsureFeature(TagEnum::event_boost_funky, GlobalVars::EventFunkyBoostLocation, pm(), 0, Saves::WhenNew);
}

void Main::PlaceCrownDock() {
    const PlayerModel* player = pm();
    if (!GlobalVars::CrownPassEnabled || !player || !IsAtPeacefulHome() || player->GetAge() < FIRST_AGE_OF_DOCKS ||
        player->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1)
        return;
    // The dock needs something to offer: a daily login bonus or at least one configured pass
    // event.
    if (!player->sm.HasDailyLoginBonus() && gameConfig().treasurePassEventConfigs.Count() == 0) return;
    EnsureFeature(TagEnum::crown_dock, GlobalVars::CrownDockLocation, pm(), 0, Saves::WhenNew);
    // Looked up again because EnsureFeature gives nothing back for a dock that already stood
    // there. Its level follows the art and is worked out on every call, so the change is shown
    // here without an update to the saved entity.
    const EntityRef dock = TagQuery::First(TagEnum::crown_dock);
    if (!dock || dock->GetLevel() == CrownDockHelper::GetLevelForArt(*dock)) return;
    dock->SetLevel(CrownDockHelper::GetLevelForArt(*dock));
    dock->UpdateDisplay();
}

}  // namespace game
