#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "config/tags/ResourceEnum.h"
#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// A row of the daily price list: what contributions of that number, counted from 1, and later ones of the day cost.
struct ContributionCostConfig {
    uint16_t ContributionNum = 0;
    uint16_t Amount = 0;  // crowns; else hundredths of a percent of the age's reference amount
    std::array<std::optional<int32_t>, 3> m_overrideAmounts;  // by ResourceEnum
    bool IsGemCost = false;

    static std::vector<ContributionCostConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static ContributionCostConfig GetByXml(const BXmlNode& node);
    int32_t GetAmountOrOverrideAmount(ResourceEnum type) const;
};

// A multiplier that a contribution can roll: it is worth that many points.
struct ContributionMultiplierConfig {
    uint16_t Amount = 0;
    uint32_t PercentChance = 0;  // its weight

    static std::vector<ContributionMultiplierConfig> GetManyByXml(const BXmlNodeIterator& nodes, uint32_t& sumWeights);
    static ContributionMultiplierConfig GetByXml(const BXmlNode& node);
};

// The multipliers of one level of the parliament.
struct ContributionMultiplierParliamentLevel {
    static constexpr size_t MOST = 5;
    using Modifiers = std::array<int32_t, MOST>;  // added to the weights

    std::vector<ContributionMultiplierConfig> m_multipliers;
    uint32_t SumWeights = 0;

    static std::vector<ContributionMultiplierParliamentLevel> GetManyByXml(const BXmlNodeIterator& nodes);
    static ContributionMultiplierParliamentLevel GetByXml(const BXmlNode& node);
    const std::vector<ContributionMultiplierConfig>& GetMultiplierConfigs() const { return m_multipliers; }

    // Technologies move weight from the first multiplier to the fourth and the fifth.
    static Modifiers GetModifiers(int32_t fourthBonus, int32_t fifthBonus);
    // Returns the multiplier for a roll below SumWeights. A roll behind the last one gives 1 and the index 0.
    uint16_t Pick(uint32_t roll, const Modifiers& modifiers, int32_t& index) const;
    // The stat that replaces the multiplier at this index while it is above 0. The first has none.
    static TagEnum GetReplacement(size_t index);
};

// What it costs to help with another member's job.
struct AllianceSpeedupAssistCostConfig {
    int32_t m_amount = 0;  // for each whole five minutes
    ResourceEnum Resource = ResourceEnum::NONE;

    static std::vector<AllianceSpeedupAssistCostConfig> GetManyByXml(const BXmlNodeIterator& nodes);  // by ResourceEnum
    int32_t GetCost(int32_t playerAge, int32_t seconds) const;
};

}  // namespace game
