#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"

namespace game {

struct BoostEffectConfig;
struct EventGoalConfig;

// What goals and boosts of live events are called.
//
// Most stats have a text of their own name. Others end in the name of a unit or a blessing: "event_train_soldier". The
// text of their prefix and "format" takes its display name. For XP modifiers "xpmod_" precedes, and {0} is the amount.
// An empty text, with an error in the log, stands for what has no name.
struct EventNameUtil {
    static std::string GetNameForGoalWithStat(TagEnum stat, const EventGoalConfig* xpModConfig = nullptr);
    static std::string_view GetSpecificEntityStatPrefix(std::string_view stat);  // empty: it names no entity
    static TagEnum GetEntityIdFromStat(std::string_view stat, std::string_view prefix);
    static std::string GetTrainingBuildingNameForTroop(TagEnum troop);  // empty for troops that an event brings

    static std::string GetBoostDisplayName(const BoostEffectConfig& boost);
    static std::string GetBoostAmountDisplayName(const BoostEffectConfig& boost);  // empty when it isn't to be shown
    static std::string GetDescriptionForBoost(const BoostEffectConfig& boost);
};

}  // namespace game
