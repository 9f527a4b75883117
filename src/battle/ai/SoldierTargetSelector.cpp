/*
 * Chooses what a ground troop attacks and finds the way there, turning to a wall when one bars it.
 * A request stores the candidate and its geometry in m_goal and queues a flood; Evaluate judges
 * the cells, and the chain of nodes up to the one that ends the search becomes the path. The first
 * living wall on that path replaces the candidate, which is remembered as the original target. A
 * battering ram first looks for a building behind a wall, and falls back to the ordinary strategy
 * when it finds none.
 */
#include "battle/ai/SoldierTargetSelector.h"

#include <algorithm>

#include "battle/ai/GridCosts.h"
#include "battle/ai/TroopAI.h"
#include "battle/ai/UnitQueries.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "core/log/DBG.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"

namespace game {

using UnitQueries::PositionOf;

// --- requests

void SoldierTargetSelector::Search(Completion onComplete) {
    const TagEnum preferred = troop.preferredTarget();
    const TagEnum withDualAttack[] = {preferred, troop.dualTargetOnly()};
    // The second tag is passed on only for a troop with a dual attack.
    const auto tags = std::span(withDualAttack).first(troop.HasDualAttack() ? 2 : 1);
    // A preference for defenders is left to Util::PickTarget, which runs when no target is passed.
    SearchFor(preferred == TagEnum::defender
                  ? nullptr
                  : Util::PickPreferredTarget(ec, {}, preferred, tags, troop.preferredTargetAttackRange()),
              {}, std::move(onComplete));
}

void SoldierTargetSelector::SearchSuperPreferred(Entities toIgnore, Completion onComplete) {
    const auto pick = [&](TagEnum tag, float range) {
        return tag == TagEnum::defender ? nullptr : Util::PickPreferredTarget(ec, toIgnore, tag, {}, range);
    };
    EntityController* target = pick(troop.superPreferredTarget(), troop.superPreferredTargetAttackRange());
    // The ordinary preference is tried only after the stronger one has found nothing. If both
    // fail, SearchFor falls back to Util::PickTarget with the same entities ignored.
    if (!target) target = pick(troop.preferredTarget(), troop.preferredTargetAttackRange());
    SearchFor(target, toIgnore, std::move(onComplete));
}

void SoldierTargetSelector::SearchFor(EntityController* preferred, Entities toIgnore, Completion onComplete) {
    // A ram whose target comes from Util::PickTarget instead of its preference searches like any
    // other troop, as does one that has used its skill.
    const bool rams = preferred && troop.isBatteringRam && !troop.HasUsedBatteringRamSkill();
    // When nothing can be picked, no search is queued and the completion isn't called.
    if (EntityController* target = preferred ? preferred : Util::PickTarget(ec, toIgnore))
        FindTargetAndPath(*target, rams ? Strategy::BatteringRam : Strategy::Default, std::move(onComplete));
}

void SoldierTargetSelector::FindPathToTarget(EntityController& target, Completion onComplete) {
    FindTargetAndPath(target, Strategy::Default, std::move(onComplete));
}

void SoldierTargetSelector::FindTargetAndPath(EntityController& target, Strategy strategy, Completion onComplete) {
    // GetCostFunction reads the strategy and the distance to the candidate, so both are set before
    // the search is queued.
    m_strategy = strategy;
    SetupPossibleNextTarget(target);
    Queue(StartOffWall(), FloodCell::At(PositionOf(target)), std::move(onComplete));
}

void SoldierTargetSelector::FindPath(engine::Vector3 position, Completion onComplete) {
    m_strategy = Strategy::Position;
    m_possibleNextTarget = nullptr;
    m_possibleNextTargetDistance = 1;
    m_finalPosition = position;
    // Unlike a search for a target, this starts from the unit's own cell even if that is a wall's.
    Queue(FloodCell::At(PositionOf(ec)), FloodCell::At(position), std::move(onComplete));
}

void SoldierTargetSelector::SetupPossibleNextTarget(EntityController& target) {
    m_possibleNextTarget = &target;
    m_goal = {.center = PositionOf(target),
              .halfSize = target.GetAttackBounds().extents.x,
              .attackRadius = troop.attackRadius(),
              .moves = target.Moves(),
              .isOnlyItsCell = target.Moves() || target.entityId == TagEnum::caravan_loot,
              .isShotAt = troop.IsRangedUnit()};
    // This must follow m_goal, which DistanceFrom reads. The distance is the one at the time of
    // choosing, and it sets the price of walls in GetCostFunction.
    m_possibleNextTargetDistance = m_goal.DistanceFrom(PositionOf(ec));
}

void SoldierTargetSelector::Reset() {
    GroundTargetSelector::Reset();
    // Choosing a new candidate leaves the original target and the list of buildings alone, so they
    // carry over from one candidate to the next until they are cleared here.
    m_possibleNextTargetDistance = 1;
    m_originalNonWallTarget = nullptr;
    m_buildingsToIgnore.clear();
}

UnitNodeCostData::CostFunction SoldierTargetSelector::GetCostFunction() const {
    if (m_strategy == Strategy::BatteringRam) return GridCosts::BatteringRam{m_ai.GetCurrentTarget()};
    return GridCosts::Soldier::Of(ec, m_possibleNextTargetDistance);
}

// --- judging cells

// To the centre of a unit, to the edge of a building.
float SoldierTargetSelector::Goal::DistanceFrom(engine::Vector3 place) const {
    return moves ? engine::Vector3::Distance(center, place)
                 : Util::GetDistanceFromObjectBoundry(halfSize, center, place);
}

void SoldierTargetSelector::Evaluate(FloodSearcher& searcher, FloodNode* node) {
    if (m_strategy == Strategy::Position) {
        if (!node) return SearchDone(searcher);
        if (node->Cell() == m_target) EvaluateIfWallOnPath(searcher, *node);
        return;
    }
    // Cells beyond the start need only the test for an end. The start cell and a null node go on
    // to the checks below.
    if (node && node->Cell() != m_start) {
        if (m_strategy == Strategy::BatteringRam) return EvaluatePathToNewTarget_BatteringRam(searcher, *node);
        if (EndsSearch(*node)) EvaluateIfWallOnPath(searcher, *node);
        return;
    }
    // Nothing dies or moves while a search runs, so the rest is checked at its first cell only.
    EntityController* target = m_possibleNextTarget.Alive();
    if (!target || troop.IsDead() || !m_start.IsValid() || !m_target.IsValid()) return SearchDone(searcher);
    if (!node) {
        // A ram's search never ends at a pile of gold that lies on another one or below a gate, so it is attacked the
        // ordinary way.
        if (m_strategy == Strategy::BatteringRam) return AttackLikeOthers(searcher, *target);
        DBG::Log("no path to target: {0}", DBG::ERROR, DBG::Pathing, target->entityId);
        if (!target->Moves()) World::AddObjectBuilding(*target);
        return SearchDone(searcher);
    }
    // For a ram the start cell decides nothing, and the flood simply goes on.
    if (m_strategy == Strategy::Default) EvaluatePathToNewTarget(searcher, *node, *target);
}

void SoldierTargetSelector::EvaluatePathToNewTarget(FloodSearcher& searcher, FloodNode& node,
                                                    EntityController& target) {
    m_goal.center = Util::V2D(PositionOf(target));
    // The troop can attack without walking, so the result has a target but an empty path.
    if (CanAttackFromHere(target)) return SearchDone(searcher, {&target});
    if (!EndsSearch(node)) return;
    // The path is the start cell alone here, and its marks have to be set before the search for
    // walls and gates reads them.
    searcher.Classify(node);
    EvaluateIfWallOnPath(searcher, node);
}

bool SoldierTargetSelector::CanAttackFromHere(const EntityController& target) const {
    const engine::Vector3 position = PositionOf(ec);
    // The distance to a building counts from its edge: with a half size of 1.5 and a radius of 1,
    // a troop 2.4 from the centre along one axis is 0.9 away and in range. At exactly the radius
    // it is not.
    if (m_goal.DistanceFrom(Util::V2D(position)) >= m_goal.attackRadius) return false;
    return m_goal.isShotAt || target.IsAirHoverUnit() || Util::HasLineOfSight(position, target);
}

bool SoldierTargetSelector::EndsSearch(const FloodNode& node) const {
    // The target's own cell always ends the search, because a trap, for example, doesn't block its cell.
    if (node.Cell() == m_target) return true;
    // A ranged troop needs no cell next to its target, so its flood can end as soon as it comes
    // within the radius.
    if (m_goal.isShotAt && m_goal.DistanceFrom(node.Cell().GamePosition()) < m_goal.attackRadius) return true;
    // Any blocked cell that the building occupies will do, so a path can end at its edge. A unit
    // or loot has to be reached at its own cell.
    if (m_goal.isOnlyItsCell || !(node.blocked || node.wall)) return false;
    const World::Entities& occupants = World::GetEntities(node.worldX, node.worldY);
    return std::ranges::find(occupants, m_possibleNextTarget.Get()) != occupants.end();
}

// --- the path

void SoldierTargetSelector::EvaluateIfWallOnPath(FloodSearcher& searcher, const FloodNode& last) {
    if (!TryTargetWallOnPath(searcher, last)) OnPathFoundWithNoWall(searcher, searcher.GetPath(last));
}

// Finishes the search with the first wall on the path, if there is one.
bool SoldierTargetSelector::TryTargetWallOnPath(FloodSearcher& searcher, const FloodNode& last) {
    const auto path = searcher.GetPath(last);
    EntityController* wanted = m_possibleNextTarget.Get();
    // If the target is a unit, its own cell isn't checked, because the unit may stand on a wall's cell on this side of
    // the wall.
    const size_t cells = path.size() - (wanted && wanted->Moves() ? 1 : 0);
    for (size_t i = 0; i < cells; ++i) {
        EntityController* wall = path[i]->wall ? World::GetWallAt(path[i]->worldX, path[i]->worldY) : nullptr;
        // A cell can still be marked as a wall when its wall is dead or gone, and the path then
        // leads on through it.
        if (!wall || wall->IsDead()) continue;
        // If the candidate is itself a wall, the original target is left as it was, so it never
        // names a wall.
        if (wanted && !wanted->IsWall()) m_originalNonWallTarget = wanted;
        SetupPossibleNextTarget(*wall);
        // The wall's own cell is left out: a wall at index 3 leaves cells 0 to 2 as the path. The
        // candidate has to be changed before this call, which measures the range to the wall and
        // reports it as the target.
        OnPathFoundWithNoWall(searcher, path.first(i));
        return true;
    }
    return false;
}

void SoldierTargetSelector::OnPathFoundWithNoWall(FloodSearcher& searcher, std::span<FloodNode* const> path) {
    TargetSelectorSearchResult result{m_possibleNextTarget.Get(), m_originalNonWallTarget.Get()};
    result.path.reserve(path.size() + 1);
    for (const FloodNode* node : path) {
        result.AddGateOf(*node);
        if (!node->wall) result.path.push_back(node->StandingPlace());
        // The path ends at the first place from which the troop can attack. With a radius of 2 and
        // cells 3.5, 2.5, 1.5 and 0.5 from the target, it stops at the third, if nothing blocks a
        // melee troop's view.
        if (result.target && IsInRange(node->Cell().GamePosition(), *result.target)) break;
    }
    // Without a target the unit was sent to a position, so the last place becomes that exact spot
    // instead of one derived from the cell.
    if (!result.target && !result.path.empty()) result.path.back() = m_finalPosition;
    SearchDone(searcher, result);
}

// This is stricter than EndsSearch, because a troop that doesn't shoot needs a line of sight as
// well. It may therefore walk on past a cell that is near enough.
bool SoldierTargetSelector::IsInRange(engine::Vector3 place, const EntityController& target) const {
    const engine::Vector3 center = PositionOf(target);
    if (!m_goal.moves)
        return m_goal.DistanceFrom(place) < m_goal.attackRadius &&
               (m_goal.isShotAt || Util::HasLineOfSight(place, target));
    return engine::Vector3::Distance(place, center) < m_goal.attackRadius &&
           (m_goal.isShotAt || Util::HasLineOfSight(place, center));
}

// --- battering rams

void SoldierTargetSelector::EvaluatePathToNewTarget_BatteringRam(FloodSearcher& searcher, FloodNode& node) {
    // The flood passes over everything but building cells, so buildings are judged in the order in
    // which it reaches them.
    if (!node.building || node.wall) return;
    for (const EntityController::Ref& occupant : World::GetEntities(node.worldX, node.worldY)) {
        EntityController* building = occupant.Get();
        if (!building || !building->HasTag(TagEnum::attackable) || building->IsDead()) continue;
        if (std::ranges::count(m_buildingsToIgnore, occupant) > 0) continue;
        // A unit standing on a building's cell is passed over unless it is the candidate itself.
        if (building->Moves() && building != m_possibleNextTarget.Get()) continue;
        SetupPossibleNextTarget(*building);
        // A wall on the way ends the search with that wall as the target. Otherwise the building
        // stands open and is given up. Either way, only the first suitable occupant of the cell is
        // judged.
        if (!TryTargetWallOnPath(searcher, node)) GiveUpUnguardedBuilding(searcher);
        return;
    }
}

// The flood goes on to the next building. When none is near, the ram attacks the first one like any other troop.
void SoldierTargetSelector::GiveUpUnguardedBuilding(FloodSearcher& searcher) {
    constexpr float RANGE_OF_NEXT_BUILDING = 15;
    // The list can't be empty after this, so front() below is valid. It is the first building that
    // was given up, not the latest.
    m_buildingsToIgnore.emplace_back(m_possibleNextTarget.Get());
    EntityController* next =
        Util::PickPreferredTarget(ec, m_buildingsToIgnore, troop.preferredTarget(), {}, RANGE_OF_NEXT_BUILDING);
    if (!next) return AttackLikeOthers(searcher, *m_buildingsToIgnore.front());
    SetupPossibleNextTarget(*next);
    m_target = FloodCell::At(PositionOf(*next));
    searcher.Retarget(m_target);
}

void SoldierTargetSelector::AttackLikeOthers(FloodSearcher& searcher, EntityController& target) {
    SetupPossibleNextTarget(target);
    m_target = FloodCell::At(PositionOf(target));
    // The strategy has to change before the AI is asked for costs, so that the restarted search is
    // priced and judged like any other troop's.
    m_strategy = Strategy::Default;
    searcher.Restart(m_target, m_ai.GetUnitNodeCostData());
}

}  // namespace game
