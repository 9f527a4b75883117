#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/SmallTypes.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

// Costs as windows write them, with colours and inline icons.
namespace Util {

std::string AmountWithIcon(int64_t amount, TagEnum resource);

// On buttons: what the player can't afford is red.
std::string GetCostButtonText(TagEnum resourceA, int resourceACost, TagEnum resourceB, int resourceBCost,
                              bool showZero);
std::string GetCostButtonText(std::span<const Cost<TagEnum>> costs, bool showZero);

// The question before a job is finished at once.
std::string GetInstantBuyoutConfirmText(TagEnum resourceA, int resourceACost, TagEnum resourceB, int resourceBCost);
std::string GetInstantBuyoutConfirmText(const SmallerDictionary<TagEnum, int>& costs, bool includeCostsWithZero);

// The price of asking the alliance for troops again, `timeLeft` seconds before it would be free.
Cost<TagEnum> GetTroopRequestBumpCost(double timeLeft);

// The first item of a sale that gives crowns, or null.
template <class SaleItem>
const SaleItem* GetCrownsSaleItem(const std::vector<SaleItem>& items) {
    for (const SaleItem& item : items)
        if (item.tag == TagEnum::GEMS) return &item;
    return nullptr;
}

}  // namespace Util
}  // namespace game
