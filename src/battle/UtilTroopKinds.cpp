/*
 * Sorts kinds of units by looking them up in the lists of GlobalVars or by a tag of their entity
 * definition. A kind that is in no list, or has no definition, simply doesn't belong.
 */
#include "battle/UtilTroopKinds.h"

#include <algorithm>

#include "config/GlobalVars.h"
#include "world/EntityConfig.h"

namespace game {

bool Util::IsGeneral(TagEnum kind) {
    return std::ranges::count(GlobalVars::generalTypes, kind) > 0;
}

bool Util::IsBarracksUnit(TagEnum kind) {
    return std::ranges::count(GlobalVars::barracksTroopTypes, kind) > 0;
}

bool Util::IsFactoryUnit(TagEnum kind) {
    return std::ranges::count(GlobalVars::factoryTroopTypes, kind) > 0;
}

bool Util::KindHasTag(TagEnum kind, TagEnum tag) {
    const EntityConfig* definition = EntityConfig::Get(kind);
    return definition && definition->HasTag(tag);
}

float Util::GetJanissaryBoostsMultiplier(TagEnum entityID, TagEnum boostID) {
    // The unit must carry the tag and the boost must be in the list; if either fails, the factor
    // is 1 and changes nothing.
    const bool applies = KindHasTag(entityID, TagEnum::receives_janissary_boost_multiplier) &&
                         std::ranges::count(GlobalVars::janissaryMultipliedBoosts, boostID) > 0;
    return applies ? GlobalVars::jannisaryBoostMultiplier : 1;
}

}  // namespace game
