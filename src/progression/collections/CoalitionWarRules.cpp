/*
 * Decides whether a running world war makes it pointless to form a coalition, and which text id
 * explains the refusal. The answers are worked out afresh from WorldWarMgr at every call, and
 * observers are never held back.
 */
#include "progression/collections/CoalitionWarRules.h"

#include "social/war/WorldWarMgr.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

// A defensive coalition counts as useless without a look at the attacks; any other becomes so once
// fewer than one attack is left.
bool IsUselessInWar(TagEnum coalition) {
    return Util::IsDefensiveCoalition(coalition) || WorldWarMgr::GetAttacksLeft() < 1;
}

}  // namespace

bool CoalitionWarRules::IsFighting() {
    const WorldWarState state = WorldWarMgr::GetState();
    return state == WorldWarState::BATTLE_DAY || (state == WorldWarState::PLANNING_DAY && WorldWarMgr::IsPlanDayOver());
}

bool CoalitionWarRules::IsWarClosed() {
    return WorldWarMgr::InGracePeriod() ||
           (WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY && WorldWarMgr::IsWarDayOver());
}

bool CoalitionWarRules::BlocksOnWarDay(TagEnum coalition) {
    return WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY && !WorldWarMgr::IsObserver() &&
           IsUselessInWar(coalition);
}

const char* CoalitionWarRules::GetRefusalTextId(TagEnum coalition) {
    if (WorldWarMgr::IsObserver()) return nullptr;
    // This test comes before the closed war, so a defensive coalition gets its own text even when
    // the war day is over.
    if (IsFighting() && IsUselessInWar(coalition))
        return Util::IsDefensiveCoalition(coalition) ? "coalition_no_purchase_body"
                                                     : "coalition_offensive_no_purchase_body";
    return IsWarClosed() ? "coalition_grace_period" : nullptr;
}

}  // namespace game
