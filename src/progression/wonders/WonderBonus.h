#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
class PlayerModel;

// The chest that a wonder hands out.
struct WonderChest {
    LocID boxTitleID{};
    std::string boxBaseSprite, boxTopOpen, boxTopClosed;
    std::string lootTable;                     // for every age; if empty, that of the age
    std::vector<std::string> lootTablesByAge;  // the first one is that of the first age

    static WonderChest GetByXml(const BXmlNode& node);
    std::string GetBoxTitle() const;
    const std::string& GetLootTable(int32_t age) const;  // empty: none
};

// One power of a wonder. Powers of the same kind share a list in WonderHelperConfig.
struct WonderBonus {
    TagEnum bonusType{};  // the kind of power
    TagEnum key{};        // what it acts on: a resource, a stat, a tactic, an item
    int32_t amount = 0;
    std::vector<int32_t> amountsByAge;  // 0: amount holds
    TagEnum rewardType{};
    LocID descriptionID{}, infoTextOverrideID{};
    std::string infoSprite;
    bool isMax = false;       // of a stat of the wonder: its maximum
    bool isPercent = true;    // shown as a percentage
    TagEnum techBonusType{};  // the technology's stat that raises the amount
    int32_t techBonusAmount = 0;
    bool techBonusIsMultiplier = false;    // by so many percent
    int32_t cooldownOverride = 0;          // seconds; 0: that of all wonders
    int32_t level = 0;                     // of an item
    float bonusMultiplier = 0;             // of the wonder's boosts, while the temporary boost lasts
    int32_t rewardMin = 0, rewardMax = 0;  // of a random reward; the upper end is excluded
    WonderChest wonderChest;

    static WonderBonus GetByXml(const BXmlNode& node);

    int32_t GetAmount() const { return amount; }
    int32_t GetTechBonusAmount() const { return techBonusAmount; }
    bool HasRandomReward() const { return rewardMin != 0 && rewardMax != 0; }
    int32_t GetAmountWithTechModifier(const PlayerModel& player) const;
    int32_t GetAmountOfModifier(const PlayerModel& player) const;  // the technology's share of it
    bool HasTechModifier(const PlayerModel& player) const;

  private:
    int32_t GetAmountOfAge(const PlayerModel& player) const;
    bool IsRaisedByTech(const PlayerModel& player) const;
};

}  // namespace game
