/*
 * Paints a building from its list of parts as it looks in one age and state. The yard and patches
 * come first, then the shadows, then the standing parts in the order of the list, so later parts
 * cover earlier ones. The age changes heights, walls and roofs on the way, while the state decides
 * which parts appear. Parts also leave named anchors on the drawing for things placed on it later.
 * A damaged building takes a separate path and skips its parts.
 */
#include "art/Buildings.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "art/Roofs.h"
#include "art/Walls.h"

namespace databuilder {
namespace {

// What the drawing functions share during one call of DrawBuilding. It holds references only, so
// it must not outlive that call.
struct Scene {
    const Iso& iso;
    const Building& building;
    const Age& age;
    const BuildingState& state;
    const Emblems& emblems;
    Drawing& drawing;

    Rgb RoofColour(Rgb use) const { return Mix(use, age.roofTint, age.roofTintPart); }
    void Anchor(const std::string& name, P3 at) const {
        // Anchors are kept in screen units from the origin. emplace() does not overwrite, so the
        // first part to set a name keeps it, and the order of the parts decides where "top" and
        // "smoke" lie.
        const P2 p = Project(at);
        drawing.anchors.emplace(name, std::array{p.x, p.y});
    }
};

// Parts on top of a wall rise with it from age to age.
Part Raised(const Part& part, const Age& age) {
    Part raised = part;
    // Walls grow by the same factor in Height(): with a rise of 1.2, a wall of height 1 ends at
    // 1.2 and the part that stood at 1 moves there too. Parts on the ground stay at 0.
    raised.at.z *= age.rise;
    return raised;
}

// Both ages of the range are included.
bool Shows(const Part& part, const Age& age, const BuildingState& state) {
    if (age.number < part.firstAge || age.number > part.lastAge) return false;
    const bool hasOwnParts = state.name == "full" || state.name == "work" || state.name == "site";
    // States without parts of their own, such as the nameless one, count as idle.
    const std::string now = hasOwnParts ? state.name : "idle";
    // A part without a condition shows in each of these states. Idle parts stay while the building
    // works, but "full" and "site" replace them.
    return part.when.empty() || part.when == now || (part.when == "idle" && now == "work");
}

// Walls and shadows both take their height from here, so they grow together.
double Height(const Part& part, const Age& age) {
    return part.height * age.rise;
}

// A part may leave its roof to the age. A roof chosen by the part holds until ATOMIC_AGE, when
// spires turn flat and battlements become parapets.
RoofKind RoofOf(const Part& part, const Age& age) {
    if (part.roof == RoofKind::Age) return age.roof;
    if (age.number < ATOMIC_AGE) return part.roof;
    return part.roof == RoofKind::Spire         ? RoofKind::Flat
           : part.roof == RoofKind::Battlements ? RoofKind::Parapet
                                                : part.roof;
}

// Parts with battlements are always stone, and later concrete, whatever the age builds its houses of.
Age MannerOf(const Part& part, Age age) {
    // Before IRON_AGE such a part still looks like its neighbours. The age is a copy, so the
    // changes below touch this part alone.
    if (part.roof != RoofKind::Battlements || age.number < IRON_AGE) return age;
    // Asking RoofOf() makes the walls turn to concrete in the same age as the battlements turn to
    // parapets.
    const bool isConcrete = RoofOf(part, age) == RoofKind::Parapet;
    age.wall = isConcrete ? Mix(age.wall, Hex(0x7c7f80), 0.72) : Mix(age.wall, Hex(0xc4c4c4), 0.7);
    age.wallKind = isConcrete ? WallKind::Concrete : WallKind::Stone;
    age.window = WindowKind::Slit;
    return age;
}

// Works upwards: plinth, walls, roof, then what stands on the roof. The walls get the age as
// changed by MannerOf(), while the roof's colour comes from the scene's own age.
void DrawBlock(const Scene& s, const Part& part) {
    const Age age = MannerOf(part, s.age);
    const double height = Height(part, age), w = part.width / 2, d = part.depth / 2;
    const P3 low = part.at - P3{w, d, 0}, high = part.at + P3{w, d, height};
    // Only blocks on the ground have a plinth; one on top of another block would show a ledge in
    // mid-air.
    if (part.at.z == 0) {
        const Rgb plinth = Mix(age.wall, Hex(0x8a8680), 0.65);
        s.iso.Box({low.x - 0.05, low.y - 0.05, 0}, {high.x + 0.05, high.y + 0.05, 0.07}, plinth);
    }
    // The walls start on the plinth but still end at the full height, so the roof does not move.
    const P3 foot{low.x, low.y, low.z + (part.at.z == 0 ? 0.07 : 0)};
    DrawWalls(
        s.iso,
        {foot, high, part.emblem, part.sign, part.doorLeft, part.doorRight, part.windows, part.colour, part.banners},
        age, s.emblems);
    RoofPlan roof{foot, high, RoofOf(part, age), s.RoofColour(part.colour), age.wall, age.trim, age.pitch, age.surface};
    const P3 top = DrawRoof(s.iso, roof);
    const bool flat =
        roof.kind == RoofKind::Flat || roof.kind == RoofKind::Battlements || roof.kind == RoofKind::Parapet;
    if (roof.kind == RoofKind::Spire) {
        s.iso.Beam(top, top + P3{0, 0, 0.14}, 0.035, Hex(0xf0c040));
        s.iso.Ball(top + P3{0, 0, 0.16}, 0.05, Hex(0xf6cf58));
    }
    if (part.chimney && age.chimneys && !flat) {
        // The chimney is set off to the back right of the slope and sunk 0.02, so no gap shows
        // beneath it.
        const P3 foot2 = Between(top, {high.x, high.y, high.z}, 0.42) + P3{0.16, -0.16, -0.02};
        // Measured from the roof's top, so the shaft ends 0.16 above it however low on the slope
        // it begins.
        const double rise = top.z - foot2.z + 0.16;
        s.iso.Box(foot2 - P3{0.07, 0.07, 0}, foot2 + P3{0.07, 0.07, rise}, Hex(0xa9604a));
        s.iso.Box(foot2 + P3{-0.09, -0.09, rise}, foot2 + P3{0.09, 0.09, rise + 0.05}, Hex(0xd9cdb8), INK);
        s.Anchor("smoke", foot2 + P3{0, 0, rise + 0.08});
    }
    // This asks for the part's own wish, not the roof it got: battlements that became a parapet
    // stay bare. The area must exceed 1.2 square cells, so a 1x1 block has no vent.
    if (flat && part.roof == RoofKind::Age && part.width * part.depth > 1.2) {
        FindProp("vent")->draw(s.iso, {top + P3{-part.width * 0.2, part.depth * 0.12, 0}, 1, part.colour, 0});
        if (age.number >= SPACE_AGE)
            FindProp("solar")->draw(s.iso, {top + P3{part.width * 0.14, -part.depth * 0.16, 0}, 0.9, part.colour, 0});
    }
    s.Anchor("top", top);
}

void DrawRound(const Scene& s, const Part& part) {
    const double height = Height(part, s.age), radius = part.width / 2;
    s.iso.Cylinder(part.at, radius + 0.04, 0.07, Hex(0x9a958c), Hex(0x9a958c));
    s.iso.Cylinder(part.at + P3{0, 0, 0.07}, radius, height - 0.07, s.age.wall, s.age.wall);
    cairo_t* pen = s.iso.Pen();
    // A circle on the ground is widest on the screen along the diagonal between x and y, hence the
    // root of one half.
    const double rx = radius * CELL_WIDTH * std::sqrt(0.5);
    for (double z = 0.28; z < height; z += 0.24) {
        const P2 at = Project(part.at + P3{0, 0, z});
        cairo_save(pen);
        cairo_translate(pen, at.x, at.y);
        cairo_scale(pen, 1, GROUND_FLATNESS);
        // Screen y points down, so these angles give the front half of the ring; the back is
        // hidden.
        cairo_arc(pen, 0, 0, rx, 0.08, M_PI - 0.08);
        // The squashed scale is dropped before the stroke: the path keeps its shape, and the line
        // is equally thick all along.
        cairo_restore(pen);
        Stroke(pen, Fade(BLACK, 0.10), 1.6);
    }
    // Cosine and sine of about 60 degrees, a spot on the rim facing the left of the picture. The
    // door sits at about 32 degrees, further right.
    const P3 front = part.at + P3{radius * 0.5, radius * 0.87, 0};
    if (part.doorLeft || part.doorRight) {
        const P2 at = Project(part.at + P3{radius * 0.85, radius * 0.53, 0.05});
        cairo_rectangle(pen, at.x - 8, at.y - 20, 16, 20);
        cairo_arc(pen, at.x, at.y - 20, 8, M_PI, 2 * M_PI);
        Fill(pen, Hex(0x4a3426));
    }
    if (!part.emblem.empty()) {
        // Without a size of its own the sign fits the tower: radius 0.5 and height 1 give 0.55,
        // limited by the radius.
        const double size = part.sign > 0 ? part.sign : std::min(radius * 1.1, height * 0.7);
        // The wall's own coordinates start at the sign's upper left corner, so the sign is drawn
        // around size / 2.
        s.iso.OnLeftWall(front + P3{-size / 2 - radius * 0.4, 0, height * 0.48 + size / 2}, [&](cairo_t* p) {
            DrawSign(p, size / 2, size / 2, size, part.emblem, part.colour, s.emblems);
        });
    }
    const P3 top = part.at + P3{0, 0, height};
    const Rgb colour = s.RoofColour(part.colour);
    // A flat roof of the age becomes a dome on a round part. RoofKind::None gets neither roof nor
    // "top" anchor; other kinds end up as a cone.
    if (part.roof == RoofKind::Dome ||
        (part.roof == RoofKind::Age && (s.age.roof == RoofKind::Flat || s.age.roof == RoofKind::Dome))) {
        s.iso.Cylinder(top, radius + 0.05, 0.06, s.age.trim, s.age.trim);
        s.iso.Dome(top + P3{0, 0, 0.06}, radius, radius * HALF_BALL, colour);
        s.Anchor("top", top + P3{0, 0, radius * HALF_BALL});
    } else if (part.roof != RoofKind::None) {
        s.iso.Cone(top - P3{0, 0, 0.03}, radius + 0.07, radius * 1.9, colour, s.age.surface);
        s.Anchor("top", top + P3{0, 0, radius * 1.9});
    }
}

// Steps, an inner hall, and columns along the two sides that are seen.
void DrawColonnade(const Scene& s, const Part& part) {
    const double height = Height(part, s.age), w = part.width / 2, d = part.depth / 2;
    const Rgb stone = Mix(s.age.wall, Hex(0xf0eadc), 0.45);
    // Each step lies 0.06 further in and 0.05 higher, so the third ends at 0.15, where the hall
    // and the columns begin.
    for (int step = 0; step < 3; step++)
        s.iso.Box(part.at + P3{-w - 0.14 + step * 0.06, -d - 0.14 + step * 0.06, step * 0.05},
                  part.at + P3{w + 0.14 - step * 0.06, d + 0.14 - step * 0.06, step * 0.05 + 0.05}, stone);
    // The hall is set back behind the columns, which would otherwise stick in its walls.
    const P3 low = part.at + P3{-w + 0.14, -d + 0.14, 0.15}, high = part.at + P3{w - 0.18, d - 0.18, height};
    DrawWalls(s.iso, {low, high, part.emblem, part.sign, part.doorLeft, part.doorRight, false, part.colour}, s.age,
              s.emblems);
    const auto column = [&](double x, double y) {
        s.iso.Cylinder(part.at + P3{x, y, 0.15}, 0.055, height - 0.15, stone, stone);
        s.iso.Box(part.at + P3{x - 0.07, y - 0.07, height - 0.06}, part.at + P3{x + 0.07, y + 0.07, height}, stone);
    };
    const int countX = std::max(2, int(part.width / 0.36)), countY = std::max(2, int(part.depth / 0.36));
    const double edge = 0.05;
    // The right side goes from back to front and leaves out the corner column, which the other row
    // draws.
    for (int i = 0; i < countY; i++) column(w - edge, -d + edge + (part.depth - 2 * edge) * i / countY);
    for (int i = 0; i <= countX; i++) {
        // Columns in front of the sign are left out. With a width of 2, countX is 5 and the limit
        // is 2, so of columns 0 to 5 the middle ones, 2 and 3, are missing.
        const bool beforeSign = !part.emblem.empty() && std::abs(i * 2 - countX) <= countX / 2.5;
        if (!beforeSign) column(-w + edge + (part.width - 2 * edge) * i / countX, d - edge);
    }
    // The beam lies on the columns and is 0.13 thick; the roof below starts from its upper face.
    s.iso.Box(part.at + P3{-w - 0.03, -d - 0.03, height}, part.at + P3{w + 0.03, d + 0.03, height + 0.13}, stone);
    // The age's own roof is replaced by a gable here, and its pitch is held to 0.75 at most.
    const P3 top = DrawRoof(s.iso, {part.at - P3{w, d, 0}, part.at + P3{w, d, height + 0.13},
                                    part.roof == RoofKind::Age ? RoofKind::Gable : part.roof, s.RoofColour(part.colour),
                                    stone, stone, std::min(s.age.pitch, 0.75), s.age.surface});
    s.Anchor("top", top);
}

void DrawField(const Scene& s, const Part& part) {
    const double w = part.width / 2, d = part.depth / 2;
    const P3 low = part.at - P3{w, d, 0}, high = part.at + P3{w, d, 0.05};
    s.iso.Box(low, high, Hex(0x8d6840), Hex(0xa9824c));
    const bool ripe = s.state.name == "full";
    // At least three rows, however shallow the field. They run from back to front, so nearer crops
    // cover those behind.
    const int rows = std::max(3, int(part.depth / 0.2));
    for (int row = 0; row < rows; row++) {
        const double y = low.y + part.depth * (row + 0.5) / rows;
        s.iso.Beam({low.x + 0.08, y, 0.055}, {high.x - 0.08, y, 0.055}, 0.05, Hex(0x96703f));
        for (double x = low.x + 0.1; x < high.x - 0.04; x += 0.085) {
            const P2 foot = Project({x, y, 0.05});
            // The remainder varies the height by less than 3 pixels and depends only on place and
            // row, so the field looks uneven yet the same in each picture.
            const double tall = (ripe ? 15 : 11) + std::fmod((x * 37 + row * 11) * 1.7, 3.0);
            const Rgb crop = ripe ? Hex(0xe8bd45) : part.colour;
            // Three stalks fan out from one foot. The outer tips are 3 pixels lower, and the left
            // stalk is brighter than the right.
            for (const double lean : {-3.0, 0.0, 3.0}) {
                cairo_move_to(s.iso.Pen(), foot.x, foot.y);
                cairo_line_to(s.iso.Pen(), foot.x + lean, foot.y - tall + std::abs(lean));
                Stroke(s.iso.Pen(), Lit(crop, 1.0 - lean * 0.04), 3.2);
            }
            if (ripe) Oval(s.iso.Pen(), foot.x, foot.y - tall, 2.3, 4, Hex(0xf7d566));
        }
    }
}

// A pier reaches over water, so it has visible edges.
void DrawPier(const Iso& iso, P3 at, double width, double depth, PatchKind kind) {
    const bool isWood = kind == PatchKind::Planks;
    const Rgb colour = isWood ? Hex(0xb98a5a) : Hex(0xd2c7ae);
    const double gap = isWood ? 0.16 : 0.36;
    const P3 corner{width / 2, depth / 2, 0};
    // The body hangs 0.16 below `at`, so the walking surface stays level with the other patches.
    iso.Box(at - corner - P3{0, 0, 0.16}, at + corner, Lit(colour, 0.78), colour);
    iso.OnGround(at - corner, [&](cairo_t* pen) {
        for (double y = gap; y < depth; y += gap) cairo_move_to(pen, 0, y), cairo_line_to(pen, width, y);
        // Planks have joints in one direction only; a quay gets both and looks like slabs.
        for (double x = gap; x < width && !isWood; x += gap) cairo_move_to(pen, x, 0), cairo_line_to(pen, x, depth);
        Stroke(pen, Fade(BLACK, 0.14), 0.02);
    });
}

void DrawPatch(const Iso& iso, P3 at, double width, double depth, PatchKind kind) {
    // These kinds must leave before the table below, which has no colours for them.
    if (kind == PatchKind::Planks || kind == PatchKind::Quay) return DrawPier(iso, at, width, depth, kind);
    constexpr Rgb COLOURS[] = {Hex(0xcdb178), Hex(0xd8cdb0), Hex(0xd8bf85), Hex(0x4fa3d4), Hex(0x74b454)};
    // The kind's number is the index, so the colours must keep the order of PatchKind, and a new
    // kind needs its colour or a way out above.
    const Rgb colour = COLOURS[int(kind)];
    iso.OnGround(at - P3{width / 2, depth / 2, 0}, [&](cairo_t* pen) {
        RoundedPath(pen, 0, 0, width, depth, 0.22);
        FillAndKeep(pen, Fade(colour, kind == PatchKind::Earth ? 0.62 : kind == PatchKind::Paving ? 0.72 : 1));
        Stroke(pen, Fade(Lit(colour, 0.8), 0.4), 0.03);
        if (kind == PatchKind::Paving) {
            // The clip keeps the joints inside the rounded corners. It is undone afterwards so
            // that it does not limit later drawing.
            cairo_save(pen);
            RoundedPath(pen, 0, 0, width, depth, 0.22);
            cairo_clip(pen);
            for (double x = 0.25; x < width; x += 0.25) cairo_move_to(pen, x, 0), cairo_line_to(pen, x, depth);
            for (double y = 0.25; y < depth; y += 0.25) cairo_move_to(pen, 0, y), cairo_line_to(pen, width, y);
            Stroke(pen, Fade(BLACK, 0.07), 0.016);
            cairo_restore(pen);
        }
        // The number of waves grows with the area: 2 by 1 cells get 4.
        if (kind == PatchKind::Water)
            for (int i = 0; i < int(width * depth * 2.2); i++) {
                // Multiples of 0.618, taken modulo 1, spread the waves without visible rows and
                // without chance. The margins leave room for a wave's length of 0.22.
                const double x = std::fmod(i * 0.618, 1.0) * (width - 0.5) + 0.15,
                             y = std::fmod(i * 0.377 + 0.1, 1.0) * (depth - 0.3) + 0.15;
                cairo_move_to(pen, x, y);
                cairo_line_to(pen, x + 0.22, y - 0.22 * 0.3);
                Stroke(pen, Fade(WHITE, 0.35), 0.025);
            }
    });
}

// Bodies get slightly wider and taller shadows than their walls, which allows for the roof. Fields
// and patches are flat and cast none.
void AddShadow(Shadows& shadows, const Part& part, const Age& age) {
    const double height = Height(part, age), w = part.width / 2, d = part.depth / 2;
    if (part.kind == PartKind::Block || part.kind == PartKind::Colonnade)
        shadows.AddBox(part.at - P3{w + 0.04, d + 0.04, 0}, part.at + P3{w + 0.04, d + 0.04, height + 0.25});
    if (part.kind == PartKind::Round) shadows.AddRound(part.at, w + 0.04, height + 0.3);
    // For a prop the width is a scale, so it multiplies radius and height. Props standing on
    // something else cast no shadow on the ground.
    if (part.kind == PartKind::Prop && part.prop && part.prop->radius > 0 && part.at.z == 0)
        shadows.AddRound(part.at, part.prop->radius * part.width, part.prop->height * part.width);
}

}  // namespace

Drawing DrawBuilding(const Building& building, const Age& age, const BuildingState& state, const Emblems& emblems) {
    const int cells = building.cellsX + building.cellsY;
    // For 3x3 cells the canvas is 604 by 852 with the origin at (302, 696), the middle of the
    // footprint. The size depends on the footprint alone, so pictures of one building in different
    // states line up until they are trimmed.
    const int width = cells * 64 + 220, ground = cells * 32 + 120, above = 420 + cells * 20;
    Drawing drawing(fmt::format("{}_{:02}", building.id, age.number), width, ground + above, width / 2.0,
                    ground / 2.0 + above);
    cairo_t* pen = drawing.Pen();
    cairo_translate(pen, drawing.originX, drawing.originY);
    const Iso iso(pen);
    const Scene scene{iso, building, age, state, emblems, drawing};

    if (building.yard)
        DrawPatch(iso, {}, building.cellsX - 0.24, building.cellsY - 0.24,
                  age.number < CLASSICAL_AGE ? PatchKind::Earth : PatchKind::Paving);
    // The ruin replaces patches, shadows and parts alike; only the yard beneath it is shared.
    if (state.name == "damaged") {
        DrawRuin(iso, building, age);
        return drawing;
    }
    for (const auto& part : building.parts)
        if (part.kind == PartKind::Patch && Shows(part, age, state))
            DrawPatch(iso, part.at, part.width, part.depth, part.patch);
    // Shadows of all visible parts are gathered and painted in one go, after the patches they fall
    // on and before the bodies, which would otherwise be darkened.
    Shadows shadows(drawing.Width(), drawing.Height(), drawing.originX, drawing.originY);
    for (const auto& part : building.parts)
        if (Shows(part, age, state)) AddShadow(shadows, part, age);
    shadows.Paint(pen, 0.30, 6);

    // Nothing is sorted here, so the list itself must run from back to front and from bottom to
    // top.
    for (const auto& lying : building.parts) {
        if (!Shows(lying, age, state)) continue;
        const Part part = Raised(lying, age);
        switch (part.kind) {
            case PartKind::Block:
                DrawBlock(scene, part);
                break;
            case PartKind::Round:
                DrawRound(scene, part);
                break;
            case PartKind::Colonnade:
                DrawColonnade(scene, part);
                break;
            case PartKind::Field:
                DrawField(scene, part);
                break;
            // Patches were painted before the shadows; here they would cover them.
            case PartKind::Patch:
                break;
            case PartKind::Prop:
                // The phase moves animated props from frame to frame; a part without a prop is
                // passed over.
                if (part.prop) part.prop->draw(iso, {part.at, part.width, part.colour, state.phase});
                break;
        }
    }
    return drawing;
}

}  // namespace databuilder
