/*
 * Clears figures, overlays and markers from view for a layout edit and brings them back at its
 * end. Nothing remembers what was hidden: both directions look the entities up by tag again, so
 * one that appears in between is shown along with the rest. The tag lists for walkers, overlays
 * and workplaces serve hiding and showing alike, and a tag added to one of them takes effect both
 * ways. War layouts hide more, namely what has no place in a war base.
 */
#include "app/simulation/MainSimulation.h"
#include "config/tags/TagEnum.h"
#include "presentation/display/Display.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/layout/LayoutEditor.h"

namespace game {

namespace {

using enum TagEnum;

constexpr TagEnum WALKERS[] = {huntable, citizen, caravan, toll_collector, emissary, tower_troop};
constexpr TagEnum WORKPLACES[] = {building, road, expansion, trap, port, traveling_merchant};
constexpr TagEnum OVERLAYS[] = {bastion, debris, hide_overlay_during_map_edit};
constexpr TagEnum NOT_IN_WARS[] = {blessing, fruit_tree, shipment, debris};

// Passes over empty references, so an action can take its entity by reference. An entity with two
// of the tags a caller goes through is reached twice, so actions have to bear being repeated.
template <class Action>
void ForEach(TagEnum tag, const Action& action) {
    for (const auto& entity : TagQuery::All(tag))
        if (entity) action(*entity);
}

// A tower carries the tag of the figures on it, and stays.
template <class Action>
void ForEachWalker(const Action& action) {
    for (const TagEnum tag : WALKERS)
        ForEach(tag, [&](EntityController& entity) {
            if (!entity.HasTag(building)) action(entity);
        });
    for (const auto& entity : Main::GetObjectsInSimulation())
        if (entity && entity->HasTag(emissary_guard)) action(*entity);  // the index doesn't list this tag
}

template <class Action>
void WithOverlay(TagEnum tag, const Action& action) {
    ForEach(tag, [&](EntityController& entity) {
        if (Overlay* overlay = entity.GetOverlayComponent()) action(*overlay);
    });
}

template <class Action>
void WithDisplay(TagEnum tag, const Action& action) {
    ForEach(tag, [&](EntityController& entity) {
        if (entity.display) action(*entity.display);
    });
}

// Troops go through HideForMapEditor, whose counterpart ShowForMapEditor is called in
// ShowAllTheThings; the two belong together. Defenders are hidden through their building, because
// the building itself has to stay visible to be moved.
void HidePeople() {
    WithDisplay(troop, [](Display& display) { display.HideForMapEditor(); });
    ForEachWalker([](EntityController& entity) {
        if (entity.display) entity.display->Hide();
    });
    ForEach(defensive_building, [](EntityController& entity) { entity.HideDefenders(); });
}

// The exception holds for the tags in NOT_IN_WARS only. A gold mine or an entity tagged
// exclude_war_base is hidden even if it carries the excepted tag.
void HideWhatStaysAtHome(TagEnum except) {
    for (const TagEnum tag : NOT_IN_WARS)
        ForEach(tag, [except](EntityController& entity) {
            if (entity.display && !entity.HasTag(except)) entity.display->Hide();
        });
    for (const auto& entity : Main::GetObjectsInSimulation())
        if (entity && entity->display && (entity->IsGoldMine() || entity->HasTag(exclude_war_base)))
            entity->display->Hide();
}

}  // namespace

void MapEditorHiding::HideAllTheThings(bool isWorldWar) {
    if (HudWinController* hud = WinMgr::hudWin()) hud->PrepareUIForMapEditor();
    HidePeople();
    const auto hide = [](Overlay& overlay) { overlay.Hide(); };
    WithOverlay(troop, hide);
    ForEachWalker([](EntityController& entity) {
        if (Overlay* overlay = entity.GetOverlayComponent()) overlay->Hide();
    });
    for (const TagEnum tag : OVERLAYS) WithOverlay(tag, hide);
    // Workplaces lose just these two parts of their overlay, and whatever else it shows stays. An
    // overlay that has to vanish as a whole needs a tag from OVERLAYS.
    for (const TagEnum tag : WORKPLACES) {
        WithOverlay(tag, [](Overlay& overlay) {
            overlay.HideGuitarPick();
            overlay.HideProgressBar();
        });
    }
    ForEach(crown_dock, [](EntityController& entity) { entity.UpdateDisplay(); });
    if (isWorldWar) HideWhatStaysAtHome(NULL_TAG);
}

void MapEditorHiding::HideAllButOverlays(bool isWorldWar) {
    if (HudWinController* hud = WinMgr::hudWin()) hud->PrepareUIForMapEditor();
    HidePeople();
    // Overlays of troops, walkers and bastions are left as they are here, and so are the picks and
    // progress bars of workplaces, unless they carry one of these two tags.
    for (const TagEnum tag : {debris, hide_overlay_during_map_edit})
        WithOverlay(tag, [](Overlay& overlay) { overlay.Hide(); });
    if (isWorldWar) HideWhatStaysAtHome(event_boost_mayan);
}

void MapEditorHiding::ShowAllTheThings() {
    if (HudWinController* hud = WinMgr::hudWin()) hud->PrepareUIForDefaultPlay();
    const auto show = [](Overlay& overlay) { overlay.Show(); };
    WithDisplay(troop, [](Display& display) { display.ShowForMapEditor(); });
    WithOverlay(troop, show);
    ForEachWalker([](EntityController& entity) {
        if (entity.display) entity.display->Show();
        if (Overlay* overlay = entity.GetOverlayComponent()) overlay->Show();
    });
    // Buildings enter their state again before overlays, bars and defenders are shown, so the
    // calls below have the last word on what is visible.
    ForEach(building, [](EntityController& entity) { entity.ForceReenterCurrentState(); });
    // Debris may have lost its display to a war layout. This function isn't told which kind was
    // edited, so it shows debris after either.
    for (const TagEnum tag : {bastion, debris}) WithDisplay(tag, [](Display& display) { display.Show(); });
    for (const TagEnum tag : OVERLAYS) WithOverlay(tag, show);
    for (const TagEnum tag : WORKPLACES) {
        WithOverlay(tag, [](Overlay& overlay) {
            overlay.ShowGuitarPick();
            overlay.ShowProgressBar();
        });
    }
    ForEach(defensive_building, [](EntityController& entity) { entity.ShowDefenders(); });
    for (const TagEnum tag : {road, wall, crown_dock})
        ForEach(tag, [](EntityController& entity) { entity.UpdateDisplay(); });
}

}  // namespace game
