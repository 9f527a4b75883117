#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <random>

#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioGame.h"
#include "engine/Clock.h"
#include "engine/InputState.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "ui/manager/WinMgr.h"

// A restless player, who taps whatever there is.
namespace client {

using engine::Vector2;

namespace {

// Any place on the screen; half of the time one of the widgets that can be pressed, each as likely as the others.
Vector2 RandomPlace(std::mt19937& random) {
    const Vector2 size = engine::Canvas::ScreenSize();
    const auto anywhere = [&] {
        const auto x = static_cast<float>(random() % static_cast<uint32_t>(size.x));
        return Vector2{x, static_cast<float>(random() % static_cast<uint32_t>(size.y))};
    };
    constexpr int LOOKS = 400;
    const uint32_t choice = random() % 10;
    std::vector<Vector2> places;
    if (choice < 5) {
        std::vector<engine::SceneObject*> widgets;
        for (int i = 0; i < LOOKS; ++i) {
            const Vector2 place = anywhere();
            engine::SceneObject* widget = engine::Touches::HitAt(engine::Canvas::PixelToPoint(place));
            if (!widget || std::ranges::count(widgets, widget) > 0) continue;
            widgets.push_back(widget);
            places.push_back(place);
        }
    } else if (choice < 9) {
        places = PixelsOfSelectableEntities();
    }
    return places.empty() ? anywhere() : places[random() % places.size()];
}

// Mostly a tap. A drag begins where the finger last was, on what it has selected or on a list; or in the middle, where
// a purchase appears. What lies outside the screen is pulled nearer.
engine::Task DoAtRandom(std::mt19937& random, Vector2& finger, std::string& what) {
    constexpr int REACH = 200;  // pixels
    const Vector2 middle = engine::Canvas::ScreenSize() * 0.5f, place = RandomPlace(random), way = middle - place;
    const auto offset = [&random] { return static_cast<float>(random() % (2 * REACH)) - REACH; };
    const auto drag = [&](Vector2 from, Vector2 by) {
        finger = from + by;
        what = fmt::format("drag {:.0f} {:.0f} {:.0f} {:.0f}", from.x, from.y, finger.x, finger.y);
        return Scenario::Drag(from, finger);
    };
    const uint32_t choice = random() % 20;
    if (choice == 0 && game::WinMgr::IsAnyWindowOpen()) {
        what = "back";
        engine::Input::InjectKey({engine::Key::Escape});
    } else if (choice == 1 || choice == 2) {
        co_await drag(choice == 1 ? finger : middle, {offset(), offset()});
    } else if (choice == 3 && random() % 4 == 0) {
        what = "pause and resume";
        engine::Scene::NotifyPause(true);
        co_await engine::NextFrame();
        engine::Scene::NotifyPause(false);
    } else if (std::abs(way.x) > middle.x || std::abs(way.y) > middle.y) {
        co_await drag(middle, way * (REACH / way.Length()));
    } else {
        const engine::SceneObject* widget = engine::Touches::HitAt(engine::Canvas::PixelToPoint(place));
        what = fmt::format("{:.0f} {:.0f} {}", place.x, place.y, widget ? widget->Name() : "");
        co_await Scenario::Touch(finger = place, Scenario::FINGER_SECONDS);
    }
}

// Now taps at once, now comes back after a while.
engine::Task PlayAtRandom(Scenario& scenario, Words words) {
    constexpr double PAUSES[] = {0.1, 0.1, 0.3, 0.3, 0.3, 0.3, 0.6, 0.6, 0.6, 0.6, 0.6, 0.6,
                                 0.6, 0.6, 1,   1,   1,   1,   1,   2,   2,   5,   30,  400};
    constexpr size_t REMEMBERED = 12;
    std::mt19937 random(static_cast<uint32_t>(Number(words[1])));
    std::deque<std::string> last;
    Vector2 finger = engine::Canvas::ScreenSize() * 0.5f;
    int taps = 0;
    const double end = engine::Clock::RealTime() + Number(words[2]);
    for (; engine::Clock::RealTime() < end && scenario.Problem().empty(); ++taps) {
        co_await DoAtRandom(random, finger, last.emplace_back());
        if (last.size() > REMEMBERED) last.pop_front();
        co_await Scenario::Wait(PAUSES[random() % std::size(PAUSES)]);
    }
    fmt::print("      {} taps\n", taps);
    if (!scenario.Problem().empty())
        scenario.Fail(fmt::format("{}\n      after these taps: {}", scenario.Problem(), fmt::join(last, ", ")));
}

const Commands RANDOM_COMMANDS = {{"random SEED SECONDS", PlayAtRandom}};

}  // namespace
}  // namespace client
