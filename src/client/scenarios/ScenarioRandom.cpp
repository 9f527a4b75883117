/*
 * Plays the game with random touches, drags, keys and texts for a set time, and finds the way back
 * to the city afterwards. PlayAtRandom loops: Act picks one kind of input, NextPlace and its
 * helpers pick where it goes, and a random pause follows, until the time is up or the scenario has
 * a problem. The last acts are kept, so that a failure can tell what led to it. GoHome looks at
 * the game once a second and answers, presses or closes whatever is in the way until IsInCity
 * holds.
 */
#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <random>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "client/scenarios/CityHabits.h"
#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioGame.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Clock.h"
#include "engine/InputState.h"
#include "engine/NativeAlert.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Touches.h"
#include "presentation/display/IsoBody.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/PopupWinController.h"
#include "world/entity/EntityController.h"

// A restless player, who taps whatever there is.
namespace client {

using engine::Vector2;

namespace {

class RestlessPlayer {
  public:
    RestlessPlayer(uint32_t seed, Words favourites) : m_random(seed), m_favourites(std::move(favourites)) {}

    engine::Task Act();
    engine::Task TapOrHold(Vector2 place, double seconds);
    Vector2 AnyWidget();
    // The count must not be 0, as it divides.
    size_t Choose(size_t count) { return m_random() % count; }
    const std::deque<std::string>& LastActs() const { return m_last; }

  private:
    Vector2 AnyPlace();
    Vector2 AnyFavourite();
    Vector2 NextPlace();
    engine::Task Drag(Vector2 from);
    void Remember(std::string what);

