#include <fmt/format.h>

#include <algorithm>

#include "art/Buildings.h"

namespace databuilder {
namespace {

std::pair<int, int> ReadAgeRange(const Entry& entry, int count) {
    if (!entry.Has("ages")) return {1, count};
    const auto [first, last] = entry.Pair("ages", 1, count);
    return {int(first), int(last)};
}

Part ReadPart(const Entry& entry, const Building& building, int ageCount, const Emblems& emblems) {
    entry.Allow({"at", "z", "size", "height", "emblem", "sign", "roof", "door", "windows", "chimney", "colour",
                 "ground", "is", "ages", "banners", "when"});
    Part part;
    static const std::vector<std::string_view> KINDS{"block", "round", "colonnade", "field", "patch", "prop"};
    const auto kind = std::find(KINDS.begin(), KINDS.end(), entry.Kind());
    if (kind == KINDS.end()) entry.Complain("expected block, round, colonnade, field, patch or prop");
    part.kind = PartKind(kind == KINDS.end() ? 0 : kind - KINDS.begin());
    const auto [x, y] = entry.Pair("at", -8, 8);
    part.at = {x, y, entry.Number("z", 0, 8, 0)};
    if (part.kind == PartKind::Prop) {
        const std::string name = entry.Text("is");
        part.prop = FindProp(name);
        if (!part.prop)
            entry.Complain(fmt::format("is: expected one of {}, found '{}'", fmt::join(PropNames(), ", "), name));
        part.width = entry.Number("size", 0.05, 8, 1);
    } else {
        std::tie(part.width, part.depth) = entry.Pair("size", 0.1, 12);
    }
    part.height = entry.Number("height", 0.02, 6, 0.7);
    part.emblem = entry.Text("emblem", "");
    if (!part.emblem.empty() && !emblems.Has(part.emblem))
        entry.Complain(fmt::format(
            "emblem: expected a name out of emblems.json (tools/databuilder/emblems.py adds new ones), found '{}'",
            part.emblem));
    part.sign = entry.Number("sign", 0.1, 3, 0);
    part.roof = RoofKind(entry.Choice("roof", ROOF_NAMES, 0));
    const int door = entry.Choice("door", {"none", "left", "right"}, 0);
    part.doorLeft = door == 1;
    part.doorRight = door == 2;
    part.windows = entry.Number("windows", 0, 1, 1) > 0;
    part.chimney = entry.Number("chimney", 0, 1, 0) > 0;
    part.banners = entry.Number("banners", 0, 1, 0) > 0;
    part.colour = entry.Colour("colour", building.colour);
    part.patch = PatchKind(entry.Choice("ground", {"earth", "paving", "sand", "water", "grass", "planks", "quay"}, 0));
    std::tie(part.firstAge, part.lastAge) = ReadAgeRange(entry, ageCount);
    static const std::vector<std::string_view> STATES{"", "idle", "work", "full"};
    part.when = STATES[size_t(entry.Choice("when", STATES, 0))];
    return part;
}

}  // namespace

std::vector<Building> ReadBuildings(const std::string& file, size_t ageCount, const Emblems& emblems,
                                    Problems& problems) {
    std::vector<Building> buildings;
    for (const auto& entry : ReadEntries(file, problems)) {
        entry.Allow({"cells", "colour", "ages", "page", "work", "full", "damaged", "yard", "stages"});
        Building building;
        building.id = entry.Id();
        const auto [x, y] = entry.Pair("cells", 1, 8);
        building.cellsX = int(x);
        building.cellsY = int(y);
        building.colour = entry.Colour("colour");
        std::tie(building.firstAge, building.lastAge) = ReadAgeRange(entry, int(ageCount));
        building.page = entry.Text("page", "");
        building.workFrames = int(entry.Number("work", 0, 8, 0));
        building.stages = int(entry.Number("stages", 0, 8, 0));
        building.full = entry.Number("full", 0, 1, 0) > 0;
        building.damaged = entry.Number("damaged", 0, 1, 1) > 0;
        building.yard = entry.Number("yard", 0, 1, 1) > 0;
        for (const auto& part : entry.Children())
            building.parts.push_back(ReadPart(part, building, int(ageCount), emblems));
        if (building.parts.empty()) entry.Complain("expected parts such as <block …/>");
        buildings.push_back(std::move(building));
    }
    return buildings;
}

}  // namespace databuilder
