/*
 * Handles taps on entities and on open ground at home. OnHomeTap picks what lies under the finger
 * and passes it to OnHomeObjectTap or OnHomeTerrainTap, then informs the windows. An entity tap
 * runs through sound, guide, map editor, harvest and listeners before it may change the selection.
 * The last selected object and time in the shared state tell a first tap from a repeated or double
 * one.
 */
#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "engine/InputTimes.h"
#include "engine/ui/Touches.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/input/GameInputState.h"
#include "presentation/input/GameInputWindows.h"
#include "presentation/input/InputHandlerHelper.h"
#include "presentation/input/TapEffect.h"
#include "world/citizens/CitizenHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/layout/LayoutEditor.h"
#include "world/production/UtilHarvest.h"
#include "world/upgrades/ExpandSelectionHelper.h"

// Taps in the player's own city and in battles.
namespace game {
namespace {

bool IsDoubleTapTime(double now) {
    return now - GameInputArbitrator::State().m_lastSelectedTime <= GlobalVars::DOUBLE_TAP_TIME;
}

// Without an active guide nothing is forbidden. Otherwise each ban covers one tag, and an entity
// with several tags is blocked by the first ban that matches.
bool IsForbiddenByGuide(const EntityController& entity) {
    if (!RailsMgr::IsEnabled()) return false;
    return (RailsMgr::NoGather() && entity.HasTag(TagEnum::gatherable)) ||
           (RailsMgr::NoDebris() && entity.HasTag(TagEnum::debris)) ||
           (RailsMgr::NoHunt() && entity.HasTag(TagEnum::huntable));
}

// The second tap on what is selected already.
void TapSelectedAgain(EntityController& picked, double now) {
    if (picked.display) {
        // Switched off and on again so that the display enters select mode anew, although the
        // entity is selected already.
        picked.display->SetSelectMode(false);
        picked.display->SetSelectMode(true);
    }
    ParticleEffectsMgr::Play(TapEffectOf(picked), picked);
    if (IsDoubleTapTime(now)) GameInputArbitrator::OnHomeObjectDoubleTap(picked);
}

void SelectByTap(EntityController& picked, double now) {
    GameInputState& state = GameInputArbitrator::State();
    const EntityController* last = state.m_lastSelectedObject.Get();
    if (last == &picked) {
        TapSelectedAgain(picked, now);
    } else {
        // A tap on another wall of the selected run keeps the whole run selected instead of
        // narrowing it to that wall.
        const auto* run = last ? ExpandSelectionHelper::OfRun(*last) : nullptr;
        if (!run || !run->IsInExpandedSelection(picked)) GameInputArbitrator::ChangeSelection(&picked, false);
    }
    // Stored last, because the double tap check above compares against the time of the previous
    // tap.
    state.m_lastSelectedTime = now;
}

}  // namespace

void GameInputArbitrator::OnHomeTap() {
    const IInput finger = State().m_onTapFinger;
    EntityController* picked = InputHandlerHelper::pickObject(finger, SelectedObject());
    // Citizens near the finger wave whether or not the tap hits an entity.
    for (const auto& citizen : InputHandlerHelper::GetCitizens(finger.Position))
        if (auto* helper = citizen->Get<CitizenHelper>()) helper->DoWave();
    if (picked)
        OnHomeObjectTap(*picked);
    else
        OnHomeTerrainTap();
    GameInputWindows::OnHomeTap();
}

void GameInputArbitrator::OnHomeObjectTap(EntityController& picked) {
    GameInputState& state = State();
    // Harvesting or a listener may remove the entity, so it is held by a reference that is checked
    // again before each later use.
    const engine::Ref<EntityController> entity = &picked;
    // The age of the touch is subtracted, so a double tap is timed by the touches and not by when
    // they are processed.
    const double now = Main::getTime() - engine::Input::TouchAge(state.m_onTapFinger.Id);
    // The second tap of a double tap makes no further tap sound, nor does a tap while the
    // selection is locked.
    if ((state.m_lastSelectedObject != &picked || !IsDoubleTapTime(now)) && !state.m_isSelectionLocked)
        AudioMgr::Play(picked.entityId, AudioClipAction::Tap);
    if (IsForbiddenByGuide(picked)) return;
    if (GlobalVars::inMapEditorMode) return LayoutEditor::OnObjectClick(picked);
    // A tap that harvests doesn't also select, but the listeners and the guide still hear of it.
    const bool isHarvested = Util::TryHarvestObject(picked, false);
    for (const auto& listener : TagQuery::All(TagEnum::object_tap_listener))
        if (listener && entity) listener->OnObjectTap(*entity);
    if (entity && !state.m_isSelectionLocked && !isHarvested) SelectByTap(*entity, now);
    if (entity) RailsMgr::OnEntityTap(*entity);
}

void GameInputArbitrator::OnHomeObjectDoubleTap(EntityController& picked) {
    // The click is taken only if no move is pending; after a drag it is left for others.
    if (!State().m_moveHappened && engine::Touches::TakeClick()) picked.DoDoubleTapAction();
}

void GameInputArbitrator::OnHomeTerrainTap() {
    Main::ParticleAttackTap(IsoTransform::iso2Screen(State().m_onTapIsoPos), 1);
    // While the guide runs, it decides what a tap on the ground means and the selection stays.
    // Otherwise unselecting also finishes a pending move.
    if (RailsMgr::IsEnabled())
        RailsMgr::OnTerrainTap();
    else
        DoUnselect(false);
    const Main::Entities entities = Main::GetObjectsInSimulation();  // a copy, as entities may be removed by the call
    for (const auto& entity : entities)
        if (entity) entity->OnTerrainTap(State().m_onTapIsoPos);
}

}  // namespace game
