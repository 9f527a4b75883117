/*
 * Adds up the stats whose rules fit one troop, testing each against the troop's definition and
 * entity. A stat named by two fitting rules counts twice.
 */
#include "battle/army/TroopBonusRules.h"

#include "battle/army/TroopConfig.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"

namespace game {

float TotalAsReal(const PlayerModel& pm, TagEnum stat) {
    return static_cast<float>(pm.GetTotalStat(stat));
}

float TroopBonusRule::Sum(std::span<const TroopBonusRule> rules, const PlayerModel& pm, TagEnum troop) {
    const auto definition = TroopConfig::Get(troop);
    const EntityConfig* entity = EntityConfig::Get(troop);
    // NULL_TAG counts as carried by no troop, so an `unless` of NULL_TAG excludes nothing.
    const auto carries = [entity](TagEnum tag) { return entity && tag != TagEnum::NULL_TAG && entity->HasTag(tag); };
    const auto holds = [&](const TroopBonusRule& rule) {
        switch (rule.test) {
            case KIND:
                return troop == rule.tag;
            case TYPE:
                return definition && definition->type == rule.tag;
            case CATEGORY:
                return definition && definition->category == rule.tag;
            case TAGGED:
                return carries(rule.tag) && !carries(rule.unless);
            // Holds for a troop without an entity too, while KIND needs neither lookup and the
            // other tests fail without theirs.
            case NOT_TAGGED:
                return !carries(rule.tag);
        }
        return false;
    };
    float sum = 0;
    for (const TroopBonusRule& rule : rules)
        if (holds(rule)) sum += TotalAsReal(pm, rule.stat);
    return sum;
}

}  // namespace game
