// Reading the game's configuration, as it is and with 600 more kinds of entities. No frame may take longer than 100 ms.
#include <benchmark/benchmark.h>

#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "config/bxml/UtilAssembleXML.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/gameconfig/GameConfigLoad.h"
#include "engine/Assets.h"

namespace game {
namespace {

std::shared_ptr<BXmlDocument> MakeConfig(int moreEntities) {
    engine::Assets::RemoveRoots();
    engine::Assets::AddRoot(SOURCE_DIR "/data");
    pugi::xml_document xml = Util::assembleXML("config/xmlAssemblyConfig", true);
    pugi::xml_node entities = xml.document_element().child("entities");
    for (int i = 0; i < moreEntities; ++i) entities.append_copy(entities.child("entity"));
    auto document = std::make_shared<BXmlDocument>();
    document->Load(xml);
    return document;
}

void ReadGlobalSettings(benchmark::State& state) {
    const auto document = MakeConfig(0);
    for (auto _ : state) benchmark::DoNotOptimize(GlobalVars::Init(document->Root().FindChild("globalVars")));
}
BENCHMARK(ReadGlobalSettings)->Unit(benchmark::kMillisecond);

void ReadLists(benchmark::State& state) {
    const auto document = MakeConfig(static_cast<int>(state.range(0)));
    for (auto _ : state) GameConfig::Initialize(std::make_shared<GameConfig>(), *document);
}
BENCHMARK(ReadLists)->Arg(0)->Arg(600)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game

BENCHMARK_MAIN();
