/*
 * Runs one modifier row of an artifact: its texts and level bar, the way to the window that levels
 * it up, and the reroll for gems. Init binds the row to an artifact and a position, and UpdateUI
 * redraws it from the artifact after each change. Looks and permission are kept apart: buttons may
 * be gray or hidden, but the click methods check again and say why something isn't possible. A
 * reroll goes from OnRerollClick through a confirmation to Reroll, which holds
 * ArtifactRequests::rerolling until the answer is in.
 */
#include "progression/museum/windows/ArtifactModifierSlotController.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/MuseumSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

const engine::TemplateComponent<ArtifactModifierSlotController> s_artifactModifierSlot(
    "ArtifactModifierSlotController");

// Someone who only observes the war isn't bound by its battle day.
bool IsBattleDay() {
    return WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY && !WorldWarMgr::IsObserver();
}

}  // namespace

// Both buttons are optional, so a row without them just shows the modifier. onReroll runs after a
// successful reroll, and only if the row still shows the same artifact.
void ArtifactModifierSlotController::Init(const ArtifactPtr& artifact, int32_t order, Options options,
                                          std::function<void()> onReroll) {
    m_artifact = artifact;
    m_order = order;
    m_options = options;
    m_onReroll = std::move(onReroll);
    const std::string history = "artifact_modifier_" + std::to_string(order);
    // The whole row improves the bonus, or says why it can't be improved.
    if (levelButton)
        for (engine::SceneObject* button : {&levelButton->Object(), &Object()})
            Util::OnTap(button, history + "_level_up_click", [this] { OnLevelClick(); });
    if (rerollButton) Util::OnTap(&rerollButton->Object(), history + "_reroll_click", [this] { OnRerollClick(); });
    UpdateUI();
}

// On a battle day an artifact for war that is in use keeps its modifiers, except in the grace
// period. Artifacts for peace and those not in use can be rerolled then as well.
bool ArtifactModifierSlotController::CanReroll() const {
    if (!GlobalVars::EnableArtifactReroll || m_artifact->IsLegendary() || !m_artifact->CanReroll(m_order)) return false;
    return m_artifact->isPeace || !IsBattleDay() || WorldWarMgr::InGracePeriod() ||
           !Main::pm()->sm.IsArtifactActive(*m_artifact);
}

void ArtifactModifierSlotController::UpdateUI() {
    // An artifact may have fewer modifiers than the window has rows; such a row is left as it is.
    if (!m_artifact || m_order >= std::ssize(m_artifact->modifiers)) return;
    const ArtifactModifier& modifier = m_artifact->modifiers[static_cast<size_t>(m_order)];
    // The quality as a number is the count of open rows: quality 3 opens the rows 0 to 2, and a
    // preview of the next quality opens row 3 too.
    const int32_t unlocked = static_cast<int32_t>(m_artifact->quality) + (m_options.showNextQuality ? 1 : 0);
    const bool isUnlocked = m_order < unlocked;
    const int32_t maxLevel = ArtifactModifier::MaxLevel();
    titleLabel->SetText(modifier.Config() ? modifier.Config()->GetDisplayName() : "");
    curStatLabel->SetText(m_artifact->PrintAmount(m_order));
    levelLabel->SetText(std::to_string(modifier.level) + "/" + std::to_string(maxLevel));
    for (engine::Label* label : {titleLabel.Get(), curStatLabel.Get(), levelLabel.Get()})
        label->SetAlpha(isUnlocked ? 1 : 0.45f);
    lockSprite->SetActive(!isUnlocked);
    // Level 3 of 12 fills a quarter. The check of maxLevel avoids a division by zero, and a locked
    // row shows an empty bar.
    levelBar->SetValue(isUnlocked && maxLevel > 0 ? static_cast<float>(modifier.level) / static_cast<float>(maxLevel)
                                                  : 0);
    // The button hides when there is nothing to improve, but the row itself still takes the tap,
    // so OnLevelClick can give the reason.
    if (levelButton) levelButton->Object().SetActive(m_options.canLevelUp && isUnlocked && !modifier.IsAtMaxLevel());
    if (!rerollButton) return;
    rerollButton->Object().SetActive(m_options.canReroll);
    CanReroll() ? Util::BlueOutButton(rerollButton) : Util::GrayOutButton(rerollButton);
}

