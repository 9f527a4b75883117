#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "ui/info/InfoBarData.h"

namespace game {

struct BoostEffectConfig;
class BoostHelperConfig;

// Info rows that the pages of standing boosts and of their kinds share.
namespace BoostRows {

// Writes the amount as its effect is read: "+10%", "-5%", "Instant". Returns nothing for an effect that isn't shown.
std::optional<InfoBarData> OfEffect(const BoostHelperConfig& boost, const BoostEffectConfig& effect, int32_t amount);
// The rows of a kind that doesn't stand yet, with or without the home player's bonuses. `check` may replace an amount.
std::vector<InfoBarData> OfKind(TagEnum kind, int32_t level, bool withBonuses, int32_t (*check)(int32_t) = nullptr);
InfoBarData OfUses(std::string_view captionId, int32_t used, int32_t limit);  // "1 / 3"
InfoBarData OfDuration(std::string_view captionId, std::string time);

}  // namespace BoostRows
}  // namespace game
