// The path search beside Boost.Graph's A*: the same cities, the same cost function of a soldier, the same estimate and
// the same queries. It fails when ours is not twice as fast, or its paths are dearer.
#include <boost/graph/astar_search.hpp>
#include <boost/graph/compressed_sparse_row_graph.hpp>
#include <boost/property_map/function_property_map.hpp>
#include <cstdio>
#include <pugixml.hpp>
#include <random>

#include "battle/ai/GridCosts.h"
#include "battle/paths/FloodSearcher.h"
#include "battle/paths/LandmarkSet.h"
#include "config/bxml/BXmlDocument.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "engine/Scene.h"
#include "presentation/display/IsoBody.h"
#include "support/Race.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"

namespace game {
namespace {

// A cell's number is x * SIZE + y throughout, so number / SIZE gives x back and number % SIZE
// gives y.
constexpr int SIZE = FloodCell::GRID_SIZE;
constexpr GridCosts::Soldier COSTS{.detour = 8};  // a melee troop, 16 cells from its target

struct Query {
    FloodCell from, to;
};
using Queries = std::vector<Query>;

// Defines the two kinds that Build places, from XML held in memory. It must run before BuildCity,
// since Build aborts when a kind can't be initialised.
void DefineKinds() {
    pugi::xml_document xml;
    xml.load_string(R"(<entities>
        <entity id="house"><components>
            <component type="Tag"><tags><tag value="building"/><tag value="path_blocker"/></tags></component>
            <component type="IsoBody" x="3" y="3" z="1"/><component type="EntityController"/></components></entity>
        <entity id="wall"><components>
            <component type="Tag"><tags><tag value="wall"/><tag value="path_blocker"/></tags></component>
            <component type="IsoBody" x="1" y="1" z="1"/><component type="EntityController"/></components></entity>
    </entities>)");
    BXmlDocument document;
    document.Load(xml);
    EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
}

// Puts a finished building on the map. The position is forced before the World gets the entity,
// and the start of building is followed by its completion at once. A failure aborts the run, for a
// city with a gap would give other paths and other times.
void Build(TagEnum kind, int x, int y) {
    auto* object = engine::SceneObject::CreateInactive("building");
    auto* entity = object->AddComponent<EntityController>();
    object->AddComponent<IsoBody>();
    if (!entity->InitOnceOnCreateNew(kind)) std::abort();
    entity->Reset();
    entity->ForcePosition(FloodCell{x, y}.GamePosition());
    World::StartObjectBuilding(*entity);
    World::CompleteObjectBuilding(*entity);
}

// Buildings on a lattice within square rings of wall. The queries lead from the map's edge to the buildings.
Queries BuildCity(int radius, std::initializer_list<int> wallRings) {
    constexpr int MIDDLE = SIZE / 2, QUERIES = 1000;
    // The world is global, so only one city can stand at a time. Compare clears it after
    // measuring, and the next call starts here anew.
    World::Init(SIZE, SIZE);
    std::vector<FloodCell> buildings;
    // The step of 4 is one more than the house's body of 3. A radius of 8 gives -8, -4, 0, 4 and 8
    // on both axes, which is 25 houses; a radius of 20 gives 121.
    for (int x = -radius; x <= radius; x += 4)
        for (int y = -radius; y <= radius; y += 4) {
            Build(TagEnum::house, MIDDLE + x, MIDDLE + y);
            buildings.push_back({MIDDLE + x, MIDDLE + y});
        }
    // The larger of the two distances equals the ring only on the outline of a square, which is 8
    // * ring cells: 48 for ring 6. The rings 6, 14 and 22 lie midway between multiples of 4, so
    // they miss the positions of the houses.
    for (const int ring : wallRings)
        for (int x = -ring; x <= ring; ++x)
            for (int y = -ring; y <= ring; ++y)
                if (std::max(std::abs(x), std::abs(y)) == ring) Build(TagEnum::wall, MIDDLE + x, MIDDLE + y);
    // The seed is fixed, so a city gets the same queries in every run and results can be compared.
    std::mt19937 random(1);
    Queries queries;
    for (int i = 0; i < QUERIES; ++i) {
        // The four sides take turns: i = 0 starts at y = SIZE - 4, 1 at y = 3, 2 at x = SIZE - 4
        // and 3 at x = 3. That leaves three cells between the start and the border.
        const int along = static_cast<int>(random() % SIZE), edge = i % 2 ? 3 : SIZE - 4;
        queries.push_back(
            {i % 4 < 2 ? FloodCell{along, edge} : FloodCell{edge, along}, buildings[random() % buildings.size()]});
    }
    return queries;
}

// Sums the cost from start to target over the queries. The callback ignores nodes until the target
// comes up, takes its cost and stops the search there; a target that never comes up adds nothing.
// A null pointer means a search without landmarks.
int64_t OurCost(const Queries& queries, const LandmarkSet* landmarks) {
    int64_t total = 0;
    for (const Query& query : queries)
        FloodSearcher::GetOne({FloodSearchCategory::BaseAttacker, COSTS}, landmarks)
            ->Search(query.from, query.to, [&](FloodSearcher& searcher, FloodNode* node) {
                if (node->Cell() != query.to) return;
                total += node->costFromStart;
                searcher.StopSearch();
            });
    return total;
}

// On Boost's fastest kind of graph, with all its maps allocated once.
class BoostSearch {
  public:
    BoostSearch() {
        std::vector<std::pair<int, int>> edges;
        // Cells are visited by rising number and each adds its edges at once, so the list is
        // sorted by source, as edges_are_sorted requires. An inner cell has 8 edges, a corner 3.
        for (int index = 0; index < SIZE * SIZE; ++index)
            for (int dx = -1; dx <= 1; ++dx)
                for (int dy = -1; dy <= 1; ++dy)
                    if (const FloodCell next{index / SIZE + dx, index % SIZE + dy}; (dx || dy) && next.IsValid())
                        edges.emplace_back(index, next.x * SIZE + next.y);
        m_graph = Graph(boost::edges_are_sorted, edges.begin(), edges.end(), SIZE * SIZE);
    }

