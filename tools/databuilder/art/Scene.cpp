/*
 * Composes a city from finished pictures as a preview. BUILDINGS holds fixed places, and
 * Surroundings adds land, woods, roads, walls and units for the age. DrawCity paints ground and
 * river first, sorts everything that stands by depth and puts each picture at its projected place.
 * PicturesOfCity walks the same lists, so whatever is added to them is also asked for. WriteScene
 * lays the interface over the city and saves it as a PNG file.
 */
#include "art/Scene.h"

#include <fmt/format.h>

#include <algorithm>
#include <vector>

#include "art/Age.h"
#include "art/Iso.h"
#include "art/Noise.h"

namespace databuilder {
namespace {

constexpr const char *GROUND = "ground_meadow", *WATER = "ground_sea";
constexpr int LAST_AGE = 16;

// One picture at a place on the ground, in cells. The depth is added to x + y when sorting, so a
// large negative one puts a picture beneath all others.
struct Standing {
    std::string picture;
    double x, y;
    double depth = 0;
};

// clang-format off
const std::vector<Standing> BUILDINGS = {
    {"town_hall", 0, 0}, {"university", 5, 0}, {"house", 8, -1}, {"house_low", 8, 1}, {"museum", -6, 0}, {"house", -9, -1}, {"citizen_home", -9, 1},
    {"castle", 0, -5}, {"house", -1, -8}, {"house_tall", 1, -8}, {"market", -0.5, 4.5}, {"traveling_merchant", 0, 7},
    {"barracks", 4.5, -4.5}, {"archery_range", 7.5, -4.5}, {"stable", 4.5, -7.5}, {"tower", 8, -8},
    {"farm", -4.5, 4.5}, {"farm", -7.5, 4.5}, {"mill", -4.5, 7.5}, {"food_storage", -8, 7},
    {"house", 4, 4}, {"house_low", 6, 4}, {"house_tall", 8, 4}, {"library", 4.5, 7.5}, {"temple", 7.5, 7.5},
    {"gold_mine", -4.5, -4.5}, {"gold_storage", -7, -4}, {"armory", -4.5, -7.5}, {"embassy", -7.5, -7.5},
};
// clang-format on

constexpr double RIVER = 18.5, RIVER_WIDTH = 5;  // it runs along y, at this x

// The look of soldiers and walls from one age until the next entry takes over.
struct Fashion {
    int age;  // from which on it holds
    const char *soldier, *wall;
};

// The table runs from the latest age to the earliest, and the first entry that has begun is taken.
// The age must be at least 1, which the last entry matches; below that the search would find
// nothing to return.
Fashion FashionOf(int age) {
    constexpr Fashion FASHIONS[] = {{INFORMATION_AGE, "trooper", "energy"},
                                    {INDUSTRIAL_AGE, "rifleman", "concrete"},
                                    {MEDIEVAL_AGE, "knight", "castle"},
                                    {IRON_AGE, "soldier", "rock"},
                                    {1, "warrior", "wood"}};
    return *std::ranges::find_if(FASHIONS, [&](const Fashion& fashion) { return fashion.age <= age; });
}

// Returns the picture of the kind in this age. A kind that comes later is shown as in its first age, and one that no
// longer changes as in its last.
std::string PictureInAge(const std::map<std::string, Drawing>& pictures, const std::string& kind, int age) {
    const auto nameIn = [&](int number) { return fmt::format("{}_{:02}", kind, number); };
    // Searches upwards first, then downwards from the age itself. If a kind has pictures for ages
    // 4 to 9, age 2 climbs to 4, while age 12 runs past the last age, starts again at 12 and falls
    // to 9. A kind without any picture ends at number 1, and Put then leaves it out.
    int number = age;
    while (number <= LAST_AGE && !pictures.contains(nameIn(number))) number++;
    if (number > LAST_AGE) number = age;
    while (number > 1 && !pictures.contains(nameIn(number))) number--;
    return nameIn(number);
}

void AddLand(std::vector<Standing>& scene) {
    constexpr double TREES[][2] = {{-12, -3},   {-12, 2}, {-13, 5}, {12, -4},  {13, 1},  {12.5, 4},
                                   {-3, -12.5}, {3, -12}, {6, -13}, {-6, -13}, {1.5, 4}, {1.5, 5},
                                   {-8.5, 8.7}, {12, 7},  {7, 12},  {-2, 12}};
    int i = 0;
    // The counter goes up between the two tests, so the trees come in turns of pine, plain tree
    // and fruit tree: 0 gives a pine, 1 becomes 2 and gives a tree, 2 becomes 3 and gives a fruit
    // tree.
    for (const auto& tree : TREES)
        scene.push_back({i++ % 3 == 0 ? "pine_01" : i % 3 == 0 ? "fruit_tree_01_full" : "tree_01", tree[0], tree[1]});
    scene.push_back({"forest_01", -14, -1});
    scene.push_back({"forest_01", 14, -2});
    scene.push_back({"gold_rock_01", 11.5, -7});
    scene.push_back({"rock_01", -11.5, 8});
}

// The woods around the city, in which its trees and rocks stand alone only near the walls.
void AddWoods(std::vector<Standing>& scene) {
    constexpr int FARTHEST = 24, STEP = 3;
    const Noise edge(5);
    for (int x = -FARTHEST; x <= FARTHEST; x += STEP)
        for (int y = -FARTHEST; y <= FARTHEST; y += STEP) {
            // The larger of the two distances makes the clearing square like the city, and the
            // noise makes its edge uneven.
            const double distance = std::max(std::abs(x), std::abs(y)) + 1.5 * edge.At(x, y, 5);
            // Keeps 4.5 cells clear on either side of the river's middle. Of the grid's columns
            // this drops 15, 18 and 21, and leaves 12 and 24.
            const bool isDry = std::abs(x - RIVER) > RIVER_WIDTH / 2 + 2;
            if (distance < 15 || !isDry) continue;
            const char* kind = distance < 17 ? "grass" : "trees";
            // x + 2y is never below -72, so adding 300 keeps the index from going negative. A step
            // along x moves on by one variant and a step along y by two, so direct neighbours
            // never look the same.
            scene.push_back(
                {fmt::format("forest_{}_{}_01", kind, "abc"[(x + 2 * y + 300) / STEP % 3]), double(x), double(y)});
        }
}

// Two roads run each way, through the cells at 2 and -3, and end at the edge of the square from
// -12 to 11.
bool IsRoad(int x, int y) {
    const auto inside = [](int v) { return v >= -12 && v <= 11; };
    return inside(x) && inside(y) && (x == 2 || x == -3 || y == 2 || y == -3);
}

// Places roads and the city wall cell by cell. Half a cell is added to each place because these
// pictures stand at the middle of a cell, while the numbers name its lower corner.
void AddNetwork(std::vector<Standing>& scene, const std::string& wall) {
    constexpr int BEHIND = 4 + 8;  // a wall's picture joins only these neighbours
    // Negative cells are shifted by one, so the ring runs through -11 and 10, whose middles lie
    // equally far from the centre at -10.5 and 10.5. Where a road crosses the ring, the wall
    // leaves a gap for it.
    const auto isWall = [](int x, int y) {
        return std::max(std::abs(x + (x < 0)), std::abs(y + (y < 0))) == 10 && !IsRoad(x, y) && x >= -11 && x <= 10 &&
               y >= -11 && y <= 10;
    };
    // Adds up which neighbours are of the same kind: 1 for x + 1, 2 for y + 1, 4 for x - 1 and 8
    // for y - 1. A straight road along x gets 5 and a crossing 15. The sum is part of the
    // picture's name, so the order of these bits must match the pictures.
    const auto ways = [](const auto& is, int x, int y) {
        return (is(x + 1, y) ? 1 : 0) + (is(x, y + 1) ? 2 : 0) + (is(x - 1, y) ? 4 : 0) + (is(x, y - 1) ? 8 : 0);
    };
    for (int x = -12; x <= 11; x++)
        for (int y = -12; y <= 11; y++) {
            // The depth of -1000 sorts roads before everything that stands, so that nobody's feet
            // vanish under a road tile.
            if (IsRoad(x, y))
                scene.push_back({fmt::format("road_sand_{}", ways(IsRoad, x, y)), x + 0.5, y + 0.5, -1000});
            if (isWall(x, y))
                scene.push_back({fmt::format("wall_{}_{}", wall, ways(isWall, x, y) & BEHIND), x + 0.5, y + 0.5});
        }
}

void AddUnits(std::vector<Standing>& scene, int age) {
    const std::string soldier = FashionOf(age).soldier;
    // Seven pairs march along the road at y = 2 to 3. Each pair is one frame ahead of the pair
    // before it, and the seventh starts again at frame 0.
    for (int i = 0; i < 7; i++)
        for (const double side : {0.3, 0.7})
            scene.push_back({fmt::format("{}_walk_se_{}", soldier, i % 6), 3.2 + i * 0.75, 2 + side});
    scene.push_back({"cavalry_walk_se_1", 8.8, 2.5});
    constexpr std::pair<const char*, std::array<double, 2>> PEOPLE[] = {
        {"citizen_m_walk_sw_1", {2.5, 5}}, {"citizen_f_walk_ne_2", {2.4, 0.4}}, {"farmer_attack_se_2", {-5.9, 2.6}},
        {"trader_walk_nw_3", {-1, 2.5}},   {"worker_walk_s_1", {-2.5, -5}},     {"cow_idle_e_0", {-8.5, 2.5}},
        {"sheep_walk_w_2", {-10.8, 6}},    {"dog_walk_se_3", {2.7, 5.9}},       {"citizen_f_idle_s_0", {1.9, 3.6}},
        {"horseman_walk_nw_2", {2.5, -7}}, {"wagon_walk_ne_0", {2.5, 8.5}},     {"deer_idle_sw_0", {12, -6}}};
    for (const auto& [name, at] : PEOPLE) scene.push_back({name, at[0], at[1]});
}

void Put(cairo_t* pen, const std::map<std::string, Drawing>& pictures, const std::string& name, double x, double y,
         double scale) {
    const auto found = pictures.find(name);
    // A missing picture is left out without a word. DrawCity relies on this, since not every kind
    // has a picture in every age.
    if (found == pictures.end()) return;
    const Drawing& picture = found->second;
    cairo_save(pen);
    cairo_translate(pen, x, y);
    cairo_scale(pen, scale, scale);
    // Shifts the picture by its origin, so that this point, and not the upper left corner, lands
    // on x, y and stays there at any scale.
    cairo_set_source_surface(pen, picture.Surface(), -picture.originX, -picture.originY);
    cairo_pattern_set_filter(cairo_get_source(pen), CAIRO_FILTER_GOOD);
    cairo_paint(pen);
    cairo_restore(pen);
}

// Draws a nine-slice picture at a size in units.
void Stretch(cairo_t* pen, const std::map<std::string, Drawing>& pictures, const std::string& name, double x, double y,
             double width, double height) {
    const auto found = pictures.find(name);
    if (found == pictures.end()) return;
    const Drawing& d = found->second;
    // The borders are in the order left, top, right, bottom, in the picture's own pixels.
    const double fromX[] = {0.0, double(d.border[0]), double(d.Width() - d.border[2]), double(d.Width())};
    const double fromY[] = {0.0, double(d.border[1]), double(d.Height() - d.border[3]), double(d.Height())};
    // Borders are drawn at half their pixel size whatever the width, so a border of 12 pixels
    // takes 6 units; only the middle stretches. The width must leave room for both halves.
    const double toX[] = {x, x + d.border[0] / 2.0, x + width - d.border[2] / 2.0, x + width};
    const double toY[] = {y, y + d.border[1] / 2.0, y + height - d.border[3] / 2.0, y + height};
    for (int j = 0; j < 3; j++)
        for (int i = 0; i < 3; i++) {
            cairo_save(pen);
            // Without the clip, painting would show the whole picture around each of the nine
            // slices.
            cairo_rectangle(pen, toX[i], toY[j], toX[i + 1] - toX[i], toY[j + 1] - toY[j]);
            cairo_clip(pen);
            cairo_translate(pen, toX[i], toY[j]);
            cairo_scale(pen, (toX[i + 1] - toX[i]) / (fromX[i + 1] - fromX[i]),
                        (toY[j + 1] - toY[j]) / (fromY[j + 1] - fromY[j]));
            cairo_set_source_surface(pen, d.Surface(), -fromX[i], -fromY[j]);
            cairo_paint(pen);
            cairo_restore(pen);
        }
}

// An align of 0 starts the text at x, 0.5 centres it there and 1 ends it there. The y is the
// baseline.
void Text(cairo_t* pen, const std::string& text, double x, double y, double size, double align) {
    cairo_select_font_face(pen, "DejaVu Sans", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
    cairo_set_font_size(pen, size);
    cairo_text_extents_t extents;
    cairo_text_extents(pen, text.c_str(), &extents);
    // The dark copy comes first and 1.5 units lower, so that it lies as a shadow under the white
    // one.
    for (const auto& [dy, colour] : {std::pair{1.5, Fade(INK, 0.6)}, {0.0, WHITE}}) {
        cairo_move_to(pen, x - extents.x_advance * align, y + dy);
        SetColour(pen, colour);
        cairo_show_text(pen, text.c_str());
    }
    // Showing text leaves a current point behind, which the next shape would otherwise be joined
    // to.
    cairo_new_path(pen);
}

// The places are fixed for the 1280 by 720 picture of WriteScene: the right-hand button ends at
// 1262, which leaves the same 18 units as on the left.
void Interface(cairo_t* pen, const std::map<std::string, Drawing>& pictures) {
    constexpr std::tuple<const char*, const char*, double> COUNTERS[] = {
        {"food", "48,200", 760}, {"gold", "112,050", 926}, {"oil", "9,800", 1092}};
    for (const auto& [icon, amount, x] : COUNTERS) {
        Stretch(pen, pictures, "counter", x, 14, 150, 32);
        Put(pen, pictures, std::string("round_") + icon, x + 14, 30, 0.5);
        Text(pen, amount, x + 140, 37, 18, 1);
    }
    Stretch(pen, pictures, "bar_frame", 70, 18, 208, 30);
    Stretch(pen, pictures, "bar_blue", 84, 22, 122, 22);
    Put(pen, pictures, "level", 50, 48, 0.5);
    Text(pen, "27", 50, 57, 25, 0.5);
    constexpr std::tuple<const char*, const char*, const char*, double, double> BUTTONS[] = {
        {"green", "alliance", "Alliance", 18, 540},
        {"red", "battle", "Battle", 18, 626},
        {"purple", "goals", "Goals", 1100, 626},
        {"blue", "build", "Build", 1186, 626}};
    for (const auto& [colour, icon, word, x, y] : BUTTONS) {
        Stretch(pen, pictures, std::string("button_") + colour, x, y, 76, 78);
        Put(pen, pictures, std::string("icon_") + icon, x + 38, y + 31, 0.55);
        Text(pen, word, x + 38, y + 66, 12.5, 0.5);
    }
}

// Over its bed, with a sandy bank.
void DrawRiver(const Iso& iso, const Drawing& water) {
    cairo_t* pen = iso.Pen();
    // Leaves the outline as the current path for the caller to fill. The two banks wave at
    // different rates, so the river's width varies along its course.
    const auto band = [&](double width) {
        constexpr double LONG = 60;
        cairo_new_path(pen);
        iso.OnGround({}, [&](cairo_t*) {
            for (double y = -LONG; y <= LONG; y++) cairo_line_to(pen, RIVER - width / 2 + 0.4 * std::sin(y * 0.5), y);
            for (double y = LONG; y >= -LONG; y--) cairo_line_to(pen, RIVER + width / 2 + 0.4 * std::sin(y * 0.4), y);
            cairo_close_path(pen);
        });
    };
    // From the widest band to the narrowest, each covering the middle of the last, so that only
    // thin rims of sand and pale water remain.
    band(RIVER_WIDTH + 1.2);
    Fill(pen, Hex(0xdcc892));
    band(RIVER_WIDTH + 0.25);
    Fill(pen, Hex(0xd4f0f8));
    band(RIVER_WIDTH);
    cairo_set_source_surface(pen, water.Surface(), 0, 0);
    cairo_pattern_set_extend(cairo_get_source(pen), CAIRO_EXTEND_REPEAT);
    cairo_fill(pen);
}

// All but the buildings, whose pictures depend on what there is in the age.
std::vector<Standing> Surroundings(int age) {
    // The sort in DrawCity is stable, so the order of these calls decides which of two pictures at
    // equal depth is on top.
    std::vector<Standing> scene;
    AddLand(scene);
    AddWoods(scene);
    AddNetwork(scene, FashionOf(age).wall);
    AddUnits(scene, age);
    return scene;
}

}  // namespace

std::set<std::string> PicturesOfCity(int age) {
    std::set<std::string> names{GROUND, WATER};
    for (const auto& standing : Surroundings(age)) names.insert(standing.picture);
    // Names every age of each building, because PictureInAge may settle on an earlier or later
    // one. Some of these names may have no picture.
    for (const auto& building : BUILDINGS)
        for (int number = 1; number <= LAST_AGE; number++)
            names.insert(fmt::format("{}_{:02}", building.picture, number));
    return names;
}

Drawing DrawCity(const std::map<std::string, Drawing>& pictures, int age, double zoom, int width, int height) {
    Drawing drawing("city", width, height, width / 2.0, height / 2.0);
    cairo_t* pen = drawing.Pen();
    // The zoom is the number of screen pixels for one unit, while the pictures were drawn with
    // PIXELS_PER_UNIT.
    const double scale = zoom / PIXELS_PER_UNIT, centreX = width / 2.0, centreY = height / 2.0 + 10;
    cairo_save(pen);
    cairo_translate(pen, centreX, centreY);
    cairo_scale(pen, scale, scale);
    // Ground and water must be there: at() throws if they are missing, unlike Put, which skips.
    cairo_set_source_surface(pen, pictures.at(GROUND).Surface(), 0, 0);
    cairo_pattern_set_extend(cairo_get_source(pen), CAIRO_EXTEND_REPEAT);
    cairo_pattern_set_filter(cairo_get_source(pen), CAIRO_FILTER_GOOD);
    cairo_paint(pen);
    DrawRiver(Iso(pen), pictures.at(WATER));
    cairo_restore(pen);

    std::vector<Standing> scene;
    for (const auto& building : BUILDINGS)
        scene.push_back({PictureInAge(pictures, building.picture, age), building.x, building.y});
    std::ranges::move(Surroundings(age), std::back_inserter(scene));
    // A larger x + y is nearer to the viewer and has to be drawn later, over what stands behind
    // it.
    std::stable_sort(scene.begin(), scene.end(),
                     [](const Standing& a, const Standing& b) { return a.depth + a.x + a.y < b.depth + b.x + b.y; });
    for (const auto& standing : scene) {
        // The pen's transform was restored above, so places are scaled by hand here, and Put
        // scales the picture itself.
        const P2 at = Project({standing.x, standing.y, 0});
        Put(pen, pictures, standing.picture, centreX + at.x * scale, centreY + at.y * scale, scale);
    }
    return drawing;
}

void WriteScene(const std::filesystem::path& file, const std::map<std::string, Drawing>& pictures, int age,
                double zoom) {
    const Drawing drawing = DrawCity(pictures, age, zoom, 1280, 720);
    Interface(drawing.Pen(), pictures);
    cairo_surface_write_to_png(drawing.Surface(), file.c_str());
}

}  // namespace databuilder
