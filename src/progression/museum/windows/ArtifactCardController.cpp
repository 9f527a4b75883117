/*
 * Fills one card of a list of artifacts, either with an artifact or as the choice to remove one.
 * Showing resets what the card's previous use left behind, so payout, dimming, info button and a
 * hidden upgrade have to be set after it. From then on the fixed update keeps the upgrade's time
 * and price current, and redraws the whole card when the upgrade ends. The artifact held by the
 * card steers all this; without one, the updates leave the texts alone.
 */
#include "progression/museum/windows/ArtifactCardController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactJob.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

const engine::TemplateComponent<ArtifactCardController> s_artifactCard("ArtifactCardController");

// The id tells apart several artifacts with the same text id: number 17 yields a name with "_17"
// before the action.
std::string HistoryOf(const Artifact& artifact, const char* action) {
    return "artifact_" + artifact.GetLocId() + "_" + std::to_string(artifact.id) + action;
}

}  // namespace

// Null hides the card and leaves the rest as it was. The artifact is stored first because UpdateUI
// at the end reads it from the member.
void ArtifactCardController::Show(const ArtifactPtr& artifact, std::function<void()> onTap) {
    m_artifact = artifact;
    m_hidesUpgrade = false;
    Object().SetActive(artifact != nullptr);
    if (!artifact) return;
    picture->Object().SetActive(true);
    backSprite->SetSpriteName(artifact->isPeace ? "panel_dark" : "panel_blue");
    SetSelected(false);
    SetPayout({});
    SetDimmed(false);
    SetInfo({});
    Util::OnTap(&Object(), HistoryOf(*artifact, "_info_click"), std::move(onTap));
    Util::OnTap(&finishButton->Object(), HistoryOf(*artifact, "_finish_click"),
                [artifact] { ArtifactFinish::TryFinishUpgrade(artifact); });
    UpdateUI();
}

// Dropping the artifact is what keeps this look: UpdateUI returns at once without one, and the
// regular update only keeps the upgrade panel and the busy sign off.
void ArtifactCardController::ShowAsRemoval(std::function<void()> onTap) {
    m_artifact = nullptr;
    Object().SetActive(true);
    for (const Part* part : {&newBadge, &equippedBadge, &busySign, &upgradePanel}) (*part)->SetActive(false);
    picture->Object().SetActive(false);
    backSprite->SetSpriteName("panel_dark");
    for (const auto& star : stars) star->Object().SetActive(false);
    SetSelected(false);
    SetPayout({});
    SetDimmed(false);
    SetInfo({});
    levelLabel->SetText("");
    nameLabel->SetText(MiscMessageMgr::GetWithLoc("museum_unassign_button"));
    Util::OnTap(&Object(), "artifact_select_none_click", std::move(onTap));
}

void ArtifactCardController::UpdateUI() {
    if (!m_artifact) return;
    picture->Show(*m_artifact);
    nameLabel->SetText(m_artifact->GetTitle());
    levelLabel->SetText(std::to_string(m_artifact->Level()) + "/" + std::to_string(m_artifact->MaxLevel()));
    // All stars are switched on again first, as a card that served as the removal choice has had
    // them switched off.
    for (const auto& star : stars) star->Object().SetActive(true);
    ShowArtifactStars(stars, static_cast<int>(m_artifact->quality));
    const bool isExhibited = Main::pm()->sm.IsArtifactActive(*m_artifact);
    equippedBadge->SetActive(isExhibited);
    // An exhibited artifact shows only the equipped badge, even if it still counts as new.
    newBadge->SetActive(!isExhibited && m_artifact->IsNew());
    UpdateUpgrade();
}

void ArtifactCardController::SetPayout(const std::string& payout) {
    payoutLabel->SetText(payout);
    payoutLabel->Object().SetActive(!payout.empty());
}

void ArtifactCardController::SetDimmed(bool dimmed) {
    constexpr float DIMMED = 0.45f;
    nameLabel->SetAlpha(dimmed ? DIMMED : 1);
    picture->iconTexture->SetAlpha(dimmed ? DIMMED : 1);
    picture->iconSprite->SetAlpha(dimmed ? DIMMED : 1);
}

// An empty function hides the button and touches no artifact. Any other needs the card to hold
// one, as the name of the tap is built from it, so call this after Show and not after
// ShowAsRemoval.
void ArtifactCardController::SetInfo(std::function<void()> onInfo) {
    infoButton->SetActive(static_cast<bool>(onInfo));
    if (onInfo) Util::OnTap(infoButton, HistoryOf(*m_artifact, "_buffs_click"), std::move(onInfo));
}

// Stays in force through later updates until Show is called again. The busy sign isn't affected.
void ArtifactCardController::HideUpgrade() {
    m_hidesUpgrade = true;
    UpdateUpgrade();
}

void ArtifactCardController::FixedUpdate() {
    // Must be read before UpdateUpgrade switches the panel. Only the step in which it goes from on
    // to off redraws the card; a panel turned off by HideUpgrade is off already by the next step.
    const bool wasUpgrading = upgradePanel->IsActiveSelf();
    UpdateUpgrade();
    // The new quality changes its stars, its level and the colour of its name.
    if (wasUpgrading && !upgradePanel->IsActiveSelf()) UpdateUI();
}

void ArtifactCardController::UpdateUpgrade() {
    const bool isUpgrading = m_artifact && m_artifact->IsUpgrading() && !m_hidesUpgrade;
    busySign->SetActive(m_artifact && m_artifact->IsSpeedUpInFlight());
    upgradePanel->SetActive(isUpgrading);
    if (!isUpgrading) return;
    // The time left can fall below zero before the artifact stops counting as upgrading; -0.4
    // seconds is then shown as 0.
    upgradeTimeLabel->SetText(UIMarkup::GetTimeString(std::max(m_artifact->GetRemainingUpgradeTimeSeconds(), 0.0)));
    finishLabel->SetText(ArtifactFinish::GetPriceText(*m_artifact));
}

}  // namespace game
