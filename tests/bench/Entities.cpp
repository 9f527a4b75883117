// A city of 1,500 entities: made, stepped, saved and loaded.
#include <benchmark/benchmark.h>

#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "core/io/UtilJson.h"
#include "engine/Scene.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

constexpr int CITY = 1500;

void UseBenchKinds() {
    pugi::xml_document xml;
    xml.load_string(R"(<entities><entity id="temple"><components>
        <component type="I2" x="3" y="3" z="2"/>
        <component type="Tag"><tags><tag value="building"/><tag value="temple"/></tags></component>
        <component type="EntityController"><buildingHelper><maxHealth amount="900"/></buildingHelper></component>
    </components></entity><entity id="fruit_tree"><components>
        <component type="Tag"><tags><tag value="fruit_tree"/></tags></component></components></entity></entities>)");
    BXmlDocument document;
    document.Load(xml);
    EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
}

PlayerModel& BenchPlayer() {
    static PlayerModel player;
    player.SetObjectBlobVersion(570);
    return player;
}

std::vector<EntityController*> MakeCity(TagEnum kind, int count = CITY) {
    std::vector<EntityController*> city;
    for (int i = 0; i < count; ++i) {
        city.push_back(EntityFactory::CreateEntityByConfig(kind, BenchPlayer()));
        if (!city.back()) std::abort();
        city.back()->Object().SetActive(true);
        city.back()->OnAddedToSimulation();
    }
    return city;
}

void RemoveCity() {
    EntityFactory::Reset();
    engine::Scene::Clear();
}

// warm: out of the pool, as after a battle.
void CreateAndPool(benchmark::State& state) {
    UseBenchKinds();
    for (auto _ : state) {
        for (EntityController* entity : MakeCity(TagEnum::temple, 1000)) EntityFactory::DismissObject(*entity);
        if (state.range(0)) continue;
        state.PauseTiming();
        RemoveCity();
        state.ResumeTiming();
    }
    RemoveCity();
}
BENCHMARK(CreateAndPool)->ArgName("warm")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void Step(benchmark::State& state) {
    UseBenchKinds();
    const auto city = MakeCity(state.range(0) ? TagEnum::temple : TagEnum::fruit_tree);
    for (auto _ : state)
        for (EntityController* entity : city) entity->SimTick(false);
    RemoveCity();
}
BENCHMARK(Step)->ArgName("buildings")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void SaveAndLoad(benchmark::State& state) {
    UseBenchKinds();
    const auto city = MakeCity(TagEnum::temple);
    for (auto _ : state) {
        for (EntityController* entity : city) {
            const std::string text = Util::JsonSerialize(entity->GetEntityRecord());
            entity->LoadPersistenceData(Util::JsonDeserialize<>(text));
        }
    }
    RemoveCity();
}
BENCHMARK(SaveAndLoad)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game

BENCHMARK_MAIN();