    int64_t Cost(const Queries& queries) {
        int64_t total = 0;
        for (const Query& query : queries) total += Search(query);
        return total;
    }

  private:
    using Graph = boost::compressed_sparse_row_graph<boost::directedS, boost::no_property, boost::no_property,
                                                     boost::no_property, unsigned, unsigned>;
    // Thrown by the visitor to leave astar_search, which otherwise goes on until its queue is
    // empty.
    struct Found {};
    struct StopAt : boost::default_astar_visitor {
        unsigned goal;
        // Boost calls this when it takes a vertex from the queue, not when it first sees it, so
        // the goal has been chosen by then and is no longer just a candidate.
        void examine_vertex(unsigned vertex, const Graph&) const {
            if (vertex == goal) throw Found{};
        }
    };

    int Search(const Query& query) {
        const auto goal = static_cast<unsigned>(query.to.x * SIZE + query.to.y);
        // Counts the steps along both axes at the base cost: a target 3 cells away in x and 4 in y
        // is estimated at 7 * BASE_MOVE_COST.
        const auto estimate = [&query](unsigned vertex) {
            const int x = static_cast<int>(vertex / SIZE), y = static_cast<int>(vertex % SIZE);
            return (std::abs(x - query.to.x) + std::abs(y - query.to.y)) * GlobalVars::BASE_MOVE_COST;
        };
        // Worked out whenever Boost reads the weight of an edge, from the cell that it enters and
        // whether it is diagonal, that is, whether x and y both change. The graph itself holds no
        // costs.
        const auto weight = [this](Graph::edge_descriptor edge) {
            const unsigned from = boost::source(edge, m_graph), to = boost::target(edge, m_graph);
            FloodNode node{static_cast<uint8_t>(to / SIZE), static_cast<uint8_t>(to % SIZE)};
            return COSTS({node, from / SIZE != to / SIZE && from % SIZE != to % SIZE});
        };
        try {
            // astar_search resets distances, ranks and colours for the whole graph itself, so the
            // arrays serve query after query without being cleared here.
            boost::astar_search(m_graph, static_cast<unsigned>(query.from.x * SIZE + query.from.y), estimate,
                                boost::weight_map(boost::make_function_property_map<Graph::edge_descriptor>(weight))
                                    .predecessor_map(m_parents.data())
                                    .distance_map(m_distances.data())
                                    .rank_map(m_ranks.data())
                                    .color_map(m_colors.data())
                                    .visitor(StopAt{{}, goal}));
        } catch (const Found&) {
        }
        return m_distances[goal];
    }

