/*
 * Fills the invitation and the report on the alliance's laws from server replies, and decides
 * whether their windows may be shown. The two Load methods copy what they need out of the JSON.
 * The CanShow methods then combine that data with the seen flags, settings and the player's
 * present state. Nothing here opens a window.
 */
#include "social/alliance/DailyAllianceModel.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceModel.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"

namespace game {
namespace {

bool HasBuiltParliament() {
    const auto parliament = TagQuery::First(TagEnum::parliament);
    return parliament && parliament->IsConstructed();
}

}  // namespace

void DailyAllianceModel::Load(const JsonValue& reply, bool) {
    // A reply without an invitation keeps the previous one. emplace() starts from a fresh record,
    // so no field of the old alliance survives in the new one.
    if (reply["dailyAlliance"].IsMap()) inviteClan.emplace().LoadData(reply["dailyAlliance"]);
    m_hasJoinedAlliance = reply["hasJoinedAlliance"].ToBool(m_hasJoinedAlliance);
}

bool DailyAllianceModel::CanShowDailyWin() const {
    return isInviting && !hasSeenWindow && inviteClan && !Main::pm()->IsInAlliance() && Util::HasRepairedAllianceGate();
}

void DailyAllianceModel::DisplayReceiveCrownMessage() const {
    if (!m_hasJoinedAlliance) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("crown_wait_message"));
}

// The report is JSON text inside the JSON reply, so it is parsed a second time. An empty report
// returns before the clear and leaves the old entries.
void AllianceDailyReportModel::Load(const JsonValue& reply, bool isFirstSync) {
    if (!isFirstSync || !GlobalVars::EnableAllianceLaws || !reply["dailyReport"].IsText()) return;
    const JsonValue report = Util::JsonDeserialize(*reply["dailyReport"].AsText());
    if (report["dailyReport"].Items().empty()) return;
    Entries.clear();
    for (const JsonValue& entry : report["dailyReport"].Items())
        Entries.push_back({.Name = Util::Base64Decode(entry["name"].ToText()),
                           .Rank = ParseAllianceRank(entry["rank"].ToText()).value_or(AllianceRank::ALLY),
                           .Score = entry["score"].ToInt(),
                           .UserId = entry["userID"].ToInt(-1)});
}

bool AllianceDailyReportModel::CanShowDailyReportWin() const {
    // The first entry is the best, so a score of 0 there means that nobody contributed.
    // HasEntries() must precede front().
    return GlobalVars::EnableAllianceLaws && !hasSeenWindow && HasEntries() && Entries.front().Score > 0 &&
           HasBuiltParliament();
}

bool AllianceDailyReportModel::CanShowGuitarPick() const {
    const PlayerModel& player = *Main::pm();
    return GlobalVars::EnableAllianceLaws && !hasSeenGuitarPick && player.am.IsPlayerCurrentAllianceLoaded() &&
           player.am.PlayerData.ResearchNumContributions() == 0 &&
           player.GetTotalStat(TagEnum::STAT_FTUE_ALLIANCE_LAWS_FINISHED) > 0;
}

int32_t AllianceDailyReportModel::GetRankNum(int32_t playerId, int32_t count) const {
    // With 4 entries, a count of 10 searches 4 and a negative count none. A player in third place
    // gives 2, but -1 if count is 2.
    const auto end = Entries.begin() + std::clamp<ptrdiff_t>(count, 0, std::ssize(Entries));
    const auto found =
        std::find_if(Entries.begin(), end, [playerId](const auto& entry) { return entry.UserId == playerId; });
    return found == end ? -1 : static_cast<int32_t>(found - Entries.begin());
}

}  // namespace game
