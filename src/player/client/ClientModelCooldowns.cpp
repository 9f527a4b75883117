/*
 * Tracks the waits that limit videos, daily events, craft discounts, replay shares, challenges and
 * layout edits. The waits on the real clock store the moment at which they end, and IsAhead tests
 * that moment. The three CanWatch methods also begin a new period when the old one has ended, so
 * they change and save the player, while the matching OnCooldown methods only read. The replay,
 * challenge and layout methods instead store when something happened and work out the seconds left
 * from configured minutes.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/ReplaySettings.h"
#include "config/settings/VideoSettings.h"
#include "player/PlayerModel.h"

// Cooldowns. Videos and discounts use the real clock, the others use game time.
namespace game {

namespace {

constexpr double MINUTE = 60;

// The comparison is strict: at the exact end the wait is already over, and a field still at 0
// counts as ended.
bool IsAhead(double time) {
    return Main::getUnwarpedTime() < time;
}

// Both references are fields of the player, one pair for each kind of video. With a limit of 3, 3
// watched and a reset time of 1000, a call at 999 returns false. At 1000 it sets the count to 0
// and the reset time to 1000 + window, and returns true. Watching is not counted here.
bool CanWatchOneMore(double& resetTime, int32_t& watched, double window, int32_t limit) {
    if (!IsAhead(resetTime)) {
        resetTime = Main::getUnwarpedTime() + window;
        watched = 0;
        Main::SavePlayerModel();  // the period has begun, whether a video follows or not
    }
    return watched < limit;
}

}  // namespace

int32_t ClientModel::GetStarBonusMax() const {
    return GlobalVars::maxVictoryStarBonus - GetTotalStat(TagEnum::TECH_SPOILS_VICTORY_CHEST_STARS_BONUS);
}

// A bonus that can be claimed is not on cooldown, even if its reset time is still ahead.
bool ClientModel::IsStarBonusOnCooldown() const {
    return !CanClaimStarBonus() && Main::getTime() < starBonusResetTime;
}

bool ClientModel::AreVideosOnCooldown() const {
    return IsAhead(GetVideosWatchedResetTime());
}
bool ClientModel::AreRetrainVideosOnCooldown() const {
    return IsAhead(m_retrainVideoResetTime);
}
bool ClientModel::AreSpeedupVideosOnCooldown() const {
    return IsAhead(m_speedupVideoResetTime);
}
bool ClientModel::AreArtifactVideosOnCooldown() const {
    return IsAhead(m_artifactVideoResetTime);
}

bool ClientModel::CanWatchRetrainVideo() {
    return CanWatchOneMore(m_retrainVideoResetTime, m_retrainVideosWatched, GlobalVars::RetrainVideoResetDuration,
                           GlobalVars::MaxRetrainVideoViews);
}

bool ClientModel::CanWatchSpeedupVideo() {
    return CanWatchOneMore(m_speedupVideoResetTime, m_speedupVideosWatched, GlobalVars::VideoRewardSpeedUpRefreshTime,
                           GlobalVars::VideoRewardSpeedUpWatchAmount);
}

bool ClientModel::CanWatchArtifactVideo() {
    // The limit is worked out at each call, so a stat gained in the middle of a period raises it
    // at once.
    return CanWatchOneMore(
        m_artifactVideoResetTime, m_artifactVideosWatched, GlobalVars::VideoRewardArtifactRefreshTime,
        GlobalVars::VideoRewardArtifactWatchAmount + GetTotalStat(TagEnum::TECH_ARTIFACT_AD_CRAFT_AMOUNT));
}

bool ClientModel::IsSendAdDailyEventOnCooldown() const {
    return IsAhead(m_adDailyEventResetTime);
}

bool ClientModel::CanSendAdDailyEvent() {
    constexpr int64_t DAY = 86400;
    if (IsSendAdDailyEventOnCooldown()) return !m_hasSentAdDailyEvent;
    // Whole division drops the time of day. At 200000 today is 2, so with an offset of 0 the next
    // reset is 3 * 86400 = 259200.
    const auto today = static_cast<int64_t>(Main::getUnwarpedTime()) / DAY;
    m_adDailyEventResetTime = static_cast<double>((today + 1) * DAY + GlobalVars::AdDailyEventResetOffset);
    m_hasSentAdDailyEvent = false;
    return true;
}

void ClientModel::ClearDailyEventsGhostBarPopupTimeStamp() {
    m_showedEventGhostBarPopupTimeStamp = 0;
    Main::SavePlayerModel();
}

bool ClientModel::IsArtifactSingleCraftDiscountOnCooldown() const {
    return IsAhead(static_cast<double>(m_artifactSingleDiscountResetTime));
}
bool ClientModel::IsArtifactMultiCraftDiscountOnCooldown() const {
    return IsAhead(static_cast<double>(m_artifactMultiDiscountResetTime));
}

void ClientModel::SetReplayShareTime() {
    m_replayShareTime = Main::getTime();
}
// Zero or less means that the wait is over. With 5 minutes, a share at 1000 leaves 1000 + 300 -
// 1100 = 200 seconds at 1100.
double ClientModel::ReplayShareCooldownRemaining() const {
    return m_replayShareTime + GlobalVars::ReplayShareCooldownMinutes * MINUTE - Main::getTime();
}

void ClientModel::SetChallengeRequestTime() {
    m_challengeRequestTime = Main::getTime();
}
double ClientModel::ChallengeRequestCooldownRemaining() const {
    return m_challengeRequestTime + GlobalVars::ChallengeRequestCooldownMinutes * MINUTE - Main::getTime();
}

// Layouts that the configuration has added since the player was loaded count as never edited.
void ClientModel::SetMapEditTime(int32_t layout) {
    // The range is checked before the cast, which would turn a negative index into a huge one. An
    // unknown layout is ignored.
    if (layout >= 0 && layout < std::ssize(m_mapEditTimes))
        m_mapEditTimes[static_cast<size_t>(layout)] = Main::getTime();
}
double ClientModel::MapEditCooldownRemaining(int32_t layout) const {
    const bool isKnown = layout >= 0 && layout < std::ssize(m_mapEditTimes);
    const double edited = isKnown ? m_mapEditTimes[static_cast<size_t>(layout)] : 0;
    return edited + GlobalVars::MapEditChallengeCooldownMinutes * MINUTE - Main::getTime();
}

}  // namespace game
