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
// The text id of most stats is the stat's name. Stats that end in the name of a unit or a blessing, such as
// "event_train_soldier", use the text of their prefix plus "format", with the display name filled in. Texts for XP
// modifiers begin with "xpmod_", and {0} is the amount. If there is no text, the result is empty and an error is
// logged.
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
