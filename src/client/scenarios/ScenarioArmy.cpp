#include <fmt/format.h>

#include "app/Main.h"
#include "battle/army/TroopCampHelper.h"
#include "battle/training/UtilTraining.h"
#include "client/scenarios/ScenarioScript.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Conditions about the army at home.
namespace client {
namespace {

using game::TagEnum;

template <int32_t (*count)(TagEnum)>
Answer AskArmyCount(const Scenario&, const Words& words) {
    const TagEnum kind = game::Tag::GetTagFromString(words[1], true);
    if (kind == TagEnum::NULL_TAG || !game::Main::pm()) return {false, "there is no such troop or tactic"};
    return Compare(count(kind), words[2], words[3]);
}

Answer AskFormations(const Scenario&, const Words&) {
    int astray = 0;
    for (const auto& building : game::TagQuery::All(TagEnum::troop_camp))
        if (const auto* camp = building->Get<game::TroopCampHelper>())
            for (const auto& unit : camp->GetTroops()) astray += unit && !camp->IsInPlace(*unit);
    return {astray == 0, fmt::format("{} units are not on their places", astray)};
}

const Conditions ARMY_CONDITIONS = {
    {"army KIND =|>=|<= N", AskArmyCount<game::Util::GetOwnedCount>},
    {"queued KIND =|>=|<= N", AskArmyCount<game::Util::GetQueuedCount>},
    {"formations complete", AskFormations},
};

}  // namespace
}  // namespace client
