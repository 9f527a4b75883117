/*
 * Makes the sets of pictures for buildings: standing, full, damaged, at work, and in the stages of
 * growing. Ordinary building sites are drawn from scratch for each size of footprint. Monument
 * stages instead take the finished picture, keep its lower part and put scaffolding around the
 * cut, which they find by reading the pixels. Drawings keep their full canvas until the last step,
 * because the stages lay one over another by their origins. Names are completed before a clip
 * records them.
 */
#include "art/BuildingPictures.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "art/Iso.h"

namespace databuilder {
namespace {

constexpr Rgb POLE = Hex(0x8f6034), PLANK = Hex(0xd09a56), STONE = Hex(0xc9bfae);
constexpr double MARGIN = 0.34;  // between a building site's walls and the edge of its footprint

// Only the sides at +x and +y get scaffolding, as the others are hidden. `w` and `d` are half the
// width and depth of the walls.
void Scaffold(const Iso& iso, double w, double d, double height) {
    const auto post = [&](double x, double y) { iso.Beam({x, y, 0}, {x, y, height + 0.12}, 0.06, POLE); };
    // At least one step, since the posts are spaced by dividing by it. A 3-cell side has w = 1.16,
    // which gives 1 step and so a post at each end.
    const int stepsX = std::max(1, int(w * 1.2)), stepsY = std::max(1, int(d * 1.2));
    for (double z = 0.4; z < height + 0.1; z += 0.42) {
        iso.Box({-w, d, z - 0.03}, {w, d + 0.14, z}, PLANK);
        iso.Box({w, -d, z - 0.03}, {w + 0.14, d + 0.14, z}, PLANK);
    }
    for (int i = 0; i <= stepsX; i++) post(-w + 2 * w * i / stepsX, d + 0.14);
    // The last post is left out, because the row before already ends at this corner.
    for (int i = 0; i < stepsY; i++) post(w + 0.14, -d + 2 * d * i / stepsY);
    iso.Beam({-w, d + 0.14, 0.1}, {-w + 2 * w / stepsX, d + 0.14, height}, 0.025, POLE);
    iso.Beam({w + 0.14, -d, 0.1}, {w + 0.14, -d + 2 * d / stepsY, height}, 0.025, POLE);
}

// Bare ground with walls in the making: a rim with an empty middle.
void Shell(const Drawing& drawing, int cellsX, int cellsY, double height) {
    const Iso iso(drawing.Pen());
    iso.OnGround({-cellsX / 2.0 + 0.05, -cellsY / 2.0 + 0.05, 0}, [&](cairo_t* pen) {
        RoundedPath(pen, 0, 0, cellsX - 0.1, cellsY - 0.1, 0.12);
        Fill(pen, Fade(Hex(0xc2a570), 0.9));
    });
    const double w = cellsX / 2.0 - MARGIN, d = cellsY / 2.0 - MARGIN;
    Shadows shadows(drawing.Width(), drawing.Height(), drawing.originX, drawing.originY);
    shadows.AddBox({-w, -d, 0}, {w, d, height});
    shadows.Paint(drawing.Pen(), 0.3, 6);
    const double thick = 0.14;
    // Painted from back to front: the two far walls, the floor between them, the beams, then the
    // near walls over their ends. Another order would show the floor or beams through a wall.
    iso.Box({-w, -d, 0}, {w, -d + thick, height}, STONE);
    iso.Box({-w, -d, 0}, {-w + thick, d, height}, STONE);
    iso.Path({{-w + thick, -d + thick, 0},
              {w - thick, -d + thick, 0},
              {w - thick, d - thick, 0},
              {-w + thick, d - thick, 0}});
    Fill(drawing.Pen(), Hex(0xa88c5e));
    for (double y = -d + 0.35; y < d * 0.3; y += 0.3) iso.Beam({-w, y, height}, {w, y, height * 0.8}, 0.07, PLANK);
    // The near walls are lower than the far ones, so one can look inside.
    iso.Box({w - thick, -d, 0}, {w, d, height * 0.8}, STONE);
    iso.Box({-w, d - thick, 0}, {w, d, height * 0.9}, STONE);
}

// Stage 0: the foundation, 1: half built, 2: only the scaffolding, to be put around a building that stands.
Drawing Construction(int cellsX, int cellsY, int stage) {
    // For 3x3 cells this is a canvas of 504 by 588 with the origin at (252, 404), the middle of
    // the footprint.
    const int cells = cellsX + cellsY, width = cells * 64 + 120, ground = cells * 48 + 80, above = 220;
    Drawing drawing(fmt::format("construction_{}x{}_{}", cellsX, cellsY, stage), width, ground + above, width / 2.0,
                    ground / 2.0 + above);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    const Iso iso(drawing.Pen());
    // The walls reach 0.12, then 0.54. Stage 2 has no walls, but its scaffolding is measured from
    // 0.96.
    const double w = cellsX / 2.0 - MARGIN, d = cellsY / 2.0 - MARGIN, height = 0.12 + stage * 0.42;
    if (stage < 2) Shell(drawing, cellsX, cellsY, height);
    if (stage > 0) Scaffold(iso, w, d, height + 0.12);
    FindProp("logs")->draw(iso, {{w * 0.4, d + 0.22, 0}, 0.9, {}, 0});
    FindProp("crate")->draw(iso, {{w + 0.2, d * 0.6, 0}, 0.8, {}, 0});
    if (cells > 4 && stage > 0) FindProp("crane")->draw(iso, {{w + 0.2, -d + 0.1, 0}, 1.3, {}, 0});
    drawing.Trim();
    return drawing;
}

// --- monuments grow from the ground

constexpr double PLATFORM = 0.05;  // how thick it is

// A stretch of solid pixels on one line; `right` is just past the last of them.
struct Row {
    double left = 0, right = 0;  // from the origin
    bool IsEmpty() const { return right <= left; }
};

// How far a picture reaches to both sides at this height on the screen.
Row RowOf(const Drawing& drawing, double y) {
    // Cairo may still hold back drawing, so the surface is flushed before its pixels are read
    // directly.
    cairo_surface_flush(drawing.Surface());
    const int line = int(y + drawing.originY);
    // A line outside the canvas counts as empty.
    if (line < 0 || line >= drawing.Height()) return {};
    const unsigned char* pixels = cairo_image_surface_get_data(drawing.Surface()) +
                                  ptrdiff_t(line) * cairo_image_surface_get_stride(drawing.Surface());
    // These starting values stay crossed if no pixel is found, which IsEmpty() recognises.
    int first = drawing.Width(), last = 0;
    // The fourth byte of a pixel is taken as its opacity. The limit of 200 passes over faint
    // things such as the ground shadow, which would make the row too wide.
    for (int x = 0; x < drawing.Width(); x++)
        if (pixels[x * 4 + 3] > 200) first = std::min(first, x), last = x + 1;
    return {first - drawing.originX, last - drawing.originX};
}

// Looks down from the upper edge for the first row with solid pixels. The result is negative above
// the ground, and the search ends at 0 if nothing stands there.
double TopOf(const Drawing& drawing) {
    double y = -drawing.originY;
    while (y < 0 && RowOf(drawing, y).IsEmpty()) y++;
    return y;
}

// Beams over the unfinished top, on which the work goes on.
void WorkingPlatform(const Iso& iso, P3 at, double half) {
    // Turns shares of the half width, from -1 to 1, into places on the platform. `at` is the
    // middle of its upper face.
    const auto corner = [&](double x, double y, double z) { return at + P3{x * half, y * half, z}; };
    iso.Box(corner(-1, -1, -PLATFORM), corner(1, 1, 0), PLANK, Hex(0x8d7350));
    const int beams = std::max(2, int(half * 5));
    for (int i = 0; i <= beams; i++) {
        const double along = 2.0 * i / beams - 1;
        iso.Beam(corner(along, -1, 0.02), corner(along, 1, 0.02), 0.07, PLANK);
    }
    for (const double side : {-1.0, 0.0, 1.0}) iso.Beam(corner(-1, side, 0.06), corner(1, side, 0.06), 0.05, POLE);
}

// Poles and planks in front of what stands.
void FrontScaffold(const Iso& iso, double half, double height) {
    const int posts = std::max(2, int(half * 2.5));
    for (double z = 0.5; z < height; z += 0.55) {
        iso.Box({-half, half, z - 0.03}, {half, half + 0.1, z}, PLANK);
        iso.Box({half, -half, z - 0.03}, {half + 0.1, half, z}, PLANK);
    }
    for (int i = 0; i <= posts; i++) {
        const double along = half * (2.0 * i / posts - 1);
        iso.Beam({along, half + 0.1, 0}, {along, half + 0.1, height + 0.15}, 0.05, POLE);
        // The right side stops one post early, as its last would double the corner.
        if (i < posts) iso.Beam({half + 0.1, along, 0}, {half + 0.1, along, height + 0.15}, 0.05, POLE);
    }
}

// The ground, the lower part of the monument, and the building site around it.
Drawing Stage(Building building, const Age& age, int stage, const Emblems& emblems) {
    // The building is a copy, so its parts can be split here. The ground is drawn complete, and
    // everything else goes on a second canvas to be cut.
    std::vector<Part> patches, parts;
    for (const Part& part : building.parts) (part.kind == PartKind::Patch ? patches : parts).push_back(part);
    building.parts = patches;
    Drawing drawing = DrawBuilding(building, age, {"site", 0}, emblems);
    building.parts = parts;
    // The yard is already in the first drawing; in the second it would cover the patches.
    building.yard = false;
    const Drawing whole = DrawBuilding(building, age, {"site", 0}, emblems);

    // With 3 stages and a top at -400 the cuts lie at -100, -200 and -300, so even the last stage
    // lacks the top quarter.
    const double cut = TopOf(whole) * stage / (building.stages + 1);
    cairo_t* pen = drawing.Pen();
    cairo_save(pen);
    cairo_rectangle(pen, -drawing.originX, cut, drawing.Width(), drawing.Height());
    cairo_clip(pen);
    // The pen already stands at the origin, so moving the source back by its own origin lays both
    // pictures exactly over each other.
    cairo_set_source_surface(pen, whole.Surface(), -whole.originX, -whole.originY);
    cairo_paint(pen);
    cairo_restore(pen);

    const Iso iso(pen);
    // Two pixels below the cut, to measure the body rather than its very edge.
    const Row edge = RowOf(whole, cut + 2);
    // A square with half side h reaches h * CELL_WIDTH to both sides on the screen, so half the
    // row divided by CELL_WIDTH gives h in cells. The 0.06 lets the platform stick out a little.
    const double half = (edge.right - edge.left) / 2 / CELL_WIDTH + 0.06, middle = (edge.left + edge.right) / 2;
    const double height = -cut / CELL_RISE;
    // Equal and opposite shifts in x and y move the platform sideways on the screen without
    // raising or lowering it.
    WorkingPlatform(iso, P3{middle / CELL_WIDTH, -middle / CELL_WIDTH, height}, half);
    const Row foot = RowOf(whole, 0);
    // Follows the monument's width at the ground, but stays inside the footprint.
    FrontScaffold(iso, std::min((foot.right - foot.left) / 2 / CELL_WIDTH + 0.1, building.cellsX / 2.0 - 0.2), height);
    const double w = building.cellsX / 2.0, d = building.cellsY / 2.0;
    FindProp("crane")->draw(iso, {{w - 0.35, -d + 0.45, 0}, 1.9, {}, 0});
    FindProp("logs")->draw(iso, {{w * 0.3, d - 0.25, 0}, 1, {}, 0});
    FindProp("crate")->draw(iso, {{w - 0.25, d * 0.5, 0}, 1, {}, 0});
    return drawing;
}

}  // namespace

Drawing StandingBuilding(const Building& building, const Age& age, const Emblems& emblems) {
    Drawing drawing = DrawBuilding(building, age, {}, emblems);
    drawing.Trim();
    return drawing;
}

PictureGroup BuildingPictures(const Building& building, const Age& age, const Emblems& emblems) {
    PictureGroup group;
    // The suffix must be in the name before the drawing is stored, since the work clip copies the
    // name from the group.
    const auto keep = [&](Drawing drawing, const std::string& suffix) {
        drawing.name += suffix;
        drawing.Trim();
        group.pictures.push_back(std::move(drawing));
    };
    const auto add = [&](const BuildingState& state, const std::string& suffix) {
        keep(DrawBuilding(building, age, state, emblems), suffix);
        if (state.name == "damaged") group.pictures.back().Halve();
    };
    group.pictures.push_back(StandingBuilding(building, age, emblems));
    if (building.full) add({"full", 0}, "_full");
    if (building.damaged) add({"damaged", 0}, "_damaged");
    for (int stage = 1; stage <= building.stages; stage++)
        keep(Stage(building, age, stage, emblems), fmt::format("_stage_{}", stage));
    Clip work{fmt::format("{}_{:02}_work", building.id, age.number), {}, 8, "loop"};
    for (int i = 0; i < building.workFrames; i++) {
        // The phase stops short of 1: four frames get 0, 0.25, 0.5 and 0.75, as 1 would repeat the
        // first in a loop.
        add({"work", double(i) / building.workFrames}, fmt::format("_work_{}", i));
        work.frames.push_back(group.pictures.back().name);
    }
    // A building without work frames gets no clip.
    if (!work.frames.empty()) group.clips.push_back(work);
    return group;
}

PictureGroup ConstructionPictures(const std::vector<Building>& buildings) {
    // The set makes buildings with the same footprint share their pictures; 2x3 and 3x2 count as
    // different.
    std::set<std::pair<int, int>> sizes;
    for (const auto& building : buildings) sizes.emplace(building.cellsX, building.cellsY);
    PictureGroup group;
    for (const auto& [x, y] : sizes)
        for (int stage = 0; stage < 3; stage++) group.pictures.push_back(Construction(x, y, stage));
    return group;
}

}  // namespace databuilder
