#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "battle/campaign/CampaignConfig.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

// The player's progress through the single-player campaigns. Campaigns are numbered from 1 by their level entries.
// Each map that was played has a record: the best star count (STARS) and the loot that is still there.
class CampaignMgr {
  public:
    static constexpr int32_t STARS_PER_MAP = 5;

    static inline std::shared_ptr<const CampaignDotConfig> activeDot;  // from StartAttack until EndAttack

    static void Reset();           // forgets the records and the attack
    static void ResetCampaigns();  // back to the first campaign, without records

    // --- the current campaign, as of the last LoadCampaign
    static void LoadCampaign();
    static const std::vector<CampaignDotConfig>& dots() { return Loaded().campaignDots; }
    static const std::vector<CampaignEdgeConfig>& edges() { return Loaded().campaignEdges; }
    static const std::vector<DeltaConfig>& GetCampaignRewards() { return Loaded().rewards; }

    // --- the series. A level or campaign that isn't defined gives NULL_TAG, 0, null or an empty text.
    static int32_t GetNumCampaigns();
    static int32_t GetCurrentCampaignIndex() { return m_progress.m_currentCampaignIndex; }
    static const CampaignLevelConfig* TryGetCampaignLevel(int32_t level);
    static const CampaignLevelConfig* TryGetNextCampaign() {
        return TryGetCampaignLevel(GetCurrentCampaignIndex() + 1);
    }
    static TagEnum GetCampaign(int32_t level);
    static TagEnum GetCurrentCampaign() { return GetCampaign(GetCurrentCampaignIndex()); }
    static TagEnum GetNextCampaign() { return GetCampaign(GetCurrentCampaignIndex() + 1); }
    static bool HasNextCampaign() { return TryGetNextCampaign() != nullptr; }
    static bool HasPreviousCampaign() { return TryGetCampaignLevel(GetCurrentCampaignIndex() - 1) != nullptr; }
    static int32_t GetCampaignLevel(TagEnum campaign);
    static int32_t GetCampaignAgeRequirement(TagEnum campaign);
    static int32_t GetNextCampaignAgeRequirement() { return GetCampaignAgeRequirement(GetNextCampaign()); }
    static const CampaignLevelConfig* GetCampaignDotRequirement(TagEnum campaign);
    static std::string GetCampaignName(TagEnum campaign);
    static bool CanAccess(TagEnum campaign);  // the player has its age, or else has conquered its required dot

    // --- moving through it; only SetCampaign also loads
    static void AdvanceToNextCampaign();
    static void RevertToPreviousCampaign();
    static void SetCampaign(int32_t level);
    static bool ShouldAdvanceCampaign();  // from the current campaign, whose reward waits
    static void ForgetWonCampaign();      // that reward has been paid
    static bool IsCampaignFinished(TagEnum campaign);
    static bool IsCampaignFinished() { return IsCampaignFinished(GetCurrentCampaign()); }

    // --- dots and their maps
    static std::string GetMapID(TagEnum campaign, int32_t dotId);
    static std::string GetCurrentMapID();  // of the active dot; empty without one
    static bool IsConquered(int32_t dotId, TagEnum campaign);
    static bool IsConquered(int32_t dotId) { return IsConquered(dotId, GetCurrentCampaign()); }
    static bool CanBeReached(const CampaignDotConfig& dot);
    static int32_t GetStars(TagEnum campaign, int32_t dotId);
    static bool HasSavedCampaignResources(const std::string& mapId);
    static int32_t GetResourceForCampaign(const std::string& mapId, TagEnum tag);
    static void SetResourcesForCampaign(const std::string& mapId, TagCounts record);
    static int32_t GetPlayCount(const std::string& mapId);
    static void Conquer(const CampaignDotConfig& dot);  // for developers: all stars, no loot

    // --- one battle. A record replaces the stored one, but never lowers its stars.
    static void StartAttack(const CampaignDotConfig& dot);
    static void SaveResources(TagCounts resources);
    static void EndAttack(TagCounts resources);

    // --- stars and rewards
    static int32_t GetStarTallyForCampaign(TagEnum campaign);
    static int32_t GetStarGoalForCampaign(TagEnum campaign);
    static int32_t GetCampaignCrownRewards(TagEnum campaign);
    static bool HasClaimedReward(TagEnum campaign);
    static bool CanClaimReward(TagEnum campaign);
    static bool GiveCampaignRewards(TagEnum campaign);  // pays and saves; false unless it can be claimed
    static void GiveCampaignRewards();                  // of the current campaign, when the player advances

    // --- saving. A player without a save starts afresh; a damaged one is logged and changes nothing.
    static JsonValue GetSaveObject();
    static bool LoadObject(const JsonValue& saved);

    struct Progress {
        int32_t m_currentCampaignIndex = 1;
        SmallerDictionary<std::string, TagCounts> m_campaignMapResourcesEarned;
        SmallerDictionary<std::string, int32_t> m_campaignMapPlayCount;
        SmallerDictionary<TagEnum, bool> m_hasClaimedRewards;
        std::vector<TagEnum> wonCampaigns;  // their last dot was conquered, and the reward for it hasn't been paid
    };

  private:
    static const CampaignConfig& Loaded();
    static void MoveTo(int32_t level);
    static void BackFillLifetimeStats();

    static Progress m_progress;
    static inline std::shared_ptr<const CampaignConfig> m_loaded;
    static inline bool m_wasActiveDotConquered = false;  // as of the attack's start: loot saves store its stars early
};

}  // namespace game
