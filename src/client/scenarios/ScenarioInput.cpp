/*
 * Turns the commands of a script into injected touches, keys and text. A tap by name goes through
 * TapNamed: it waits for passers-by, moves the camera if the entity is off the screen, lets a
 * window come to rest, and only then aims. Aim returns a pixel when the target can take the tap;
 * otherwise it records the failure and returns nothing, and TapAt then does nothing. Widgets are
 * measured in canvas points and touches in pixels, so the aiming functions convert between them.
 */
#include <algorithm>
#include <cmath>

#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioGame.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/InputState.h"
#include "engine/InputTimes.h"
#include "engine/NativeAlert.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/input/InputHandlerHelper.h"
#include "ui/overlays/GuitarPickController.h"
#include "world/entity/EntityController.h"

// The commands that use fingers and keys.
namespace client {

using engine::Vector2;

namespace {

constexpr double FINGER_SECONDS = Scenario::FINGER_SECONDS;

engine::Vector3 CellOf(const Words& words) {
    return {static_cast<float>(Number(words[1])), static_cast<float>(Number(words[2])), 0};
}

std::optional<Vector2> AimAtWidget(Scenario& scenario, const std::string& name, engine::SceneObject& widget) {
    const engine::SceneObject* hit = engine::Touches::HitAt(engine::WidgetCenter(widget));
    // Icons of the same kind may cover each other, as over caravans: a tap on any of them will do.
    const bool isLikeIt = hit && hit->Name() == widget.Name() && hit->GetComponent<game::GuitarPickController>();
    if (isLikeIt || engine::IsWidgetTouchable(widget))
        return engine::Canvas::PointToPixel(engine::WidgetCenter(widget));
    // Hidden is tried first, because something else may well be hit at the place of a hidden
    // widget. When nothing is hit, only the last cause is left.
    scenario.Fail("\"" + name + "\" is " +
                  (!widget.IsActive() ? "hidden"
                   : hit              ? "covered by \"" + hit->Name() + "\""
                                      : "disabled or off the screen"));
    return std::nullopt;
}

bool IsOnScreen(Vector2 pixel) {
    const Vector2 screen = engine::Canvas::ScreenSize();
    // Zero is on the screen, the width and height are not: with a width of 800, 799 is the last
    // whole x.
    return pixel.x >= 0 && pixel.y >= 0 && pixel.x < screen.x && pixel.y < screen.y;
}

std::optional<Vector2> AimAtGround(Scenario& scenario, engine::Vector3 place) {
    const Vector2 pixel = PixelOfPlace(place);
    if (!IsOnScreen(pixel))
        scenario.Fail("the place is off the screen: use look-at or pinch first");
    else if (const engine::SceneObject* hit = engine::Touches::HitAt(engine::Canvas::PixelToPoint(pixel)))
        scenario.Fail("the place is covered by \"" + hit->Name() + "\"");
    else
        return pixel;
    return std::nullopt;
}

// A visible widget takes precedence over an entity of the same name.
const game::EntityController* FindAimedEntity(const std::string& name) {
    const engine::SceneObject* widget = engine::FindWidget(name);
    return widget && widget->IsActive() ? nullptr : FindEntity(name);
}

std::optional<Vector2> Aim(Scenario& scenario, const std::string& name) {
    // A hidden widget without an entity of its name still gets to AimAtWidget, so the failure says
    // that it is hidden, not that it doesn't exist.
    if (const auto* entity = FindAimedEntity(name)) return AimAtGround(scenario, entity->isobody->position());
    if (engine::SceneObject* widget = engine::FindWidget(name)) return AimAtWidget(scenario, name, *widget);
    scenario.Fail("there is no widget and no entity \"" + name + "\"");
    return std::nullopt;
}

engine::Task TapAt(std::optional<Vector2> pixel, int times, double seconds) {
    if (!pixel) co_return;
    for (int i = 0; i < times; ++i) {
        co_await Scenario::Touch(*pixel, seconds);
        co_await engine::RealSeconds(FINGER_SECONDS);
    }
    co_await engine::NextFrame();
}

// Whether somebody who passes by would take the tap: a caravan, an animal or a citizen, or the gold that a caravan
// shows.
bool IsBehindPasserby(const std::string& name) {
    const game::EntityController* entity = FindAimedEntity(name);
    if (!entity) return false;
    const Vector2 pixel = PixelOfPlace(entity->isobody->position());
    const engine::SceneObject* hit = engine::Touches::HitAt(engine::Canvas::PixelToPoint(pixel));
    const auto* icon = hit ? hit->GetComponentInParent<game::GuitarPickController>() : nullptr;
    // An icon decides alone: it is in the way unless it belongs to the wanted entity.
    if (icon) return !icon->IsOf(*entity);
    using Input = game::GameInputArbitrator;
    const auto* picked = game::InputHandlerHelper::pickObject(pixel, Input::SelectedObject());
    // Only a moving entity counts, as it can be expected to walk on. One that stands still gives
    // false, and the tap isn't delayed.
    return picked && picked != entity && picked->isobody->speed > 0;
}

// A person taps a window that has opened, not one that still grows.
engine::Task AwaitRest(std::string name) {
    constexpr double PATIENCE = 1;
    const double end = engine::Clock::RealTime() + PATIENCE;
    // A missing or hidden widget gives the zero vector, which ends the loop at once. So a name
    // that only an entity has costs no time here.
    const auto placeOf = [&name] {
        const engine::SceneObject* widget = engine::FindWidget(name);
        return widget && widget->IsActive() ? engine::WidgetCenter(*widget) : Vector2{};
    };
    // At rest means the same centre in two successive frames. The time limit lets a widget that
    // never stops be tapped all the same.
    for (Vector2 place = placeOf(); place != Vector2{} && engine::Clock::RealTime() < end;) {
        co_await engine::NextFrame();
        const Vector2 next = placeOf();
        if (next == place) co_return;
        place = next;
    }
}

engine::Task LookAt(Scenario& scenario, Words words) {
    // Two words name an entity, three give a cell. Select relies on this when it passes on its own
    // words, `select NAME`.
    const game::EntityController* entity = words.size() == 2 ? FindEntity(words[1]) : nullptr;
    if (words.size() == 2 && !entity) co_return scenario.Fail("there is no such entity");
    const engine::Vector3 place = game::IsoTransform::iso2Screen(entity ? entity->isobody->position() : CellOf(words));
    engine::SceneObject& camera = engine::Camera::Main()->Object();
    camera.SetPosition({place.x, place.y, camera.Position().z});
    co_await engine::RealSeconds(FINGER_SECONDS);
}

// An entity beyond the edge of the screen is looked for first, as a player would.
engine::Task BringIntoView(Scenario& scenario, std::string name) {
    const game::EntityController* entity = FindAimedEntity(name);
    if (entity && !IsOnScreen(PixelOfPlace(entity->isobody->position()))) co_await LookAt(scenario, {"look-at", name});
}

engine::Task TapNamed(Scenario& scenario, std::string name, int times, double seconds) {
    constexpr double STEP = 0.5, PATIENCE = 20;
    // Waits at most 40 times half a second, then goes on to tap even if somebody is still in the
    // way.
    for (double waited = 0; waited < PATIENCE && IsBehindPasserby(name); waited += STEP) co_await Scenario::Wait(STEP);
    co_await BringIntoView(scenario, name);
    co_await AwaitRest(name);
    // Aimed only now, because LookAt moves the camera and a growing window moves its widgets: an
    // earlier pixel could miss.
    const auto pixel = Aim(scenario, name);
    // Whoever taps a widget has seen it. The second tap of a double tap does nothing to a new window.
    while (pixel && engine::FindWidget(name) && engine::Input::WouldFollowTap(*pixel)) co_await engine::NextFrame();
    co_await TapAt(pixel, times, seconds);
}

engine::Task DragBetweenPixels(Scenario&, Words words) {
    const auto at = [&](size_t i) {
        return Vector2{static_cast<float>(Number(words[i])), static_cast<float>(Number(words[i + 1]))};
    };
    return Scenario::Drag(at(1), at(3));
}

engine::Task DragToCell(Scenario& scenario, Words words) {
    const auto from = Aim(scenario, words[1]);
    // Shifts the words for CellOf, which reads words 1 and 2: `drag house 4 7` becomes `house 4
    // 7`. The name has to be used before this.
    words.erase(words.begin());
    if (from) co_await Scenario::Drag(*from, PixelOfPlace(CellOf(words)));
}

engine::Task Pinch(Scenario&, Words words) {
    const auto factor = static_cast<float>(Number(words[1]));
    constexpr int MOVES = 12;
    const Vector2 center = engine::Canvas::ScreenSize() * 0.5f;
    // The fingers begin 30 % of the screen's height apart, on a level line through its centre.
    // With a height of 1000 that is 150 to each side, and a factor of 0.4 ends at 60.
    const float reach = engine::Canvas::ScreenSize().y * 0.15f;
    const auto fingers = [&](engine::TouchPhase phase, float distance) {
        engine::Input::InjectTouch(1, phase, center - Vector2{distance, 0});
        engine::Input::InjectTouch(2, phase, center + Vector2{distance, 0});
    };
    fingers(engine::TouchPhase::Began, reach);
    co_await engine::NextFrame();
    for (int i = 1; i <= MOVES; ++i) {
        // Each move changes the distance by the same ratio: with a factor of 0.25 it is half of
        // `reach` after 6 of the 12 moves and a quarter at the end. The floor of 0.01 keeps the
        // base of the power positive when the script gives zero or less.
        fingers(engine::TouchPhase::Moved, reach * std::pow(std::max(0.01f, factor), static_cast<float>(i) / MOVES));
        co_await engine::NextFrame();
    }
    fingers(engine::TouchPhase::Ended, reach * std::max(0.01f, factor));
    co_await engine::RealSeconds(FINGER_SECONDS);
}

// A tap may only collect what a building holds; the next one selects it.
engine::Task Select(Scenario& scenario, Words words) {
    constexpr int TAPS = 4;
    // Looks the entity up each time, so that no pointer is kept across the waits, during which the
    // game may rebuild it.
    const auto isSelected = [&words] {
        const game::EntityController* entity = FindEntity(words[1]);
        return entity && entity == game::GameInputArbitrator::SelectedObject();
    };
    for (int i = 0; i < TAPS && !isSelected(); ++i) {
        co_await LookAt(scenario, words);
        co_await TapNamed(scenario, words[1], 1, FINGER_SECONDS);
        co_await Scenario::Wait(0.7);
    }
    // Asked once more, as the loop also ends after the fourth tap, whether that one worked or not.
    if (!isSelected()) scenario.Fail("taps don't select it");
}

engine::Task PressKey(Scenario& scenario, Words words) {
    const engine::Key key = engine::KeyFromName(words[1]);
    if (key == engine::Key::None) co_return scenario.Fail("there is no such key");
    engine::Input::InjectKey({key});
    co_await engine::RealSeconds(FINGER_SECONDS);
}

engine::Task TypeText(Scenario&, Words words) {
    engine::Input::InjectText(words[1]);
    co_await engine::RealSeconds(FINGER_SECONDS);
}

engine::Task AnswerAlert(Scenario& scenario, Words words) {
    using Button = engine::NativeAlert::Answer;
    if (!engine::NativeAlert::Current()) co_return scenario.Fail("no alert is open");
    // Every word other than first and second counts as cancel.
    engine::NativeAlert::Reply(words[1] == "first"    ? Button::First
                               : words[1] == "second" ? Button::Second
                                                      : Button::Canceled);
    co_await engine::RealSeconds(FINGER_SECONDS);
}

// clang-format off
const Commands INPUT_COMMANDS = {
    {"tap NAME",              [](Scenario& s, Words w) { return TapNamed(s, w[1], 1, FINGER_SECONDS); }},
    {"double-tap NAME",       [](Scenario& s, Words w) { return TapNamed(s, w[1], 2, FINGER_SECONDS); }},
    {"hold NAME SECONDS",     [](Scenario& s, Words w) { return TapNamed(s, w[1], 1, Number(w[2])); }},
    {"tap-cell X Y",          [](Scenario& s, Words w) { return TapAt(AimAtGround(s, CellOf(w)), 1, FINGER_SECONDS); }},
    {"hold-cell X Y SECONDS", [](Scenario& s, Words w) { return TapAt(AimAtGround(s, CellOf(w)), 1, Number(w[3])); }},
    {"drag X Y TO_X TO_Y", DragBetweenPixels},
    {"drag NAME X Y", DragToCell},
    {"pinch FACTOR", Pinch},
    {"look-at X Y", LookAt},
    {"look-at NAME", LookAt},
    {"select NAME", Select},
    {"key NAME", PressKey},
    {"type TEXT", TypeText},
    {"answer first|second|cancel", AnswerAlert},
};
// clang-format on

}  // namespace

// Holds finger 1 down for the given real time. It returns right after the finger lifts, so callers
// that tap again must pause themselves, as TapAt does.
engine::Task Scenario::Touch(Vector2 place, double seconds) {
    engine::Input::InjectTouch(1, engine::TouchPhase::Began, place);
    co_await engine::RealSeconds(seconds);
    engine::Input::InjectTouch(1, engine::TouchPhase::Ended, place);
}

engine::Task Scenario::Drag(Vector2 from, Vector2 to) {
    constexpr int MOVES = 12;
    engine::Input::InjectTouch(1, engine::TouchPhase::Began, from);
    co_await engine::RealSeconds(FINGER_SECONDS);
    for (int i = 1; i <= MOVES; ++i) {
        // The twelfth move has the fraction 1 and so lies on `to`, where the finger then rests and
        // lifts.
        engine::Input::InjectTouch(1, engine::TouchPhase::Moved, engine::Lerp(from, to, static_cast<float>(i) / MOVES));
        co_await engine::NextFrame();
    }
    co_await engine::RealSeconds(0.2);  // a finger that rests before it lifts doesn't swipe
    engine::Input::InjectTouch(1, engine::TouchPhase::Ended, to);
    co_await engine::RealSeconds(FINGER_SECONDS);
}

}  // namespace client
