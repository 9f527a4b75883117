/*
 * Shows the state of the victory chest and takes the player through claiming it. A tap leads from
 * VictoryStarBonusButton to FetchRewards, then to OfferChestRewards, where the player picks one,
 * and on to FinishClaim and OnChestClaimed, which refreshes this panel and the HUD. These later
 * steps are callbacks outside the class, so they look up the windows anew and hold no pointer to
 * the panel.
 */
#include "battle/campaign/windows/VictoryChestPanel.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/campaign/VictoryChest.h"
#include "battle/campaign/windows/CombatSelectWinController.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "liveops/inbox/windows/ChooseRewardWinController.h"
#include "player/PlayerModel.h"
#include "ui/hud/HudWinController.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<VictoryChestPanel> s_victoryChestPanel("VictoryChestPanel");

void SayChestUnavailable() {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("victory_stars_unavailable"));
}

void OnChestClaimed(bool success) {
    if (!success) return SayChestUnavailable();
    if (auto* window = WinMgr::combatSelectWin(Load::Never)) window->victoryChest->UpdateVictoryStarDisplay();
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->UpdateVictoryStarDisplay();
}

void OfferChestRewards(const VictoryChest::Rewards& rewards) {
    // Ends the animation begun in VictoryStarBonusButton, and does so before the early returns so
    // that none of them leaves it running.
    WinMgr::HideSavingAnimation();
    if (rewards.empty()) return SayChestUnavailable();
    if (!WinMgr::IsActive(WindowId::combatSelectWin)) return;  // the player has gone on; the offer stays
    // The callback may run after this call has returned, so it holds its own copy of the rewards;
    // chosen is an index into that copy.
    WinMgr::ShowVictoryStarBonusWin(
        [rewards](size_t chosen) { VictoryChest::FinishClaim(rewards[chosen], &OnChestClaimed); }, rewards);
}

}  // namespace

void VictoryChestPanel::UpdateVictoryStarDisplay() {
    const PlayerModel& player = *Main::pm();
    const bool isCooling = player.IsStarBonusOnCooldown(), isClaimable = player.CanClaimStarBonus();
    // Progress is capped for display: 12 stars with a maximum of 10 show as 10/10.
    const int32_t most = player.GetStarBonusMax(), stars = std::min(player.GetStarBonusProgress(), most);
    chestSprite->SetSpriteName(isCooling ? "starchest_cooldown" : "starchest");
    victoryStarTitleLabel->SetText(MiscMessageMgr::GetWithLoc(isCooling ? "victory_star_bonus_cooldown_title"
                                                                        : "battle_results_victory_star_bonus"));
    Util::SetActive(timerVictoryStars, isCooling);
    timerVictoryStars->SetText(UIMarkup::GetTimeString(player.GetStarBonusResetTime() - Main::getTime()));
    Util::SetActive(victoryStarProg, !isCooling && !isClaimable);
    // The casts keep the fraction, 3 of 10 giving 0.3 and not 0; a maximum of zero shows a full
    // bar instead of dividing by it.
    victoryStarProg->SetValue(most > 0 ? static_cast<float>(stars) / static_cast<float>(most) : 1);
    victoryStarsLabel->SetText(std::to_string(stars) + "/" + std::to_string(most));
    claimButton->SetActive(isClaimable);
    chestAnimation->SetActive(isClaimable);
}

void VictoryChestPanel::FixedUpdate() {
    // Keeps the countdown running. The refresh that finds the cooldown over hides the timer, and
    // with it these updates stop.
    if (Main::pm() && timerVictoryStars->Object().IsActiveSelf()) UpdateVictoryStarDisplay();
}

void VictoryChestPanel::VictoryStarBonusButton() {
    const PlayerModel& player = *Main::pm();
    if (!player.CanClaimStarBonus()) {
        const char* body =
            player.IsStarBonusOnCooldown() ? "victory_stars_timer_body" : "victory_stars_not_enough_body";
        return WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc("battle_results_victory_star_bonus"),
                                        MiscMessageMgr::GetWithLoc(body), {}, MiscMessageMgr::GetWithLoc("popup_ok"));
    }
    if (VictoryChest::IsBusy()) return;
    WinMgr::ShowSavingAnimation();
    VictoryChest::FetchRewards(&OfferChestRewards);
}

}  // namespace game
