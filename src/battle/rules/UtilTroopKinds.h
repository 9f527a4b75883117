#pragma once

#include "config/tags/TagEnum.h"
#include "world/rules/UtilItemKinds.h"

// What sort of unit a kind is.
namespace game::Util {

// --- by the lists of the global settings
bool IsGeneral(TagEnum kind);
bool IsBarracksUnit(TagEnum kind);
bool IsFactoryUnit(TagEnum kind);

// Research makes some troops smaller, and donated ones stay so: by this stat of the donor. NULL_TAG for all others.
TagEnum GetTechPopBonusStat(TagEnum kind);
inline bool CanHaveTechPopReduction(TagEnum kind) {
    return GetTechPopBonusStat(kind) != TagEnum::NULL_TAG;
}
bool IsStrongholdAirMerc(TagEnum kind);

// --- by the definition of its entity; false without one
inline bool IsAirUnit(TagEnum kind) {
    return KindHasTag(kind, TagEnum::air_unit);
}
inline bool IsCoalitionTroop(TagEnum kind) {
    return KindHasTag(kind, TagEnum::coalition_troop);
}
inline bool IsScoutType(TagEnum kind) {
    return KindHasTag(kind, TagEnum::scout);
}
inline bool IsTransportType(TagEnum kind) {
    return KindHasTag(kind, TagEnum::transport);
}

// Some blessings do more for some troops.
float GetJanissaryBoostsMultiplier(TagEnum entityID, TagEnum boostID);

}  // namespace game::Util
