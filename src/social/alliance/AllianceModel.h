#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// The alliance data that all members share.
struct Clan2 {
    int32_t clanId = -1;
    std::string clanName;
    int32_t crest = 0, level = 0;
    std::string motto, privacy;
    int32_t ratingRequirement = 0, rating = 0, memberCount = 0;
    double nextLevelPercent = 0;

    void LoadData(const JsonValue& record);
};

enum class AllianceRank : int32_t { ALLY, COUNCIL, COLEADER, LEADER };

struct AlliancePlayerModel {
    AllianceRank Rank = AllianceRank::ALLY;
    bool WarPreference = false;  // takes part in world wars

    PENDING("alliances: what comes due for a member in time");
    void OnUpdate() {}
};

struct AllianceLawModel {
    int32_t Progress = 0;  // points contributed
};

struct AllianceResearchModel {
    PENDING("alliance laws: how far each has come");
    const AllianceLawModel* GetLawModel(int /*lawId*/) const { return nullptr; }
    void LoadNonPersistentLawBonuses() {}
};

struct AllianceRequestsModel {
    PENDING("alliances: the help that members ask of each other");
    void DoInitialSync() {}
};

// The alliance of one player.
class AllianceModel {
  public:
    std::optional<Clan2> SharedData;  // none while no alliance is loaded
    AllianceResearchModel ResearchData;
    AllianceRequestsModel RequestData;
    AlliancePlayerModel PlayerData;

    void LoadData(const JsonValue& data, int32_t allianceId, bool isFirstSync);

    PENDING("alliances: laws, requests and contributions, in the server's reply too");
    void ClearRequests() {}
    JsonValue GetLawDataForReplay() const { return {}; }
    void PrepLawDataForReplay(const JsonValue&) {}
};

}  // namespace game
