/*
 * Maps a resource to the stat that discounts it, and applies percentages to prices and payouts.
 */
#include "progression/museum/ArtifactPrices.h"

#include <algorithm>
#include <utility>

#include "engine/Math.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game::ArtifactPrices {

// Resources outside this table, such as gems, have no discount and give NULL_TAG.
TagEnum DiscountOf(TagEnum resource) {
    constexpr std::pair<TagEnum, TagEnum> DISCOUNTS[] = {
        {TagEnum::FOOD, TagEnum::TECH_FOOD_ARTIFACT_LEVEL_BONUS},
        {TagEnum::GOLD, TagEnum::TECH_GOLD_ARTIFACT_LEVEL_BONUS},
        {TagEnum::OIL, TagEnum::TECH_OIL_ARTIFACT_LEVEL_BONUS},
        {TagEnum::ARTIFACT_SUPPLIES, TagEnum::TECH_ARTIFACT_SUPPLIES_UNLOCK_BONUS},
        {TagEnum::ARTIFACT_UNLOCK1, TagEnum::TECH_ARTIFACT_UNLOCK1_UNLOCK_BONUS},
        {TagEnum::ARTIFACT_UNLOCK2, TagEnum::TECH_ARTIFACT_UNLOCK2_UNLOCK_BONUS},
        {TagEnum::ARTIFACT_LEVELUP1, TagEnum::TECH_BLUEPRINT_ARTIFACT_LEVEL_BONUS}};
    const auto* found = std::ranges::find(DISCOUNTS, resource, &std::pair<TagEnum, TagEnum>::first);
    return found == std::end(DISCOUNTS) ? TagEnum::NULL_TAG : found->second;
}

// The percentage is passed on negated, so a positive discount lowers the price.
int32_t LowerPrice(int32_t amount, int32_t percent) {
    return Util::ModifyByPercent(static_cast<float>(amount), static_cast<float>(-percent));
}

// The cast comes before the division, which would otherwise drop the fraction. Raising 15 by 10
// percent gives 16.5, so 16. Changing the order of the float steps could make the result differ
// from the server's.
int32_t RaiseAmount(int32_t amount, int32_t percent) {
    return engine::RoundTowardZero(static_cast<float>(percent + 100) / 100 * static_cast<float>(amount));
}

}  // namespace game::ArtifactPrices
