#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/io/JsonValue.h"
#include "social/alliance/AlliancePlayerModel.h"
#include "social/alliance/AllianceRecord.h"
#include "social/assistance/AllianceRequestsModel.h"
#include "social/laws/AllianceResearchModel.h"

namespace game {

class PlayerModel;
enum class TagEnum : uint16_t;

// The alliance of one player.
class AllianceModel {
  public:
    explicit AllianceModel(PlayerModel& owner) : ResearchData(owner), RequestData(owner), m_owner(owner) {}

    std::optional<Clan2> SharedData;  // none while no alliance is loaded
    AllianceResearchModel ResearchData;
    AllianceRequestsModel RequestData;
    AlliancePlayerModel PlayerData;

    // What the alliance's levels have added to the player's stats.
    struct AddedPerk {
        int32_t level;
        TagEnum stat;
        int32_t amount;
    };
    std::vector<AddedPerk> AddedPerks;

    // Reads a sync reply. An allianceId of -1 means that the player is in no alliance.
    void LoadData(const JsonValue& reply, int32_t allianceId, bool isFirstSync);
    bool IsPlayerCurrentAllianceLoaded() const;
    JsonValue GetLawDataForReplay() const { return ResearchData.GetLawDataForReplay(); }
    void PrepLawDataForReplay(const JsonValue& laws) { ResearchData.LoadLawsForReplay(laws); }

  private:
    PlayerModel& m_owner;
};

}  // namespace game
