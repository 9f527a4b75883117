/*
 * Answers questions about the player's login passes, hands out the ids of finished ones in turn,
 * and keeps the time window that begins with the first video tip. The passes are held in one
 * dictionary by id, and the lists built from it carry borrowed pointers or copied ids. Claim times
 * from the server are applied to the pass with the same id, and the next claim time is worked out
 * anew on each call.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "config/settings/VideoSettings.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "liveops/events/passes/DailyLoginBonusData.h"
#include "player/server/ServerModel.h"

// Treasure passes, tips on videos, and the first emissary's reward.
namespace game {

std::vector<std::string> ServerModel::GetDailyLoginBonusIds() const {
    std::vector<std::string> ids;
    for (const auto& [id, bonus] : m_dailyLoginBonuses) ids.push_back(id);
    return ids;
}

// The pointer is borrowed, so don't keep it past a load that clears or replaces passes. A miss is
// logged as an error.
DailyLoginBonusData* ServerModel::GetDailyLoginBonus(const std::string& id) {
    const auto* bonus = m_dailyLoginBonuses.Find(id);
    if (!bonus) DBG::Log("Could not find daily login bonus with id {0}", DBG::ERROR, DBG::Player, id);
    return bonus ? bonus->get() : nullptr;
}

std::vector<const DailyLoginBonusData*> ServerModel::GetPrioritizedListOfDailyLoginBonus() const {
    std::vector<const DailyLoginBonusData*> bonuses;
    for (const auto& [id, bonus] : m_dailyLoginBonuses) bonuses.push_back(bonus.get());
    // The lowest number comes first: of priorities 3, 1 and 2, the pass with 1 leads. Equal ones
    // keep the dictionary's order.
    std::ranges::stable_sort(bonuses, {}, &DailyLoginBonusData::priority);
    return bonuses;
}

const DailyLoginBonusData* ServerModel::GetHighestPriorityDailyLoginBonus() const {
    const auto bonuses = GetPrioritizedListOfDailyLoginBonus();
    return bonuses.empty() ? nullptr : bonuses.front();
}

std::optional<std::string> ServerModel::GetNextFinishedDailyLoginBonus() {
    if (m_finishedDailyLoginBonuses.empty()) return std::nullopt;
    std::string id = std::move(m_finishedDailyLoginBonuses.front());
    m_finishedDailyLoginBonuses.pop_front();
    return id;
}

void ServerModel::UpdateDailyLoginClaimTimeFromServer(const JsonValue& record) {
    // Leaving early when no pass is held avoids a logged error for the record.
    if (!HasDailyLoginBonus() || !record.Has("id")) return;
    if (DailyLoginBonusData* bonus = GetDailyLoginBonus(record["id"].ToText()))
        bonus->UpdateClaimTimeFromServer(record);
}

void ServerModel::UpdateAllDailyLoginClaimTimesFromServer(const JsonValue& data) {
    const std::string* text = data["daily_login_bonuses"].AsText();
    if (!text) return;
    const JsonValue records = Util::JsonDeserialize(*text);
    for (const JsonValue& record : records.Items()) UpdateDailyLoginClaimTimeFromServer(record);
}

DateTime ServerModel::GetDailyLoginBonusNextClaimTime() const {
    // Without passes the answer is one second before the epoch, which is in the past, and not the
    // far future that the loop starts from.
    if (!HasDailyLoginBonus()) return FromEpochMilliseconds(-1000);
    DateTime next = DateTime::max();
    for (const auto& [id, bonus] : m_dailyLoginBonuses) next = std::min(next, bonus->nextClaimTime);
    return next;
}

bool ServerModel::CanShowVideoTip() const {
    return m_videoTipSeenCount < GlobalVars::VideoTipSeenLimit;
}

bool ServerModel::InRangeOfFirstVideoTip() const {
    const double range = GlobalVars::VideoTipFirstWatchExpiration * 1000.0;  // seconds, as players know it
    // Both times are in milliseconds: with an expiration of 60 and a first tip at 100000, this
    // holds until just before 160000.
    return Main::getUnwarpedTime() - static_cast<double>(m_firstVideoTipTimeStamp) < range;
}

void ServerModel::SetFirstTipTimeStamp(double time) {
    // A stamp still in range is kept, so later tips don't prolong the window.
    if (!InRangeOfFirstVideoTip()) m_firstVideoTipTimeStamp = engine::RoundTowardZero<int64_t>(time);
}

std::vector<std::string> ServerModel::GetAvailableFTUEEmissaryRewardIDs() const {
    std::vector<std::string> ids;
    for (const JsonValue& drop : m_availableFTUEEmissaryRewardData["drops"].Items()) ids.push_back(drop["id"].ToText());
    return ids;
}

}  // namespace game
