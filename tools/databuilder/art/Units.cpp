/*
 * Turns a list of unit entries into pictures and named clips, drawn with cairo from a few colours,
 * measures and vehicle parts. ReadUnits builds the units in file order, since an entry may start
 * as a copy of an earlier one. UnitPictures then draws each action frame by frame through DrawUnit
 * and DrawPose, which hand vehicles to DrawVehicle and other bodies to a Figure. Only then are
 * further clip names added, a different set for working units, animals and the rest. Apart from
 * the parachute jump, these names reuse frames that are already drawn.
 */
#include "art/Units.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <span>

namespace databuilder {
namespace {

// ReadUnit casts a position in this list to Hat, and one in TOOLS to Tool, so the order has to
// follow the enums.
const std::vector<std::string_view> HATS{"none",   "cap",   "straw", "helmet", "crest", "horned", "hood",
                                         "turban", "shako", "steel", "beret",  "visor", "crown"};
const std::vector<std::string_view> TOOLS{"none",   "hammer", "basket",  "sword", "spear",   "bow", "axe",
                                          "musket", "rifle",  "bazooka", "staff", "blaster", "bell"};

// Aircraft turn in sixteen steps. These are the further ones on the right; the game mirrors them.
constexpr std::pair<const char*, double> BETWEEN_DIRECTIONS[] = {{"2", 6.5}, {"4", 7.5}, {"6", 0.5}, {"8", 1.5}};

void DrawShadow(cairo_t* pen, const Unit& unit) {
    const double width = unit.body == Body::Human ? 15 : unit.body == Body::Vehicle ? 34 * unit.size : 25 * unit.size;
    Oval(pen, width * 0.25, 1, width, width * 0.45, Fade(INK, 0.22));
}

void DrawPose(cairo_t* pen, const Unit& unit, double direction, Action action, double phase) {
    const double fall = action == Action::Die ? phase : 0;
    // The shadow is drawn before the group is opened, so that it neither tips over nor fades with
    // a dying unit.
    if (!unit.IsAircraft()) DrawShadow(pen, unit);
    // Collects the whole unit on a transparent layer. The group also saves the pen's state, so the
    // rotation below ends when it is popped.
    if (fall > 0) cairo_push_group(pen);
    if (fall > 0 && unit.body != Body::Vehicle) cairo_rotate(pen, fall * 1.35);
    if (unit.body == Body::Vehicle) {
        DrawVehicle(pen, unit, direction + unit.turned, action, phase);
        if (fall > 0) {  // burnt out
            // ATOP tints only the pixels that the vehicle covers, where OVER would fill the whole
            // layer. The tint reaches 0.75 at phase 1.
            cairo_set_operator(pen, CAIRO_OPERATOR_ATOP);
            SetColour(pen, Fade(INK, 0.3 + fall * 0.45));
            cairo_paint(pen);
            cairo_set_operator(pen, CAIRO_OPERATOR_OVER);
        }
    } else {
        // A figure takes whole directions, so a fraction is cut off: 6.5 becomes 6.
        Figure figure(pen, int(direction));
        if (unit.body != Body::Human) AddBeast(figure, unit, action, phase);
        if (unit.body == Body::Human) AddHuman(figure, unit, action, phase, {}, false);
        // A rider is a beast and a human in one figure. At size 1 and height 1 the human sits 38 -
        // 14 = 24 up.
        if (unit.body == Body::Horse)
            AddHuman(figure, unit, action, phase, {-3 * unit.size, 0, (38 * unit.height - 14) * unit.size}, true);
        figure.Draw();
    }
    if (fall > 0) {
        // Painting the finished layer once lets the unit fade as a whole, without overlapping
        // parts showing through each other.
        cairo_pop_group_to_source(pen);
        cairo_paint_with_alpha(pen, 1 - fall * 0.25);
    }
}

Drawing DrawUnit(const Unit& unit, double direction, Action action, double phase) {
    constexpr int WIDTH = 300, HEIGHT = 300, GROUND = 190;
    constexpr double NEARER = 1.4;  // aircraft are closer to the viewer
    Drawing drawing(unit.id, WIDTH, HEIGHT, WIDTH / 2.0, GROUND);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    if (unit.IsAircraft()) cairo_scale(drawing.Pen(), NEARER, NEARER);
    DrawPose(drawing.Pen(), unit, direction, action, phase);
    return drawing;
}

// Adds cords and a canopy to an idle figure. The pen still has its origin at the feet from
// DrawUnit, so the negative heights here lie above them.
Drawing DrawParachutist(const Unit& unit) {
    constexpr double RADIUS = 46, RIM = -112, SHOULDERS = -44;
    Drawing drawing = DrawUnit(unit, 1, Action::Idle, 0);
    cairo_t* pen = drawing.Pen();
    for (const double x : {-RADIUS, -RADIUS / 3, RADIUS / 3, RADIUS}) {
        cairo_move_to(pen, x / 6, SHOULDERS);
        cairo_line_to(pen, x, RIM);
        Stroke(pen, Hex(0xe8e2d4), 1.5);
    }
    // The curves go from wide to narrow, as the widest would hide the others if it came last.
    // Control points 52 above the rim put the canopy's top at three quarters of that, 39.
    for (const auto& [width, colour] : {std::pair{1.0, Hex(0xf4f0e6)}, {0.62, Hex(0xd0583f)}, {0.22, Hex(0xf4f0e6)}}) {
        cairo_move_to(pen, -RADIUS * width, RIM);
        cairo_curve_to(pen, -RADIUS * width, RIM - 52, RADIUS * width, RIM - 52, RADIUS * width, RIM);
        Fill(pen, colour);
    }
    drawing.name = unit.id + "_jump";
    drawing.Trim();
    return drawing;
}

// Tracks, tyres and windows keep their colours, and the other parts some of their light and shade.
void Paint(Unit& unit, Rgb paint) {
    // Parts are judged by their present colour, so those copied from a painted unit are judged by
    // that paint. A lightness of 0.7 gives the factor 0.72 + 0.28 = 1.
    for (VehiclePart& part : unit.parts) {
        const Rgb old = part.colour;
        const double light = (old.r + old.g + old.b) / 3;
        const bool isGlass = old.b > old.r + 0.3;
        if (light > 0.36 && !isGlass && part.kind != VehiclePart::Kind::Wheel)
            part.colour = Lit(paint, 0.72 + light * 0.4);
    }
}

// Returns a figure's base: an earlier figure, or the default for its body.
Unit ModelOf(const Entry& entry, const std::vector<Unit>& earlier) {
    // The base is a copy, parts included. An unknown id is reported and the default is used, so
    // that reading can go on.
    if (entry.Has("like")) {
        const auto like = std::ranges::find(earlier, entry.Text("like"), &Unit::id);
        if (like != earlier.end()) return *like;
        entry.Complain("like: expected the id of a figure further up");
    }
    return {.skin = Hex(0xe9b78e),
            .hair = Hex(0x5a3a24),
            .cloth = Hex(0xb5543a),
            .legs = Hex(0x6b5a48),
            .coat = Hex(0x9a6a3e)};
}

// Optional values fall back on those of the base, while the id and the body come from the entry
// itself.
Unit ReadUnit(const Entry& entry, Unit unit) {
    entry.Allow({"like", "paint", "skin", "hair", "cloth", "legs", "coat", "hat", "tool", "shield", "size", "neck",
                 "height", "horns", "tusks", "flies", "turned", "parachute"});
    unit.id = entry.Id();
    static const std::vector<std::string_view> BODIES{"human", "rider", "beast", "vehicle"};
    const auto body = std::find(BODIES.begin(), BODIES.end(), entry.Kind());
    if (body == BODIES.end()) entry.Complain("expected human, rider, beast or vehicle");
    // The position in BODIES is cast to Body, so both orders must agree. An unknown kind is
    // reported and read as the first one.
    unit.body = Body(body == BODIES.end() ? 0 : body - BODIES.begin());
    unit.skin = entry.Colour("skin", unit.skin);
    unit.hair = entry.Colour("hair", unit.hair);
    unit.cloth = entry.Colour("cloth", unit.cloth);
    unit.legs = entry.Colour("legs", unit.legs);
    unit.coat = entry.Colour("coat", unit.coat);
    unit.hat = Hat(entry.Choice("hat", HATS, int(unit.hat)));
    unit.tool = Tool(entry.Choice("tool", TOOLS, int(unit.tool)));
    unit.shield = entry.Number("shield", 0, 1, unit.shield) > 0;
    unit.size = entry.Number("size", 0.3, 2, unit.size);
    unit.neck = entry.Number("neck", 0, 2, unit.neck);
    unit.height = entry.Number("height", 0.2, 2, unit.height);
    unit.horns = entry.Number("horns", 0, 1, unit.horns) > 0;
    unit.tusks = entry.Number("tusks", 0, 1, unit.tusks) > 0;
    unit.flies = entry.Number("flies", 0, 2, unit.flies);
    unit.turned = entry.Number("turned", 0, 7, unit.turned);
    unit.parachute = entry.Number("parachute", 0, 1, unit.parachute) > 0;
    // Parts are added to those copied from the base, so a vehicle that is like another needs none
    // of its own. Painting comes afterwards and so reaches both.
    for (const auto& part : entry.Children()) unit.parts.push_back(ReadVehiclePart(part));
    if (unit.body == Body::Vehicle && unit.parts.empty()) entry.Complain("expected parts such as <box …/>");
    if (entry.Has("paint")) Paint(unit, entry.Colour("paint"));
    return unit;
}

// The other clips that battles ask for repeat those that are drawn.
void AddBattleClips(PictureGroup& group, const Unit& unit) {
    // The drawn clip has to be in the group already. The copy keeps its speed and wrapping.
    const auto repeat = [&](const std::string& name, const std::string& drawn) {
        Clip clip = *std::ranges::find(group.clips, unit.id + "_" + drawn, &Clip::name);
        clip.name = unit.id + "_" + name;
        group.clips.push_back(std::move(clip));
    };
    for (const char* name : {"idle", "spawn", "idle_castle", "build"}) repeat(name, "idle_se");
    if (unit.parachute) group.pictures.push_back(DrawParachutist(unit));
    for (const std::string direction : DIRECTION_NAMES) {
        repeat("attack2_" + direction, "attack_" + direction);
        if (unit.parachute) group.clips.push_back({unit.id + "_jump_" + direction, {unit.id + "_jump"}});
    }
    if (!unit.IsAircraft()) return;
    const auto repeatFlight = [&](const std::string& direction, std::initializer_list<const char*> actions) {
        for (const char* action : actions) repeat(action + direction, "walk_" + direction);
    };
    for (const char* direction : DIRECTION_NAMES)
        repeatFlight(direction, {"bank_L_", "bank_L2_", "bank_R_", "bank_R2_"});
    // Only walk clips are drawn for these steps, so idle and attack repeat them too: 4 steps with
    // 6 names make 24 clips.
    for (const auto& [direction, angle] : BETWEEN_DIRECTIONS)
        repeatFlight(direction, {"bank_L_", "bank_L2_", "bank_R_", "bank_R2_", "idle_", "attack_"});
}

}  // namespace

VehiclePart ReadVehiclePart(const Entry& entry) {
    entry.Allow({"at", "up", "size", "tall", "colour"});
    VehiclePart part;
    static const std::vector<std::string_view> KINDS{"box", "track", "wheel", "barrel", "arm", "rotor", "wing", "fin"};
    const auto kind = std::find(KINDS.begin(), KINDS.end(), entry.Kind());
    if (kind == KINDS.end()) entry.Complain("expected box, track, wheel, barrel, arm, rotor, wing or fin");
    part.kind = VehiclePart::Kind(kind == KINDS.end() ? 0 : kind - KINDS.begin());
    std::tie(part.at.x, part.at.y) = entry.Pair("at", -2, 2);
    part.at.z = entry.Number("up", 0, 3, 0);
    std::tie(part.size.x, part.size.y) = entry.Pair("size", 0, 3);
    // This isn't a height for every kind: a barrel rises by it towards its muzzle, and a wing is
    // swept back by it.
    part.size.z = entry.Number("tall", -1, 2, 0);
    part.colour = entry.Colour("colour");
    return part;
}

// Draws straight onto the caller's pen, without the enlargement that DrawUnit gives to aircraft.
void DrawStandingUnit(cairo_t* pen, const Unit& unit, int direction) {
    DrawPose(pen, unit, direction, Action::Idle, 0);
}

std::vector<Unit> ReadUnits(const std::string& file, Problems& problems) {
    std::vector<Unit> units;
    // The list is passed on while it grows, which is why "like" finds only entries further up.
    for (const auto& entry : ReadEntries(file, problems)) units.push_back(ReadUnit(entry, ModelOf(entry, units)));
    return units;
}

struct Likeness {
    const char *name, *drawn;
    double speed;
};

// Further clips of pictures that are already drawn.
void RepeatClip(std::vector<Clip>& clips, const std::string& unit, const std::string& name, const std::string& drawn,
                double speed, const char* wrap = "loop") {
    // The drawn clip must be in the list before this call, because the result is used without a
    // fallback.
    const auto clip =
        std::find_if(clips.begin(), clips.end(), [&](const Clip& known) { return known.name == unit + "_" + drawn; });
    clips.push_back({unit + "_" + name, clip->frames, speed, wrap});
}

void RepeatInAllDirections(std::vector<Clip>& clips, const std::string& unit, std::span<const Likeness> likenesses) {
    for (const char* direction : DIRECTION_NAMES)
        for (const Likeness& like : likenesses)
            RepeatClip(clips, unit, std::string(like.name) + "_" + direction, std::string(like.drawn) + "_" + direction,
                       like.speed);
}

// Six names in eight directions and three gestures make 51 clips without a new picture.
void AddWorkingClips(std::vector<Clip>& clips, const std::string& unit) {
    static constexpr Likeness LIKENESSES[] = {{"run", "walk", 14},     {"talk", "idle", 3},   {"work", "attack", 6},
                                              {"gather", "attack", 5}, {"chop", "attack", 7}, {"hunt", "attack", 8}};
    RepeatInAllDirections(clips, unit, LIKENESSES);
    for (const char* name : {"wave", "celebrate", "exclaim"}) RepeatClip(clips, unit, name, "attack_s", 6);
}

void AddAnimalClips(std::vector<Clip>& clips, const std::string& unit) {
    static constexpr Likeness LIKENESSES[] = {{"run", "walk", 16}, {"graze", "attack", 2}};
    RepeatInAllDirections(clips, unit, LIKENESSES);
    // Dying is drawn in a single direction, so all these names lead to the same frames.
    for (const char* direction : DIRECTION_NAMES)
        RepeatClip(clips, unit, std::string("die_") + direction, "die", 8, "once");
}

PictureGroup UnitPictures(const Unit& unit) {
    PictureGroup group;
    const auto add = [&](const std::string& name, double direction, Action action, int frames, double speed,
                         const char* wrap) {
        Clip clip{unit.id + "_" + name, {}, speed, wrap};
        for (int i = 0; i < frames; i++) {
            // Dying and saluting must reach their final pose, so four frames have the phases 0.25
            // to 1. The other actions have 0 to 0.75, which lets a loop run on smoothly into its
            // first frame.
            const bool endsThere = action == Action::Die || action == Action::Salute;
            const double phase = double(endsThere ? i + 1 : i) / frames;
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
    if (unit.IsAircraft())
        for (const auto& [name, direction] : BETWEEN_DIRECTIONS)
            add(std::string("walk_") + name, direction, Action::Walk, 4, 10, "loop");
    add("die", 0, Action::Die, 4, 8, "once");
    const bool works = unit.tool == Tool::Hammer || unit.tool == Tool::Basket || unit.tool == Tool::Bell;
    if (unit.body == Body::Human && !works)
        for (const int direction : {0, 1, 2, 6, 7})  // the game mirrors these
            add(std::string("salute_") + DIRECTION_NAMES[direction], direction, Action::Salute, 2, 8, "once");
    // This comes last because the helpers look up clips that are drawn above. The tool is asked
    // before the body, so a hammer brings working clips whatever the body is.
    if (works)
        AddWorkingClips(group.clips, unit.id);
    else if (unit.body == Body::Beast)
        AddAnimalClips(group.clips, unit.id);
    else
        AddBattleClips(group, unit);
    return group;
}

}  // namespace databuilder
