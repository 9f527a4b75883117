#pragma once

#include <cstdint>
#include <vector>

namespace game {

struct BXmlNodeIterator;
struct PromoConfig;
class EntityController;

// An offer that is bought once and then pays crowns at each new age: a table by age. The offer itself is a sale
// (PromoConfig::IsAdvancementRewards), for players of one age.
struct AdvancementRewardsConfig {
    struct AdvancementReward {
        int32_t age = 0;
        int32_t initial = 0;  // at the purchase in this age
        int32_t upgrade = 0;  // when the player reaches it
    };
    std::vector<AdvancementReward> rewards;  // the youngest age first

    static AdvancementRewardsConfig MakeConfig(const BXmlNodeIterator& nodes);

    static bool HasPurchasedAdvancementReward();
    static bool HasActiveAdvancementRewardsSale();  // for the player, now
    static bool IsForPlayer(const PromoConfig& offer);
    static void ShowSale();
    // 0 for an age that pays nothing, and without a table.
    static int32_t GetAgeUpBonus(int32_t age);
    static int32_t GetInitialPurchasePayout(int32_t age);
    static int32_t GetLastAvailableAge();
    // Shows the crowns that the server has paid for the new age above the emissary.
    static void HandleAdvancementRewardUpgrade(int32_t serverCrowns, EntityController& emissary);
};

}  // namespace game
