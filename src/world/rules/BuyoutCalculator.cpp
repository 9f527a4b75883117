/*
 * Turns waiting times, resources and blueprints into prices in crowns. Times and resources share
 * one method: a table of points, a price for each point, and a straight line between two
 * neighbours. The prices start with built-in values, can be replaced one by one from the config,
 * and are shared by the whole program until ResetCosts.
 */
#include "world/rules/BuyoutCalculator.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/CitySettings.h"
#include "config/settings/MuseumSettings.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"

namespace game {

namespace {

constexpr int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR, WEEK = 7 * DAY;

// clang-format off
constexpr std::array tRanges{0, MINUTE, HOUR, DAY, WEEK, 2 * WEEK, 3 * WEEK, 4 * WEEK};
constexpr std::array rRanges{0, 100, 1000, 10000, 100000, 1000000, 10000000, 100000000, 1000000000};
// Oil uses the same prices at smaller amounts: 15 oil cost 6 crowns, as do 1000 of another
// resource.
constexpr std::array rOilRanges{0, 1, 15, 150, 1500, 15000, 150000, 1500000, 15000000};

// Entry i is the price at point i of the matching ranges, so both arrays need the same length.
struct BuyoutCosts {
    std::array<int, 8> time{0, 1, 23, 300, 1156, 1861, 2714, 3588};
    std::array<int, 9> resources{0, 1, 6, 25, 144, 693, 3467, 31202, 309541};
};
// clang-format on

BuyoutCosts& CostsInCrowns() {
    static BuyoutCosts costs;
    return costs;
}

// In single precision and in this very order: another one gives other prices.
template <size_t N>
int Interpolate(const std::array<int, N>& ranges, const std::array<int, N>& costs, double value) {
    const size_t k = static_cast<size_t>(std::ranges::find_if(ranges, [value](int range) { return value <= range; }) -
                                         ranges.begin());
    // Beyond the last point the price stays flat: five weeks cost as much as four.
    if (k == N) return costs.back();
    if (k == 0) return costs.front();
    const auto done = static_cast<float>(value - ranges[k - 1]);
    const float share = done / static_cast<float>(ranges[k] - ranges[k - 1]);
    // 550 gold lie halfway between 100 for 1 crown and 1000 for 6, which gives 3.5 and is rounded
    // up to 4.
    const float crowns = share * static_cast<float>(costs[k] - costs[k - 1]) + static_cast<float>(costs[k - 1]);
    return engine::RoundTowardZero(std::ceil(crowns));
}

// Points that the config doesn't name keep their present price.
template <size_t N>
void ReadCosts(const BXmlNode& config, std::array<int, N>& costs) {
    for (const BXmlNode& node : config.FindChildren("config")) {
        const int i = Util::BXmlInt(node, "i", 0);
        if (i < 0 || i >= static_cast<int>(N))
            DBG::Log("A price in crowns for the point {0}: there are {1}", DBG::WARN, DBG::System, i, N);
        else
            costs[static_cast<size_t>(i)] = Util::BXmlInt(node, "value", 0);
    }
}

// The bonus per age starts with the second age: 5 minutes and 1 per age make 7 in the third.
double FreeMinutes() {
    const PlayerModel* pm = Main::pm();
    const int minutes = pm ? pm->GetTotalStat(TagEnum::boost_freeunderfifteen) +
                                 pm->GetTotalStat(TagEnum::freeunderfiveperage) * (pm->GetAge() - 1)
                           : 0;
    return minutes < 1 ? GlobalVars::FREE_TIME : minutes;
}

}  // namespace

int BuyoutCalculator::ConvertTimeToGems(double seconds, bool freeUnderFive) {
    if (freeUnderFive && seconds > 0) {
        constexpr double SHORT = 10 * MINUTE, REBATE = 5 * MINUTE;
        if (seconds <= FreeMinutes() * MINUTE) return 0;
        // Times above the free limit but within ten minutes are priced as if five minutes shorter:
        // six minutes cost 1 crown, the price of one.
        if (seconds <= SHORT) seconds -= REBATE;
    }
    return seconds > 0 ? Interpolate(tRanges, CostsInCrowns().time, seconds) : 0;
}

int BuyoutCalculator::ConvertResourcesToGems(int amount, TagEnum resource) {
    if (amount < 1) return 0;
    return Interpolate(resource == TagEnum::OIL ? rOilRanges : rRanges, CostsInCrowns().resources, amount);
}

int BuyoutCalculator::ConvertBlueprintsToGems(int count) {
    return engine::RoundTowardZero(GlobalVars::BlueprintConversionRate * static_cast<float>(count) + 0.5f);
}

int BuyoutCalculator::ConvertGemsToBaselineCostResources(TagEnum resource, int gems) {
    constexpr int64_t A_CROWN = 100;
    if (resource == TagEnum::OIL) return gems;
    if (resource != TagEnum::GOLD && resource != TagEnum::FOOD) return 0;
    // Multiplied in 64 bits, then held within int: 30 million gems would give 3 billion, which int
    // can't hold.
    return static_cast<int>(std::clamp<int64_t>(gems * A_CROWN, INT32_MIN, INT32_MAX));
}

void BuyoutCalculator::SetTCosts(const BXmlNode& config) {
    ReadCosts(config, CostsInCrowns().time);
}

void BuyoutCalculator::SetRCosts(const BXmlNode& config) {
    ReadCosts(config, CostsInCrowns().resources);
}

void BuyoutCalculator::ResetCosts() {
    // The empty braces bring back the built-in prices from the member initializers, not zeros.
    CostsInCrowns() = {};
}

}  // namespace game
