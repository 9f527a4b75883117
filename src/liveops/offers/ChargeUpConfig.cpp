/*
 * Tracks how far purchases have charged a sale and whether it is still locked. The points are
 * stored raw, as cents for PERCENT and as a count for FREQUENCY; the factor and the goal come in
 * only when a share is computed.
 */
#include "liveops/offers/ChargeUpConfig.h"

#include <algorithm>
#include <limits>

#include "engine/Math.h"

namespace game {
namespace {

// Points and prices are large enough for their product to need 64 bits.
float ShareOfGoal(const ChargeUpConfig& charge, int32_t points) {
    // A goal of 0 or less counts as reached, which also avoids a division by zero.
    if (charge.pointsGoal <= 0) return 1;
    return static_cast<float>(int64_t{points} * charge.mod) / static_cast<float>(charge.pointsGoal);
}

}  // namespace

float ChargeUpConfig::GetChargeUpPointsProgress() const {
    return typeOfSale == ChargeUpType::FREQUENCY ? static_cast<float>(currentPoints)
                                                 : ShareOfGoal(*this, currentPoints);
}

int32_t ChargeUpConfig::DisplayChargeUpAmountForCost(int32_t cents) const {
    constexpr float MOST = 100;
    if (typeOfSale == ChargeUpType::FREQUENCY) return 1;
    // With a goal of 5000 and a mod of 2, 499 cents make 19.96 percent, shown as 19.
    return engine::RoundDown(std::clamp(ShareOfGoal(*this, cents) * 100, 0.0f, MOST));
}

bool ChargeUpConfig::IsChargeUpSaleLocked() const {
    return typeOfSale == ChargeUpType::FREQUENCY ? currentPoints < pointsGoal : GetChargeUpPointsProgress() < 1;
}

double ChargeUpConfig::GetChargeUpCooldownTimeRemaining(double nowMs) const {
    if (pointsLastModifiedMs == 0) return 0;
    return static_cast<double>(pointsLastModifiedMs) + static_cast<double>(frequencyCooldownMs) - nowMs;
}

bool ChargeUpConfig::IncrementChargeUpPoints(int32_t cents, double nowMs) {
    const bool isByPurchases = typeOfSale == ChargeUpType::FREQUENCY;
    // A refused purchase leaves the time stamp alone, so it doesn't prolong the cooldown.
    if (isByPurchases && (IsChargeUpOnCooldown(nowMs) || currentPoints >= pointsGoal)) return false;
    if (isByPurchases) pointsLastModifiedMs = engine::RoundTowardZero<int64_t>(nowMs);
    // Added in 64 bits and then capped, so the counter stays at its maximum instead of
    // overflowing.
    const int64_t sum = int64_t{currentPoints} + (isByPurchases ? 1 : cents);
    currentPoints = static_cast<int32_t>(std::min<int64_t>(sum, std::numeric_limits<int32_t>::max()));
    return true;
}

}  // namespace game
