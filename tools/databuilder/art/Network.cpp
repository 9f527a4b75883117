/*
 * Turns the road and wall entries of a file into map pieces, one group for each entry. Roads are
 * flat paint, clipped to their cell and joined by lines that run past its edge; walls and gates
 * are solids laid over a soft shadow. What is drawn later covers what is already there, so a wall
 * or gate is built from its far end to its near one. A wall piece holds only its post and the
 * stretches towards the upper cells, and leaves the lower ones to the neighbours there.
 */
#include "art/Network.h"

#include <fmt/format.h>

#include <cmath>

#include "art/Iso.h"
#include "build/Entry.h"

namespace databuilder {
namespace {

// The order must match the words given to Choice in NetworkPictures, whose result is cast to this
// type: "stones" is number 2 and becomes Stones.
enum class RoadCover { Plain, Pebbles, Stones, Line };
// Cast from a choice in the same way, so a new shape needs the same place here and in the list of
// words.
enum class WallShape { Palisade, Stone, Brick, Concrete, Energy };

// The height is in the world's z; a gate stands 1.7 times as high as the wall it belongs to.
struct WallStyle {
    std::string id;
    Rgb colour, top;
    double height;
    WallShape shape;
};

// Entry i belongs to the bit 1 << i of a piece's number: 5 is 1 + 4, a straight along x. Entries 2
// and 3 lead up the picture, and walls use only these two.
constexpr P3 WAYS[] = {{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}};
constexpr double POST_RADIUS = 0.22;  // of a wall

// The origin is the middle of the piece's ground, 30 pixels and half the ground's height above the
// lower edge. One cell gives 188 × 284 pixels with the origin at (94, 222), a gate's two cells 252
// × 316 with (126, 238).
Drawing Piece(const std::string& name, int cells = 1) {
    const int width = 64 * (cells + 1) + 60, height = 32 * (cells + 1) + 220;
    return Drawing(name, width, height, width / 2.0, height - 32 * (cells + 1) / 2.0 - 30);
}

// Five stones to a cell's side, counted from its upper corner; before 0 are those of the cells above.
void PaveWithStones(cairo_t* pen, int first, int end) {
    for (int row = first; row < end; row++)
        for (int i = first; i < end; i++) {
            const double x = -0.5 + i * 0.2, y = -0.5 + row * 0.2;
            RoundedPath(pen, x + 0.012, y + 0.012, 0.176, 0.176, 0.05);
            // From one stone to the next in a row the sum grows by 3, so one stone in four is dark
            // and the others are light.
            Fill(pen, ((i + 5) * 3 + (row + 5) * 5) % 4 ? Fade(WHITE, 0.20) : Fade(BLACK, 0.07));
        }
}

// Details on a dirt road.
void StrewPebbles(cairo_t* pen, Rgb colour, int ways) {
    for (int i = 0; i < 7; i++) {
        // Scattered by arithmetic instead of chance, so a piece looks the same in each build while
        // each number of ways gets its own pattern. Centres stay within 0.28 of the middle on both
        // axes; with the largest radius, 0.034, that is 0.314, still inside the 0.33 that a
        // straight road's surface reaches.
        const double x = std::fmod(i * 0.618 + ways * 0.31, 1.0) - 0.5,
                     y = std::fmod(i * 0.377 + ways * 0.17, 1.0) - 0.5;
        Disc(pen, x * 0.56, y * 0.56, 0.018 + i % 3 * 0.008, i % 2 ? Lit(colour, 0.86) : Lit(colour, 1.25));
    }
}

Drawing Road(const std::string& id, Rgb colour, Rgb edge, RoadCover cover, int ways) {
    Drawing drawing = Piece(fmt::format("road_{}_{}", id, ways));
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    const Iso iso(drawing.Pen());
    iso.OnGround({}, [&](cairo_t* pen) {
        // Slightly larger than the cell, so that neighbours overlap by 0.03 and no gap shows
        // between them. The arms run on to 0.7 and are cut off here, which hides how their lines
        // end.
        cairo_rectangle(pen, -0.515, -0.515, 1.03, 1.03);
        cairo_clip(pen);
        const auto path = [&](double width, Rgb tint) {
            cairo_move_to(pen, 0, 0);
            // A road without neighbours has no arms; without this tiny line its path would be
            // empty and nothing would be drawn.
            cairo_line_to(pen, 0.001, 0);
            for (int i = 0; i < 4; i++)
                if (ways & (1 << i)) cairo_move_to(pen, 0, 0), cairo_line_to(pen, WAYS[i].x * 0.7, WAYS[i].y * 0.7);
            Stroke(pen, tint, width);
        };
        // The wider line goes first, and the surface then leaves 0.04 of it visible on both sides.
        path(0.74, edge);
        path(0.66, colour);
        if (cover == RoadCover::Pebbles) StrewPebbles(pen, colour, ways);
        if (cover == RoadCover::Stones) {
            // The stones are laid over the whole cell and then cut to the road's shape. The outer
            // group holds that shape in white, and painting the stones with IN keeps them only
            // where it is covered. At 0.64 it is narrower than the surface, so a thin border stays
            // free.
            cairo_push_group(pen);
            path(0.64, WHITE);
            cairo_set_operator(pen, CAIRO_OPERATOR_IN);
            cairo_push_group(pen);
            // The inner group inherits IN from the outer one, and in an empty group that would let
            // no stone appear. Closing the group brings IN back for the paint that follows.
            cairo_set_operator(pen, CAIRO_OPERATOR_OVER);
            PaveWithStones(pen, 0, 5);
            cairo_pop_group_to_source(pen);
            cairo_paint(pen);
            cairo_pop_group_to_source(pen);
            cairo_paint(pen);
        }
        if (cover == RoadCover::Line) {
            const double dashes[] = {0.125, 0.125};
            // Each arm starts in the middle of a dash, so two opposite arms share a whole one at
            // the centre. The dashes of an arm cover 0 to 0.0625, 0.1875 to 0.3125 and 0.4375 to
            // 0.5625: the cell's edge at 0.5 halves the last, and the neighbour draws its other
            // half.
            cairo_set_dash(pen, dashes, 2, 0.0625);
            cairo_set_line_cap(pen, CAIRO_LINE_CAP_BUTT);
            path(0.035, Fade(WHITE, 0.8));
        }
    });
    drawing.Trim();
    return drawing;
}

// The ground between four roads in a square, at the upper corner of the nearest: without it grass would show.
Drawing RoadCorner(const std::string& id, Rgb colour, bool stones) {
    Drawing drawing = Piece(fmt::format("road_{}_corner", id));
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    Iso(drawing.Pen()).OnGround({}, [&](cairo_t* pen) {
        // Centred on the cell's upper corner at (-0.5, -0.5). Road surfaces end 0.33 from their
        // middle lines, which leaves a hole from -0.67 to -0.33; the patch covers it and 0.01 more
        // on each side.
        cairo_rectangle(pen, -0.68, -0.68, 0.36, 0.36);
        cairo_clip_preserve(pen);
        Fill(pen, colour);
        if (stones) PaveWithStones(pen, -1, 1);
    });
    drawing.Trim();
    return drawing;
}

// Expects low to be the smaller corner on all axes. Only the sides at high.x and high.y face the
// viewer, so the details go on those two.
void WallBox(const Iso& iso, const WallStyle& style, P3 low, P3 high) {
    if (style.shape == WallShape::Energy) {
        const Rgb glass = Fade(style.top, 0.3);
        iso.Box(low, {high.x, high.y, low.z + 0.1}, style.colour, Lit(style.colour, 1.15));
        const P3 inset{0.06, 0.06, 0};
        iso.Box(low + inset + P3{0, 0, 0.1}, high - inset, glass);
        for (const auto& [from, to] : {std::pair{P3{low.x, high.y, high.z}, high}, {high, P3{high.x, low.y, high.z}}})
            iso.Beam(from - inset, to - inset, 0.025, Fade(style.top, 0.85));
        return;
    }
    iso.Box(low, high, style.colour, style.shape == WallShape::Stone ? Lit(style.top, 0.9) : style.top);
    // The first joint lies one row above the foot and none lies on the top edge: a stone box 0.5
    // high gets joints at 0.16, 0.32 and 0.48.
    const double row = style.shape == WallShape::Brick ? 0.09 : 0.16;
    if (style.shape == WallShape::Stone || style.shape == WallShape::Brick)
        for (double z = low.z + row; z < high.z; z += row) {
            iso.Beam({low.x, high.y, z}, {high.x, high.y, z}, 0.009, Lit(style.colour, 0.78));
            iso.Beam({high.x, high.y, z}, {high.x, low.y, z}, 0.009, Lit(style.colour, 0.62));
        }
}

// Here at is the middle of the foot, and half must have no z, or the box would sink into the wall.
void Merlon(const Iso& iso, const WallStyle& style, P3 at, P3 half) {
    iso.Box(at - half, at + half + P3{0, 0, 0.14}, style.colour, style.top);
}

void Post(const Iso& iso, const WallStyle& style, P3 at, double radius, double height) {
    if (style.shape == WallShape::Palisade) {
        // The stakes run from the farthest to the nearest, each with its tip, so that nearer ones
        // cover those behind. The radius plays no part here: a gate's palisade posts are as thick
        // as a wall's.
        for (const auto& s : {P3{-0.1, -0.1, 0}, P3{0.1, -0.1, 0}, P3{-0.1, 0.1, 0}, P3{0.1, 0.1, 0}}) {
            iso.Cylinder(at + s, 0.095, height, style.colour, style.top);
            iso.Cone(at + s + P3{0, 0, height}, 0.095, 0.13, style.top, Surface::Plain);
        }
        return;
    }
    if (style.shape == WallShape::Energy) {
        const Rgb steel = Lit(style.colour, 0.72);
        iso.Box(at - P3{radius * 0.62, radius * 0.62, 0}, at + P3{radius * 0.62, radius * 0.62, height + 0.04}, steel,
                Lit(steel, 1.2));
        iso.Box(at + P3{-0.06, -0.06, height + 0.04}, at + P3{0.06, 0.06, height + 0.1}, style.top);
        return;
    }
    WallBox(iso, style, at - P3{radius, radius, 0}, at + P3{radius, radius, height});
    if (style.shape == WallShape::Brick)
        iso.Box(at + P3{-radius - 0.03, -radius - 0.03, height}, at + P3{radius + 0.03, radius + 0.03, height + 0.06},
                style.top);
}

// From a post back to that of the next cell, which is drawn before.
void Stretch(const Iso& iso, const WallStyle& style, P3 way) {
    if (style.shape == WallShape::Palisade) {
        // Far stakes come first. They stand 0.16 apart and are 0.17 thick, so the row has no gaps.
        for (const double distance : {0.74, 0.58, 0.42, 0.26}) {
            iso.Cylinder(way * distance, 0.085, style.height * 0.82, style.colour, style.top);
            iso.Cone(way * distance + P3{0, 0, style.height * 0.82}, 0.085, 0.12, style.top, Surface::Plain);
        }
        return;
    }
    const bool isBrick = style.shape == WallShape::Brick;
    const double height = style.height * (isBrick ? 0.95 : 1), half = isBrick ? 0.19 : POST_RADIUS;
    const auto across = [&](double reach) { return P3{way.y != 0 ? reach : 0, way.x != 0 ? reach : 0, 0}; };
    // The stretch begins at the face of the neighbour's post, 0.78 away, and ends in the middle of
    // this cell, where Post later covers the end. As way is negative, far is the lower corner that
    // WallBox needs: towards the upper left a stone box goes from (-0.78, -0.22, 0) to (0, 0.22,
    // height).
    const P3 far = way * (1 - POST_RADIUS), up{0, 0, height};
    if (style.shape == WallShape::Energy) return WallBox(iso, style, far - across(0.12), across(0.12) + up);
    WallBox(iso, style, far - across(half), across(half) + up);
    if (isBrick) iso.Box(far - across(half + 0.03) + up, across(half + 0.03) + up + P3{0, 0, 0.05}, style.top);
}

// Along the top of a stone wall, two to a cell.
void Merlons(const Iso& iso, const WallStyle& style, int ways) {
    constexpr double HALF_LENGTH = 0.13;
    // Merlons span 0.12 to 0.38 and 0.62 to 0.88, so the gaps are 0.24 wide within a cell and also
    // across its border. The farther distance comes first because its merlons lie behind.
    for (const double distance : {0.75, 0.25})
        for (const int back : {2, 3}) {
            const P3 half = WAYS[back].x != 0 ? P3{HALF_LENGTH, POST_RADIUS, 0} : P3{POST_RADIUS, HALF_LENGTH, 0};
            if (ways & (1 << back)) Merlon(iso, style, WAYS[back] * distance + P3{0, 0, style.height}, half);
        }
}

// Along the top of a concrete wall, over its posts.
void Rail(const Iso& iso, const WallStyle& style, int ways) {
    const P3 top{0, 0, style.height + 0.12};
    for (const int back : {2, 3})
        if (ways & (1 << back)) iso.Beam(WAYS[back] + top, top, 0.035, Lit(style.colour, 0.7));
    iso.Beam({0, 0, style.height}, top, 0.045, Lit(style.colour, 0.62));
}

// Looks only at the bits 4 and 8 of ways. Stretches come before the post, which hides their ends,
// and merlons or rails come last because they lie on top.
Drawing Wall(const WallStyle& style, int ways) {
    Drawing drawing = Piece(fmt::format("wall_{}_{}", style.id, ways));
    Shadows shadows(drawing.Width(), drawing.Height(), drawing.originX, drawing.originY);
    shadows.AddBox({-POST_RADIUS, -POST_RADIUS, 0}, {POST_RADIUS, POST_RADIUS, style.height});
    for (const int back : {2, 3})
        if (ways & (1 << back)) {
            // Not as far as the neighbour's post, which stands there already.
            const P3 way = WAYS[back] * 0.4, half{way.x != 0 ? 0.25 : 0.15, way.y != 0 ? 0.25 : 0.15, 0};
            shadows.AddBox(way - half, way + half + P3{0, 0, style.height});
        }
    // The shadows were given the origin already, so they are painted before the pen moves there;
    // they also have to lie beneath all solids.
    shadows.Paint(drawing.Pen(), 0.26, 5);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    const Iso iso(drawing.Pen());
    for (const int back : {2, 3})
        if (ways & (1 << back)) Stretch(iso, style, WAYS[back]);
    Post(iso, style, {}, POST_RADIUS, style.height);
    if (style.shape == WallShape::Stone) Merlons(iso, style, ways);
    if (style.shape == WallShape::Concrete) Rail(iso, style, ways);
    drawing.Trim();
    return drawing;
}

// Two cells long, along x or y.
Drawing Gate(const WallStyle& style, bool alongX, bool open) {
    // The origin is the border between the two cells. The far post, the door, the lintel and the
    // near post follow in this order, each covering part of the one before.
    Drawing drawing = Piece(fmt::format("gate_{}_{}{}", style.id, alongX ? "x" : "y", open ? "_open" : ""), 2);
    Shadows shadows(drawing.Width(), drawing.Height(), drawing.originX, drawing.originY);
    const P3 way = alongX ? P3{1, 0, 0} : P3{0, 1, 0};
    for (const double side : {-0.7, 0.7})
        shadows.AddBox(way * side - P3{0.28, 0.28, 0}, way * side + P3{0.28, 0.28, 1});
    shadows.Paint(drawing.Pen(), 0.26, 5);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    const Iso iso(drawing.Pen());
    const double height = style.height * 1.7;
    const auto post = [&](double side) {
        constexpr double RADIUS = 0.28, MERLON = 0.09;
        Post(iso, style, way * side, RADIUS, height);
        // With 0.19 from the middle and a half width of 0.09, the merlons end flush with the
        // post's sides at 0.28.
        for (const P3 corner : {P3{-1, -1}, P3{1, -1}, P3{-1, 1}, P3{1, 1}})
            if (style.shape == WallShape::Stone)
                Merlon(iso, style, way * side + corner * (RADIUS - MERLON) + P3{0, 0, height}, {MERLON, MERLON, 0});
    };
    post(-0.7);
    const double half = 0.44, thick = 0.07;
    const P3 low = alongX ? P3{-half, -thick, 0} : P3{-thick, -half, 0},
             high = alongX ? P3{half, thick, 0} : P3{thick, half, 0};
    // An open door is pulled up, so that only its lowest part, from 0.62 to 0.74 of the height,
    // hangs below the lintel.
    const double leaf = open ? height * 0.62 : 0;
    const bool isSteel = style.shape == WallShape::Concrete || style.shape == WallShape::Energy;
    const Rgb door = isSteel ? Hex(0x66717d) : Hex(0x7d5532);
    iso.Box(low + P3{0, 0, leaf}, high + P3{0, 0, height * 0.74}, door, Lit(door, 1.2));
    // Four bars, at 0.2, 0.4, 0.6 and 0.8 of the width. The limit lies well between 0.8 and 1, so
    // rounding in the sum can't add a fifth.
    for (double part = 0.2; part < 0.95; part += 0.2) {
        const P3 foot = alongX ? P3{-half + 2 * half * part, thick, leaf} : P3{thick, -half + 2 * half * part, leaf};
        iso.Beam(foot, {foot.x, foot.y, height * 0.74}, 0.012, Lit(door, 0.6));
    }
    WallBox(iso, style, (alongX ? P3{-0.5, -0.2, 0} : P3{-0.2, -0.5, 0}) + P3{0, 0, height * 0.74},
            (alongX ? P3{0.5, 0.2, 0} : P3{0.2, 0.5, 0}) + P3{0, 0, height * 0.92});
    post(0.7);
    drawing.Trim();
    return drawing;
}

}  // namespace

// A road gives 17 pictures and a wall 8. An unknown kind is reported and still adds an empty
// group, so callers should look at problems before they use the result.
std::vector<PictureGroup> NetworkPictures(const std::filesystem::path& file, Problems& problems) {
    std::vector<PictureGroup> groups;
    for (const auto& entry : ReadEntries(file, problems)) {
        PictureGroup group;
        if (entry.Kind() == "road") {
            entry.Allow({"colour", "edge", "with"});
            const Rgb colour = entry.Colour("colour"), edge = entry.Colour("edge");
            const auto cover = RoadCover(entry.Choice("with", {"nothing", "pebbles", "stones", "line"}, 0));
            for (int ways = 0; ways < 16; ways++) group.pictures.push_back(Road(entry.Id(), colour, edge, cover, ways));
            group.pictures.push_back(RoadCorner(entry.Id(), colour, cover == RoadCover::Stones));
        } else if (entry.Kind() == "wall") {
            entry.Allow({"colour", "top", "height", "as"});
            const WallStyle style{entry.Id(), entry.Colour("colour"), entry.Colour("top"),
                                  entry.Number("height", 0.2, 2),
                                  WallShape(entry.Choice("as", {"palisade", "stone", "brick", "concrete", "energy"}))};
            // The numbers made of the bits 4 and 8 suffice, as a wall going on downwards is drawn
            // by the lower cell.
            for (const int ways : {0, 4, 8, 12}) group.pictures.push_back(Wall(style, ways));
            for (const bool alongX : {true, false})
                for (const bool open : {false, true}) group.pictures.push_back(Gate(style, alongX, open));
        } else {
            entry.Complain("expected road or wall");
        }
        groups.push_back(std::move(group));
    }
    return groups;
}

}  // namespace databuilder
