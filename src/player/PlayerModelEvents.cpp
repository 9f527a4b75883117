/*
 * Passes progress on to the client's and the server's part of the model, tracks whether the
 * current live event has been seen, and starts the introductions that run once. An event counts as
 * seen when the stored first-seen time is not before its start date, so one time stamp serves one
 * event after another. The rest works out from the configuration whether retraining is open and
 * how many videos are left.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/training/Retrain.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "config/settings/VideoSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/Math.h"
#include "liveops/events/EventConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgr.h"

// Progress that others ask for, live events, and steps that happen only once.
namespace game {

void PlayerModel::UpdateLifetimeQuestStat(TagEnum stat, int32_t amount) {
    ClientModel::UpdateLifetimeQuestStat(stat, amount);
    sm.UpdateEventProgress(stat, amount);
}

void PlayerModel::UpdateEventProgress(TagEnum stat, int32_t amount, bool updateLifetimeStat) {
    if (stat == TagEnum::NULL_TAG) return;
    // The lifetime stat is counted and saved only when saving is allowed at this point, but the
    // event's progress is passed on either way. UpdateLifetimeQuestStat above does both without
    // asking.
    if (updateLifetimeStat && Main::ShouldSaveInBattle()) {
        ClientModel::UpdateLifetimeQuestStat(stat, amount);
        Main::SavePlayerModel();
    }
    sm.UpdateEventProgress(stat, amount);
}

bool PlayerModel::HasPurchasedEventPass() const {
    return GetEventRequirementTokens().contains(EventRequirement::EVENT_PASS);
}

DateTime PlayerModel::GetEventFirstSeenTime() const {
    // The time is stored in seconds with a fraction: 12.3456 becomes 12345 milliseconds, the rest
    // being cut off.
    return FromEpochMilliseconds(engine::RoundTowardZero<int64_t>(m_eventFirstSeenTime * 1000));
}

bool PlayerModel::HasSeenCurrentEvent() const {
    const auto& event = Main::gameConfig().eventConfig;
    // An event that has not started counts as seen, so nothing is announced too early.
    return !event || !EventConfig::HasEventStarted() || event->startDate <= GetEventFirstSeenTime();
}

void PlayerModel::TrySetEventFirstSeenTime() {
    // Written only while the event is unseen, so later calls keep the first time.
    if (EventConfig::HasEventStarted() && !HasSeenCurrentEvent()) SetEventFirstSeenTime(Main::getTime());
}

void PlayerModel::ClearEventAndProgress() {
    GlobalVars::EventId = GlobalVars::EventInfoHash = "0";
    GameConfig& config = Main::gameConfig();
    config.eventConfig.reset();
    if (GlobalVars::EnableSaleSystem) config.saleConfigs.Remove(PromoWinController::EVENT_PASS_HASH);
    RemovePopupInfo(PromoWinController::EVENT_PASS_HASH);
    sm.ClearEventData();
}

bool PlayerModel::ShouldShowEventPassPip() const {
    // With a cooldown of 600 seconds, a pip last seen at 1000 comes back at 1600.
    return Main::getUnwarpedTime() >= m_eventPassPipLastSeenTime + GlobalVars::EventPassRewardNotifCooldownInSec;
}

void PlayerModel::StartFtueOnce(TagEnum milestone, std::string_view rail) {
    RailsMgr::GoOnceIfIdle(milestone, rail);
}

void PlayerModel::DoGloryFtue(std::string_view rail) {
    // While any of these holds, the milestone is not even tried, so a later call can still start
    // the introduction.
    if (!WorldWarMgr::IsDebugMode() && !WinMgr::IsActive(WindowId::RetrainArmyWin) && !GlobalVars::PendingRetrainWin)
        StartFtueOnce(TagEnum::STAT_FTUE_GLORY, rail);
}

void PlayerModel::TryPromoWinFtue() {
    StartFtueOnce(TagEnum::STAT_FTUE_PROMO_WIN, "promo_win");
}

void PlayerModel::TryShowMeWinFtue() {
    StartFtueOnce(TagEnum::STAT_FTUE_SHOW_ME_WIN, "show_me");
}

bool PlayerModel::EligibleForRetrain() const {
    return GetAge() >= GlobalVars::RetrainAge;
}

bool PlayerModel::CanRetrain() const {
    // The age is checked first; below it, neither the army nor the units are looked at.
    return EligibleForRetrain() && CheckRetrainMercArmySize() && Retrain::CanRetrainAnything();
}

int32_t PlayerModel::GetMaxDailyVideoCount() {
    return static_cast<int32_t>(Main::gameConfig().videoRewardConfigs.size());
}

int32_t PlayerModel::GetRemainingDailyVideoCount() {
    // Without a home model all videos remain. A negative count is taken as 0, so the result never
    // exceeds the maximum.
    return GetMaxDailyVideoCount() - (Main::pm() ? std::max(0, Main::pm()->GetDailyVideosCompleted()) : 0);
}

int32_t PlayerModel::GetSpeedupVideosRemaining() const {
    return GlobalVars::VideoRewardSpeedUpWatchAmount - std::max(0, m_speedupVideosWatched);
}

}  // namespace game
