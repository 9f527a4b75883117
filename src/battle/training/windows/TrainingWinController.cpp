/*
 * Holds what the windows inside the training frame share: the building shown, redrawing when the
 * army changes, the capacity line and the slide between buildings. SetBuilding must come first,
 * since UpdateUI does nothing without a building. After that, Update compares the army's version
 * with the one last drawn and redraws when they differ.
 */
#include "battle/training/windows/TrainingWinController.h"

#include "battle/army/TroopMgr.h"
#include "battle/training/windows/TrainNavWinController.h"
#include "config/settings/ArmySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

constexpr float TRAINING_SLIDE_SECONDS = 0.1f, TRAINING_SLIDE_DISTANCE = 40;

}  // namespace

void TrainingWinController::SetBuilding(EntityController& building) {
    m_building = &building;
    SetTitle(building.GetDisplayName());
    // Runs before UpdateUI, so that a derived window has adapted to the new building when Refresh
    // draws it.
    OnBuildingChanged();
    UpdateUI();
}

void TrainingWinController::UpdateUI() {
    if (!m_building) return;
    // Noted before drawing, so that a change of the army during Refresh still triggers another
    // redraw.
    m_shownArmyVersion = TroopMgr::GetVersion();
    Refresh();
    displayTroopsWin->UpdateUI();
}

void TrainingWinController::Update(float) {
    if (m_shownArmyVersion != TroopMgr::GetVersion()) UpdateUI();
}

void TrainingWinController::OnDisable() {
    m_slide.Stop();
    // A window closed in the middle of a slide would otherwise come back shifted and half
    // transparent.
    PlaceSlide(0);
}

void TrainingWinController::ShowCapacity(std::string_view textId, const std::string& used,
                                         const std::string& capacity) {
    capacityLabel->SetText(MiscMessageMgr::GetWithLoc(textId) + ": " + used + "/" + capacity);
}

void TrainingWinController::ShowCounter(TagEnum resource) {
    if (TrainNavWinController* frame = WinMgr::trainNavWin(Load::Never)) frame->ShowCounter(resource);
}

// --- sliding

void TrainingWinController::PlaceSlide(float share) {
    tweenContainer->Object().SetLocalPosition({share * TRAINING_SLIDE_DISTANCE, 0, 0});
    // Fades with the distance: a share of -0.5 puts the content 20 to the left at half opacity.
    tweenContainer->SetColor({1, 1, 1, 1 - std::abs(share)});
}

void TrainingWinController::SlideOff(bool right, std::function<void()> onComplete) {
    if (!GlobalVars::TrainNavSlide) return onComplete();
    m_slide = engine::Tween::Run(this, "slide", TRAINING_SLIDE_SECONDS,
                                 [this, right](float share) { PlaceSlide(right ? share : -share); });
    m_slide.With(engine::Ease::QuadIn).OnComplete(std::move(onComplete));
}

void TrainingWinController::SlideOn(bool fromRight) {
    if (!GlobalVars::TrainNavSlide) return;
    const float start = fromRight ? 1 : -1;
    // Puts the content at its starting point at once, without waiting for the first step of the
    // tween.
    PlaceSlide(start);
    m_slide = engine::Tween::Run(this, "slide", TRAINING_SLIDE_SECONDS,
                                 [this, start](float share) { PlaceSlide(start * (1 - share)); });
    m_slide.With(engine::Ease::QuadOut);
}

}  // namespace game
