#include "app/Main.h"
#include "config/GlobalVars.h"
#include "player/PlayerModel.h"
#include "progression/RailsMgr.h"

// Progress that others ask for, live events and offers.
namespace game {

void PlayerModel::UpdateLifetimeQuestStat(TagEnum stat, int32_t amount) {
    ClientModel::UpdateLifetimeQuestStat(stat, amount);
    sm.UpdateEventProgress(stat, amount);
}

void PlayerModel::UpdateEventProgress(TagEnum stat, int32_t amount, bool updateLifetimeStat) {
    if (stat == TagEnum::NULL_TAG) return;
    if (updateLifetimeStat && Main::ShouldSaveInBattle()) {
        ClientModel::UpdateLifetimeQuestStat(stat, amount);
        Main::SavePlayerModel();
    }
    sm.UpdateEventProgress(stat, amount);
}

void PlayerModel::ClearEventAndProgress() {
    GlobalVars::EventId = GlobalVars::EventInfoHash = "0";
    PENDING("live events: the event's definition and the offer of its pass");
    sm.ClearEventData();
}

bool PlayerModel::ShouldShowEventPassPip() const {
    return Main::getUnwarpedTime() >= m_eventPassPipLastSeenTime + GlobalVars::EventPassRewardNotifCooldownInSec;
}

bool PlayerModel::HasSeenCurrentTravelingMerchant() const {
    return !GlobalVars::TravelingMerchantIsActive ||
           m_lastTravelingMerchantHashSeen == GlobalVars::TravelingMerchantHash;
}

void PlayerModel::StartFtueOnce(TagEnum milestone, std::string_view rail) {
    if (GetTotalStat(milestone) >= 1 || !RailsMgr::RailId().empty()) return;
    RailsMgr::Go(rail);
    SimAdd(milestone, 1);
    Main::SavePlayerModel();
}

void PlayerModel::DoGloryFtue(std::string_view rail) {
    PENDING("world war and retraining: not while their windows are open");
    if (!GlobalVars::PendingRetrainWin) StartFtueOnce(TagEnum::STAT_FTUE_GLORY, rail);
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

int32_t PlayerModel::GetSpeedupVideosRemaining() const {
    return GlobalVars::VideoRewardSpeedUpWatchAmount - m_speedupVideosWatched;
}

}  // namespace game
