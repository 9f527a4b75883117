/*
 * Draws turrets, the movable tops of buildings, as small vehicles without a hull of their own
 * code: ReadTurret fills a Unit, and DrawVehicle paints it. DrawTurrets makes a group of turning
 * pictures for each turret, and a group of firing clips for those that fire. WithFirstTurret sets
 * one turret onto a finished picture of its building.
 */
#include "art/Turrets.h"

#include <fmt/format.h>

#include "art/Units.h"

namespace databuilder {
namespace {

struct Turret {
    Unit body;
    bool mirrored = false;  // the game flips this turret's pictures the other way round
    bool fires = false;
};

struct TurretFacing {
    const char* name;
    double direction;  // eighths of a circle, clockwise from the right
};
// The game names the frames after the western directions, and shows them unflipped for the eastern ones.
constexpr TurretFacing TURNING[] = {{"1N", -2}, {"2", -1.5}, {"3NW", -1}, {"4", -0.5}, {"5W", 0},
                                    {"6", 0.5}, {"7SW", 1},  {"8", 1.5},  {"9S", 2}};
constexpr TurretFacing FIRING[] = {{"NE", -1}, {"SE", 1}};
constexpr int FIRING_FRAMES = 5;

Turret ReadTurret(const Entry& entry) {
    // "on" is accepted here because WithFirstTurret reads it from the same entry.
    entry.Allow({"size", "mirrored", "fires", "on"});
    Turret turret;
    turret.body.id = entry.Id();
    turret.body.body = Body::Vehicle;
    turret.body.size = entry.Number("size", 0.3, 3, 1);
    turret.mirrored = entry.Number("mirrored", 0, 1, 0) > 0;
    turret.fires = entry.Number("fires", 0, 1, 0) > 0;
    for (const auto& part : entry.Children()) turret.body.parts.push_back(ReadVehiclePart(part));
    if (turret.body.parts.empty()) entry.Complain("expected parts such as <barrel …/>");
    return turret;
}

// Draws around the origin at 150, 190 on a canvas with room to spare, and trims it afterwards.
Drawing DrawTurret(const Turret& turret, std::string name, double direction, Action action, double phase) {
    Drawing drawing(std::move(name), 300, 280, 150, 190);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    cairo_scale(drawing.Pen(), turret.body.size, turret.body.size);
    // Taking the direction from 4 swaps left and right: 0 becomes 4, while 2, straight down, stays
    // 2, and -2 becomes 6, which is again straight up.
    DrawVehicle(drawing.Pen(), turret.body, turret.mirrored ? 4 - direction : direction, action, phase);
    drawing.Trim();
    return drawing;
}

PictureGroup TurningPictures(const Turret& turret) {
    PictureGroup group;
    for (const auto& [name, direction] : TURNING)
        group.pictures.push_back(DrawTurret(turret, turret.body.id + "_" + name, direction, Action::Idle, 0));
    return group;
}

PictureGroup FiringPictures(const Turret& turret) {
    PictureGroup group;
    for (const auto& [name, direction] : FIRING) {
        Clip clip{turret.body.id + "_" + name, {}, 10, "once"};
        for (int i = 0; i < FIRING_FRAMES; i++) {
            clip.frames.push_back(fmt::format("{}_{}", clip.name, i));
            // The phase runs from 0.2 to 1, so the clip starts with the shot under way and ends on
            // its last moment.
            group.pictures.push_back(
                DrawTurret(turret, clip.frames.back(), direction, Action::Attack, (i + 1.0) / FIRING_FRAMES));
        }
        group.clips.push_back(std::move(clip));
    }
    return group;
}

}  // namespace

TurretPictures DrawTurrets(const std::string& file, Problems& problems) {
    TurretPictures pictures;
    for (const auto& entry : ReadEntries(file, problems)) {
        const Turret turret = ReadTurret(entry);
        // After the first problem nothing more is drawn, but the remaining entries are still read,
        // so that their problems are reported in the same run.
        if (problems.Any()) continue;
        pictures.turning.push_back(TurningPictures(turret));
        // Turrets that don't fire add nothing, so an index into firing need not match the one into
        // turning.
        if (turret.fires) pictures.firing.push_back(FiringPictures(turret));
    }
    return pictures;
}

// Takes the first entry that stands on this building and ignores later ones. Without such an
// entry, or for a building without parts, the picture comes back unchanged.
Drawing WithFirstTurret(const Drawing& picture, const Building& building, const Age& age, const std::string& file,
                        Problems& problems) {
    constexpr int ROOM = 100;  // pixels around the building, for the turret
    for (const auto& entry : ReadEntries(file, problems)) {
        if (!entry.Has("on") || entry.Text("on") != building.id || building.parts.empty()) continue;
        // Room is added left, right and above, but not below. The origin moves along with it, so
        // the building keeps its place on the ground.
        Drawing both(picture.name, picture.Width() + 2 * ROOM, picture.Height() + ROOM, picture.originX + ROOM,
                     picture.originY + ROOM);
        // Lays the two origins over each other and then lifts the part by its height in cells.
        const auto paint = [&both](const Drawing& part, double height) {
            cairo_set_source_surface(both.Pen(), part.Surface(), both.originX - part.originX,
                                     both.originY - part.originY - height * CELL_RISE);
            cairo_paint(both.Pen());
        };
        paint(picture, 0);
        // The turret stands on top of the first part, whose height depends on the age, so the
        // order of a building's parts matters here.
        paint(DrawTurret(ReadTurret(entry), "", 0.5, Action::Idle, 0), building.parts.front().height * age.rise);
        both.Trim();
        return both;
    }
    return picture;
}

}  // namespace databuilder
