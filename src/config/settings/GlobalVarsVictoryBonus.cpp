/*
 * Computes the victory bonus for food, gold and oil with one shared calculation. Each public
 * function builds a temporary VictoryBonus from the tables and attacker stats of its resource and
 * calls Get on it, which picks one of two ways by EnableOstranceBonus. Both ways check their table
 * positions first, and log and return 0 if an entry is missing. The attacker's stats then raise
 * the amount by a percentage.
 */
#include "config/settings/AllSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsHooks.h"
#include "config/tags/TagEnum.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// The victory bonus on the loot of one resource. Either the defender's age decides, or, in the Ostrance way, the
// attacker's age, how it compares with the defender's, and the stars.
struct VictoryBonus {
    std::string_view resource;
    const setting::BonusByAge& byDefenderAge;
    const setting::IntsByAge& ostrance;
    const setting::StarsAbove& modifiersAbove;
    const setting::StarsSame& modifiersSame;
    const setting::StarsBelow& modifiersBelow;
    // The list only refers to an array that lives as long as the expression that builds the
    // object. That is enough here, as Get is called in the same expression, but the object must
    // not be copied and kept.
    std::initializer_list<TagEnum> stats;  // stats of the attacker that increase the bonus, in percent

    // Several stats add up before they are applied: 10 and 5 make 15 percent, not two increases in
    // turn. Without an attacker the sum is 0.
    int32_t AttackerStat(const PlayerModel* attacker) const {
        int32_t total = 0;
        for (const TagEnum stat : stats)
            if (attacker) total += SettingsHooks().GetTotalStat(*attacker, stat);
        return total;
    }

    // The victory count matters only in the Ostrance way.
    int32_t Get(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount) const {
        return GlobalVars::EnableOstranceBonus ? GetOstrance(defenderAge, attacker, victoryCount)
                                               : GetByDefenderAge(defenderAge, attacker);
    }

    int32_t GetOstrance(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount) const {
        if (!attacker) {
            DBG::Log("Tried to get ostrance {0} bonus with NULL attacker model", DBG::SEVERE, DBG::Main, resource);
            return 0;
        }
        const int32_t age = SettingsHooks().GetAge(*attacker);
        // Checked against the length of the table itself, as that is what gets indexed below.
        if (age < 1 || age > std::ssize(ostrance)) {
            DBG::Log("Tried to index ostrance {0} bonus with age: {1}, max age is {2}", DBG::SEVERE, DBG::Main,
                     resource, age, GlobalVars::NUM_AGES);
            return 0;
        }
        // An attacker of the highest age is compared as if one age lower. If NUM_AGES were 20,
        // attacker 20 against defender 20 would use modifiersAbove, and against defender 19
        // modifiersSame. The amount below still uses the real age.
        const int32_t comparedAge = age == GlobalVars::NUM_AGES ? age - 1 : age;
        const std::vector<int32_t>& modifiers = comparedAge < defenderAge    ? modifiersAbove
                                                : comparedAge == defenderAge ? modifiersSame
                                                                             : modifiersBelow;
        // The count is the position itself, so the first modifier belongs to 0.
        if (victoryCount < 0 || victoryCount >= std::ssize(modifiers)) {
            DBG::Log("Tried to get ostrance {0} modifier with victoryCount: {1}, missing config for that victroyCount",
                     DBG::SEVERE, DBG::Main, resource, victoryCount);
            return 0;
        }
        // Multiplied in 64 bits, as the product of two int32_t values may not fit into 32.
        const int64_t amount =
            int64_t{ostrance[static_cast<size_t>(age) - 1]} * modifiers[static_cast<size_t>(victoryCount)];
        const int32_t stat = AttackerStat(attacker);
        const float factor = stat >= 1 ? static_cast<float>(stat + 100) / 100 : 1;
        // The modifier is a percentage, hence the division by 100. An amount of 2000 with modifier
        // 50 gives 100000, a stat of 25 makes that 125000, and the result is 1250. Rounding
        // happens once, at the end.
        return engine::RoundHalfEven(static_cast<float>(amount) * factor / 100);
    }

    int32_t GetByDefenderAge(int32_t defenderAge, const PlayerModel* attacker) const {
        if (defenderAge < 1 || defenderAge > std::ssize(byDefenderAge)) {
            DBG::Log("Tried to index victory {0} bonus with age: {1}, max age is {2}", DBG::SEVERE, DBG::Main, resource,
                     defenderAge, GlobalVars::NUM_AGES);
            return 0;
        }
        const std::optional<int32_t> amount = byDefenderAge[static_cast<size_t>(defenderAge) - 1];
        // An age inside the table may still have no amount. That is not the same as a configured
        // 0, which passes without a log entry.
        if (!amount) {
            DBG::Log("Tried to index victory {0} bonus with age: {1}, missing config for that age", DBG::SEVERE,
                     DBG::Main, resource, defenderAge);
            return 0;
        }
        const int32_t stat = AttackerStat(attacker);
        // Also taken when there is no attacker, so this way still pays the plain amount where the
        // Ostrance way returns 0. It skips the detour through float, which cannot hold every large
        // integer exactly.
        if (stat < 1) return *amount;
        // An amount of 400 with a stat of 25 gives 125 * 400 / 100 = 500.
        return engine::RoundHalfEven(static_cast<float>(stat + 100) * static_cast<float>(*amount) / 100);
    }
};

}  // namespace

int32_t GlobalVars::victoryFoodBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount) {
    return VictoryBonus{"food",
                        m_victoryFoodBonusConfigs,
                        m_ostBonusFoodConfigs,
                        m_ostBonusFoodModifiers_ageAbove,
                        m_ostBonusFoodModifiers_ageSame,
                        m_ostBonusFoodModifiers_ageBelow,
                        {TagEnum::TECH_OSTRANCE_BONUS_FOOD_GOLD}}
        .Get(defenderAge, attacker, victoryCount);
}

// Gold adds a stat of its own to the one it shares with food.
int32_t GlobalVars::victoryGoldBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount) {
    return VictoryBonus{"gold",
                        m_victoryGoldBonusConfigs,
                        m_ostBonusGoldConfigs,
                        m_ostBonusGoldModifiers_ageAbove,
                        m_ostBonusGoldModifiers_ageSame,
                        m_ostBonusGoldModifiers_ageBelow,
                        {TagEnum::TECH_VICTORY_GOLD_BONUS, TagEnum::TECH_OSTRANCE_BONUS_FOOD_GOLD}}
        .Get(defenderAge, attacker, victoryCount);
}

int32_t GlobalVars::victoryOilBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount) {
    return VictoryBonus{"oil",
                        m_victoryOilBonusConfigs,
                        m_ostBonusOilConfigs,
                        m_ostBonusOilModifiers_ageAbove,
                        m_ostBonusOilModifiers_ageSame,
                        m_ostBonusOilModifiers_ageBelow,
                        {TagEnum::TECH_OSTRANCE_BONUS_INCREASED_OIL}}
        .Get(defenderAge, attacker, victoryCount);
}

}  // namespace game
