/*
 * Keeps the player's rank, request cooldowns and research contributions in step with the server,
 * and raises events as they change. Cooldown ends are absolute seconds on the clock of
 * Main::getUnwarpedTime, set either by a reply or by StartRequestCooldown. OnUpdate then announces
 * each type that can be requested again, once per cooldown.
 */
#include "social/alliance/AlliancePlayerModel.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

#include "app/Main.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "social/alliance/AllianceEvents.h"

namespace game {
namespace {

// Lower case, because reply keys are lowered before the search. A name's position is used as the
// index into the cooldown arrays, so the order must match SpeedupType.
constexpr std::string_view SPEEDUP_TYPE_NAMES[] = {"building", "library", "university"};

size_t IndexOf(AlliancePlayerModel::SpeedupType type) {
    return static_cast<size_t>(type);
}

}  // namespace

void AlliancePlayerModel::SetRank(AllianceRank rank) {
    // The new rank is stored before the event is raised, so handlers that call Rank() see it. The
    // event is also raised when the rank is the same as before.
    const AllianceRank before = std::exchange(m_rank, rank);
    AllianceRankChanged(before, rank);
}

void AlliancePlayerModel::LoadData(const JsonValue& reply, bool isFirstSync) {
    // A missing or unknown rank leaves the present one in place, and no event is raised.
    if (const auto rank = ToAllianceRank(reply["allianceRank"].ToInt(-1))) SetRank(*rank);
    WarPreference = reply["warPreference"].ToBool(WarPreference);
    for (const auto& [name, end] : reply["allianceSpeedupCooldowns"].Entries()) {
        const auto found = std::ranges::find(SPEEDUP_TYPE_NAMES, ToLowerLetters(name));
        if (found == std::end(SPEEDUP_TYPE_NAMES)) {
            DBG::Log("[AlliancePlayerModel] Found alliance speedup cooldown for unknown speedup type. Skipping...",
                     DBG::WARN, DBG::Player);
            continue;
        }
        const auto type = static_cast<size_t>(found - std::begin(SPEEDUP_TYPE_NAMES));
        const double seconds = end.ToDouble() / 1000;
        // Ends that differ by a second or less count as the same cooldown. With 1000 stored, a
        // reply of 1000500 ms is 1000.5 s and is skipped, so a cooldown that was already announced
        // isn't announced again.
        if (std::abs(seconds - m_cooldownEnds[type]) <= 1) continue;
        m_cooldownEnds[type] = seconds;
        m_isAnnounced[type] = false;
    }
    LoadContributionData(reply, isFirstSync, false);
}

void AlliancePlayerModel::LoadContributionData(const JsonValue& reply, bool isFirstSync, bool rollback) {
    const std::string* text = reply["contributions"].AsText();
    const JsonValue contributions = text ? Util::JsonDeserialize(*text) : JsonValue();
    if (!contributions.IsMap()) return;
    if (const int32_t seed = contributions["seed"].ToInt(m_multiplierSeed); seed != m_multiplierSeed) {
        m_multiplierSeed = seed;
        rollback = true;
    }
    const int32_t count = contributions["numberOfContributions"].ToInt();
    const int32_t points = contributions["contributionAmount"].ToInt();
    // Without a rollback both numbers must have grown: with 5 contributions and 200 points stored,
    // a reply of 6 and 200 changes nothing.
    if (rollback || (count > m_contributions && points > m_pointsContributed))
        SetResearchContributionStats(count, points, isFirstSync);
}

void AlliancePlayerModel::SetResearchContributionStats(int32_t count, int32_t points, bool isFirstSync) {
    if (count == m_contributions && points == m_pointsContributed) return;
    m_contributions = count;
    m_pointsContributed = points;
    // The numbers are stored in any case; only the event is held back during the first sync or
    // away from the peaceful home.
    if (!isFirstSync && Main::IsAtPeacefulHome()) ResearchContributionsUpdated(count, points);
}

bool AlliancePlayerModel::IsValid(SpeedupType type, const char* warning) {
    // Guards the array accesses of the cooldown methods. A negative value becomes a huge size_t,
    // so one comparison covers both ends of the range.
    if (IndexOf(type) < TYPES) return true;
    DBG::Log(warning, DBG::WARN, DBG::Player, static_cast<int>(type));
    return false;
}

void AlliancePlayerModel::StartRequestCooldown(SpeedupType type, double seconds) {
    if (!IsValid(type, "[AlliancePlayerModel] Unable to set cooldown for speedup request type: {0}")) return;
    m_cooldownEnds[IndexOf(type)] = Main::getUnwarpedTime() + seconds;
    m_isAnnounced[IndexOf(type)] = false;
}

double AlliancePlayerModel::GetRequestCooldownTimeRemaining(SpeedupType type) const {
    if (!IsValid(type, "[AlliancePlayerModel] Unable to get cooldown time remaining for speedup request type: {0}"))
        return 0;
    // An end of 1000 at time 940 leaves 60 seconds; at 1010 the difference is negative and becomes
    // 0.
    return std::max(m_cooldownEnds[IndexOf(type)] - Main::getUnwarpedTime(), 0.0);
}

bool AlliancePlayerModel::IsRequestCooldownActive(SpeedupType type) const {
    return IsValid(type, "[AlliancePlayerModel] Unable to get cooldown expiry for speedup request type: {0}") &&
           m_cooldownEnds[IndexOf(type)] > Main::getUnwarpedTime();
}

void AlliancePlayerModel::OnUpdate() {
    for (size_t i = 0; i < TYPES; ++i) {
        const auto type = static_cast<SpeedupType>(i);
        // The flag keeps the event from being raised every frame. It starts out false, so a type
        // that can be requested from the start is announced once too.
        if (m_isAnnounced[i] || !AllianceSpeedupRequestUtility::CanRequestForType(type)) continue;
        AllianceEvents::SpeedUpCooldownFinished(type);
        m_isAnnounced[i] = true;
    }
}

}  // namespace game
