/*
 * Makes a map of continents split into territories out of a list of continents and a seed, and
 * paints it. The constructor collects the continents and lets Settle place the territories;
 * Template and Pictures then only read that result, so nodes and pictures agree in name and place.
 * Inland gives the shape of the coast, Look adds the territory and its border, and PaintMap asks
 * such functions for the colour of each pixel. Pictures paints the land whole, adds scenery and
 * cuts it into pieces. WarSea paints the surrounding sea without a map.
 */
#include "war/WarMap.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "build/Parallel.h"

namespace databuilder {
namespace {

// What the camera can see of the map, and the land in it.
constexpr double SEA_WIDTH = 152, SEA_HEIGHT = 66, LAND_WIDTH = 86, LAND_HEIGHT = 46;
constexpr double TERRITORY_DETAIL = 30, GROUND_DETAIL = 8, SEA_DETAIL = 10;  // pixels for a unit
constexpr double BASE_BELOW = 1.2;  // a base stands below its dot's place, and should be in the middle of its land
// Taken off on both sides of the line midway between two continents, so it is about half of the
// water there.
constexpr double CHANNEL = 0.7;     // half the least width between continents

double Distance(WarPoint a, WarPoint b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

// The colour of every pixel, by its place on the map.
template <class ColourAt>
void PaintMap(Drawing& drawing, double detail, const ColourAt& colourAt) {
    // Cairo may hold drawing back, so its pixels are current only after a flush. Once they are
    // changed directly, cairo has to be told with mark_dirty.
    cairo_surface_flush(drawing.Surface());
    unsigned char* pixels = cairo_image_surface_get_data(drawing.Surface());
    const int stride = cairo_image_surface_get_stride(drawing.Surface());
    const auto byte = [](double value) { return uint32_t(std::lround(std::clamp(value, 0.0, 1.0) * 255)); };
    // Rows run in parallel, so `colourAt` is called from several threads at once and may write
    // only to what belongs to its own pixel.
    InParallel(size_t(drawing.Height()), [&](size_t y) {
        auto* row = reinterpret_cast<uint32_t*>(pixels + y * size_t(stride));
        for (int x = 0; x < drawing.Width(); x++) {
            // Takes the middle of the pixel and turns y upwards: with the origin at (1290, 690)
            // and 30 pixels a unit, pixel (0, 0) is the point (-42.98, 22.98).
            const Rgb colour =
                colourAt(WarPoint{(x + 0.5 - drawing.originX) / detail, (drawing.originY - double(y) - 0.5) / detail});
            // Cairo's ARGB32 wants colours already multiplied by alpha: full red at alpha 0.5 is
            // stored as 128 in both.
            row[x] = byte(colour.a) << 24 | byte(colour.r * colour.a) << 16 | byte(colour.g * colour.a) << 8 |
                     byte(colour.b * colour.a);
        }
    });
    cairo_surface_mark_dirty(drawing.Surface());
}

// The origin is in the middle: 86 by 46 units at 30 pixels a unit make 2580 by 1380 pixels with
// the origin at (1290, 690).
Drawing MapDrawing(const std::string& name, double width, double height, double detail) {
    Drawing drawing(name, int(width * detail), int(height * detail), width * detail / 2, height * detail / 2);
    drawing.pixelsPerUnit = detail;
    return drawing;
}

}  // namespace

// What lies at a point: the territory, how far its border and the coast are.
struct WarMap::Spot {
    // Filled in at sea too, with a territory of the continent that reaches closest; only `inland`
    // tells land from water.
    size_t territory = 0;
    double toBorder = 0, inland = -1;
};

WarMap::WarMap(const std::vector<Entry>& continents, size_t territories, uint32_t seed) : m_noise(seed) {
    for (const Entry& entry : continents) {
        const auto [x, y] = entry.Pair("at", -LAND_WIDTH / 2, LAND_WIDTH / 2);
        const auto [width, height] = entry.Pair("size", 1, LAND_WIDTH);
        m_continents.push_back({entry.Id(), {x, y}, {width / 2, height / 2}});
    }
    // Each alliance gets half the territories, spread evenly over half the continents.
    const size_t half = m_continents.size() / 2, each = territories / 2;
    // The first ones of each half take the remainder: 4 continents and 22 territories give 6, 5,
    // 6, 5. This has to wait until all continents are listed, because Settle measures each against
    // the others.
    for (size_t i = 0; i < m_continents.size(); i++) Settle(i, each / half + (i % half < each % half ? 1 : 0));
}

// Roughly how far inland the point lies, were there no other continent.
double WarMap::Inland(size_t continent, WarPoint point) const {
    const Continent& land = m_continents[continent];
    const double own = 61.0 * double(continent);  // each has a coast of its own, also along a channel
    // Wide, middle and fine noise make bays and capes. In the result below, a bump of 0.1 moves
    // the value by a tenth of the continent's shorter half.
    const double bump = 0.24 * m_noise.At(point.x + own, point.y, 7) + 0.12 * m_noise.At(point.x + own, point.y, 3.1) +
                        0.05 * m_noise.At(point.x + own, point.y, 1);
    constexpr double ROUNDNESS = 2.3;
    // 0 in the middle and 1 on the edge of a rounded box; an exponent of 2 would make it a plain
    // ellipse, and a higher one squarer.
    const double reach = std::pow(std::pow(std::abs(point.x - land.middle.x) / land.half.x, ROUNDNESS) +
                                      std::pow(std::abs(point.y - land.middle.y) / land.half.y, ROUNDNESS),
                                  1 / ROUNDNESS);
    // Without a bump, a continent with halves of 10 and 6 has 6 in its middle, 0 on its edge and
    // -3 at one and a half times that reach.
    return (1 + bump - reach) * std::min(land.half.x, land.half.y);
}

// Combines all continents: the highest value wins and names the continent, which is set at sea
// too. The runner-up is kept to cut a channel between the two.
double WarMap::Inland(WarPoint point, size_t& continent) const {
    double first = -1e9, second = -1e9;
    for (size_t i = 0; i < m_continents.size(); i++) {
        const double inland = Inland(i, point);
        if (inland > first) {
            second = std::exchange(first, inland);
            continent = i;
        } else {
            second = std::max(second, inland);
        }
    }
    // Values of 3 and 1 give min(3, 1 - 0.7) = 0.3, still land, while equal ones give -0.7, water.
    // With a single continent the runner-up stays at -1e9, so only the coast counts.
    return std::min(first, (first - second) / 2 - CHANNEL);
}

// Moves each territory to the middle of the land that is nearest to it, again and again.
void WarMap::Settle(size_t continent, size_t count) {
    constexpr double STEP = 0.3;
    constexpr int ROUNDS = 60;
    const Continent& land = m_continents[continent];
    std::vector<WarPoint> ground;
    // Looks beyond the half sizes, since noise can push the coast outside them. Channels and
    // ground of other continents are left out.
    for (double y = -land.half.y * 1.3; y < land.half.y * 1.3; y += STEP)
        for (double x = -land.half.x * 1.3; x < land.half.x * 1.3; x += STEP) {
            const WarPoint point{land.middle.x + x, land.middle.y + y};
            size_t owner = 0;
            if (Inland(point, owner) > 0 && owner == continent) ground.push_back(point);
        }
    std::vector<WarPoint> sites;
    // Starts at points of the ground picked by the seeded noise, so the result can be repeated.
    // Chance has to stay within 0 and 1 for the index to fit.
    for (size_t i = 0; i < count; i++)
        sites.push_back(ground[size_t(m_noise.Chance(int(i), int(continent)) * double(ground.size() - 1))]);
    for (int round = 0; round < ROUNDS; round++) {
        std::vector<WarPoint> sum(count);
        std::vector<double> size(count, 0);
        for (const WarPoint& point : ground) {
            // On a tie the first site wins. Of two sites that start on the same point, the later
            // one therefore gets no ground in that round.
            const auto nearest =
                size_t(std::ranges::min_element(sites, {}, [&](WarPoint site) { return Distance(site, point); }) -
                       sites.begin());
            sum[nearest] = {sum[nearest].x + point.x, sum[nearest].y + point.y};
            size[nearest]++;
        }
        // A site without ground stays where it is, which also avoids dividing by zero.
        for (size_t i = 0; i < count; i++)
            if (size[i] > 0) sites[i] = {sum[i].x / size[i], sum[i].y / size[i]};
    }
    // Numbers run from the top of the continent downwards, so the third from the top ends in 03.
    std::ranges::sort(sites, std::greater(), &WarPoint::y);
    for (size_t i = 0; i < count; i++)
        m_territories.push_back({fmt::format("{}{:02}", land.name, i + 1), continent, sites[i]});
}

// Each node lies 1.2 above the site of its territory. Pictures moves the origin of each piece by
// the same amount, so the land still lands in its place; change both together.
std::string WarMap::Template(const std::string& name) const {
    std::string text = fmt::format("# Made by the data builder out of art/war.xml.\ngroup {} 0x0\n", name);
    for (const Territory& territory : m_territories)
        text += fmt::format("  group {} 0x0 x={:.2f} y={:.2f}\n", territory.name, territory.at.x,
                            territory.at.y + BASE_BELOW);
    return text;
}

// The coast is taken at the point itself, but the territory at a point shifted by noise. That
// bends the borders, which would otherwise be straight lines midway between sites, and leaves the
// coast alone.
WarMap::Spot WarMap::Look(WarPoint point) const {
    Spot spot;
    size_t continent = 0;
    spot.inland = Inland(point, continent);
    const WarPoint bent{point.x + 0.5 * m_noise.At(point.x, point.y, 2.3) + 0.12 * m_noise.At(point.x, point.y, 0.6),
                        point.y + 0.5 * m_noise.At(point.y, point.x, 2.3) + 0.12 * m_noise.At(point.y, point.x, 0.6)};
    double first = 1e9, second = 1e9;
    for (size_t i = 0; i < m_territories.size(); i++) {
        // Without this, a site across a channel could claim land here.
        if (m_territories[i].continent != continent) continue;
        const double distance = Distance(m_territories[i].at, bent);
        if (distance < first) {
            second = std::exchange(first, distance);
            spot.territory = i;
        } else {
            second = std::min(second, distance);
        }
    }
    // With the nearest sites 3 and 5 away the border is 1 away; on it both are equal and this is
    // 0. A continent with one territory keeps 1e9 as the second and so shows no border.
    spot.toBorder = (second - first) / 2;
    return spot;
}

std::vector<PictureGroup> WarMap::Pictures() const {
    Drawing whole = MapDrawing("", LAND_WIDTH, LAND_HEIGHT, TERRITORY_DETAIL);
    const auto width = size_t(whole.Width());
    // The territory of each pixel, or -1 where there is no land. Each call below writes only the
    // element of its own pixel, so the parallel rows don't clash.
    std::vector<int> owners(width * size_t(whole.Height()), -1);
    PaintMap(whole, TERRITORY_DETAIL, [&](WarPoint point) {
        const Spot spot = Look(point);
        // Half a pixel out, the alpha computed at the end reaches 0: on the coast it is 0.5, and
        // 0.3 pixels out 0.2. Those soft pixels still get an owner.
        if (spot.inland * TERRITORY_DETAIL < -0.5) return Rgb{0, 0, 0, 0};
        const auto x = size_t(point.x * TERRITORY_DETAIL + whole.originX);
        const auto y = size_t(whole.originY - point.y * TERRITORY_DETAIL);
        owners[y * width + x] = int(spot.territory);
        // Hills, lit from the upper left; a dark line along borders with light behind it; and a pale beach.
        const auto height = [this](double px, double py) {
            return m_noise.At(px, py, 1.7) + 0.5 * m_noise.At(px, py, 0.8) + 0.25 * m_noise.At(px, py, 0.35);
        };
        // Positive where the ground is higher than a little to the upper left, so it faces the
        // light.
        const double slope = height(point.x, point.y) - height(point.x - 0.1, point.y + 0.1);
        double light = 0.86 + 0.2 * slope;
        // Order matters: first a glow that adds 0.16 on the border and fades away from it, then
        // the line at 0.34, dark up to 0.05 and gone at 0.1. The beach comes last and so covers
        // both: white up to 0.07 inland, gone at 0.15.
        light += 0.16 * std::exp(-spot.toBorder / 0.16);
        light = std::lerp(0.34, light, std::clamp((spot.toBorder - 0.05) / 0.05, 0.0, 1.0));
        light = std::lerp(1.0, light, std::clamp((spot.inland - 0.07) / 0.08, 0.0, 1.0));
        return Rgb{light, light * 0.985, light * 0.95, std::clamp(spot.inland * TERRITORY_DETAIL + 0.5, 0.0, 1.0)};
    });

    // Comes before the cutting and leaves the owners alone, so a peak that reaches over a border
    // is split between two pieces.
    AddScenery(whole);

    std::vector<PictureGroup> groups(2);
    groups[0].pictures.resize(m_territories.size());
    cairo_surface_flush(whole.Surface());
    const unsigned char* from = cairo_image_surface_get_data(whole.Surface());
    const auto stride = size_t(cairo_image_surface_get_stride(whole.Surface()));
    InParallel(m_territories.size(), [&](size_t i) {
        // Starts as an empty box; right and bottom lie one past the last pixel. A territory
        // without pixels keeps it empty, gets a 1 by 1 picture and skips the copying below.
        int left = whole.Width(), top = whole.Height(), right = 0, bottom = 0;
        for (int y = 0; y < whole.Height(); y++)
            for (int x = 0; x < whole.Width(); x++)
                if (owners[size_t(y) * width + size_t(x)] == int(i)) {
                    left = std::min(left, x), right = std::max(right, x + 1);
                    top = std::min(top, y), bottom = std::max(bottom, y + 1);
                }
        const Territory& territory = m_territories[i];
        // The origin is the territory's node, seen from the corner of the piece. For a site at (2,
        // 0) it is (1350, 654) in the whole picture, so a piece cut at (1300, 600) has it at (50,
        // 54).
        Drawing piece(territory.name, std::max(right - left, 1), std::max(bottom - top, 1),
                      whole.originX + territory.at.x * TERRITORY_DETAIL - left,
                      whole.originY - (territory.at.y + BASE_BELOW) * TERRITORY_DETAIL - top);
        piece.pixelsPerUnit = TERRITORY_DETAIL;
        cairo_surface_flush(piece.Surface());
        unsigned char* to = cairo_image_surface_get_data(piece.Surface());
        const auto pieceStride = size_t(cairo_image_surface_get_stride(piece.Surface()));
        for (int y = top; y < bottom; y++)
            for (int x = left; x < right; x++)
                if (owners[size_t(y) * width + size_t(x)] == int(i))
                    reinterpret_cast<uint32_t*>(to + size_t(y - top) * pieceStride)[x - left] =
                        reinterpret_cast<const uint32_t*>(from + size_t(y) * stride)[x];
        cairo_surface_mark_dirty(piece.Surface());
        groups[0].pictures[i] = std::move(piece);
    });
    groups[1].pictures.push_back(Ground());
    return groups;
}

// Woods and hills around the bases.
void WarMap::AddScenery(Drawing& drawing) const {
    constexpr double SPACING = 0.62, BASE = 2.1;
    cairo_t* pen = drawing.Pen();
    cairo_save(pen);
    cairo_translate(pen, drawing.originX, drawing.originY);
    // Here y points down, unlike on the map, so the peaks below are given -point.y.
    cairo_scale(pen, TERRITORY_DETAIL, TERRITORY_DETAIL);
    const auto peak = [pen](double x, double foot, double half, double height, double light, double shade) {
        // Two triangles share the tip and a point slightly right of the middle of the foot: the
        // left one is lit, the right one in shade.
        for (const double side : {-1.0, 1.0}) {
            cairo_move_to(pen, x, foot - height);
            cairo_line_to(pen, x + side * half, foot);
            cairo_line_to(pen, x + half * 0.15, foot + half * 0.15);
            cairo_close_path(pen);
            const double grey = side < 0 ? light : shade;
            Fill(pen, {grey, grey, grey});
        }
    };
    // Goes from top to bottom, so that nearer peaks cover the ones behind them.
    for (int row = 0; row * SPACING < LAND_HEIGHT; row++)
        for (int column = 0; column * SPACING < LAND_WIDTH; column++) {
            // Both numbers also move the point within its cell, which hides the grid. Without the
            // 500, they would be equal wherever row and column are.
            const double chance = m_noise.Chance(column, row), size = m_noise.Chance(row, column + 500);
            const WarPoint point{(column + size) * SPACING - LAND_WIDTH / 2,
                                 LAND_HEIGHT / 2 - (row + chance) * SPACING};
            const Spot spot = Look(point);
            // Keeps peaks off the beach, the border lines and the surroundings of the base.
            if (spot.inland < 0.5 || spot.toBorder < 0.45 || Distance(point, m_territories[spot.territory].at) < BASE)
                continue;
            // Broad noise decides the kind of country: hills above 0.25, woods below 0, and open
            // land between.
            const double wildness = m_noise.At(point.x + 300, point.y, 3.5);
            if (wildness > 0.25 && chance < 0.55)
                peak(point.x, -point.y, 0.3 + 0.2 * size, 0.4 + 0.25 * size, 1, 0.62);
            else if (wildness < 0 && chance < 0.8)
                peak(point.x, -point.y, 0.13, 0.36 + 0.1 * size, 0.7, 0.5);
        }
    cairo_restore(pen);
}

// Below the land it is dark: that closes the seams between the territories.
Drawing WarMap::Ground() const {
    Drawing drawing = MapDrawing("ground", LAND_WIDTH, LAND_HEIGHT, GROUND_DETAIL);
    PaintMap(drawing, GROUND_DETAIL, [this](WarPoint point) {
        size_t continent = 0;
        const double inland = Inland(point, continent);
        const Rgb earth = Hex(0x2a2620), foam = Hex(0xe8f6f4), shallow = Hex(0x63b8c4);
        if (inland > 0.1) return earth;
        // The water's own alpha fades over the last 3 units, so that the picture shows no hard
        // edge on the sea.
        const double toEdge = std::min(LAND_WIDTH / 2 - std::abs(point.x), LAND_HEIGHT / 2 - std::abs(point.y));
        const double fade = std::clamp(toEdge / 3, 0.0, 1.0);
        // The shallows thin out to 0.37 at 0.9 from the coast; the foam is a narrow band with its
        // middle 0.3 out.
        const double shore = std::exp(inland / 0.9), wave = std::exp(-std::pow((inland + 0.3) / 0.14, 2));
        // Asks for the land to the upper left, so the shadow falls to the lower right. It is full
        // where that point is 0.17 inland and gone where it is 0.17 out at sea.
        const double shadow = std::clamp(Inland({point.x - 0.3, point.y + 0.4}, continent) * 3 + 0.5, 0.0, 1.0);
        Rgb colour = Mix(shallow, foam, 0.75 * wave);
        colour.a = std::max(0.75 * shore, 0.6 * wave) * fade;
        return Mix(colour, Rgb{earth.r, earth.g, earth.b, 0.8}, 0.7 * shadow);
    });
    return drawing;
}

// The fixed noise seed gives the same sea each time. It darkens outwards: the middle of the right
// edge has 0.95 squared, about 0.9 of the dark colour, and the corners all of it.
Drawing WarSea(const Emblems& emblems) {
    Drawing drawing = MapDrawing("war_sea", SEA_WIDTH, SEA_HEIGHT, SEA_DETAIL);
    const Noise noise(5);
    PaintMap(drawing, SEA_DETAIL, [&noise](WarPoint point) {
        const double far = std::hypot(point.x / SEA_WIDTH, point.y / SEA_HEIGHT) * 1.9;
        const double swell = 0.03 * noise.At(point.x, point.y * 2.5, 5) + 0.02 * noise.At(point.x, point.y * 3, 1.6);
        return Lit(Mix(Hex(0x2f7896), Hex(0x173a55), std::clamp(far * far, 0.0, 1.0)), 1 + swell);
    });
    cairo_t* pen = drawing.Pen();
    cairo_translate(pen, drawing.originX, drawing.originY);
    cairo_scale(pen, SEA_DETAIL, -SEA_DETAIL);
    constexpr double GRID = 12;
    for (double x = -GRID * 6; x <= GRID * 6; x += GRID) {
        cairo_move_to(pen, x, -SEA_HEIGHT / 2);
        cairo_line_to(pen, x, SEA_HEIGHT / 2);
    }
    for (double y = -GRID * 2; y <= GRID * 2; y += GRID) {
        cairo_move_to(pen, -SEA_WIDTH / 2, y);
        cairo_line_to(pen, SEA_WIDTH / 2, y);
    }
    // All lines are one path, so the crossings don't come out brighter than the rest.
    Stroke(pen, Fade(CREAM, 0.1), 0.12);
    // Turns y down again, or the compasses would be mirrored.
    cairo_scale(pen, 1, -1);
    for (const double x : {-52.0, 52.0}) emblems.Draw(pen, "compass", x, 0, 11, Fade(CREAM, 0.25));
    return drawing;
}

}  // namespace databuilder
