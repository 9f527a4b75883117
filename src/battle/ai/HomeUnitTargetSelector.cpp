#include "battle/ai/HomeUnitTargetSelector.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <queue>

#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/WorldGrid.h"

namespace game {

namespace {

struct GridCell {
    int x, y;
    bool operator==(const GridCell&) const = default;
    bool IsValid() const { return World::IsValid(x, y); }
    size_t Index() const { return static_cast<size_t>(y * World::Width() + x); }
};

GridCell CellAt(engine::Vector3 place) {
    return {World::GamePosToWorldPosX(place), World::GamePosToWorldPosY(place)};
}

struct KnownCell {
    int cost = std::numeric_limits<int>::max();
    GridCell before{-1, -1};
};

// Who reaches a cell on the rim of a building stands at its wall.
engine::Vector3 PlaceInCell(GridCell cell) {
    const engine::Vector3 place = Util::WorldToGame(cell.x, cell.y);
    return World::HasCode(cell.x, cell.y, World::GridCode::PartialBlocked)
               ? place + engine::Vector3(Util::GetPositionOffset(cell.x, cell.y))
               : place;
}

}  // namespace

int HomeUnitTargetSelector::GetFloodSearchGridCost(int x, int y, bool isDiagonal) const {
    using Code = World::GridCode;
    constexpr int HARDLY = 100;  // through a wall or a building
    const int codes = World::GetCodes(x, y);
    const bool isCaravan = ec.entityId == TagEnum::caravan;
    int cost = GlobalVars::BASE_MOVE_COST;
    if (ec.IsHuntable()) {
        if (codes & Code::NoTroopZone) cost *= 3;
        if (codes & Code::Expansion) cost /= 3;
    }
    if ((codes & Code::Wall) && !(codes & Code::Gate)) cost *= HARDLY;
    if (codes & Code::PartialBlocked)
        cost *= isCaravan ? 3 : 1;
    else if (codes & Code::Building)
        cost *= HARDLY;
    const bool isOnRoad = isCaravan && (codes & Code::Road);
    if (isOnRoad) cost /= 5;
    if (!isDiagonal) return cost;
    return isOnRoad ? cost * 10 : engine::RoundTowardZero(static_cast<float>(cost) * 2.2f);
}

int HomeUnitTargetSelector::CheapestStep() const {
    return GlobalVars::BASE_MOVE_COST / (ec.entityId == TagEnum::caravan ? 5 : ec.IsHuntable() ? 3 : 1);
}

std::vector<engine::Vector3> HomeUnitTargetSelector::Search(engine::Vector3 from, engine::Vector3 to) const {
    const GridCell start = CellAt(from), end = CellAt(to);
    if (!start.IsValid() || !end.IsValid()) {
        DBG::Log("{0} finds no way to ({1}, {2}): it lies outside the grid", DBG::ERROR, DBG::Main, ec.entityId, end.x,
                 end.y);
        return {};
    }
    struct Candidate {
        int estimate, cost;
        GridCell cell;
        bool operator<(const Candidate& other) const { return estimate > other.estimate; }  // the cheapest on top
    };
    const int cheapest = CheapestStep();
    const auto estimate = [&](GridCell cell) {
        return cheapest * (std::abs(cell.x - end.x) + std::abs(cell.y - end.y));
    };
    std::vector<KnownCell> known(static_cast<size_t>(World::Width() * World::Height()));
    std::priority_queue<Candidate> open;
    known[start.Index()].cost = 0;
    open.push({estimate(start), 0, start});
    while (!open.empty() && open.top().cell != end) {
        const Candidate next = open.top();
        open.pop();
        if (next.cost > known[next.cell.Index()].cost) continue;  // a cheaper way was found meanwhile
        for (int dx = -1; dx <= 1; ++dx) {
            for (int dy = -1; dy <= 1; ++dy) {
                const GridCell cell{next.cell.x + dx, next.cell.y + dy};
                if (cell == next.cell || !cell.IsValid()) continue;
                const int cost = next.cost + GetFloodSearchGridCost(cell.x, cell.y, dx != 0 && dy != 0);
                KnownCell& there = known[cell.Index()];
                if (cost >= there.cost) continue;
                there = {cost, next.cell};
                open.push({cost + estimate(cell), cost, cell});
            }
        }
    }
    std::vector<engine::Vector3> way;
    for (GridCell cell = end; cell != start; cell = known[cell.Index()].before) way.push_back(PlaceInCell(cell));
    way.push_back(from);
    std::ranges::reverse(way);
    return way;
}

}  // namespace game
