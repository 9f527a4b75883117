#pragma once

#include "config/tags/TagEnum.h"
#include "world/rules/UtilItemKinds.h"

// Classifies kinds of units.
namespace game::Util {

// --- by the lists of the global settings
bool IsGeneral(TagEnum kind);
bool IsBarracksUnit(TagEnum kind);
bool IsFactoryUnit(TagEnum kind);

// The stat that holds how much less housing a troop needs after research. A donated troop keeps the donor's reduction.
// NULL_TAG for troops without such research.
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
inline bool IsHelicopterUnit(TagEnum kind) {
    return KindHasTag(kind, TagEnum::heli);
}
inline bool IsSupportHelicopterUnit(TagEnum kind) {
    return KindHasTag(kind, TagEnum::support_heli);
}
inline bool IsAirFighterUnit(TagEnum kind) {
    return KindHasTag(kind, TagEnum::fighter_type);
}
inline bool IsAirBomberUnit(TagEnum kind) {
    return KindHasTag(kind, TagEnum::bomber_type);
}
inline bool IsParatrooperUnit(TagEnum kind) {
    return KindHasTag(kind, TagEnum::paratrooper);
}
inline bool IsHiddenInAttackHistory(TagEnum kind) {
    return KindHasTag(kind, TagEnum::hidden_in_attack_history);
}
inline bool IsExpeditionTroop(TagEnum kind) {
    return KindHasTag(kind, TagEnum::expedition_troop);
}
inline bool IsSingleBattleUnit(TagEnum kind) {
    return KindHasTag(kind, TagEnum::single_battle_type);
}
inline bool CannotSell(TagEnum kind) {
    return KindHasTag(kind, TagEnum::cannot_sell);
}

bool ShouldDisplayTacticInAttackHistory(TagEnum tactic);  // all but the summons of live events

// Some blessings do more for some troops.
float GetJanissaryBoostsMultiplier(TagEnum entityID, TagEnum boostID);

}  // namespace game::Util
