/*
 * Draws the pictures of battles from a list of entries. BattlePictures picks a drawing function by
 * each entry's kind: stars, chests, dots and launchers gather in the first group, while each bank
 * of clouds and each map gets a group of its own. Many of the drawing functions start from
 * CentredDrawing, and they lay their shapes on from the back to the front. Plain shapes that need
 * just a name and a colour are offered in BATTLE_SHAPES.
 */
#include "art/BattlePictures.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "art/Interface.h"

namespace databuilder {
namespace {

// A square picture whose pen counts from its middle.
Drawing CentredDrawing(const std::string& name, int size) {
    Drawing drawing(name, size, size, size / 2.0, size / 2.0);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    cairo_set_line_join(drawing.Pen(), CAIRO_LINE_JOIN_ROUND);
    return drawing;
}

std::pair<double, double> StarCorner(int corner, double radius) {
    // Corners count clockwise from the top in steps of 36 degrees; even ones are tips and odd ones
    // lie further in, at 0.56 of the radius. With radius 88, corner 0 is at (0, -88) and corner 5
    // at (0, 49.28). Corner 10 is corner 0 again, which the last facet needs.
    const double reach = corner % 2 ? radius * 0.56 : radius, angle = corner * M_PI / 5;
    return {reach * std::sin(angle), -reach * std::cos(angle)};
}

void StarOutline(cairo_t* pen, double radius, double down) {
    for (int corner = 0; corner < 10; corner++) {
        const auto [x, y] = StarCorner(corner, radius);
        cairo_line_to(pen, x, y + down);
    }
    cairo_close_path(pen);
}

Drawing VictoryStar(const Entry& entry, const Emblems& emblems) {
    constexpr double RADIUS = 88;
    const Rgb colour = entry.Colour("colour");
    Drawing drawing = CentredDrawing(entry.Id(), 208);
    cairo_t* pen = drawing.Pen();
    cairo_translate(pen, 0, 4);
    StarOutline(pen, RADIUS, 5);
    Stroke(pen, Fade(INK, 0.35), 20);
    StarOutline(pen, RADIUS, 0);
    // The light line of 8 lies in the middle of the dark one of 18; the facets then cover the
    // inner half of both.
    StrokeAndKeep(pen, Lit(colour, 0.55), 18);
    Stroke(pen, Lit(colour, 1.35), 8);
    for (int corner = 0; corner < 10; corner++) {  // facets, lit from the upper left
        cairo_move_to(pen, 0, 0);
        for (const int end : {corner, corner + 1})
            cairo_line_to(pen, StarCorner(end, RADIUS).first, StarCorner(end, RADIUS).second);
        cairo_close_path(pen);
        const Rgb facet = Lit(colour, (corner % 2 ? 1.14 : 0.92) + 0.06 * std::cos(corner * M_PI / 5 + 1));
        FillAndKeep(pen, facet);
        // A thin line in the facet's own colour closes the gaps which smoothed edges would leave
        // between neighbours.
        Stroke(pen, facet, 1);
    }
    if (!entry.Has("share") && !entry.Has("emblem")) return drawing;
    Disc(pen, 0, 0, 41, Lit(colour, 1.4));
    Disc(pen, 0, 0, 36, Lit(colour, 0.5));
    if (entry.Has("emblem")) emblems.Draw(pen, entry.Text("emblem"), 0, 0, 52, CREAM);
    cairo_move_to(pen, 0, 0);
    // The share fills like a clock, from the top clockwise: 0.25 ends at the right. Without a
    // share the slice is empty, so an emblem stays uncovered.
    cairo_arc(pen, 0, 0, 28, -M_PI / 2, -M_PI / 2 + 2 * M_PI * entry.Number("share", 0, 1, 0));
    Fill(pen, CREAM);
    return drawing;
}

Drawing Chest(const Entry& entry) {
    const Rgb wood = entry.Colour("colour"), metal = entry.Colour("second");
    Drawing drawing = CentredDrawing(entry.Id(), 176);
    cairo_t* pen = drawing.Pen();
    // Stroked first, so that the fill hides the inner half of the line and 3 of its 6 pixels
    // remain outside.
    const auto part = [pen](double x, double y, double width, double height, double radius, Rgb colour) {
        RoundedPath(pen, x, y, width, height, radius);
        Stroke(pen, Lit(colour, 0.5), 6);
        RoundedPath(pen, x, y, width, height, radius);
        FillDown(pen, y, Lit(colour, 1.18), y + height, Lit(colour, 0.88));
    };
    Oval(pen, 0, 66, 80, 12, Fade(INK, 0.3));
    part(-72, -56, 144, 90, 34, Lit(wood, 1.06));
    part(-68, 0, 136, 64, 8, wood);
    for (const double y : {-34.0, 34.0}) {
        cairo_rectangle(pen, -66, y, 132, 2.5);
        Fill(pen, Fade(INK, 0.25));
    }
    for (const double x : {-54.0, 38.0}) part(x, -56, 16, 120, 5, metal);
    part(-76, -8, 152, 15, 6, metal);
    StarOutline(pen, 28, 2);
    StrokeAndKeep(pen, Lit(metal, 0.5), 8);
    Fill(pen, Lit(metal, 1.25));
    return drawing;
}

// A disc with an emblem, on a foot that shows how far it stands out.
Drawing EmblemButton(const std::string& name, Rgb colour, Rgb mark, double height, const std::string& emblem,
                     const Emblems& emblems) {
    Drawing drawing = CentredDrawing(name, 144);
    cairo_t* pen = drawing.Pen();
    Disc(pen, 0, 7, 64, Fade(INK, 0.35));
    Disc(pen, 0, 3, 64, Lit(colour, 0.42));
    Disc(pen, 0, 4, 57, Lit(colour, 0.7));
    // The foot stays in place and the face moves up by `height`, so 8 leaves a rim of 8 pixels
    // below the face and a pressed button with 1 nearly none.
    cairo_arc(pen, 0, 4 - height, 57, 0, 2 * M_PI);
    FillDown(pen, -57, Lit(colour, 1.15), 57, Lit(colour, 0.92));
    emblems.Draw(pen, emblem, 0, 4 - height, 76, mark);
    return drawing;
}

// The edge of a bank of clouds: solid at the left, billowing out to the right. Several, one behind the other, fill the
// sky.
Drawing CloudBank(const Entry& entry) {
    constexpr int WIDTH = 640, HEIGHT = 800;
    const Rgb colour = entry.Colour("colour");
    Drawing drawing(entry.Id(), WIDTH, HEIGHT, WIDTH / 2.0, HEIGHT / 2.0);
    drawing.pixelsPerUnit = 1;
    cairo_t* pen = drawing.Pen();
    cairo_rectangle(pen, 0, 0, WIDTH * 0.6, HEIGHT);
    Fill(pen, colour);
    // A fixed seed and plain remainders instead of a distribution give the same clouds with each
    // build: the standard sets the numbers of minstd_rand, but not what distributions make of
    // them.
    std::minstd_rand random(7);
    const auto share = [&random] { return static_cast<double>(random() % 1000) / 1000; };
    // From right to left, so that columns closer to the solid part cover the ones further out. The
    // largest disc ends at 470 + 35 + 120 = 625 and its shadow at 633, within the width of 640.
    for (const double column : {470.0, 330.0, 190.0}) {
        for (double y = -20; y < HEIGHT + 60; y += 95) {
            const double x = column + 70 * (share() - 0.5), radius = 75 + 45 * share();
            Disc(pen, x + 8, y + 10, radius, Fade(Hex(0x6f93b8), 0.3));
            cairo_arc(pen, x, y, radius, 0, 2 * M_PI);
            FillDown(pen, y - radius, WHITE, y + radius, colour);
        }
    }
    return drawing;
}

Drawing Times(const std::string& id, Rgb colour) {
    Drawing drawing = CentredDrawing(id, 48);
    cairo_set_line_cap(drawing.Pen(), CAIRO_LINE_CAP_ROUND);
    for (const double side : {-9.0, 9.0}) {
        cairo_move_to(drawing.Pen(), side, -6);
        cairo_line_to(drawing.Pen(), -side, 12);
    }
    Stroke(drawing.Pen(), colour, 6);
    return drawing;
}

Drawing Ring(const std::string& id, Rgb colour) {
    Drawing drawing = CentredDrawing(id, 128);
    cairo_arc(drawing.Pen(), 0, 0, 57, 0, 2 * M_PI);
    Stroke(drawing.Pen(), colour, 9);
    return drawing;
}

Drawing FadeUpwards(const std::string& id, Rgb colour) {
    Drawing drawing(id, 16, 96, 8, 48);
    cairo_rectangle(drawing.Pen(), 0, 0, 16, 96);
    // Full colour is reached at 60 of 96, so the lowest 36 pixels are solid.
    FillDown(drawing.Pen(), 0, Fade(colour, 0), 60, colour);
    return drawing;
}

Drawing Dash(const std::string& id, Rgb colour) {
    Drawing drawing(id, 44, 24, 22, 12);
    RoundedPath(drawing.Pen(), 4, 3, 36, 18, 9);
    Fill(drawing.Pen(), Lit(colour, 0.4));
    RoundedPath(drawing.Pen(), 7, 6, 30, 12, 6);
    Fill(drawing.Pen(), colour);
    return drawing;
}

void AddLauncher(std::vector<Drawing>& pictures, const Entry& entry, const Emblems& emblems) {
    const Rgb colour = entry.Colour("colour");
    const std::string emblem = entry.Text("emblem");
    // The end of the name tells the looks apart; the dead one keeps the full height but loses its
    // colour.
    pictures.push_back(EmblemButton(entry.Id(), colour, WHITE, 8, emblem, emblems));
    pictures.push_back(EmblemButton(entry.Id() + "_pressed", Lit(colour, 0.85), WHITE, 1, emblem, emblems));
    pictures.push_back(EmblemButton(entry.Id() + "_dead", Hex(0x80868c), Hex(0xc4c8cc), 8, emblem, emblems));
}

}  // namespace

const std::vector<ShapeKind> BATTLE_SHAPES = {{"times", Times}, {"ring", Ring}, {"fade", FadeUpwards}, {"dash", Dash}};

std::vector<PictureGroup> BattlePictures(const std::filesystem::path& file, const std::filesystem::path& campaignsFile,
                                         const Emblems& emblems, Problems& problems) {
    const std::vector<Entry> campaigns = ReadEntries(campaignsFile, problems);
    std::vector<PictureGroup> groups(1);
    for (const Entry& entry : ReadEntries(file, problems)) {
        entry.Allow({"colour", "second", "emblem", "share", "woods", "seed", "climate"});
        // Taken anew for each entry, because adding a group can move the groups in memory.
        std::vector<Drawing>& small = groups.front().pictures;
        // A map belongs to the campaign with the same id; without one it ends in the last
        // complaint below.
        const auto campaign = std::ranges::find(campaigns, entry.Id(), &Entry::Id);
        // Comes before the kinds, so that an entry which names an unknown emblem is reported and
        // not drawn.
        if (entry.Has("emblem") && !emblems.Has(entry.Text("emblem")))
            entry.Complain("emblem: expected a name out of emblems.json");
        else if (entry.Kind() == "star")
            small.push_back(VictoryStar(entry, emblems));
        else if (entry.Kind() == "chest")
            small.push_back(Chest(entry));
        else if (entry.Kind() == "dot")
            small.push_back(
                EmblemButton(entry.Id(), entry.Colour("colour"), Hex(0x4a4038), 7, entry.Text("emblem"), emblems));
        else if (entry.Kind() == "launcher")
            AddLauncher(small, entry, emblems);
        else if (entry.Kind() == "clouds")
            groups.push_back({{CloudBank(entry)}, {}});
        else if (entry.Kind() == "map" && campaign != campaigns.end())
            groups.push_back({{CampaignMap(entry, *campaign, emblems)}, {}});
        else
            entry.Complain("expected star, chest, dot, launcher, clouds, or the map of a campaign");
    }
    return groups;
}

}  // namespace databuilder