    // The source of each of the player's choices. A seed repeats the same draws, but what they
    // lead to also depends on what is on the screen.
    std::mt19937 m_random;
    // Names of widgets or entities; may be empty.
    Words m_favourites;
    Vector2 m_finger = engine::Canvas::ScreenSize() * 0.5f;  // where it last was
    std::deque<std::string> m_last;
};

// The length of a drag of the ground, and the farthest that a random drag goes along either axis.
constexpr int REACH = 200;  // pixels

// Gives an empty text for null or for an object without a label, so callers needn't check first.
std::string TextOf(const engine::SceneObject* object) {
    const auto* label = object ? object->GetComponentInChildren<engine::Label>() : nullptr;
    return label ? engine::StripMarkup(label->Text()) : "";
}

Vector2 PixelOfWidget(const engine::SceneObject& widget) {
    return engine::Canvas::PointToPixel(engine::WidgetCenter(widget));
}

// Names the widget at a place, its caption and the question that it answers: "doButton (Yes) to (Finish now?)".
std::string DescribeHit(Vector2 place) {
    // Places are in pixels here, but HitAt wants points.
    const engine::SceneObject* widget = engine::Touches::HitAt(engine::Canvas::PixelToPoint(place));
    if (!widget) return "";
    std::string description = widget->Name();
    if (const std::string caption = TextOf(widget); !caption.empty()) description += " (" + caption + ")";
    const engine::SceneObject* question = nullptr;
    // Climbs from the widget itself towards the root. A popup without a "bodyLabel" doesn't end
    // the search, which goes on above it.
    for (const auto* above = widget; above && !question; above = above->Parent())
        question = above->GetComponent<game::PopupWinController>() ? above->FindDescendant("bodyLabel") : nullptr;
    return question ? description + " to (" + TextOf(question) + ")" : description;
}

// Whether the tap would confirm the question whether to leave the game, which would end the run.
bool IsYesToQuitting(const std::string& hit) {
    // Relies on the order in DescribeHit: the widget's name comes first and the question, in
    // brackets, last.
    return hit.starts_with("doButton") &&
           hit.ends_with("(" + game::MiscMessageMgr::GetWithLoc("exit_prompt_body") + ")");
}

void RestlessPlayer::Remember(std::string what) {
    constexpr size_t REMEMBERED = 12;
    m_last.push_back(std::move(what));
    if (m_last.size() > REMEMBERED) m_last.pop_front();
}

Vector2 RestlessPlayer::AnyPlace() {
    const Vector2 size = engine::Canvas::ScreenSize();
    // Whole pixels from 0 to the size less 1, so a screen 1000 wide gives 0 to 999. A size below 1
    // would divide by zero.
    const auto x = static_cast<float>(m_random() % static_cast<uint32_t>(size.x));
    return {x, static_cast<float>(m_random() % static_cast<uint32_t>(size.y))};
}

// Each widget that can be pressed is as likely as the others.
Vector2 RestlessPlayer::AnyWidget() {
    // Widgets are found by looking at this many random pixels, so a small one can be missed.
    constexpr int LOOKS = 400;
    std::vector<engine::SceneObject*> widgets;
    std::vector<Vector2> places;
    for (int i = 0; i < LOOKS; ++i) {
        const Vector2 place = AnyPlace();
        engine::SceneObject* widget = engine::Touches::HitAt(engine::Canvas::PixelToPoint(place));
        // Keeps only the first place for each widget. Otherwise a large one that was hit 50 times
        // would be 50 times as likely as a small one that was hit once.
        if (!widget || std::ranges::count(widgets, widget) > 0) continue;
        widgets.push_back(widget);
        places.push_back(place);
    }
    return places.empty() ? AnyPlace() : places[m_random() % places.size()];
}

Vector2 RestlessPlayer::AnyFavourite() {
    std::vector<Vector2> places;
    for (const std::string& name : m_favourites) {
        // A name is looked up as a widget first, and as an entity only if no active widget has it.
        // An active widget that can't be touched adds nothing.
        const engine::SceneObject* widget = engine::FindWidget(name);
        if (widget && widget->IsActive()) {
            if (engine::IsWidgetTouchable(*widget)) places.push_back(PixelOfWidget(*widget));
        } else if (const game::EntityController* entity = FindEntity(name)) {
            // This can lie outside the screen; TapOrHold then drags the ground instead of
            // touching.
            places.push_back(PixelOfPlace(entity->isobody->position()));
        }
    }
    return places.empty() ? AnyWidget() : places[m_random() % places.size()];
}

Vector2 RestlessPlayer::NextPlace() {
    // Of 12 draws, 0 to 3 go to favourites, 4 to 6 to widgets, 7 to 10 to entities and 11 to any
    // place. Without favourites, 0 to 6 go to widgets; without entities, 7 to 10 go to any place.
    const uint32_t choice = m_random() % 12;
    if (choice < 4 && !m_favourites.empty()) return AnyFavourite();
    if (choice < 7) return AnyWidget();
    const std::vector<Vector2> entities = PixelsOfSelectableEntities();
    return choice == 11 || entities.empty() ? AnyPlace() : entities[m_random() % entities.size()];
}

engine::Task RestlessPlayer::Drag(Vector2 from) {
    // Gives -200 to 199. The draw is unsigned, so it becomes a float before the subtraction;
    // otherwise a small draw would wrap to a huge number.
    const auto offset = [this] { return static_cast<float>(m_random() % (2 * REACH)) - REACH; };
    // The end of the drag is stored, so a later drag can go on from there.
    m_finger = from + Vector2{offset(), offset()};
    Remember(fmt::format("drag {:.0f} {:.0f} {:.0f} {:.0f}", from.x, from.y, m_finger.x, m_finger.y));
    return Scenario::Drag(from, m_finger);
}

// If the place is outside the screen, the ground is dragged first.
engine::Task RestlessPlayer::TapOrHold(Vector2 place, double seconds) {
    const Vector2 middle = engine::Canvas::ScreenSize() * 0.5f, way = middle - place;
    // A place is outside if it is farther from the middle than half the screen. On a screen of
    // 1000 by 600, the place 1300, 300 gives the way -800, 0, and the drag goes from 500, 300 to
    // 300, 300. The length can't be 0 here, as one part of it exceeds half the screen.
    if (std::abs(way.x) > middle.x || std::abs(way.y) > middle.y) {
        Remember("drag the ground");
        return Scenario::Drag(middle, middle + way * (REACH / way.Length()));
    }
    const std::string hit = DescribeHit(place);
    // Waits as long as the touch would have taken, and leaves m_finger and the remembered acts as
    // they were.
    if (IsYesToQuitting(hit)) return Scenario::Wait(seconds);
    Remember(fmt::format("{:.0f} {:.0f} {}", place.x, place.y, hit));
    return Scenario::Touch(m_finger = place, seconds);
}

// Mostly a tap. A drag begins where the finger last was, on what it has selected or on a list; or in the middle, where
// a purchase appears. A long touch sends troops into a battle.
engine::Task RestlessPlayer::Act() {
    constexpr const char* TEXTS[] = {"Hello!", "Oaks", "a", "-12", "Größe 😀", "[b]%s{0}"};
    constexpr double LONG = 2;
    const engine::SceneObject* selected = engine::Touches::Selected();
    // Of 20 draws, 0 goes back, 1 and 2 drag, 3 pauses one time in four, and 3 to 7 type if a text
    // field is selected. The rest touch, and 4 does so for long. A draw whose condition fails
    // falls through to the later branches: 0 without an open window types or taps.
    const uint32_t choice = m_random() % 20;
    if (choice == 0 && game::WinMgr::IsAnyWindowOpen()) {
        Remember("back");
        engine::Input::InjectKey({engine::Key::Escape});
    } else if (choice == 1 || choice == 2) {
        co_await Drag(choice == 1 ? m_finger : engine::Canvas::ScreenSize() * 0.5f);
    } else if (choice == 3 && m_random() % 4 == 0) {
        Remember("pause and resume");
        engine::Scene::NotifyPause(true);
        // Lets a frame pass between the two notices, so the game runs while paused before it
        // resumes.
        co_await engine::NextFrame();
        engine::Scene::NotifyPause(false);
    } else if (choice < 8 && selected && selected->GetComponent<engine::InputField>()) {
        const char* text = TEXTS[m_random() % std::size(TEXTS)];
        Remember(fmt::format("type {}", text));
        engine::Input::InjectText(text);
    } else {
        co_await TapOrHold(NextPlace(), choice == 4 ? LONG : Scenario::FINGER_SECONDS);
    }
}

// Now taps at once, now comes back after a while.
engine::Task PlayAtRandom(Scenario& scenario, Words words) {
    // Repeated values are weights: 0.6 fills 8 of the 24 places, while 400 comes once in 24 draws.
    // That one value lifts the average to nearly 19 seconds.
    constexpr double PAUSES[] = {0.1, 0.1, 0.3, 0.3, 0.3, 0.3, 0.6, 0.6, 0.6, 0.6, 0.6, 0.6,
                                 0.6, 0.6, 1,   1,   1,   1,   1,   2,   2,   5,   30,  400};
    // words[0] is the command itself, so the names start at index 3. The form demands the seed and
    // the seconds, so this range is valid, though perhaps empty.
    RestlessPlayer player(static_cast<uint32_t>(Number(words[1])), {words.begin() + 3, words.end()});
    int acts = 0;
    // Looked at only between acts, so the last act and its pause may run past it.
    const double end = engine::Clock::RealTime() + Number(words[2]);
    for (; engine::Clock::RealTime() < end && scenario.Problem().empty(); ++acts) {
        co_await player.Act();
        co_await Scenario::Wait(PAUSES[player.Choose(std::size(PAUSES))]);
    }
    fmt::print("      {} taps\n", acts);
    if (!scenario.Problem().empty())
        scenario.Fail(
            fmt::format("{}\n      after these taps: {}", scenario.Problem(), fmt::join(player.LastActs(), ", ")));
}

// A city that still loads or fills doesn't count, nor does one behind a window, so GoHome goes on
// through these.
bool IsInCity() {
    return game::Main::IsAtPeacefulHome() && game::GlobalVars::isWorldFinishedPopulating &&
           !game::WinMgr::IsLoadingWinActive() && !game::WinMgr::IsAnyWindowOpen();
}

// The way out of battles, replays, others' cities and the war's map.
const engine::SceneObject* FindWayHome() {
    // The first name that can be touched wins. If it would confirm leaving the game, the search
    // ends with null rather than trying the names after it.
    for (const char* name : {"homeButton", "goHomeButton", "doButton", "endBattleButton", "returnHomeButton"})
        if (const auto* button = engine::FindWidget(name); button && engine::IsWidgetTouchable(*button))
            return IsYesToQuitting(DescribeHit(PixelOfWidget(*button))) ? nullptr : button;
    return nullptr;
}

std::string DescribeStay() {
    std::string stay = ToText(game::Main::State());
    if (!game::GlobalVars::isWorldFinishedPopulating) stay += ", the city isn't complete";
    if (game::WinMgr::IsLoadingWinActive()) stay += ", it still loads";
    // Hidden windows are listed too, as they can also keep the city from being reached.
    for (const auto& opened : game::WinMgr::State().m_openedWindows)
        if (opened.window)
            stay += fmt::format(", {} is {}", opened.window->Name(), opened.window->IsActive() ? "open" : "hidden");
    return stay;
}

// Returns to the city from wherever the restless player has got to. Fails if something neither ends by itself nor can
// be closed.
engine::Task GoHome(Scenario& scenario, Words) {
    constexpr double PATIENCE = 900;  // a battle and its results
    // Serves only to touch random widgets, so it needs no favourites. TapOrHold also keeps it from
    // confirming the question about leaving.
    RestlessPlayer player(1, {});
    const double end = engine::Clock::RealTime() + PATIENCE;
    for (int round = 1; !IsInCity() && scenario.Problem().empty(); ++round) {
        // Each round takes one step, by rank: an alert, then a way home, then in rounds 4, 8, 12
        // and so on a random widget, and otherwise Escape if a window is open. At home no way out
        // is sought.
        const engine::SceneObject* wayHome = game::Main::IsAtPeacefulHome() ? nullptr : FindWayHome();
        if (const auto* alert = engine::NativeAlert::Current())
            engine::NativeAlert::Reply(alert->buttons.size() > 1 ? engine::NativeAlert::Answer::Canceled
                                                                 : engine::NativeAlert::Answer::First);
        else if (wayHome)
            co_await Scenario::Touch(PixelOfWidget(*wayHome), Scenario::FINGER_SECONDS);
        else if (round % 4 == 0)  // some questions want an answer
            co_await player.TapOrHold(player.AnyWidget(), Scenario::FINGER_SECONDS);
        else if (game::WinMgr::IsAnyWindowOpen())
            engine::Input::InjectKey({engine::Key::Escape});
        co_await Scenario::Wait(1);
        // Checked after the step, so at least one round is played before giving up.
        if (engine::Clock::RealTime() < end) continue;
        const std::string picture = scenario.GetOptions().dataFolder + "/no way home.png";
        // The picture is taken before Fail, whose text names its path.
        co_await Try(scenario, {"shot", picture});
        co_return scenario.Fail(fmt::format("there is no way home: {}; {}", DescribeStay(), picture));
    }
}

const Commands RANDOM_COMMANDS = {{"random SEED SECONDS [NAME] ...", PlayAtRandom}, {"go-home", GoHome}};

}  // namespace
}  // namespace client
