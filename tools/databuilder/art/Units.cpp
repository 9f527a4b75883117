#include "art/Units.h"

#include <fmt/format.h>

#include <cmath>

namespace databuilder {
namespace {

const std::vector<std::string_view> HATS{"none",   "cap",   "straw", "helmet", "crest", "horned", "hood",
                                         "turban", "shako", "steel", "beret",  "visor", "crown"};
const std::vector<std::string_view> TOOLS{"none", "hammer", "basket", "sword",   "spear", "bow",
                                          "axe",  "musket", "rifle",  "bazooka", "staff", "blaster"};

void DrawShadow(cairo_t* pen, const Unit& unit) {
    const double width = unit.body == Body::Human ? 15 : unit.body == Body::Vehicle ? 34 * unit.size : 25 * unit.size;
    Oval(pen, width * 0.25, 1, width, width * 0.45, Fade(INK, 0.22));
}

void DrawPose(cairo_t* pen, const Unit& unit, int direction, Action action, double phase) {
    const double fall = action == Action::Die ? phase : 0;
    DrawShadow(pen, unit);
    if (fall > 0) cairo_push_group(pen);
    if (fall > 0 && unit.body != Body::Vehicle) cairo_rotate(pen, fall * 1.35);
    if (unit.body == Body::Vehicle) {
        DrawVehicle(pen, unit, direction, action, phase);
        if (fall > 0) {  // burnt out
            cairo_set_operator(pen, CAIRO_OPERATOR_ATOP);
            SetColour(pen, Fade(INK, 0.3 + fall * 0.45));
            cairo_paint(pen);
            cairo_set_operator(pen, CAIRO_OPERATOR_OVER);
        }
    } else {
        Figure figure(pen, direction);
        if (unit.body != Body::Human) AddBeast(figure, unit, action, phase);
        if (unit.body == Body::Human) AddHuman(figure, unit, action, phase, {}, false);
        if (unit.body == Body::Horse)
            AddHuman(figure, unit, action, phase, {-3 * unit.size, 0, (38 * unit.height - 14) * unit.size}, true);
        figure.Draw();
    }
    if (fall > 0) {
        cairo_pop_group_to_source(pen);
        cairo_paint_with_alpha(pen, 1 - fall * 0.25);
    }
}

Drawing DrawUnit(const Unit& unit, int direction, Action action, double phase) {
    constexpr int WIDTH = 240, HEIGHT = 260, GROUND = 190;
    Drawing drawing(unit.id, WIDTH, HEIGHT, WIDTH / 2.0, GROUND);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    DrawPose(drawing.Pen(), unit, direction, action, phase);
    return drawing;
}

}  // namespace

VehiclePart ReadVehiclePart(const Entry& entry) {
    entry.Allow({"at", "up", "size", "tall", "colour"});
    VehiclePart part;
    static const std::vector<std::string_view> KINDS{"box", "wheel", "barrel", "arm", "rotor", "wing", "fin"};
    const auto kind = std::find(KINDS.begin(), KINDS.end(), entry.Kind());
    if (kind == KINDS.end()) entry.Complain("expected box, wheel, barrel, arm, rotor, wing or fin");
    part.kind = VehiclePart::Kind(kind == KINDS.end() ? 0 : kind - KINDS.begin());
    std::tie(part.at.x, part.at.y) = entry.Pair("at", -2, 2);
    part.at.z = entry.Number("up", 0, 3, 0);
    std::tie(part.size.x, part.size.y) = entry.Pair("size", 0, 3);
    part.size.z = entry.Number("tall", -1, 2, 0);
    part.colour = entry.Colour("colour");
    return part;
}

void DrawStandingUnit(cairo_t* pen, const Unit& unit) {
    DrawPose(pen, unit, 1, Action::Idle, 0);
}

std::vector<Unit> ReadUnits(const std::string& file, Problems& problems) {
    std::vector<Unit> units;
    for (const auto& entry : ReadEntries(file, problems)) {
        entry.Allow({"skin", "hair", "cloth", "legs", "coat", "hat", "tool", "shield", "size", "neck", "height",
                     "horns", "tusks", "flies"});
        Unit unit;
        unit.id = entry.Id();
        static const std::vector<std::string_view> BODIES{"human", "rider", "beast", "vehicle"};
        const auto body = std::find(BODIES.begin(), BODIES.end(), entry.Kind());
        if (body == BODIES.end()) entry.Complain("expected human, rider, beast or vehicle");
        unit.body = Body(body == BODIES.end() ? 0 : body - BODIES.begin());
        unit.skin = entry.Colour("skin", Hex(0xe9b78e));
        unit.hair = entry.Colour("hair", Hex(0x5a3a24));
        unit.cloth = entry.Colour("cloth", Hex(0xb5543a));
        unit.legs = entry.Colour("legs", Hex(0x6b5a48));
        unit.coat = entry.Colour("coat", Hex(0x9a6a3e));
        unit.hat = Hat(entry.Choice("hat", HATS, 0));
        unit.tool = Tool(entry.Choice("tool", TOOLS, 0));
        unit.shield = entry.Number("shield", 0, 1, 0) > 0;
        unit.size = entry.Number("size", 0.3, 2, 1);
        unit.neck = entry.Number("neck", 0, 2, 1);
        unit.height = entry.Number("height", 0.2, 2, 1);
        unit.horns = entry.Number("horns", 0, 1, 0) > 0;
        unit.tusks = entry.Number("tusks", 0, 1, 0) > 0;
        unit.flies = entry.Number("flies", 0, 2, 0);
        for (const auto& part : entry.Children()) unit.parts.push_back(ReadVehiclePart(part));
        if (unit.body == Body::Vehicle && unit.parts.empty()) entry.Complain("expected parts such as <box …/>");
        units.push_back(std::move(unit));
    }
    return units;
}

// What citizens do besides looks like something that is drawn already.
void AddWorkingClips(std::vector<Clip>& clips, const std::string& unit) {
    struct Likeness {
        const char *name, *drawn;
        double speed;
    };
    static constexpr Likeness LIKENESSES[] = {{"run", "walk", 14},     {"talk", "idle", 3},   {"work", "attack", 6},
                                              {"gather", "attack", 5}, {"chop", "attack", 7}, {"hunt", "attack", 8}};
    const auto repeat = [&](const std::string& name, const std::string& drawn, double speed) {
        const auto clip = std::find_if(clips.begin(), clips.end(),
                                       [&](const Clip& known) { return known.name == unit + "_" + drawn; });
        clips.push_back({unit + "_" + name, clip->frames, speed, "loop"});
    };
    for (const char* direction : DIRECTION_NAMES)
        for (const Likeness& like : LIKENESSES)
            repeat(std::string(like.name) + "_" + direction, std::string(like.drawn) + "_" + direction, like.speed);
    for (const char* name : {"wave", "celebrate", "exclaim"}) repeat(name, "attack_s", 6);
}

PictureGroup UnitPictures(const Unit& unit) {
    PictureGroup group;
    const auto add = [&](const std::string& name, int direction, Action action, int frames, double speed,
                         const char* wrap) {
        Clip clip{unit.id + "_" + name, {}, speed, wrap};
        for (int i = 0; i < frames; i++) {
            const double phase = action == Action::Die ? double(i + 1) / frames : double(i) / frames;
            Drawing drawing = DrawUnit(unit, direction, action, phase);
            drawing.name = fmt::format("{}_{}", clip.name, i);
            drawing.Trim();
            clip.frames.push_back(drawing.name);
            group.pictures.push_back(std::move(drawing));
        }
        group.clips.push_back(std::move(clip));
    };
    const bool machine = unit.body == Body::Vehicle;
    for (int direction = 0; direction < DIRECTIONS; direction++) {
        const std::string suffix = std::string("_") + DIRECTION_NAMES[direction];
        add("idle" + suffix, direction, Action::Idle, machine && unit.flies == 0 ? 1 : 2, 2, "loop");
        add("walk" + suffix, direction, Action::Walk, machine ? 4 : 6, 10, "loop");
        add("attack" + suffix, direction, Action::Attack, 4, 8, "once");
    }
    add("die", 0, Action::Die, 4, 8, "once");
    if (unit.tool == Tool::Hammer || unit.tool == Tool::Basket) AddWorkingClips(group.clips, unit.id);
    return group;
}

}  // namespace databuilder
