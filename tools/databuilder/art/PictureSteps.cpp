/*
 * Lists the steps that draw the game's pictures, each with the files it reads and a function that
 * does the work. These functions share a pattern: read the settings, stop if there are problems,
 * then draw and hand the pictures to the atlas or texture writers. The buildings and the units are
 * passed on as functions that draw a page when called, so what they refer to must outlive the
 * writing. DrawSheets goes through much of the same drawing code, but puts the results on overview
 * sheets and into sample cities.
 */
#include "art/PictureSteps.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <mutex>

#include "art/Artifacts.h"
#include "art/BattlePictures.h"
#include "art/BuildingPictures.h"
#include "art/Effects.h"
#include "art/Ground.h"
#include "art/Interface.h"
#include "art/Iso.h"
#include "art/Network.h"
#include "art/Portraits.h"
#include "art/Scene.h"
#include "art/Sheet.h"
#include "art/Turrets.h"
#include "art/Units.h"
#include "build/Parallel.h"

namespace databuilder {
namespace fs = std::filesystem;
namespace {

// A cell of the game is 88 units long and lies askew.
constexpr double WORLD_DETAIL = CELL_WIDTH / (88 * M_SQRT2);

// Relative to the data folder; both the battle step's list of inputs and its function use it.
constexpr const char* CAMPAIGNS_FILE = "config/campaign/campaigns.xml";

// The order of the members matters: they are initialised in this order, and reading the buildings
// needs the emblems and the number of ages.
struct BuildingData {
    Emblems emblems;
    std::vector<Age> ages;
    std::vector<Building> buildings;
    BuildingData(const fs::path& data, const fs::path& emblemFile, Problems& problems)
        : emblems(emblemFile, problems),
          ages(ReadAges(data / "art/ages.xml", problems)),
          buildings(ReadBuildings(data / "art/buildings.xml", ages.size(), emblems, problems)) {}
};

// Buildings of one age share an atlas, those that never change have one of their own.
void BuildBuildings(const fs::path& data, const fs::path& emblemFile, Output& output, Problems& problems) {
    // Jobs and page functions keep pointers and references into this, so it has to live until
    // WritePages is done.
    const BuildingData all(data, emblemFile, problems);
    if (problems.Any()) return;
    using Job = std::pair<const Building*, const Age*>;
    const auto draw = [&all](const std::vector<Job>& jobs) {
        PictureGroup page;
        for (const auto& [building, age] : jobs) {
            PictureGroup group = BuildingPictures(*building, *age, all.emblems);
            std::ranges::move(group.pictures, std::back_inserter(page.pictures));
            std::ranges::move(group.clips, std::back_inserter(page.clips));
        }
        return page;
    };
    // Nothing is drawn while the pages are gathered; each holds a function for WritePages to call.
    std::vector<AtlasPage> pages;
    std::map<std::string, size_t> counts;
    // Pages are numbered from 1 within each atlas, in the order in which they are added.
    const auto add = [&](const std::string& atlas, std::function<PictureGroup()> page) {
        pages.push_back({PageName("pictures/" + atlas, ++counts[atlas]), std::move(page)});
    };
    std::map<std::pair<std::string, std::string>, std::vector<Job>> sharedPages;  // by atlas and page
    for (const Building& building : all.buildings) {
        // Ages count from 1, hence the index less one. A building of the ages 3 to 5 gives a page
        // for "kinds" and a job for each of buildings_03, buildings_04 and buildings_05; one with
        // a single age gives one job for "land".
        for (int number = building.firstAge; number <= building.lastAge; number++) {
            const Job job{&building, &all.ages[size_t(number) - 1]};
            const bool changes = building.firstAge < building.lastAge;
            const std::string atlas = changes ? fmt::format("buildings_{:02}", number) : "land";
            // The picture of a new building. Windows show it without the atlas of its age.
            if (changes && number == building.firstAge)
                add("kinds", [&, job] {
                    const auto& [kind, age] = job;
                    const Drawing standing = StandingBuilding(*kind, *age, all.emblems);
                    return PictureGroup{{WithFirstTurret(standing, *kind, *age, data / "art/turrets.xml", problems)},
                                        {}};
                });
            // A building without a page name gets a page to itself. The others wait until all are
            // known, as buildings with the same page name are drawn together.
            if (building.page.empty())
                add(atlas, [&draw, job] { return draw({job}); });
            else
                sharedPages[{atlas, building.page}].push_back(job);
        }
    }
    // The map is sorted, so page numbers don't depend on chance. The functions refer to lists
    // inside it, which stay in place as nothing is added any more.
    for (const auto& [place, jobs] : sharedPages) add(place.first, [&draw, &jobs = jobs] { return draw(jobs); });
    add("land", [&] { return ConstructionPictures(all.buildings); });
    WritePages(pages, Colours::Coarse, WORLD_DETAIL, output, problems);
}

void BuildInterface(const fs::path& data, const fs::path& emblemFile, Output& output, Problems& problems) {
    const Emblems emblems(emblemFile, problems);
    PictureGroup pictures = InterfacePictures(data / "art/interface.xml", emblems, problems);
    // Asks for all of the interface in a single texture, where other groups may be spread.
    pictures.inOneTexture = true;
    if (!problems.Any())
        WriteAtlases("UI/Source/UI_atlases/HUD_Atlas_HD", {std::move(pictures)}, Colours::Full, PIXELS_PER_UNIT, output,
                     problems);
}

// Each task writes only to its own place in groups, so no lock is needed and the order is that of
// the file. If there were problems, the groups come back empty.
std::vector<PictureGroup> AllUnits(const fs::path& data, Problems& problems) {
    const std::vector<Unit> units = ReadUnits(data / "art/units.xml", problems);
    std::vector<PictureGroup> groups(units.size());
    if (!problems.Any()) InParallel(units.size(), [&](size_t i) { groups[i] = UnitPictures(units[i]); });
    return groups;
}

void BuildUnits(const fs::path& data, Output& output, Problems& problems) {
    const std::vector<Unit> units = ReadUnits(data / "art/units.xml", problems);
    if (problems.Any()) return;
    std::vector<AtlasPage> pages;
    // One page for each unit, numbered from 1. The functions refer to units, which lives until the
    // pages are written.
    for (const Unit& unit : units)
        pages.push_back({PageName("pictures/units", pages.size() + 1), [&unit] { return UnitPictures(unit); }});
    WritePages(pages, Colours::Coarse, WORLD_DETAIL, output, problems);
}

void BuildTurrets(const fs::path& data, Output& output, Problems& problems) {
    TurretPictures pictures = DrawTurrets(data / "art/turrets.xml", problems);
    // Checked before anything is written, so a mistake in the file leaves neither of the two
    // atlases half done.
    if (problems.Any()) return;
    WriteAtlases("pictures/turrets", std::move(pictures.turning), Colours::Coarse, WORLD_DETAIL, output, problems);
    WriteAtlases("pictures/turrets_firing", std::move(pictures.firing), Colours::Coarse, WORLD_DETAIL, output,
                 problems);
}

// Needs the units' file as well as its own, which is why the portraits step names both.
PictureGroup AllPortraits(const fs::path& data, const Emblems& emblems, Problems& problems) {
    return PortraitPictures(data / "art/portraits.xml", ReadUnits(data / "art/units.xml", problems), emblems, problems);
}

void BuildPortraits(const fs::path& data, const fs::path& emblemFile, Output& output, Problems& problems) {
    constexpr size_t PER_TEXTURE = 8;  // a screen shows a few of them
    std::vector<PictureGroup> groups;
    // The loop keeps the returned group alive, so the portraits can be moved out of it.
    for (Drawing& portrait : AllPortraits(data, Emblems(emblemFile, problems), problems).pictures) {
        // Starts a new group when there is none or the last is full: 20 portraits become groups of
        // 8, 8 and 4.
        if (groups.empty() || groups.back().pictures.size() == PER_TEXTURE) groups.emplace_back();
        groups.back().pictures.push_back(std::move(portrait));
    }
    if (!problems.Any())
        WriteAtlases("pictures/portraits", std::move(groups), Colours::Full, PIXELS_PER_UNIT, output, problems);
}

void BuildBattle(const fs::path& data, const fs::path& emblemFile, Output& output, Problems& problems) {
    auto groups =
        BattlePictures(data / "art/battle.xml", data / CAMPAIGNS_FILE, Emblems(emblemFile, problems), problems);
    if (!problems.Any())
        WriteAtlases("pictures/battle", std::move(groups), Colours::Full, PIXELS_PER_UNIT, output, problems);
}

void BuildArtifacts(const fs::path& data, const fs::path& emblemFile, Output& output, Problems& problems) {
    ArtifactPictures pictures = DrawArtifacts(data / "art/artifacts.xml", Emblems(emblemFile, problems), problems);
    if (problems.Any()) return;
    // Categories become textures of their own, while the legendary ones share an atlas.
    for (const Drawing& category : pictures.categories)
        WriteTexture(category, PIXELS_PER_UNIT, output, problems, "UI/Source/Textures/");
    WriteAtlases("pictures/artifacts", {std::move(pictures.legendary)}, Colours::Full, PIXELS_PER_UNIT, output,
                 problems);
}

void BuildLand(const fs::path& data, Output& output, Problems& problems) {
    // Both files are read before the check, so the mistakes of both are reported in one run. The
    // effects have no file and are drawn only once these are in order.
    auto network = NetworkPictures(data / "art/network.xml", problems);
    const auto grounds = GroundTextures(data / "art/ground.xml", problems);
    if (problems.Any()) return;
    WriteAtlases("pictures/network", std::move(network), Colours::Coarse, WORLD_DETAIL, output, problems);
    WriteAtlases("pictures/effects", EffectPictures(), Colours::Full, WORLD_DETAIL, output, problems);
    InParallel(grounds.size(), [&](size_t i) { WriteTexture(grounds[i], WORLD_DETAIL, output, problems); });
}

// The same city from nearer, at sunrise.
Drawing DrawCityAtSunrise(const std::map<std::string, Drawing>& pictures, int age, const std::string& name) {
    Drawing drawing = DrawCity(pictures, age, 1, 1280, 720);
    cairo_t* pen = drawing.Pen();
    // The glow is strongest at the top, with an opacity of 0.4, and fades to 0.08 at the bottom.
    cairo_pattern_t* light = cairo_pattern_create_linear(0, 0, 0, drawing.Height());
    cairo_pattern_add_color_stop_rgba(light, 0, 1, 0.55, 0.5, 0.4);
    cairo_pattern_add_color_stop_rgba(light, 1, 1, 0.8, 0.6, 0.08);
    cairo_set_source(pen, light);
    cairo_paint(pen);
    // The pen holds its own reference to the pattern, so this gives up only ours.
    cairo_pattern_destroy(light);
    drawing.name = name;
    return drawing;
}

// The loading screen's pictures: a fully grown city, and another that players in Japan see.
void BuildLoadingPicture(const fs::path& data, const fs::path& emblemFile, Output& output, Problems& problems) {
    constexpr int AGE = MEDIEVAL_AGE, WIDTH = 1743, HEIGHT = 800;  // for the widest screen, with room to shift it
    constexpr double DETAIL = 1.5;                                 // pixels in each of these units
    const BuildingData all(data, emblemFile, problems);
    const std::vector<Unit> units = ReadUnits(data / "art/units.xml", problems);
    // Only what the city needs is kept; the rest is dropped as soon as it is drawn, which saves
    // memory.
    const std::set<std::string> wanted = PicturesOfCity(AGE);
    std::map<std::string, Drawing> pictures;
    std::mutex mutex;
    // Called from several threads at once. The pictures are drawn before the call, so the lock
    // covers just the sorting into the map.
    const auto keep = [&](std::vector<Drawing> drawn) {
        const std::lock_guard lock(mutex);
        for (Drawing& picture : drawn)
            if (wanted.contains(picture.name)) pictures[picture.name] = std::move(picture);
    };
    for (auto& group : NetworkPictures(data / "art/network.xml", problems)) keep(std::move(group.pictures));
    keep(GroundTextures(data / "art/ground.xml", problems));
    if (problems.Any()) return;
    // The units and buildings must both be finished before DrawCity reads the map without a lock.
    InParallel(units.size(), [&](size_t i) { keep(UnitPictures(units[i]).pictures); });
    InParallel(all.buildings.size(), [&](size_t i) {
        const Building& building = all.buildings[i];
        // A building that doesn't exist in this age is drawn in the nearest one it has: for age 6,
        // one of the ages 1 to 4 would be drawn as in 4. This also keeps the index within its
        // ages.
        const int age = std::clamp(AGE, building.firstAge, building.lastAge);
        keep(BuildingPictures(building, all.ages[size_t(age) - 1], all.emblems).pictures);
    });
    // Drawn once at 2614 × 1200 pixels and then cut, so both halves match where they overlap.
    const Drawing whole = DrawCity(pictures, AGE, DETAIL, int(WIDTH * DETAIL), int(HEIGHT * DETAIL));
    // In two halves, as it is wider than an atlas. They overlap by one unit: no gap is seen, and no line while it
    // fades.
    constexpr double OVERLAP = 0.5, HALF = WIDTH / 2.0 + OVERLAP;
    PictureGroup city;
    // HALF is 872 units, so the west shows 0 to 872 and the east 871 to 1743. Each half is 1308
    // pixels wide.
    for (const auto& [name, left] : {std::pair{"city_west", 0.0}, {"city_east", WIDTH - HALF}}) {
        Drawing half(name, int(HALF * DETAIL), whole.Height(), HALF * DETAIL / 2, whole.originY);
        // Shifts the whole city to the left, so that the half begins at its own part; what lies
        // outside is cut off.
        cairo_set_source_surface(half.Pen(), whole.Surface(), -left * DETAIL, 0);
        cairo_paint(half.Pen());
        // The halves have 1.5 pixels for each unit, unlike the density passed for the atlas, so
        // each carries its own.
        half.pixelsPerUnit = DETAIL;
        city.pictures.push_back(std::move(half));
    }
    WriteAtlases("pictures/loading", {std::move(city)}, Colours::Coarse, PIXELS_PER_UNIT, output, problems);
    // Uses the same collected pictures, so it must come after all of them are drawn.
    WriteTexture(DrawCityAtSunrise(pictures, AGE, "loadingJP"), 1, output, problems, "UI/Source/");
}

}  // namespace

// The files named for a step are those its function reads, also through helpers: the buildings
// step names turrets.xml because new buildings are shown with their first turret. Keep both in
// line when a function starts to read another file. The functions hold copies of the paths, as
// they run after this one has returned.
std::vector<Step> PictureSteps(const fs::path& data, const fs::path& emblems) {
    const fs::path art = data / "art";
    const std::vector<std::string> sources{"art", "build"};
    return {
        {"interface",
         {art / "interface.xml", emblems},
         sources,
         [=](Output& output, Problems& problems) { BuildInterface(data, emblems, output, problems); }},
        {"land",
         {art / "network.xml", art / "ground.xml"},
         sources,
         [=](Output& output, Problems& problems) { BuildLand(data, output, problems); }},
        {"units",
         {art / "units.xml"},
         sources,
         [=](Output& output, Problems& problems) { BuildUnits(data, output, problems); }},
        {"turrets",
         {art / "turrets.xml"},
         sources,
         [=](Output& output, Problems& problems) { BuildTurrets(data, output, problems); }},
        {"portraits",
         {art / "portraits.xml", art / "units.xml", emblems},
         sources,
         [=](Output& output, Problems& problems) { BuildPortraits(data, emblems, output, problems); }},
        {"battle screens",
         {art / "battle.xml", data / CAMPAIGNS_FILE, emblems},
         sources,
         [=](Output& output, Problems& problems) { BuildBattle(data, emblems, output, problems); }},
        {"artifacts",
         {art / "artifacts.xml", emblems},
         sources,
         [=](Output& output, Problems& problems) { BuildArtifacts(data, emblems, output, problems); }},
        {"buildings",
         {art / "ages.xml", art / "buildings.xml", art / "turrets.xml", emblems},
         sources,
         [=](Output& output, Problems& problems) { BuildBuildings(data, emblems, output, problems); }},
        {"loading picture",
         {art / "ages.xml", art / "buildings.xml", art / "network.xml", art / "ground.xml", art / "units.xml", emblems},
         sources,
         [=](Output& output, Problems& problems) { BuildLoadingPicture(data, emblems, output, problems); }},
    };
}

// Reads all settings before it checks for problems, so one run reports the mistakes of all files.
// The folder is created even if it then stops without drawing a sheet.
void DrawSheets(const fs::path& data, const fs::path& emblemFile, const fs::path& folder, Problems& problems) {
    fs::create_directories(folder);
    const BuildingData all(data, emblemFile, problems);
    std::map<std::string, std::vector<Drawing>> sheets;
    const auto collect = [&](const std::string& sheet, std::vector<PictureGroup> groups) {
        for (auto& group : groups)
            for (auto& picture : group.pictures) sheets[sheet].push_back(std::move(picture));
    };
    collect("interface", {InterfacePictures(data / "art/interface.xml", all.emblems, problems)});
    collect("units", AllUnits(data, problems));
    collect("portraits", {AllPortraits(data, all.emblems, problems)});
    ArtifactPictures artifacts = DrawArtifacts(data / "art/artifacts.xml", all.emblems, problems);
    // The categories are a plain list of drawings, so they are wrapped in a group without clips to
    // fit beside the legendary ones.
    collect("artifacts", {{std::move(artifacts.categories), {}}, std::move(artifacts.legendary)});
    collect("network", NetworkPictures(data / "art/network.xml", problems));
    collect("effects", EffectPictures());
    collect("turrets", DrawTurrets(data / "art/turrets.xml", problems).turning);
    sheets["ground"] = GroundTextures(data / "art/ground.xml", problems);
    if (problems.Any()) return;
    std::vector<std::vector<Drawing>> byAge(all.ages.size());
    // Each age fills its own list, so the threads need no lock; the lists join the sheets
    // afterwards. Buildings with a single age are left to the "land" sheet, the same division as
    // in the atlases.
    InParallel(all.ages.size(), [&](size_t i) {
        for (const auto& building : all.buildings)
            if (int(i) + 1 >= building.firstAge && int(i) + 1 <= building.lastAge &&
                building.firstAge < building.lastAge)
                for (auto& picture : BuildingPictures(building, all.ages[i], all.emblems).pictures)
                    byAge[i].push_back(std::move(picture));
    });
    for (size_t i = 0; i < byAge.size(); i++) sheets[fmt::format("buildings_{:02}", i + 1)] = std::move(byAge[i]);
    for (const auto& building : all.buildings)
        if (building.firstAge == building.lastAge)
            collect("land", {BuildingPictures(building, all.ages[size_t(building.firstAge) - 1], all.emblems)});
    collect("land", {ConstructionPictures(all.buildings)});
    std::vector<std::string> names;
    std::map<std::string, Drawing> pictures;
    // The scenes look pictures up by name across all sheets. They are copied, as the sheets
    // themselves are still to be written; if two share a name, the later sheet's wins.
    for (const auto& [name, sheet] : sheets) {
        names.push_back(name);
        for (const auto& picture : sheet) pictures[picture.name] = picture;
    }
    // The names give each task a number to work with. They come from the map itself, so looking
    // them up adds nothing to it while other threads read.
    InParallel(names.size(), [&](size_t i) {
        // Of the names collected here, "artifacts" and those beginning with "buildings_" sort
        // before "c" and get 0.5 instead of 1.
        WriteSheet(folder / (names[i] + ".png"), sheets[names[i]], 2000, names[i] < "c" ? 0.5 : 1);
    });
    // One sample city for each of these ages, from city_01.png to city_16.png; the map holds the
    // buildings of all ages, so one collection serves them all.
    for (const int age : {1, 4, 6, 9, 13, 16})
        WriteScene(folder / fmt::format("city_{:02}.png", age), pictures, age, 0.7);
}

}  // namespace databuilder
