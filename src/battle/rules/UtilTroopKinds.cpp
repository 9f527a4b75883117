/*
 * Answers what sort of unit a tag stands for. Generals, barracks units and factory units are
 * looked up in lists of the global settings, the stronghold test reads the troop's configuration,
 * and the tactic test looks at the tag's name. No state is kept, so a unit added to those lists or
 * configurations is recognised without a change here.
 */
#include "battle/rules/UtilTroopKinds.h"

#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "config/tags/Tag.h"
#include "world/entity/EntityConfig.h"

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

TagEnum Util::GetTechPopBonusStat(TagEnum kind) {
    switch (kind) {
        case TagEnum::heavytank:
            return TagEnum::TECH_HEAVY_TANK_POP_BONUS;
        case TagEnum::commando:
            return TagEnum::TECH_COMMANDO_POP_BONUS;
        case TagEnum::rangedsiege:
            return TagEnum::TECH_RANGEDSIEGE_POP_BONUS;
        default:
            return TagEnum::NULL_TAG;
    }
}

// A kind without a troop configuration counts as no stronghold unit.
bool Util::IsStrongholdAirMerc(TagEnum kind) {
    const auto troop = TroopConfig::Get(kind);
    return troop && troop->strongholdSpell;
}

// The text may stand anywhere in the name, not just at its start, so the naming of tags decides
// what the history shows.
bool Util::ShouldDisplayTacticInAttackHistory(TagEnum tactic) {
    return Tag::GetStringFromTag(tactic).find("event_summon") == std::string::npos;
}

// Both the unit and the boost must qualify; otherwise the factor is 1, which leaves a product
// unchanged.
float Util::GetJanissaryBoostsMultiplier(TagEnum entityID, TagEnum boostID) {
    const bool applies = KindHasTag(entityID, TagEnum::receives_janissary_boost_multiplier) &&
                         std::ranges::count(GlobalVars::janissaryMultipliedBoosts, boostID) > 0;
    return applies ? GlobalVars::jannisaryBoostMultiplier : 1;
}

}  // namespace game
