/*
 * Runs one flood search at a time for a ground unit and hands its result to the completion queued
 * with it. Queue stores both ends and the completion, then has each reported cell passed to
 * Evaluate, which the derived selector supplies and which calls SearchDone once it has an answer.
 */
#include "battle/ai/GroundTargetSelector.h"

#include <utility>

#include "battle/ai/TroopAI.h"
#include "battle/combat/TroopHelper.h"
#include "battle/paths/FloodSearchManager.h"
#include "presentation/display/IsoBody.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"

namespace game {

GroundTargetSelector::GroundTargetSelector(TroopHelper& troop, const TroopAI& ai)
    : troop(troop), ec(troop.ec), m_ai(ai) {}

void GroundTargetSelector::Reset() {
    if (std::exchange(m_isSearching, false)) FloodSearchManager::ClearEntityRequests(ec);
    m_possibleNextTarget = nullptr;
    m_onComplete = nullptr;
}

FloodCell GroundTargetSelector::StartOffWall() const {
    const FloodCell cell = FloodCell::At(ec.isobody->position());
    if (!World::IsWall(cell.x, cell.y)) return cell;
    const engine::Vector3 beside = Util::FindClosestNonDiagonalGridSquare(ec, Util::GetWorldCoordinatesOfEntity(ec));
    return {engine::RoundTowardZero(beside.x), engine::RoundTowardZero(beside.y)};
}

void GroundTargetSelector::Queue(FloodCell start, FloodCell target, Completion onComplete) {
    // The waiting request is withdrawn before the fields change, or its callback would judge cells
    // against the new start and target.
    if (std::exchange(m_isSearching, true)) FloodSearchManager::ClearEntityRequests(ec);
    m_start = start;
    m_target = target;
    m_onComplete = std::move(onComplete);
    FloodSearchManager::Search(ec, m_ai.GetUnitNodeCostData(), start, target,
                               [this](FloodSearcher& searcher, FloodNode* node) { Evaluate(searcher, node); });
}

void GroundTargetSelector::SearchDone(FloodSearcher& searcher, const TargetSelectorSearchResult& result) {
    searcher.StopSearch();
    m_isSearching = false;
    // The completion is taken out before it is called, so it may queue another search without
    // losing that search's own completion.
    if (const Completion onComplete = std::exchange(m_onComplete, nullptr)) onComplete(result);
}

}  // namespace game
