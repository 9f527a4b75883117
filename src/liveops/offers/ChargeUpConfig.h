#pragma once

#include <cstdint>
#include <string>

namespace game {

// The counter of a sale that has to be charged up by what the player spends in real money. The server counts by the
// same rule, and its numbers replace these with each new record.
struct ChargeUpConfig {
    enum class ChargeUpType : int32_t {
        PERCENT,   // each cent counts, times `mod`
        FREQUENCY  // each purchase counts once, at most one in each period
    };

    int32_t currentPoints = 0, pointsGoal = 0, mod = 0;
    int64_t pointsLastModifiedMs = 0;  // of the last purchase that counted; 0: none yet
    int64_t frequencyCooldownMs = 0;
    ChargeUpType typeOfSale = ChargeUpType::PERCENT;

    float GetChargeUpPointsProgress() const;                    // FREQUENCY: purchases; else the share of the goal
    int32_t DisplayChargeUpAmountForCost(int32_t cents) const;  // FREQUENCY: 1; else percent of the goal, up to 100
    bool IsChargeUpSaleLocked() const;
    double GetChargeUpCooldownTimeRemaining(double nowMs) const;  // milliseconds; below 0 once it is over
    bool IsChargeUpOnCooldown(double nowMs) const { return GetChargeUpCooldownTimeRemaining(nowMs) > 0; }
    bool IncrementChargeUpPoints(int32_t cents, double nowMs);  // false: this purchase doesn't count
};
using ChargeUpType = ChargeUpConfig::ChargeUpType;

}  // namespace game
