/*
 * The spy's share of the commando's decisions: which trap or defence to go for, and what to do
 * once there. KeepUpSpyTarget weighs the current target in each check and may send the selector
 * after a better one. When a search ends at a wall, OnTargetSelectionCompleteSpy puts the target
 * behind it on m_unreachableTargets, and both Find methods pass over whatever is on that list.
 * StartOver empties the list, so those targets get another chance after a disarmed trap or a
 * dropped target.
 */
#include <algorithm>

#include "battle/ai/CommandoTroopAI.h"
#include "battle/ai/UnitQueries.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "presentation/display/DisplayConfig.h"
#include "world/entity/EntityConfig.h"

namespace game {

namespace {

bool CanLockDown(const EntityController& building) {
    return building.HasTag(TagEnum::can_be_spy_tampered) && Util::IsBuildingSpyTargetable(building);
}

}  // namespace

void CommandoTroopAI::TryHighlightSpyTargets() const {
    if (!ec.c->displayConfig) return;
    for (const EntityController::Ref trap : TagQuery::All(TagEnum::can_be_spy_highlighted))
        if (trap && !trap->HasHighlight() && Util::IsTrapSpyTargetable(*trap) &&
            UnitQueries::DistanceBetween(ec, *trap) <= troop.superPreferredTargetAttackRange())
            trap->GiveHighlight(ec.c->displayConfig->highlightType);
}

// ResetForNewTarget alone keeps the unreachable list. Use that one when the same target must not
// be picked again straight away.
void CommandoTroopAI::StartOver() {
    ResetForNewTarget();
    m_unreachableTargets.clear();
}

// A spy switches to the nearest trap that it can disarm, or else to the nearest defence that it can lock down.
bool CommandoTroopAI::KeepUpSpyTarget(EntityController& target) {
    const bool isTrap = target.HasTag(TagEnum::trap);
    // A building that can be tampered with but isn't targetable at present counts as locked down.
    const bool isLockedDown = target.HasTag(TagEnum::can_be_spy_tampered) && !CanLockDown(target);
    // A trap is dropped as soon as it can't be disarmed. A locked down defence is dropped only
    // when the spy is outside its range plus 3, so a spy already close by stays with it.
    if (isTrap ? !Util::IsTrapSpyTargetable(target) : isLockedDown && !IsWithin(target, 3)) {
        StartOver();
        return false;
    }
    // Traps, decoys and rally targets are never swapped for something better.
    if (isTrap || target.HasTag(TagEnum::defender_decoy) || m_isRallying) return true;
    EntityController* better = FindTrapTarget();
    if (!better) better = FindLockdownTarget();
    if (!better || better == &target) return true;
    // The path comes through the TargetFound callback, so the step ends here instead of acting on
    // the old target.
    m_targetSelector.FindPathToTarget(*better, TargetFound());
    return false;
}

bool CommandoTroopAI::IsUnreachable(const EntityController& target) const {
    return std::count(m_unreachableTargets.begin(), m_unreachableTargets.end(), &target) > 0;
}

EntityController* CommandoTroopAI::FindTrapTarget() const {
    return UnitQueries::FindNearest(troop.superPreferredTarget(), Position(), [this](const EntityController& trap) {
        return UnitQueries::DistanceBetween(ec, trap) <= troop.superPreferredTargetAttackRange() &&
               Util::IsTrapSpyTargetable(trap) && !IsUnreachable(trap);
    });
}

EntityController* CommandoTroopAI::FindLockdownTarget() const {
    return UnitQueries::FindNearest(troop.preferredTarget(), Position(), [this](const EntityController& building) {
        return CanLockDown(building) && !IsUnreachable(building);
    });
}

void CommandoTroopAI::OnTargetSelectionCompleteSpy(const TargetSelectorSearchResult& result) {
    if (!result.target || !result.target->IsWall()) return OnTargetSelectionComplete(result);
    EntityController* behindWall = result.originalNonWallTarget;
    // Without this entry the Find methods would return the same target again and the spy would
    // keep running into the wall. The check beforehand keeps duplicates out.
    if (behindWall && !IsUnreachable(*behindWall)) m_unreachableTargets.emplace_back(behindWall);
    ResetForNewTarget();
}

void CommandoTroopAI::AttackAsSpy(EntityController& target) {
    const auto onDisarmed = [this](EntityController* trap) {
        if (trap && ec.c->displayConfig) trap->GiveDisarmHighlight(ec.c->displayConfig->disarmHighlightType);
        StartOver();
    };
    // The shorter time wins: a disarm delay of 3 with an attack interval of 2 gives 2.
    if (target.HasTag(TagEnum::trap))
        attackHelper.AttackSpyDisarm(std::min(troop.disarmDelay(), m_attackSpeed), WhileInCharge(onDisarmed));
    else if (CanLockDown(target))
        attackHelper.AttackSpyLockdown(std::min(troop.lockdownDelay(), m_attackSpeed),
                                       WhileInCharge([this] { SearchForTarget(); }));
    else
        Strike({});
}

}  // namespace game
