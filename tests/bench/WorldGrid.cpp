// Area queries in a city that fills the whole grid.
#include <benchmark/benchmark.h>

#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"

namespace game {
namespace {

// One timed iteration makes this many queries, so a reported 1 ms means about 100 ns for a query.
// 10,000 queries cover the 3,600 start cells twice and 2,800 of them a third time.
constexpr int QUERIES = 10'000;

void FillGrid() {
    pugi::xml_document xml;
    xml.load_string(R"(<entities><entity id="house"><components>
        <component type="Tag"><tags><tag value="building"/><tag value="path_blocker"/></tags></component>
        <component type="IsoBody" x="2" y="2" z="1"/><component type="EntityController"/>
    </components></entity></entities>)");
    BXmlDocument document;
    document.Load(xml);
    EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
    World::Init(60, 60);
    // Both loops run over the 30 odd numbers from -29 to 29: 900 houses of 2 by 2 cells cover
    // 3,600 cells, as many as the 60 by 60 grid has.
    for (int x = -29; x < 30; x += 2) {
        for (int y = -29; y < 30; y += 2) {
            auto* object = engine::SceneObject::CreateInactive("house");
            auto* entity = object->AddComponent<EntityController>();
            object->AddComponent<IsoBody>();
            if (!entity->InitOnceOnCreateNew(TagEnum::house)) std::abort();
            entity->Reset();
            entity->ForcePosition({static_cast<float>(x) - 0.5f, static_cast<float>(y) - 0.5f});
            World::StartObjectBuilding(*entity);
            World::CompleteObjectBuilding(*entity);
        }
    }
}

void AreaQueries(benchmark::State& state) {
    FillGrid();
    const auto radius = static_cast<int32_t>(state.range(0));
    for (auto _ : state)
        for (int i = 0; i < QUERIES; ++i)
            benchmark::DoNotOptimize(World::GetBuildsInAreaofType(i % 60, i / 60 % 60, radius, TagEnum::building));
    // The library calls this function again for the second radius and while it settles the
    // iteration count, so the next FillGrid needs an empty world and scene.
    World::Reset();
    engine::Scene::Clear();
}
BENCHMARK(AreaQueries)->ArgName("radius")->Arg(2)->Arg(8)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game
BENCHMARK_MAIN();
