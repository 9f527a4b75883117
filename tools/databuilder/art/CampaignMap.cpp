/*
 * Turns a campaign's dots and edges into a painted map. One MapTerrain holds the roads and the
 * noise, and both passes ask it how far inland a point lies, so trees, peaks and waves agree with
 * the coast under them. CampaignMap first has PaintGround write every pixel straight to the
 * surface, then sets the pen to map units for the scenery and the compass. The ground must come
 * first, since it overwrites whatever the picture holds.
 */
#include <algorithm>
#include <cmath>
#include <map>

#include "art/BattlePictures.h"
#include "art/Noise.h"

// A campaign's map: land around its roads, sea beyond, and woods and mountains where no road runs. Places are in the
// interface's units from the middle, with y downwards.
namespace databuilder {
namespace {

// MAP_DETAIL is in pixels per unit: the picture measures 880 * 1.5 = 1320 by 472 * 1.5 = 708
// pixels.
constexpr double MAP_WIDTH = 880, MAP_HEIGHT = 472, MAP_DETAIL = 1.5;

struct MapPoint {
    double x = 0, y = 0;
};

class MapTerrain {
  public:
    MapTerrain(const Entry& campaign, uint32_t seed) : m_noise(seed) {
        // Needed only until each edge has become a pair of points. The y is negated because the
        // entries count it upwards.
        std::map<std::string, MapPoint> dots;
        for (const Entry& dot : Below(campaign, "dots"))
            for (const Entry& part : dot.Children())
                if (part.Kind() == "position")
                    dots[dot.Id()] = {part.Number("x", -MAP_WIDTH / 2, MAP_WIDTH / 2),
                                      -part.Number("y", -MAP_HEIGHT / 2, MAP_HEIGHT / 2)};
        for (const Entry& edge : Below(campaign, "edges")) {
            const std::string origin = edge.Text("origin"), destination = edge.Text("destination");
            if (!dots.contains(origin) || !dots.contains(destination)) edge.Complain("expected the ids of two dots");
            m_roads.emplace_back(dots[origin], dots[destination]);
        }
    }

    // Projects the point onto each road and clamps the result to its two ends. For a road from (0,
    // 0) to (100, 0) and the point (130, 40), along is 1.3, clamped to 1, and the distance is
    // hypot(30, 40) = 50. The divisor of at least 1 keeps a road of no length from dividing by
    // zero. Without roads the result is MAP_WIDTH.
    double DistanceToRoad(MapPoint point) const {
        double nearest = MAP_WIDTH;
        for (const auto& [from, to] : m_roads) {
            const double dx = to.x - from.x, dy = to.y - from.y, px = point.x - from.x, py = point.y - from.y;
            const double along = std::clamp((px * dx + py * dy) / std::max(1.0, dx * dx + dy * dy), 0.0, 1.0);
            nearest = std::min(nearest, std::hypot(px - along * dx, py - along * dy));
        }
        return nearest;
    }

    // Roughly how far inland the point lies; below 0 at sea.
    double Inland(MapPoint point) const {
        const double coast = 130 + 85 * Wave(point, 150) + 34 * Wave(point, 52) + 10 * Wave(point, 17);
        // The coast lies at least 56 units from a road whatever the noise says, so no road gets
        // its feet wet. Where all waves are 0 it lies 130 away, and a point 100 from the road is
        // 30 inland.
        return std::max(coast, 56.0) - DistanceToRoad(point);
    }

    double Wave(MapPoint point, double length) const { return m_noise.At(point.x, point.y, length); }
    double Chance(int x, int y) const { return m_noise.Chance(x, y); }

  private:
    // Only the first child of this kind counts; without one the list is empty and the loops over
    // it do nothing.
    static std::vector<Entry> Below(const Entry& parent, std::string_view kind) {
        const auto list = std::ranges::find(parent.Children(), kind, &Entry::Kind);
        return list == parent.Children().end() ? std::vector<Entry>() : list->Children();
    }

