#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/ResourceEnum.h"
#include "config/tags/TagEnum.h"
#include "social/laws/AllianceLaw.h"
#include "social/laws/AllianceLawLayoutConfig.h"
#include "social/laws/LawConstants.h"
#include "world/boosts/BoostEffectConfig.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

struct AllianceLawLevelConfig {
    int32_t PointCostDelta = 0;              // on top of the levels before
    std::vector<BoostEffectConfig> Effects;  // in force from this level on
    LocID m_descriptionLocId{};

    static std::vector<AllianceLawLevelConfig> GetManyByXml(const BXmlNodeIterator& nodes, LocID defaultDescription);
    static AllianceLawLevelConfig GetByXml(const BXmlNode& node, LocID defaultDescription);
    std::string GetDescription() const;
};

struct AllianceLawPrereqConfig {
    AllianceLaw LawId = AllianceLaw::NONE;
    uint8_t Level = 0;  // that the law must have reached

    static std::vector<AllianceLawPrereqConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static AllianceLawPrereqConfig GetByXml(const BXmlNode& node);
};

// A law that the members of an alliance research together, level by level. Levels count from 1, and points add up over
// all levels.
struct AllianceLawConfig {
    std::vector<AllianceLawLevelConfig> m_levels;
    LocID m_displayNameLocId{}, m_descriptionLocId{};
    std::string m_spriteId;
    ResourceEnum Resource{};  // that members contribute
    AllianceLaw LawId = AllianceLaw::NONE;
    AllianceBranch BranchId = AllianceBranch::NONE;
    std::vector<AllianceLawPrereqConfig> Prerequisites;

    static AllianceLawConfig GetByXml(const BXmlNode& node, AllianceBranch branch);

    bool IsNull() const { return m_levels.empty(); }  // the game has no such law yet
    int32_t GetMaxLevel() const { return static_cast<int32_t>(m_levels.size()); }
    std::string GetDisplayName() const;
    std::string GetDescription() const;
    const std::string& GetSpriteId() const { return m_spriteId; }
    std::string GetLevelDescription(int32_t level) const;

    // --- points
    int32_t GetLevelBasedOnTotalPoints(int64_t points) const;
    int32_t GetLevelBasedOnTotalPoints(int64_t points, bool& isMaxLevel) const;
    int32_t GetPointsUntilNextLevel(int64_t progress) const;  // 0 at the highest level
    int32_t GetCumulativePointTotalUntilThisLevel(int32_t currentLevel) const;
    int32_t GetPointTotalForThisLevel(int32_t currentLevel) const;  // of the level being worked on; -1: there is none
    int32_t GetPointsContributedToLevel(int32_t totalLawProgress, int32_t lawLevel) const;  // -1: the current level

    // --- effects
    const std::vector<BoostEffectConfig>& GetLevelEffects(int32_t level) const;  // that this very level lists
    // The effects in force: each stat has the amount of the highest level that lists it. Levels don't add up.
    std::vector<BoostEffectConfig> GetCumulativeLevelEffects(int32_t level) const;
    int32_t GetCumulativeEffectAmountAtLevel(TagEnum effectType, int32_t level) const;
    std::vector<TagEnum> GetAllLevelEffectTags() const;
};

struct BranchConfig {
    std::string SpriteId;
    LocID DisplayNameLocId{};
    AllianceBranch BranchId = AllianceBranch::NONE;
    std::vector<AllianceLaw> Laws;

    static BranchConfig GetByXml(const BXmlNode& node);
    bool IsPreview() const { return Laws.empty(); }
    std::string GetDisplayName() const;
};

// The reference amounts of an age. A contribution's price is a share of them.
struct MaxContributionConfig {
    std::array<int32_t, 3> Resources{};  // by ResourceEnum

    static MaxContributionConfig GetByXml(const BXmlNode& node);
};

struct DailyReportConfig {
    uint8_t NumPlayers = 0;  // the best contributors that the report lists

    static DailyReportConfig GetByXml(const BXmlNode& node);
};

// All laws, and what contributing to them costs and is worth. Client and server work with the same definitions.
struct AllianceLawDataConfig {
    static constexpr size_t AGES = 17;  // 0 stands for none

    std::array<MaxContributionConfig, AGES> m_maxContributions;
    std::vector<ContributionCostConfig> m_contributionCosts;
    std::vector<ContributionMultiplierParliamentLevel> m_multipliers;  // the first is level 1's
    std::array<BranchConfig, ALLIANCE_BRANCH_COUNT> m_branches;
    std::array<AllianceLawConfig, ALLIANCE_LAW_COUNT> m_laws;
    std::vector<AllianceLawLayoutConfig> m_lawLayouts;
    std::vector<AllianceSpeedupAssistCostConfig> m_speedupAssistCostConfigs;
    game::DailyReportConfig DailyReportConfig;

    static AllianceLawDataConfig GetByXml(const BXmlNode& laws, const BXmlNode& constants, const BXmlNode& layout);
    static const AllianceLawDataConfig& Current();  // of the configuration in use; without laws when it has none

    const AllianceLawConfig& GetLawConfig(AllianceLaw law) const;  // an empty one for what is no law
    const BranchConfig& GetBranchConfig(AllianceBranch branch) const;
    const AllianceLawLayoutConfig& GetLayoutConfig(AllianceBranch branch) const;
    std::vector<AllianceLaw> GetActiveLaws() const;
    int32_t GetLawBonusAtLevel(AllianceLaw law, TagEnum effectType, int32_t lawLevel) const;
    const ContributionMultiplierParliamentLevel* GetMultiplierLevel(int32_t parliamentLevel) const;  // null: none
    uint32_t GetMultiplierBucketSize(int32_t parliamentLevel) const;
    const std::vector<ContributionMultiplierConfig>* GetMultiplierConfigs(int32_t parliamentLevel) const;
    // The price of the next contribution of the day; -1 when the price list has no row for it.
    int32_t GetResearchCost(int32_t age, int32_t numContributionsToday, AllianceLaw law,
                            ResourceEnum& resourceType) const;
    const AllianceSpeedupAssistCostConfig* GetSpeedupAssistCostConfig(ResourceEnum resource) const;

  private:
    void ReadBranch(const BXmlNode& node);
    void CheckReferences() const;
};

}  // namespace game
