/*
 * Runs a flood search from the defender to one given attacker and turns the cells it passes into
 * waypoints and gates. Search sets the range and sight rules and queues the flood, Evaluate is
 * called with its cells until one will do, and EvaluateIfWallOnPath checks and shortens the path.
 * SearchDone ends every outcome, with or without a target.
 */
#include "battle/ai/DefensiveSoldierTargetSelector.h"

#include <algorithm>

#include "battle/ai/UnitQueries.h"
#include "battle/combat/TroopHelper.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"

namespace game {

using UnitQueries::PositionOf;

void DefensiveSoldierTargetSelector::Search(EntityController& target, Completion onComplete) {
    m_possibleNextTarget = &target;
    m_attackRadius = troop.attackRadius();
    m_needsNoSight = troop.IsRangedUnit() || target.IsAirHoverUnit();
    Queue(StartOffWall(), FloodCell::At(PositionOf(target)), std::move(onComplete));
}

bool DefensiveSoldierTargetSelector::IsInRange(engine::Vector3 place) const {
    return engine::Vector3::Distance(m_targetPosition, Util::V2D(place)) < m_attackRadius;
}

void DefensiveSoldierTargetSelector::Evaluate(FloodSearcher& searcher, FloodNode* node) {
    // A null node means that the flood has run out of cells, so the result is empty.
    if (!node) return SearchDone(searcher);
    // Nothing dies or moves while a search runs, so this is checked at its first cell only.
    if (node->Cell() == m_start) {
        EntityController* target = m_possibleNextTarget.Alive();
        if (!target) return SearchDone(searcher);
        m_targetPosition = Util::V2D(PositionOf(*target));
        // A defender that can already strike gets its target with an empty path and stays where it
        // is.
        if (IsInRange(PositionOf(ec)) && (m_needsNoSight || Util::HasLineOfSight(PositionOf(ec), *target)))
            return SearchDone(searcher, {target});
    }
    // Without need of sight, the first cell within the radius will do. Otherwise the flood must
    // get to the target's own cell.
    if (node->Cell() == m_target || (m_needsNoSight && IsInRange(node->Cell().GamePosition())))
        EvaluateIfWallOnPath(searcher, *node);
}

void DefensiveSoldierTargetSelector::EvaluateIfWallOnPath(FloodSearcher& searcher, FloodNode& last) {
    const auto path = searcher.GetPath(last);
    // GridCosts::Defender flags walls here but marks gates separately, which is why gates don't
    // spoil a path.
    if (std::ranges::any_of(path, [](const FloodNode* node) { return node->wall; })) return SearchDone(searcher);
    EntityController& target = *m_possibleNextTarget.Get();
    TargetSelectorSearchResult result{&target};
    // With a radius of 2 and cells at distances 4, 3, 2 and 1, the path keeps 4 and 3. With cells
    // at 3, 2 and 1 it keeps 3 and 2, since one cell alone would be too short.
    for (const FloodNode* node : path) {
        const engine::Vector3 place = node->Cell().GamePosition();
        const bool canStrike = engine::Vector3::Distance(place, PositionOf(target)) <= m_attackRadius &&
                               (!troop.isMeleeUnit() || Util::HasLineOfSight(place, target));
        // The path stops short of that cell, unless the defender would then not get anywhere.
        if (canStrike && result.path.size() > 1) break;
        result.AddGateOf(*node);
        result.path.push_back(node->StandingPlace());
        if (canStrike) break;
    }
    SearchDone(searcher, result);
}

}  // namespace game
