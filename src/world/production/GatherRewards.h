#pragma once

#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class EntityController;
struct EarnRecord;
struct InfoBarData;

// What all gathering has in common: fruit trees, mines and animals.
struct GatherRewards {
    static int PercentOf(int amount, int percent) { return static_cast<int>(int64_t{amount} * percent / 100); }
    static const char* SpriteOf(TagEnum resource);
    static InfoBarData Row(const char* subtitle, std::string title, std::string sprite);
    // What a bonus adds to an amount; no row without one.
    static void AddBonusRow(std::vector<InfoBarData>& list, const char* subtitle, int amount, int percent,
                            const char* sprite);
    static void AddTradeGoodRow(std::vector<InfoBarData>& list, const EntityController& entity, TagEnum source);
    // The percentage that the home player's technologies add for fruit trees near a mill and gold mines near a market.
    static int GetEconomicProsperityBonus(const EntityController& source);
    // Shows the amount above the entity, in another colour if it includes bonuses.
    static void ShowAmount(EntityController& entity, TagEnum resource, int amount, bool hasBonus);
    // Now and then a trade good comes with the reward.
    static void RollTradeGood(EntityController& entity, bool ignoreCap, const EarnRecord& record);
};

}  // namespace game
