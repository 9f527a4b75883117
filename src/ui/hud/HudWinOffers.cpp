/*
 * Keeps the HUD's short-lived signs in step with the player's state. The fixed tick, idle until
 * the HUD is initialized, works out what can be claimed, stores that in flags and refreshes the
 * age-up deal's countdown. UpdateClaimSigns reads those flags and makes the matching sign jump.
 * The season button, the special deal's timer, the crest and the crown sale have separate
 * refreshes of their own. Several methods remember the last value they handled, so that text,
 * tweens and sprites are redone on a change and not on every call.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/WarSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/Tween.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/CrownSaleInfoConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/store/VipBonusConfig.h"
#include "liveops/store/VipData.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "social/war/WarSeasonButtonConfig.h"
#include "social/war/windows/WarSeasonButton.h"
#include "ui/hud/HudWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"

// The HUD's temporary elements: stars and gifts to claim, deals and sales, the alliance's crest.
namespace game {
namespace {

// True every ten seconds.
bool IsClaimSignDue(double& lastTime) {
    // A true answer also moves the caller's time forward, so ask this last in a chain of
    // conditions. With a last time of 100, a call at 109.9 is false, one at 110 is true, and the
    // next can be true at 120.
    constexpr double SECONDS_BETWEEN = 10;
    const double now = Main::getUnwarpedTime();
    if (now - lastTime < SECONDS_BETWEEN) return false;
    lastTime = now;
    return true;
}

void Jump(engine::SceneObject& sign) {
    engine::Tween::Scale(&sign, {1.3f, 1.3f, 1}, 0.15f).Then(engine::Tween::Scale(&sign, {1, 1, 1}, 0.3f));
}

// The loops run until this is called with false. Stopping a tween leaves the label at whatever
// point it had reached, hence the reset of scale and colour.
void SetPulsing(engine::Label& label, bool pulses) {
    constexpr float SECONDS = 0.5f;
    constexpr engine::Color GOLDEN{1, 0.82f, 0.23f, 1};
    engine::SceneObject& object = label.Object();
    if (pulses) {
        engine::Tween::Scale(&object, {1.15f, 1.15f, 1}, SECONDS).Loop(-1, true);
        engine::Tween::Tint(&object, GOLDEN, SECONDS).Loop(-1, true);
    } else {
        engine::Tween::StopAll(&object);
        object.SetLocalScale(1);
        label.SetColor({});
    }
}

// The text is made only when it may differ from the one for `lastSeconds`.
void ShowTimeLeft(engine::Label& label, double left, int64_t& lastSeconds) {
    // Fractions are dropped before comparing: 59.9 and 59.2 both count as 59. The new value is
    // stored even when the text is left alone.
    const auto seconds = static_cast<int64_t>(left);
    if (UIMarkup::HasTimeChangedEnoughToUpdateString(std::exchange(lastSeconds, seconds), seconds))
        label.SetText(UIMarkup::GetTimeString(left));
}

}  // namespace

void HudWinController::UpdateVictoryStarDisplay() {
    const PlayerModel* player = Main::pm();
    const bool isShown = player && !player->IsStarBonusOnCooldown();
    // The container's own visibility depends on the player's age, so only its children are switched here.
    for (int i = 0; i < victoryStarContainer->ChildCount(); ++i) victoryStarContainer->Child(i)->SetActive(isShown);
    // Being hidden rules out being claimable, so the pulse also stops when the cooldown begins or
    // the player is gone.
    const bool isClaimable = isShown && player->CanClaimStarBonus();
    // Runs on each fixed tick, so the old value is compared first and the tweens are started or
    // stopped once per change. It stands before the return below, or a label that gets hidden
    // would keep its pulse.
    if (std::exchange(isVictoryStarClaimable, isClaimable) != isClaimable) SetPulsing(*victoryStarsLabel, isClaimable);
    if (!isShown) return;
    const int32_t most = player->GetStarBonusMax();
    // Progress beyond the goal is capped: 7 of 5 is shown as "5/5".
    victoryStarsLabel->SetText(std::to_string(std::min(player->GetStarBonusProgress(), most)) + "/" +
                               std::to_string(most));
}

void HudWinController::UpdateVipDisplay() {
    const PlayerModel* player = Main::pm();
    // Needs a visible button and a VIP level above zero, and then one of two reasons: the
    // introduction hasn't been counted yet, or the store hasn't been looked at since its last
    // refresh. UpdateClaimSigns acts on the result.
    isVipClaimable =
        player && vipButton->IsActiveSelf() && VipBonusConfig::CurrentLevel() > 0 &&
        (player->GetTotalStat(TagEnum::STAT_FTUE_VIP_INTRO) < 1 || !VipData::HasSeenVipStoreSinceLastRefresh());
}

void HudWinController::FixedUpdate() {
    if (!m_initialized) return;
    UpdateVictoryStarDisplay();
    UpdateVipDisplay();
    const bool hasDeal = PromoConfig::IsAgeUpDealActive();
    ageUpDealTimerLabel->Object().SetActive(hasDeal);
    // UpdateAgeUpDealTimer reads the deal's config without a null check, so it must be called only
    // while the deal is active.
    if (hasDeal) UpdateAgeUpDealTimer();
}

void HudWinController::UpdateAgeUpDealTimer() {
    // The difference of the two dates is converted to seconds as a double: a deal that ends in a
    // minute and a half gives 90.0.
    const std::chrono::duration<double> left =
        Main::gameConfig().ageUpDealConfig->endDate - Main::GetUnwarpedDateTime();
    ShowTimeLeft(*ageUpDealTimerLabel, left.count(), m_lastAgeUpDealSeconds);
}

void HudWinController::UpdateWarSeasonButton() {
    const auto& season = GlobalVars::WarSeasonButtonConfig;
    // Without an enabled season the button is left as it is, neither shown nor hidden.
    if (!season || !season->enabled) return;
    auto& button = *warSeasonButton->GetComponent<WarSeasonButton>();
    button.SetActive(season->ShouldShowButton());
    button.PlayPingAnim();
}

void HudWinController::UpdateClaimSigns() {
    // The clock is asked last because a true answer restarts the ten seconds. Asked first, it
    // would use up a turn while the star is hidden or not claimable.
    if (isVictoryStarClaimable && victoryStarContainer->IsActive() && IsClaimSignDue(previousVictoryStarPingFireTime)) {
        Jump(victoryStarSprite->Object());
        AudioMgr::Play(TagEnum::quest_claimable);
    }
    // This sign has its own clock, so it doesn't wait for the star's, and it makes no sound.
    if (isVipClaimable && IsClaimSignDue(previousVipPingFireTime)) Jump(*vipButton);
}

void HudWinController::UpdateDealTimer() {
    if (!specialDealTimer->Object().IsActive()) return;
    const double left = Main::pm()->GetSpecialDealExpireTime() - Main::getUnwarpedTime();
    ShowTimeLeft(*specialDealTimer, left, m_lastRewardTimerSeconds);
}

void HudWinController::UpdateCrest() {
    const int32_t alliance = Main::pm()->GetClanId2();
    // The sprite is looked up again only when the alliance's id differs from the one seen at the
    // previous call.
    if (std::exchange(m_cachedAlliance, alliance) == alliance) return;
    Extensions::SetUISpriteNameUsingXmlId(worldWarSprite, Main::pm()->GetAllianceCrestSprite(), true);
}

void HudWinController::CheckForCrownSale() {
    const auto& sale = Main::gameConfig().crownSaleInfoConfig;
    // A missing config counts as no sale, and both signs are then switched off.
    const bool isSeen = GlobalVars::crownSaleActive && sale && sale->CanSeeCrownInfoSale();
    crownSaleGlow->SetActive(isSeen);
    crownSalePlus->SetActive(isSeen);
}

}  // namespace game
