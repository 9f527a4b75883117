#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/io/JsonValue.h"
#include "social/alliance/AllianceRecord.h"

namespace game {

// The daily invitation into an alliance, for players who are in none. The server picks the alliance, and pays the
// crowns for the first one that a player ever joins.
struct DailyAllianceModel {
    std::optional<Clan2> inviteClan;
    bool hasSeenWindow = false;
    static inline bool isInviting = true;  // off in scenarios, except those that test the invitation

    void Load(const JsonValue& reply, bool isFirstSync);
    bool CanShowDailyWin() const;
    bool HasInviteBonusReward() const { return !m_hasJoinedAlliance; }
    void SetHasJoinedAlliance(bool hasJoined) { m_hasJoinedAlliance = hasJoined; }
    void DisplayReceiveCrownMessage() const;
    std::string InviteClanLeaderName() const { return inviteClan ? inviteClan->leaderName : std::string(); }
    static std::string ClanLeaderLeagueBadge() { return "League_Empty"; }

  private:
    bool m_hasJoinedAlliance = false;  // ever
};

struct AllianceDailyReportEntry {
    std::string Name;
    AllianceRank Rank = AllianceRank::ALLY;
    int32_t Score = 0, UserId = -1;
};

// What the members did for the alliance's laws yesterday, the best first. It comes with the login.
struct AllianceDailyReportModel {
    bool hasSeenWindow = false, hasSeenGuitarPick = false;
    std::vector<AllianceDailyReportEntry> Entries;

    void Load(const JsonValue& reply, bool isFirstSync);
    bool CanShowDailyReportWin() const;
    bool CanShowGuitarPick() const;  // the icon over the parliament that invites to contribute
    bool HasEntries() const { return !Entries.empty(); }
    int32_t GetRankNum(int32_t playerId, int32_t count) const;  // among the first `count`, from 0 on; -1: not there
};

}  // namespace game
