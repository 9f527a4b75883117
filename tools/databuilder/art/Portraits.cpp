/*
 * Turns the entries of a list into square pictures with a white rim, chosen by kind: a troop shows
 * its unit, a tactic or tech a white emblem. Each picture starts as a frame that leaves its pen
 * clipped to the inner field, and the unit or emblem is then drawn through that same pen. An entry
 * with an unknown kind or unit is complained about and yields no picture, so the group can be
 * shorter than the list.
 */
#include "art/Portraits.h"

#include <fmt/format.h>

#include <algorithm>

#include "art/Units.h"

namespace databuilder {
namespace {

constexpr int PORTRAIT_SIZE = 168;
constexpr double PORTRAIT_MIDDLE = PORTRAIT_SIZE / 2.0, PORTRAIT_RIM = 9;

// A white rim around the colour. What is drawn afterwards stays inside it.
Drawing PortraitFrame(const std::string& id, Rgb top, Rgb bottom, double radius) {
    Drawing drawing("portrait_" + id, PORTRAIT_SIZE, PORTRAIT_SIZE, PORTRAIT_MIDDLE, PORTRAIT_MIDDLE);
    cairo_t* pen = drawing.Pen();
    const auto outline = [&](double in, double down) {
        RoundedPath(pen, in, in + down, PORTRAIT_SIZE - 2 * in, PORTRAIT_SIZE - 2 * in, radius - in);
    };
    outline(4, 3);
    Fill(pen, Fade(INK, 0.32));
    outline(4, 0);
    Fill(pen, WHITE);
    // The clip stays on the pen when the drawing is handed back, which is what keeps a large unit
    // off the rim. A radius of 30 gives a field 150 wide with corners of 21; a radius of 84 gives
    // corners of 75, half of 150, and so a circle.
    outline(PORTRAIT_RIM, 0);
    cairo_clip(pen);
    outline(0, 0);
    FillDown(pen, 0, top, PORTRAIT_SIZE, bottom);
    return drawing;
}

Drawing UnitPortrait(const std::string& id, const Unit& unit, Rgb colour) {
    Drawing drawing = PortraitFrame(id, Mix(colour, WHITE, 0.25), Mix(colour, WHITE, 0.7), 30);
    cairo_t* pen = drawing.Pen();
    Disc(pen, PORTRAIT_MIDDLE, PORTRAIT_MIDDLE - 4, 58, Fade(WHITE, 0.3));
    const double hill = unit.body == Body::Vehicle ? 120 : 56;  // what is long stands further back
    if (!unit.IsAircraft())
        Oval(pen, PORTRAIT_MIDDLE, PORTRAIT_SIZE + 8, 2.3 * hill, hill, Mix(colour, Hex(0x8fb860), 0.75));
    if (unit.body == Body::Human) {  // head and shoulders, from the front
        // The point 42 above the unit's origin lands in the middle of the frame. The origin itself
        // falls at 84 + 2.85 * 42, about 204, below the 168 of the picture, so the lower part is
        // cut off.
        constexpr double SCALE = 2.85, CHIN = 42;
        cairo_translate(pen, PORTRAIT_MIDDLE, PORTRAIT_MIDDLE);
        cairo_scale(pen, SCALE, SCALE);
        cairo_translate(pen, 0, CHIN);
        DrawStandingUnit(pen, unit, 2);
        return drawing;
    }
    // Drawn small once, to learn how large it can be.
    Drawing measure(id, 240, 260, 120, 190);
    cairo_translate(measure.Pen(), measure.originX, measure.originY);
    DrawStandingUnit(measure.Pen(), unit);
    measure.Trim();
    // The longer side becomes 168 - 18 - 14 = 136, which leaves 7 free inside the rim at either
    // end: a unit 68 wide and 50 high is drawn at twice its size.
    const double scale = (PORTRAIT_SIZE - 2 * PORTRAIT_RIM - 14) / std::max(measure.Width(), measure.Height());
    cairo_translate(pen, PORTRAIT_MIDDLE, PORTRAIT_MIDDLE);
    cairo_scale(pen, scale, scale);
    // Brings the middle of the trimmed picture, not the unit's origin, to the middle of the frame:
    // 80 wide with its origin at 30, it moves by 30 - 40 = -10 and spans -40 to 40 before scaling.
    cairo_translate(pen, measure.originX - measure.Width() / 2.0, measure.originY - measure.Height() / 2.0);
    DrawStandingUnit(pen, unit);
    return drawing;
}

Drawing EmblemPortrait(const std::string& id, const std::string& emblem, Rgb colour, double radius,
                       const Emblems& emblems) {
    Drawing drawing = PortraitFrame(id, Lit(colour, 1.15), Lit(colour, 0.85), radius);
    emblems.Draw(drawing.Pen(), emblem, PORTRAIT_MIDDLE, PORTRAIT_MIDDLE + 4, 100, Fade(INK, 0.35));
    emblems.Draw(drawing.Pen(), emblem, PORTRAIT_MIDDLE, PORTRAIT_MIDDLE, 100, WHITE);
    return drawing;
}

}  // namespace

PictureGroup PortraitPictures(const std::filesystem::path& file, const std::vector<Unit>& units, const Emblems& emblems,
                              Problems& problems) {
    PictureGroup group;
    for (const auto& entry : ReadEntries(file, problems)) {
        entry.Allow({"colour", "unit", "emblem"});
        const Rgb colour = entry.Colour("colour");
        if (entry.Kind() == "troop") {
            const std::string name = entry.Text("unit", entry.Id());
            const auto found = std::ranges::find(units, name, &Unit::id);
            if (found == units.end()) {
                entry.Complain(fmt::format("unit: expected one of units.xml, found '{}'", name));
                continue;
            }
            group.pictures.push_back(UnitPortrait(entry.Id(), *found, colour));
        } else if (entry.Kind() == "tactic" || entry.Kind() == "tech") {
            const std::string emblem = entry.Text("emblem");
            if (!emblems.Has(emblem))
                entry.Complain(fmt::format("emblem: expected a name out of emblems.json, found '{}'", emblem));
            const double radius = entry.Kind() == "tactic" ? PORTRAIT_MIDDLE : 30;
            group.pictures.push_back(EmblemPortrait(entry.Id(), emblem, colour, radius, emblems));
        } else {
            entry.Complain("expected troop, tactic or tech");
        }
    }
    return group;
}

}  // namespace databuilder
