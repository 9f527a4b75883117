/*
 * Lets a script ask how many troops the player owns or has queued, and how the units in the camps
 * stand. Counts go to Compare with the operator and bound from the script's words, while the
 * formation check gives its own verdict. The two camp conditions share one walk over the camps and
 * differ only in their test.
 */
#include <fmt/format.h>

#include "app/Main.h"
#include "battle/army/TroopCampHelper.h"
#include "battle/training/UtilTraining.h"
#include "client/scenarios/ScenarioScript.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Conditions about the army at home.
namespace client {
namespace {

using game::TagEnum;

template <int32_t (*count)(TagEnum)>
Answer AskArmyCount(const Scenario&, const Words& words) {
    const TagEnum kind = game::Tag::GetTagFromString(words[1], true);
    // An unknown KIND fails whatever the bound is, so a misspelt name can't pass as "= 0".
    if (kind == TagEnum::NULL_TAG || !game::Main::pm()) return {false, "there is no such troop or tactic"};
    return Compare(count(kind), words[2], words[3]);
}

// An empty place in a camp is skipped before the test sees it, so a test may use its unit freely.
template <class Test>
int CountCampUnits(Test test) {
    int count = 0;
    for (const auto& building : game::TagQuery::All(TagEnum::troop_camp))
        if (const auto* camp = building->Get<game::TroopCampHelper>())
            for (const auto& unit : camp->GetTroops()) count += unit && test(*camp, *unit);
    return count;
}

Answer AskFormations(const Scenario&, const Words&) {
    const int astray = CountCampUnits([](const auto& camp, const auto& unit) { return !camp.IsInPlace(unit); });
    return {astray == 0, fmt::format("{} units are not on their places", astray)};
}

Answer AskUnitsToReturn(const Scenario&, const Words& words) {
    // A unit without a display doesn't count as hidden.
    const auto isHidden = [](const auto&, const auto& unit) { return unit.display && unit.display->IsHidden(); };
    return Compare(CountCampUnits(isHidden), words[2], words[3]);
}

const Conditions ARMY_CONDITIONS = {
    {"army KIND =|>=|<= N", AskArmyCount<game::Util::GetOwnedCount>},
    {"queued KIND =|>=|<= N", AskArmyCount<game::Util::GetQueuedCount>},
    {"formations complete", AskFormations},
    {"units to-return =|>=|<= N", AskUnitsToReturn},
};

}  // namespace
}  // namespace client
