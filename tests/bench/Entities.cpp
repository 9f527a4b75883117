// A city of 1,500 entities: made, stepped, saved and loaded.
#include <benchmark/benchmark.h>

#include <pugixml.hpp>

#include "config/BXmlDocument.h"
#include "core/UtilJson.h"
#include "engine/Scene.h"
#include "world/EntityConfig.h"
#include "world/EntityController.h"

namespace game {
namespace {

constexpr int CITY = 1500;

void UseBenchKinds() {
    pugi::xml_document xml;
    xml.load_string(R"(<entities><entity id="temple"><components>
        <component type="Tag"><tags><tag value="building"/><tag value="temple"/></tags></component>
        <component type="EntityController"><buildingHelper><maxHealth amount="900"/></buildingHelper></component>
    </components></entity><entity id="fruit_tree"><components>
        <component type="Tag"><tags><tag value="fruit_tree"/></tags></component></components></entity></entities>)");
    BXmlDocument document;
    document.Load(xml);
    EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
}

std::vector<EntityController*> MakeCity(TagEnum kind) {
    UseBenchKinds();
    std::vector<EntityController*> city;
    for (int i = 0; i < CITY; ++i) {
        city.push_back(engine::SceneObject::Create("entity")->AddComponent<EntityController>());
        if (!city.back()->InitOnceOnCreateNew(kind)) std::abort();
        city.back()->Reset();
        city.back()->OnAddedToSimulation();
    }
    return city;
}

void Compose(benchmark::State& state) {
    for (auto _ : state) {
        MakeCity(TagEnum::temple);
        state.PauseTiming();
        engine::Scene::Clear();
        state.ResumeTiming();
    }
}
BENCHMARK(Compose)->Unit(benchmark::kMillisecond);

void Step(benchmark::State& state) {
    const auto city = MakeCity(state.range(0) ? TagEnum::temple : TagEnum::fruit_tree);
    for (auto _ : state)
        for (EntityController* entity : city) entity->SimTick(false);
    engine::Scene::Clear();
}
BENCHMARK(Step)->ArgName("buildings")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void SaveAndLoad(benchmark::State& state) {
    const auto city = MakeCity(TagEnum::temple);
    for (auto _ : state) {
        for (EntityController* entity : city) {
            const std::string text = Util::JsonSerialize(entity->GetEntityRecord());
            entity->LoadPersistenceData(Util::JsonDeserialize<>(text));
        }
    }
    engine::Scene::Clear();
}
BENCHMARK(SaveAndLoad)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game

BENCHMARK_MAIN();