    Graph m_graph;
    std::array<unsigned, SIZE * SIZE> m_parents{};
    std::array<int, SIZE * SIZE> m_distances{}, m_ranks{};
    std::array<boost::default_color_type, SIZE * SIZE> m_colors{};
};

// Measures the city that stands in the world now: BuildCity has built it while the argument was
// worked out. So the queries must belong to the latest city.
bool Compare(const char* city, const Queries& queries) {
    BoostSearch reference;
    LandmarkSet landmarks(COSTS);
    // Preparing the landmarks is timed apart, so the race below compares searches only.
    const double refresh = test::Race::Time([&] {
        while (!landmarks.IsUpToDate()) landmarks.UpdateLandmark();
        landmarks.GetCosts(0);  // computes them
    });
    // Each run assigns its total instead of adding to it, so repeated runs leave the cost of a
    // single pass.
    int64_t plain = 0, sharpened = 0, theirs = 0;
    const auto timed = [](auto work) { return [work] { return test::Race::Time(work); }; };
    const auto seconds = test::Race(7).Run(timed([&] { plain = OurCost(queries, nullptr); }),
                                           timed([&] { sharpened = OurCost(queries, &landmarks); }),
                                           timed([&] { theirs = reference.Cost(queries); }));
    const auto count = static_cast<double>(queries.size());
    // The factor is Boost's time divided by the row's, so Boost's own row shows 1.0. With 1000
    // queries, 0.05 s is printed as 50 us.
    const auto print = [&](const char* name, double time, int64_t cost) {
        std::printf("  %-22s %7.1f us a search   mean cost %6.0f   %4.1f times as fast\n", name, time / count * 1e6,
                    static_cast<double>(cost) / count, seconds[2] / time);
    };
    std::printf("%s (a landmark takes %.0f us)\n", city, refresh / LandmarkSet::NUM_LANDMARKS * 1e6);
    print("ours", seconds[0], plain);
    print("ours, with landmarks", seconds[1], sharpened);
    print("Boost.Graph", seconds[2], theirs);
    World::Reset();
    engine::Scene::Clear();
    // Boost reopens closed cells, which a troop's search never does; that may save it a little.
    const bool isAsCheap = std::max(plain, sharpened) <= theirs + theirs / 20;
    // The worse of our two variants counts in both tests. If Boost's total is 10000, ours may be
    // up to 10500, and our slower time may be at most half of Boost's. BENCH_BRIEF waives the
    // speed, but not the cost.
    return isAsCheap && (std::getenv("BENCH_BRIEF") || std::max(seconds[0], seconds[1]) * 2 <= seconds[2]);
}

}  // namespace
}  // namespace game

int main() {
    using namespace game;
    DefineKinds();
    bool isMet = Compare("village without walls", BuildCity(8, {}));
    // &= evaluates its right side even after a miss, so the remaining cities are still measured
    // and printed.
    isMet &= Compare("town in one ring of wall", BuildCity(12, {14}));
    isMet &= Compare("city in three rings", BuildCity(20, {6, 14, 22}));
    std::puts(isMet ? "The goal is met." : "The goal is MISSED.");
    return isMet ? 0 : 1;
}
