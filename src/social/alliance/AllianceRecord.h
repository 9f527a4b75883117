#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/io/JsonValue.h"
#include "server/PlayerID.h"
#include "social/alliance/AllianceRank.h"
#include "social/leagues/LeagueObj.h"

namespace game {

// An alliance as every player may see it. Texts are stored as typed, and escaped only when they are sent.
struct Clan2 {
    int32_t clanId = 0, ownerId = 0;
    std::string clanName = "TestAlliance";
    int32_t crest = 0, memberCount = 0;
    std::string motto, description;
    int32_t rating = 0;             // the members' medals together
    int32_t ratingRequirement = 0;  // medals that a player needs to join
    std::string privacy = "PUBLIC", language;
    int32_t glory = 0;
    bool clean = true;
    std::string leaderName;
    LeagueObj leaderLeague;
    int32_t level = 0;
    double nextLevelPercent = 0;

    // Fields that the record lacks keep their values, except for the leader's league.
    void LoadData(const JsonValue& record);
    JsonValue GetSaveData() const;  // to found the alliance, or to change it
    std::string GetCrestSpriteId() const { return GetCrestSpriteId(crest); }
    static std::string GetCrestSpriteId(int32_t crest) { return "alliance_crest_" + std::to_string(crest); }
    std::string GetPrivacyText() const { return GetPrivacyText(privacy); }
    static std::string GetPrivacyText(const std::string& privacy);  // translated
};

struct ClanMember {
    int32_t allianceId = -1, ownerId = -1;
    PlayerID id;
    AllianceRank rank = AllianceRank::ALLY;
    int32_t xp = 0, rating = 0;
    int32_t assistGiven = 0, assistReceived = 0, lifetimeAssistGiven = 0, lifetimeAssistReceived = 0;
    bool worldWarStatus = true, worldWarPreference = true;
    int32_t league = -1, division = -1, season = -1;
    int32_t age = -1, defensiveRating = -1;
    std::string nation;
    double lastSyncTime = 0;  // milliseconds

    static ClanMember FromServer(const JsonValue& record, const Clan2& alliance);
    std::string LastSyncTimeDisplayText() const;
};

// With its members.
struct Alliance {
    Clan2 info;
    std::vector<ClanMember> members;

    static Alliance FromServer(const JsonValue& record, int32_t allianceId);
};

}  // namespace game