    std::vector<std::pair<MapPoint, MapPoint>> m_roads;
    Noise m_noise;
};

Rgb GroundColour(const MapTerrain& terrain, MapPoint point, Rgb land, Rgb sea) {
    const double inland = terrain.Inland(point);
    // Goes from 0 to 1 within 0.7 units either side of the line, about two pixels in all, which
    // smooths the border between two colours.
    const auto beyond = [inland](double line) { return std::clamp((inland - line) / 1.4 + 0.5, 0.0, 1.0); };
    // The swapped coordinates keep the meadows from following the coast's waves. The factor 14
    // saturates nearly everywhere, so patches get distinct edges.
    const double meadow = std::clamp(terrain.Wave({point.y, point.x}, 70) * 14, -1.0, 1.0);
    // Each step covers the last once its line is passed, so the lines must rise from the deep sea
    // to the land. At 4 inland all but the last have taken full effect, which leaves the beach
    // colour.
    Rgb colour = Mix(Lit(sea, 0.9), sea, beyond(-46));
    colour = Mix(colour, Lit(sea, 1.16), beyond(-20));
    colour = Mix(colour, Mix(sea, WHITE, 0.7), beyond(-4));
    colour = Mix(colour, Hex(0xecdca4), beyond(0));
    colour = Mix(colour, Lit(land, 1 + 0.035 * meadow + 0.02 * terrain.Wave(point, 9)), beyond(8));
    const double toEdge = std::min(MAP_WIDTH / 2 - std::abs(point.x), MAP_HEIGHT / 2 - std::abs(point.y));
    // Darkens the rim: the light is 0.84 at the very edge and about 0.94 at 22 units from it.
    return Lit(colour, 1 - 0.16 * std::exp(-toEdge / 22));
}

void PaintGround(Drawing& drawing, const MapTerrain& terrain, Rgb land, Rgb sea) {
    // Cairo must finish its own drawing before the pixels are touched directly, and be told
    // afterwards that they changed. The stride counts bytes, so it is added before the cast to
    // whole pixels.
    cairo_surface_flush(drawing.Surface());
    unsigned char* pixels = cairo_image_surface_get_data(drawing.Surface());
    const int stride = cairo_image_surface_get_stride(drawing.Surface());
    // The clamp keeps each channel within its 8 bits; a larger value would spill into its
    // neighbour.
    const auto byte = [](double value) { return uint32_t(std::lround(std::clamp(value, 0.0, 1.0) * 255)); };
    for (int y = 0; y < drawing.Height(); y++) {
        auto* row = reinterpret_cast<uint32_t*>(pixels + y * stride);
        for (int x = 0; x < drawing.Width(); x++) {
            const Rgb colour =
                GroundColour(terrain, {x / MAP_DETAIL - MAP_WIDTH / 2, y / MAP_DETAIL - MAP_HEIGHT / 2}, land, sea);
            row[x] = 0xff000000 | byte(colour.r) << 16 | byte(colour.g) << 8 | byte(colour.b);
        }
    }
    cairo_surface_mark_dirty(drawing.Surface());
}

// A peak whose right side lies in shade.
void Peak(cairo_t* pen, MapPoint foot, double halfWidth, double height, Rgb colour) {
    // Both halves share the ridge from the summit to a point slightly right of and below the foot,
    // which gives the peak its depth.
    for (const double side : {-1.0, 1.0}) {
        cairo_move_to(pen, foot.x, foot.y - height);
        cairo_line_to(pen, foot.x + side * halfWidth, foot.y);
        cairo_line_to(pen, foot.x + halfWidth * 0.15, foot.y + halfWidth * 0.2);
        cairo_close_path(pen);
        Fill(pen, Lit(colour, side < 0 ? 1.1 : 0.82));
    }
}

void MapTree(cairo_t* pen, MapPoint foot, double size, Rgb colour) {
    Oval(pen, foot.x + 2, foot.y + 1, size * 0.6, size * 0.22, Fade(INK, 0.2));
    cairo_rectangle(pen, foot.x - 1, foot.y - 4, 2, 5);
    Fill(pen, Hex(0x6d4a2a));
    Peak(pen, {foot.x, foot.y - 3}, size * 0.55, size, colour);
    Peak(pen, {foot.x, foot.y - size * 0.65}, size * 0.42, size * 0.85, Lit(colour, 1.06));
}

void MapPalm(cairo_t* pen, MapPoint foot, double size, Rgb colour) {
    Oval(pen, foot.x + 2, foot.y + 1, size * 0.5, size * 0.18, Fade(INK, 0.2));
    const MapPoint crown{foot.x + size * 0.2, foot.y - size * 1.05};
    cairo_move_to(pen, foot.x, foot.y);
    cairo_curve_to(pen, foot.x, foot.y - size * 0.5, crown.x, crown.y + size * 0.5, crown.x, crown.y);
    Stroke(pen, Hex(0x94693c), 2.2);
    // Leaves spread on a flattened ellipse around the crown. As y points down, negative angles
    // rise, and these leaves are also the lighter ones.
    for (const double angle : {-2.9, -2.1, -1.1, -0.3, 0.5, 2.6}) {
        const double x = std::cos(angle) * size * 0.72, y = std::sin(angle) * size * 0.4;
        cairo_move_to(pen, crown.x, crown.y);
        cairo_curve_to(pen, crown.x + x * 0.5, crown.y + y - size * 0.2, crown.x + x, crown.y + y, crown.x + x * 1.05,
                       crown.y + y + size * 0.25);
        Stroke(pen, Lit(colour, 1 - 0.12 * std::sin(angle)), 2.6);
    }
}

// Flat on top, in layers, without snow.
void MapMesa(cairo_t* pen, MapPoint foot, double size, Rgb land) {
    const Rgb rock = Mix(Hex(0xb87846), land, 0.25);
    Oval(pen, foot.x + 3, foot.y + 2, size * 1.05, size * 0.26, Fade(INK, 0.14));
    // A layer narrows to 0.86 of its width at the top and is split into a lit and a shaded face.
    // The next layer starts narrower still, 0.78 on 0.86, which leaves a ledge.
    const auto slab = [&](double half, double low, double high, Rgb colour) {
        for (const auto& [from, to, light] : {std::tuple{-1.0, 0.25, 1.08}, {0.25, 1.0, 0.8}}) {
            cairo_move_to(pen, foot.x + from * half, foot.y - low);
            cairo_line_to(pen, foot.x + from * half * 0.86, foot.y - high);
            cairo_line_to(pen, foot.x + to * half * 0.86, foot.y - high);
            cairo_line_to(pen, foot.x + to * half, foot.y - low);
            cairo_close_path(pen);
            Fill(pen, Lit(colour, light));
        }
    };
    slab(size, 0, size * 0.42, rock);
    slab(size * 0.78, size * 0.42, size * 0.58, Lit(rock, 1.15));
    slab(size * 0.66, size * 0.58, size * 0.92, rock);
}

void MapMountain(cairo_t* pen, MapPoint foot, double size, Rgb land) {
    Oval(pen, foot.x + 3, foot.y + 2, size * 1.05, size * 0.26, Fade(INK, 0.14));
    Peak(pen, foot, size, size * 1.25, Mix(Hex(0x9a8f84), land, 0.25));
    // The snow fits the peak exactly: 0.85 + 0.4 gives the same summit at 1.25, and at 0.85 of the
    // size the mountain is still 0.32 wide.
    Peak(pen, {foot.x, foot.y - size * 0.85}, size * 0.32, size * 0.4, Hex(0xf8f6f0));
}

void MapWave(cairo_t* pen, MapPoint place) {
    for (const double x : {-5.0, 5.0}) {
        // Without a new sub-path, cairo would join the two arcs with a line.
        cairo_new_sub_path(pen);
        cairo_arc(pen, place.x + x, place.y, 5, 0.15 * M_PI, 0.85 * M_PI);
    }
    Stroke(pen, Fade(WHITE, 0.4), 1.4);
}

// Rows run from the top down so that nearer things cover those behind them. One row more than fits
// lets tall things below the lower edge show their tops.
void AddScenery(cairo_t* pen, const MapTerrain& terrain, Rgb land, Rgb woods, bool isDry) {
    constexpr int SPACING = 13;
    for (int row = 0; row * SPACING < MAP_HEIGHT + SPACING; row++) {
        for (int column = 0; column * SPACING < MAP_WIDTH; column++) {
            // Two draws for each cell, kept apart by the offset of 500. They shift the point off
            // the grid and are used again below for what stands there and how large it is.
            const double chance = terrain.Chance(column, row), size = terrain.Chance(row, column + 500);
            const MapPoint point{(column + size) * SPACING - MAP_WIDTH / 2,
                                 (row + chance * 0.9) * SPACING - MAP_HEIGHT / 2};
            const double inland = terrain.Inland(point), fromRoad = terrain.DistanceToRoad(point);
            const double wildness = terrain.Wave({point.x + 900, point.y}, 85);
            if (inland < -34 && chance < 0.05) MapWave(pen, point);
            if (inland > 26 && fromRoad > 74 && wildness < -0.15 && chance < 0.2)
                (isDry ? MapMesa : MapMountain)(pen, point, 14 + 10 * size, land);
            // Growth is 0 wherever wildness allows mountains, so a cell never gets both. At a
            // wildness of 0.3 and a chance of 0.5, a mild map has a tree (0.5 < 0.7) and a dry one
            // nothing.
            const double growth = wildness > 0.15 ? (isDry ? 0.22 : 0.7) : wildness > -0.15 ? 0.05 : 0;
            if (inland > 14 && fromRoad > 52 && chance < growth)
                (isDry ? MapPalm : MapTree)(pen, point, 10 + 4 * size, Lit(woods, 0.9 + 0.25 * size));
        }
    }
}

}  // namespace

Drawing CampaignMap(const Entry& look, const Entry& campaign, const Emblems& emblems) {
    Drawing drawing("campaign_" + look.Id(), int(MAP_WIDTH * MAP_DETAIL), int(MAP_HEIGHT * MAP_DETAIL),
                    MAP_WIDTH * MAP_DETAIL / 2, MAP_HEIGHT * MAP_DETAIL / 2);
    drawing.pixelsPerUnit = MAP_DETAIL;
    const MapTerrain terrain(campaign, uint32_t(look.Number("seed", 0, 1e6, 0)));
    PaintGround(drawing, terrain, look.Colour("colour"), look.Colour("second"));
    cairo_t* pen = drawing.Pen();
    // From here the pen works in map units from the middle, as MapTerrain does.
    cairo_translate(pen, drawing.originX, drawing.originY);
    cairo_scale(pen, MAP_DETAIL, MAP_DETAIL);
    AddScenery(pen, terrain, look.Colour("colour"), look.Colour("woods"),
               look.Choice("climate", {"mild", "dry"}, 0) == 1);
    emblems.Draw(pen, "compass", 44 - MAP_WIDTH / 2, MAP_HEIGHT / 2 - 44, 60, Fade(CREAM, 0.75));
    return drawing;
}

}  // namespace databuilder