void ArtifactModifierSlotController::OnLevelClick() {
    if (!m_options.canLevelUp) return;
    // Stops at the first of the two that applies, so the player gets one message at most.
    if (ArtifactRequests::SayToWait() || m_artifact->ShowArtifactIsUpgradeLockedMessage()) return;
    // The artifact itself is asked whether the modifier is open, not the preview that UpdateUI may
    // add. A row can thus look open and still be refused here.
    const char* refusal = m_artifact->modifiers[static_cast<size_t>(m_order)].IsAtMaxLevel()
                              ? "artifact_modifier_max_level"
                          : !m_artifact->IsModifierUnlocked(m_order) ? "artifact_modifier_level_up_locked"
                                                                     : nullptr;
    if (refusal) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(refusal));
    WinMgr::ShowArtifactModLevelUpWin(m_artifact, m_order, this);
}

void ArtifactModifierSlotController::OnRerollClick() {
    // A running reroll is asked about separately, before the general check.
    if (ArtifactRequests::rerolling.IsHeld())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    if (ArtifactRequests::SayToWait()) return;
    if (!CanReroll())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
            !m_artifact->isPeace && IsBattleDay() ? "artifact_reroll_disabled_war_day" : "artifact_reroll_disabled"));
    // When the guide starts, this tap is used up by it, and the confirmation comes with the next
    // one. On a battle day the guide isn't started at all.
    if (!IsBattleDay() && RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_ARTIFACT_MOD_REROLL, "Museum_Re_Roll")) return;
    const int32_t cost = Main::gameConfig().artifactCraftingConfig->rerollCost;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("artifact_reroll_title"),
                           MiscMessageMgr::GetWithLoc("artifact_reroll_body", cost, UIMarkup::gemsIcon),
                           [self = engine::Ref(this)] {
                               if (self) self->Reroll();
                           },
                           {}, {TagEnum::GEMS});
}

void ArtifactModifierSlotController::Reroll() {
    // Checked again, because the confirmation may have been open for a while: a battle day can
    // have begun or another reroll can be running.
    if (ArtifactRequests::rerolling.IsHeld() || !CanReroll()) return;
    if (Main::pm()->GetTotalStat(TagEnum::GEMS) < Main::gameConfig().artifactCraftingConfig->rerollCost)
        return WinMgr::NotEnoughCrowns();
    ArtifactRequests::rerolling.TryHold();
    WinMgr::ShowSavingAnimation();
    Main::pm()->sm.RerollArtifactModifier(
        m_artifact, m_order, [self = engine::Ref(this), artifact = m_artifact](bool success) {
            constexpr float GROWN = 1.25f, SECONDS = 0.15f;
            // The release and the end of the saving animation come before any return, so a failed
            // reroll or a vanished row can't leave the lock held.
            ArtifactRequests::rerolling.Release();
            WinMgr::HideSavingAnimation();
            WinMgr::RefreshArtifactWins();
            if (!success) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("artifact_modifier_failed"));
            // The row may be gone by now, or Init may have given it another artifact, whose bonus
            // shouldn't pulse for this reroll.
            if (!self || self->m_artifact != artifact) return;
            if (self->m_onReroll) self->m_onReroll();
            engine::SceneObject* stat = &self->curStatLabel->Object();
            // Grows to 1.25 times its size and back, 0.15 seconds each way, so 0.3 in all.
            engine::Tween::Scale(stat, {GROWN, GROWN, 1}, SECONDS).Then(engine::Tween::Scale(stat, {1, 1, 1}, SECONDS));
        });
}

}  // namespace game
