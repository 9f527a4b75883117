/*
 * Draws the war map's bases: one town hall on a grassy mound for each age, whole and burning, and
 * one ruin. WarBases reads ages and buildings, gives up with an empty list if any problem is
 * noted, and passes each drawn hall to BaseOf, which adds the mound and, where asked, soot and
 * flames. The ages are drawn in parallel and share only data they read.
 */
#include "war/WarBases.h"

#include <fmt/format.h>

#include <algorithm>

#include "art/Buildings.h"
#include "build/Parallel.h"

namespace databuilder {
namespace {

constexpr int WIDTH = 208, HEIGHT = 212;
constexpr double SCALE = 0.31;                   // of the building
constexpr double PIXELS_PER_SCREEN_UNIT = 0.96;  // the map shows the picture at 0.006 of its size in units

// A town hall on a mound.
Drawing BaseOf(const std::string& name, const Drawing& building, bool isBurning, const Emblems& emblems) {
    Drawing drawing(name, WIDTH, HEIGHT, WIDTH / 2.0, HEIGHT / 2.0);
    drawing.pixelsPerUnit = PIXELS_PER_SCREEN_UNIT;
    cairo_t* pen = drawing.Pen();
    constexpr double GROUND = HEIGHT - 58;
    cairo_translate(pen, WIDTH / 2.0, GROUND);
    Oval(pen, 0, 10, 100, 46, Fade(INK, 0.35));
    Oval(pen, 0, 6, 98, 45, Hex(0x5b4a33));
    Oval(pen, 0, 0, 98, 45, Hex(0x8fa65a));
    Oval(pen, 0, -1, 91, 41, Hex(0xa3bb69));

    const int width = building.Width(), height = building.Height();
    // The soot goes onto a copy: ATOP on the finished picture would darken the mound as well, and
    // `building` still serves the other picture of its age.
    Drawing scaled("", width, height, 0, 0);
    cairo_set_source_surface(scaled.Pen(), building.Surface(), 0, 0);
    cairo_paint(scaled.Pen());
    if (isBurning) {  // soot, only where the building is
        cairo_set_operator(scaled.Pen(), CAIRO_OPERATOR_ATOP);
        cairo_rectangle(scaled.Pen(), 0, 0, width, height);
        Fill(scaled.Pen(), Fade(Hex(0x2c211c), 0.5));
    }
    cairo_save(pen);
    cairo_scale(pen, SCALE, SCALE);
    // Puts the building's own origin on the middle of the mound, at pixel (104, 154), whatever the
    // size of its picture.
    cairo_set_source_surface(pen, scaled.Surface(), -building.originX, -building.originY);
    cairo_pattern_set_filter(cairo_get_source(pen), CAIRO_FILTER_BEST);
    cairo_paint(pen);
    cairo_restore(pen);
    if (!isBurning) return drawing;
    struct Flame {
        double x, y, size;
    };
    // The scale is restored, so these are pixels of the finished picture. Size 54 gives a dark
    // flame of 60.5, an orange one of 54 over it and a yellow one of 29.7, set 8.6 lower.
    for (const Flame& flame : {Flame{-40, -20, 54}, Flame{34, -34, 62}, Flame{-4, -62, 46}}) {
        emblems.Draw(pen, "fire", flame.x, flame.y, flame.size * 1.12, Hex(0x8c2a16));
        emblems.Draw(pen, "fire", flame.x, flame.y, flame.size, Hex(0xff8a1e));
        emblems.Draw(pen, "fire", flame.x, flame.y + flame.size * 0.16, flame.size * 0.55, Hex(0xffe27a));
    }
    return drawing;
}

}  // namespace

std::vector<Drawing> WarBases(const std::filesystem::path& data, const Emblems& emblems, Problems& problems) {
    const std::vector<Age> ages = ReadAges(data / "art/ages.xml", problems);
    const std::vector<Building> buildings = ReadBuildings(data / "art/buildings.xml", ages.size(), emblems, problems);
    const auto hall = std::ranges::find(buildings, "town_hall", &Building::id);
    if (problems.Any() || hall == buildings.end()) return {};
    // Two places for each age and the last for the ruin: 16 ages make 33. Each task writes only to
    // 2i and 2i + 1, so no lock is needed and the order is fixed.
    std::vector<Drawing> bases(2 * ages.size() + 1);
    InParallel(ages.size(), [&](size_t i) {
        const Drawing standing = DrawBuilding(*hall, ages[i], {}, emblems);
        const std::string name = fmt::format("WorldWar_Age{}", ages[i].number);
        bases[2 * i] = BaseOf(name, standing, false, emblems);
        bases[2 * i + 1] = BaseOf(name + "_Damage", standing, true, emblems);
    });
    bases.back() =
        BaseOf("WorldWar_Destroyed", DrawBuilding(*hall, ages[MEDIEVAL_AGE - 1], {"damaged"}, emblems), false, emblems);
    return bases;
}

}  // namespace databuilder
