/*
 * Runs the panel with the details of one law: it opens on a chosen law, swaps to another in place,
 * and shrinks away when closed. Show sets the active flag and subscribes before it loads the law
 * through the base class, whose frame update then calls Step to pick up changes in the alliance's
 * data. The flag also decides whether taps on the donate, info and recommend buttons have an
 * effect, and it pairs the entry among the opened windows with a single removal.
 */
#include "social/laws/windows/AllianceLawDetailWinController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "social/laws/AllianceLawMgr.h"
#include "ui/manager/WinMgr.h"

namespace game {
namespace {

const engine::TemplateComponent<AllianceLawDetailWinController> s_lawDetail("AllianceLawDetailWinController");
constexpr float SLIDE_SECONDS = 0.22f;

}  // namespace

void AllianceLawDetailWinController::OneTimeInit() {
    donateButton->SetOnClick(engine::Callback<>(this, [this] { TryDonate(); }));
    infoButton->SetOnClick(engine::Callback<>(this, [this] { ShowInfoWin(); }));
    leaderSelectButton->SetOnClick(engine::Callback<>(this, [this] { RequestHighlight(true); }));
    leaderDeselectButton->SetOnClick(engine::Callback<>(this, [this] { RequestHighlight(false); }));
    detailCloseButton->SetOnClick(engine::Callback<>(this, [this] { Hide(false); }));
}

// Another law may take the place of one that shows.
void AllianceLawDetailWinController::Show(AllianceLaw law, bool isCapstone) {
    // The former value tells a swap from an opening. Without the early return below, a swap would
    // register the panel as an opened window a second time and replay the opening.
    const bool wasActive = std::exchange(m_isActive, true);
    m_isCapstone = isCapstone;
    Object().SetActive(true);
    SubscribeToBaseEvents();
    m_law = law;
    LoadLaw(law, CurrentModel());
    InitLaw();
    // A request for the previous law may still be running after a swap, so the indicator follows
    // the lock and not the law.
    highlightLoadingSnake->SetActive(m_highlightRequest.IsHeld());
    m_resourcePurchaser.ResetNumTaps();
    if (wasActive) return;
    WinMgr::AddOpenedWindowWithAction(&Object(), [self = engine::Ref(this)] {
        if (self) self->Hide(false);
    });
    // LoadLaw has put the scale back to 1 through StopPlaying, so the small starting size has to
    // be set after it.
    Object().SetLocalScale({0.7f, 0.7f, 1});
    engine::Tween::Scale(&Object(), {1, 1, 1}, SLIDE_SECONDS).With(engine::Ease::BackOut);
}

void AllianceLawDetailWinController::Hide(bool immediate) {
    // Clearing the flag here keeps OnDisable from removing the window again once the object is
    // switched off.
    if (std::exchange(m_isActive, false)) WinMgr::RemoveOpenedWindow(&Object());
    if (immediate || !Object().IsActive()) return Object().SetActive(false);
    engine::Tween::Scale(&Object(), {0.7f, 0.7f, 1}, SLIDE_SECONDS / 2).OnComplete([self = engine::Ref(this)] {
        // Show may have reopened the panel while it was shrinking, and then it has to stay.
        if (self && !self->m_isActive) self->Object().SetActive(false);
    });
}

void AllianceLawDetailWinController::OnDisable() {
    BaseAllianceLawWinController::OnDisable();
    if (std::exchange(m_isActive, false)) WinMgr::RemoveOpenedWindow(&Object());
}

void AllianceLawDetailWinController::InitPerLawLoc() {
    detailTitleLabel->SetText(Config().GetDisplayName());
    lockedModifierLabel->SetText(Config().GetDescription());
    std::string needed = MiscMessageMgr::GetWithLoc("alliance_law_locked");
    for (const AllianceLawPrereqConfig& prereq : Config().Prerequisites)
        needed +=
            '\n' + MiscMessageMgr::GetWithLoc(
                       "alliance_law_prereq",
                       AllianceLawDataConfig::Current().GetLawConfig(prereq.LawId).GetDisplayName(), prereq.Level);
    unlockRequirementsLabel->SetText(needed);
}

void AllianceLawDetailWinController::UpdateLevelText() {
    leftLevelLabel->SetText(std::to_string(m_currentLevel));
    leftModifierLabel->SetText(Config().GetLevelDescription(m_currentLevel));
    // The last level has no next one to describe, so the right-hand labels are left as they were.
    if (m_currentLevel >= Config().GetMaxLevel()) return;
    rightLevelLabel->SetText(std::to_string(m_currentLevel + 1));
    rightModifierLabel->SetText(Config().GetLevelDescription(m_currentLevel + 1));
}

// Follows the alliance's data, which other members change too.
void AllianceLawDetailWinController::Step() {
    const AllianceLawModel* current = CurrentModel();
    // A model that appears or goes away means that the law was unlocked or locked, which changes
    // the whole display and not just its points.
    if ((current != nullptr) != m_lawModel.has_value()) return Reinit();
    if (current && current->Progress != m_lawProgress) ShowProgress(*current);
}

// --- leaders

void AllianceLawDetailWinController::EndHighlightRequest() {
    m_highlightRequest.Release();
    highlightLoadingSnake->SetActive(false);
}

void AllianceLawDetailWinController::RequestHighlight(bool highlighted) {
    if (!m_isActive || !m_highlightRequest.TryHold()) return;
    highlightLoadingSnake->SetActive(true);
    const bool isSent = AllianceLawMgr::HighlightLaw(m_law, highlighted, [self = engine::Ref(this)] {
        if (!self) return;
        self->EndHighlightRequest();
        // The result is read from the alliance's data again, so a refused request leaves the
        // display as that data has it.
        self->UpdateHighlightUI();
    });
    // When nothing was sent, the lock is given back at once, so that the buttons work again.
    if (!isSent) EndHighlightRequest();
}

}  // namespace game
