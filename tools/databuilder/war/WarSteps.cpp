/*
 * Builds everything for the war out of art/war.xml and the art files. WarStep only describes the
 * step; when it runs, BuildWar collects the continents, lets BuildMap write an atlas and a
 * template for each map, and then writes one atlas with the bases and the sea. All maps share the
 * same continents and differ in number of territories and seed.
 */
#include "war/WarSteps.h"

#include <fstream>

#include "war/WarBases.h"
#include "war/WarMap.h"

namespace databuilder {
namespace {

void BuildMap(const Entry& entry, const std::vector<Entry>& continents, Output& output, Problems& problems) {
    entry.Allow({"territories", "seed"});
    // The lower limit grows with the continents: 4 of them need at least 8 territories, which
    // gives each 2.
    const auto territories = size_t(entry.Number("territories", 2 * double(continents.size()), 100));
    const WarMap map(continents, territories, uint32_t(entry.Number("seed", 0, 1e6)));
    WriteAtlases("pictures/" + entry.Id(), map.Pictures(), Colours::Full, PIXELS_PER_UNIT, output, problems);
    std::ofstream(output.New("UI/Templates/war/" + entry.Id() + ".ui")) << map.Template(entry.Id());
}

void BuildWar(const std::filesystem::path& data, const std::filesystem::path& emblemFile, Output& output,
              Problems& problems) {
    std::vector<Entry> continents;
    const std::vector<Entry> entries = ReadEntries(data / "art/war.xml", problems);
    // A pass of its own, so that a map may stand before the continents in the file.
    for (const Entry& entry : entries)
        if (entry.Kind() == "continent") continents.push_back(entry);
    for (const Entry& entry : entries) {
        if (entry.Kind() == "map")
            BuildMap(entry, continents, output, problems);
        else if (entry.Kind() != "continent")
            entry.Complain("expected continent or map");
    }
    const Emblems emblems(emblemFile, problems);
    std::vector<PictureGroup> groups(2);
    groups[0].pictures = WarBases(data, emblems, problems);
    groups[1].pictures.push_back(WarSea(emblems));
    // WarBases returns nothing after a problem, and an atlas without bases must not be written.
    if (!problems.Any())
        WriteAtlases("pictures/war", std::move(groups), Colours::Full, PIXELS_PER_UNIT, output, problems);
}

}  // namespace

Step WarStep(const std::filesystem::path& data, const std::filesystem::path& emblems) {
    const std::filesystem::path art = data / "art";
    // These are the files that BuildWar and WarBases read, so a new one belongs here too. The
    // lambda copies both paths, because it runs after this function has returned.
    return {"war",
            {art / "war.xml", art / "ages.xml", art / "buildings.xml", emblems},
            {"war", "art", "build"},
            [=](Output& output, Problems& problems) { BuildWar(data, emblems, output, problems); }};
}

}  // namespace databuilder
