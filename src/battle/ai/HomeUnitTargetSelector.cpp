/*
 * Finds ways through the city with a flood search priced by HomeStepCost. Both kinds of search
 * share EvaluatePathToPosition, which lets the flood spread until it reaches the end cell, then
 * stops it and turns the nodes into places and gates. Search needs the answer before it returns,
 * while SearchForBattle queues the request, and its answer is delivered only as long as
 * m_onComplete still holds that request's completion.
 */
#include "battle/ai/HomeUnitTargetSelector.h"

#include "battle/paths/FloodSearchManager.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/log/DBG.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"

namespace game {
namespace {

// Besides returning the price, this marks the node as gate, wall, partial or road, and the later
// lines read those marks.
int32_t HomeStepCost(GridCostParameters step, bool isCaravan, bool isHuntable) {
    using Code = World::GridCode;
    constexpr int32_t OBSTACLE = 100;
    FloodNode& node = step.node;
    const int codes = World::GetCodes(node.worldX, node.worldY);
    int32_t cost = GlobalVars::BASE_MOVE_COST;
    if (isHuntable && (codes & Code::NoTroopZone)) cost *= 3;
    // A cell with both codes ends at the base cost again, because the factor of 3 is applied
    // before the division.
    if (isHuntable && (codes & Code::Expansion)) cost /= 3;
    node.gate = codes & Code::Gate;
    // A gate's cell never counts as a wall, even if it carries the wall code too, so it escapes
    // the factor of 100.
    node.wall = !node.gate && (codes & Code::Wall);
    node.partial = codes & Code::PartialBlocked;
    node.road = isCaravan && (codes & Code::Road);
    if (node.wall) cost *= OBSTACLE;
    if (node.partial && isCaravan) cost *= 3;
    if (!node.partial && (codes & Code::Building)) cost *= OBSTACLE;
    if (node.road) cost /= 5;
    if (!step.isDiagonal) return cost;
    // With a base cost of 100, a straight road step costs 20 and a diagonal one 200, so a caravan
    // follows the road in straight steps. Off the road a diagonal costs 220, still more than two
    // straight steps at 200.
    return node.road ? cost * 10 : engine::RoundTowardZero(static_cast<float>(cost) * 2.2f);
}

FloodSearcher::Receiver EvaluatePathToPosition(TagEnum unit, engine::Vector3 from, FloodCell end,
                                               HomeUnitTargetSelector::Completion onFound) {
    return [=](FloodSearcher& searcher, FloodNode* node) {
        if (!node)
            return DBG::Log("{0} finds no way to ({1}, {2}): it lies outside the grid", DBG::ERROR, DBG::Main, unit,
                            end.x, end.y);
        if (node->Cell() != end) return;
        searcher.StopSearch();
        TargetSelectorSearchResult result;
        for (const FloodNode* step : searcher.GetPath(*node)) {
            // The first node is the start cell. Using the exact starting place for it keeps the
            // unit from going back to that cell's standing place first.
            result.path.push_back(result.path.empty() ? from : step->StandingPlace());
            result.AddGateOf(*step);
        }
        onFound(result);
    };
}

}  // namespace

UnitNodeCostData HomeUnitTargetSelector::GetUnitNodeCostData() const {
    return {FloodSearchCategory::Invalid,  // battle units have other costs, so landmarks can't be shared
            [isCaravan = ec.entityId == TagEnum::caravan, isHuntable = ec.IsHuntable()](GridCostParameters step) {
                return HomeStepCost(step, isCaravan, isHuntable);
            }};
}

TargetSelectorSearchResult HomeUnitTargetSelector::Search(engine::Vector3 from, engine::Vector3 to) const {
    return Search(from, to, GetUnitNodeCostData());
}

TargetSelectorSearchResult HomeUnitTargetSelector::Search(engine::Vector3 from, engine::Vector3 to,
                                                          UnitNodeCostData costs) const {
    TargetSelectorSearchResult result;
    const FloodCell end = FloodCell::At(to);
    // The result is captured by reference, so this relies on the search being finished before the
    // function returns.
    const auto keep = [&result](const TargetSelectorSearchResult& found) { result = found; };
    FloodSearcher::GetOne(std::move(costs))
        ->Search(FloodCell::At(from), end, EvaluatePathToPosition(ec.entityId, from, end, keep));
    return result;
}

void HomeUnitTargetSelector::SearchForBattle(engine::Vector3 from, engine::Vector3 to, Completion onComplete) {
    // Replacing the pointer frees the completion of an earlier request, whose weak pointer then no
    // longer locks, so its late answer is dropped.
    m_onComplete = std::make_shared<Completion>(std::move(onComplete));
    const FloodCell end = FloodCell::At(to);
    const auto deliver = [waiting = std::weak_ptr(m_onComplete)](const TargetSelectorSearchResult& found) {
        // The locked pointer keeps the completion alive during the call, even if the completion
        // itself calls Reset.
        if (const auto completion = waiting.lock(); completion && *completion) (*completion)(found);
    };
    FloodSearchManager::Search(ec, GetUnitNodeCostData(), FloodCell::At(from), end,
                               EvaluatePathToPosition(ec.entityId, from, end, deliver));
}

}  // namespace game
