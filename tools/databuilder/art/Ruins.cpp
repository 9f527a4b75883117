/*
 * Draws a burnt-down building from the same Building and Age that describe the intact one.
 * DrawRuin lays soot on the ground, then lets the Add functions fill one shared list with wall
 * stumps, a standing corner and loose debris. It sorts that list by x + y and draws it as boxes
 * and beams. All irregularity comes from Scatter, so the same building gives the same ruin on
 * every run.
 */
#include <algorithm>
#include <cmath>

#include "art/Buildings.h"

namespace databuilder {
namespace {

constexpr Rgb SOOT = Hex(0x2e2622), CHARRED_WOOD = Hex(0x43332a), ASH = Hex(0x8a8178);

// Returns a number from 0 to 1 that looks random and never changes.
double Scatter(int i, int salt) {
    // Taking away the floor keeps the fraction, which lies from 0 up to but not including 1 even
    // where the sine is negative. Each use has its own salt, so that one index gives unrelated
    // values for place, size and turn.
    const double x = std::sin(i * 12.9898 + salt * 78.233) * 43758.5453;
    return x - std::floor(x);
}

// One piece of a ruin. Pieces are drawn from the back to the front.
struct Debris {
    // The middle of the piece's footprint and its extent. For a beam, x and y of the size are
    // instead the way from the middle to one end.
    P3 at, size;
    Rgb colour;
    bool isBeam = false;
};

void DrawScorchedGround(const Iso& iso, const Building& building) {
    iso.OnGround({}, [&](cairo_t* pen) {
        cairo_scale(pen, building.cellsX * 0.47, building.cellsY * 0.47);
        SoftDisc(pen, 0, 0, 1,
                 {{0, Fade(SOOT, 0.66)}, {0.45, Fade(SOOT, 0.5)}, {0.75, Fade(SOOT, 0.2)}, {1, Fade(SOOT, 0)}});
    });
}

// The rear corner of the building, broken off in steps. It keeps the colour of the walls.
void AddStandingCorner(std::vector<Debris>& debris, const Part& part, Rgb wall) {
    constexpr double STEP = 0.24, THICK = 0.13;
    const P3 corner = part.at - P3{part.width / 2, part.depth / 2};
    for (const bool alongX : {true, false}) {
        // At most 1.3 * 0.62 = 0.806 long, which gives 3 steps of about 0.27 with base heights of
        // 0.62, 0.41 and 0.21, falling away from the corner.
        const double length = std::min(alongX ? part.width : part.depth, 1.3) * 0.62;
        const int steps = std::max(2, int(length / STEP));
        for (int i = 0; i < steps; i++) {
            const double along = (i + 0.5) * length / steps;
            const double height = 0.62 * (1 - double(i) / steps) + 0.1 * Scatter(i, alongX ? 12 : 13);
            const P3 at = corner + (alongX ? P3{along, 0} : P3{0, along});
            const P3 size = alongX ? P3{length / steps, THICK, height} : P3{THICK, length / steps, height};
            debris.push_back({at, size, Mix(wall, SOOT, 0.08 + 0.06 * i)});
        }
    }
}

// The stumps of four walls: highest at the corners, with gaps between them.
void AddWallStumps(std::vector<Debris>& debris, const Part& part, Rgb wall) {
    constexpr double STONE = 0.22;
    // Two steps at the least, so that even a tiny part has a stone between its corners.
    const int stepsX = std::max(2, int(part.width / STONE)), stepsY = std::max(2, int(part.depth / STONE));
    for (int x = 0; x <= stepsX; x++) {
        for (int y = 0; y <= stepsY; y++) {
            const bool endX = x == 0 || x == stepsX, endY = y == 0 || y == stepsY;
            // The size of the list goes into the salt, so two equal parts crumble differently.
            // Adding pieces earlier changes the pattern of all later stumps.
            const int salt = int(debris.size()) + x * 31 + y * 7;
            // Skips the inside of the grid, and about three in ten of the stones along the sides.
            // Corners always stay.
            if (!(endX || endY) || (!(endX && endY) && Scatter(salt, 4) < 0.3)) continue;
            // The two rear sides may rise by up to 0.3 and the front ones by 0.12, so that the
            // front does not hide what lies behind.
            const double height = (endX && endY ? 0.24 : 0.06) + Scatter(salt, 5) * (x == 0 || y == 0 ? 0.3 : 0.12);
            const P3 at =
                part.at + P3{part.width * (double(x) / stepsX - 0.5), part.depth * (double(y) / stepsY - 0.5)};
            debris.push_back({at, {STONE * 0.9, STONE * 0.9, height}, Mix(wall, SOOT, 0.2 + 0.3 * Scatter(salt, 6))});
        }
    }
}

// Stones, shards of the roof and charred beams.
void AddLooseDebris(std::vector<Debris>& debris, const Building& building, Rgb wall) {
    const Rgb colours[] = {Mix(wall, SOOT, 0.3), ASH, Mix(building.colour, SOOT, 0.3)};
    const int area = building.cellsX * building.cellsY;
    // A building of 2 by 2 cells gets 26 pieces, of which 6, 13 and 20 are beams.
    for (int i = 0; i < 6 + area * 5; i++) {
        const P3 at{(Scatter(i, 7) - 0.5) * building.cellsX * 0.72, (Scatter(i, 8) - 0.5) * building.cellsY * 0.72};
        const double size = 0.08 + 0.12 * Scatter(i, 9), turn = Scatter(i, 10) * 2 * M_PI;
        if (i % 7 == 6)
            debris.push_back({at, {std::cos(turn) * 0.3, std::sin(turn) * 0.3, size}, CHARRED_WOOD, true});
        else
            debris.push_back({at, {size, size * (0.7 + Scatter(i, 11)), size * 0.6}, colours[i % 3]});
    }
}

}  // namespace

void DrawRuin(const Iso& iso, const Building& building, const Age& age) {
    DrawScorchedGround(iso, building);
    const Rgb wall = Mix(age.wall, Hex(0xb6ab9a), 0.6);
    std::vector<Debris> debris;
    const Part* largest = nullptr;
    for (const Part& part : building.parts) {
        const bool hasWalls =
            part.kind == PartKind::Block || part.kind == PartKind::Round || part.kind == PartKind::Colonnade;
        // Only walls that stand on the ground in this age leave stumps. Both ends of the age range
        // count as inside it.
        if (!hasWalls || part.at.z != 0 || age.number < part.firstAge || age.number > part.lastAge) continue;
        AddWallStumps(debris, part, wall);
        // Of equally large parts the first one wins. The pointer stays valid because the building
        // is not changed here.
        if (!largest || part.width * part.depth > largest->width * largest->depth) largest = &part;
    }
    if (largest) AddStandingCorner(debris, *largest, age.wall);
    AddLooseDebris(debris, building, wall);
    std::ranges::stable_sort(debris, {}, [](const Debris& piece) { return piece.at.x + piece.at.y; });
    for (const auto& [at, size, colour, isBeam] : debris) {
        // No height in the half size, so that boxes grow upwards from the ground instead of
        // sinking into it.
        const P3 half{size.x / 2, size.y / 2, 0};
        if (isBeam)
            iso.Beam(at - P3{size.x, size.y, -0.03}, at + size, 0.06, colour);
        else
            iso.Box(at - half, at + half + P3{0, 0, size.z}, colour);
    }
}

}  // namespace databuilder
