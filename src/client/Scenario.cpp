/*
 * Plays a script line by line while the game runs. Start launches Play, a coroutine that gives
 * each line to Run, which injects touches, keys and text, waits, or puts a question to Ask. A
 * failure travels through m_problem: Fail stores it, and Play prints it once the command has
 * returned. The loop stops as soon as m_end has a value. Functions in m_game may be unset, so each
 * is tested before it is called.
 */
#include "client/Scenario.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

#include "engine/App.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/InputState.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Markup.h"
#include "engine/ui/TextFit.h"
#include "engine/ui/Touches.h"

namespace client {

using engine::Vector2;

namespace {

// What the script's reader has checked.
double Number(const std::string& text) {
    return ScenarioLine::ToNumber(text).value_or(0);
}

// "kind = 3", "kind >= 3", "kind <= 3"
bool Compare(double found, const std::string& sign, double wanted) {
    // Any sign but these two means equality, which is exact, without a tolerance.
    return sign == ">=" ? found >= wanted : sign == "<=" ? found <= wanted : found == wanted;
}

// Turns a byte in the middle of the file.
bool Spoil(const std::string& path) {
    std::string bytes;
    if (!engine::ReadFile(path, bytes) || bytes.empty()) return false;
    // Inverting all the bits changes the byte whatever it was: 0x41 becomes 0xBE. In a file of 9
    // bytes it is the one at index 4.
    bytes[bytes.size() / 2] = static_cast<char>(~bytes[bytes.size() / 2]);
    return engine::WriteFileAtomically(path, bytes);
}

}  // namespace

// firstLine is an index into lines and must not be greater than their count, since Start searches
// the lines before it.
Scenario::Scenario(std::vector<ScenarioLine> lines, size_t firstLine, ScenarioGame game)
    : m_lines(std::move(lines)), m_next(firstLine), m_game(std::move(game)) {}

void Scenario::Start() {
    m_start = engine::Clock::RealTime();
    // The lines before the first one count as played. If "books" was among them, the saved books
    // are loaded and the checks go on.
    if (std::any_of(m_lines.begin(), m_lines.begin() + static_cast<std::ptrdiff_t>(m_next),
                    [](const ScenarioLine& line) { return line.words[0] == "books"; }))
        OpenBooks();
    StartTask(Play());
}

// Works once: a repeated "books" line doesn't load over the books that are already kept.
void Scenario::OpenBooks() {
    if (!m_keepsBooks && m_game.openBooks) m_game.openBooks();
    m_keepsBooks = true;
}

// Checks the books in each frame once they are kept, until there is a problem. A problem found
// during a long command is reported only when that command ends.
void Scenario::LateUpdate(float) {
    if (!m_keepsBooks || !m_problem.empty() || !m_game.checkBooks) return;
    if (const auto problem = m_game.checkBooks()) Fail("the books: " + *problem);
}

engine::Task Scenario::Play() {
    while (m_next < m_lines.size() && !m_end) {
        // m_next moves on before the line runs, so after a "restart" it already stands at the line
        // that follows.
        const ScenarioLine& line = m_lines[m_next++];
        fmt::print("{:>4}  {}\n", line.number, line.text);
        // Flushed at once, so that the output shows the line that was running even if the game
        // crashes in it.
        std::fflush(stdout);
        co_await Run(line);
        if (!m_problem.empty()) {
            fmt::print(stderr, "line {}: {}\n      {}\n", line.number, line.text, m_problem);
            m_end = ScenarioEnd::Failed;
        }
    }
    // Reached after a failure, a restart or a kill too, so a later run can load the books.
    if (m_keepsBooks && m_game.saveBooks) m_game.saveBooks();
    // Still empty only when the last line was played and none ended the scenario.
    if (!m_end) m_end = ScenarioEnd::Passed;
}

engine::Task Scenario::Run(const ScenarioLine& line) {
    const auto& words = line.words;
    const std::string& command = words[0];
    if (command == "tap") {
        co_await Tap(words[1], 1, FINGER_SECONDS);
    } else if (command == "double-tap") {
        co_await Tap(words[1], 2, FINGER_SECONDS);
    } else if (command == "hold") {
        co_await Tap(words[1], 1, Number(words[2]));
    } else if (command == "drag") {
        // Two words make a place: the drag goes from words 1 and 2 to words 3 and 4.
        const auto at = [&](size_t i) {
            return Vector2{static_cast<float>(Number(words[i])), static_cast<float>(Number(words[i + 1]))};
        };
        co_await Drag(at(1), at(3));
    } else if (command == "pinch") {
        co_await Pinch(static_cast<float>(Number(words[1])));
    } else if (command == "key") {
        engine::Input::InjectKey({engine::KeyFromName(words[1])});
        co_await engine::RealSeconds(FINGER_SECONDS);
    } else if (command == "type") {
        engine::Input::InjectText(words[1]);
        co_await engine::RealSeconds(FINGER_SECONDS);
    } else if (command == "wait") {
        co_await Wait(Number(words[1]));
    } else if (command == "wait-for") {
        // The last word is the time limit, the rest a condition as "expect" takes it: "wait-for
        // entities house = 3 10" asks for up to 10 seconds whether "entities house = 3" holds.
        co_await WaitFor({words.begin() + 1, words.end() - 1}, Number(words.back()));
    } else if (command == "expect") {
        const Answer answer = Ask({words.begin() + 1, words.end()});
        if (!answer.holds) Fail(answer.found);
    } else if (command == "shot") {
        // This only orders the picture. The two frames leave time to draw it before the next line
        // changes what shows.
        engine::App::SaveNextPicture(words[1]);
        co_await engine::NextFrame();
        co_await engine::NextFrame();
    } else if (command == "books") {
        OpenBooks();
    } else if (command == "pause" || command == "resume") {
        engine::Scene::NotifyPause(command == "pause");
    } else if (command == "spoil") {
        if (!Spoil(engine::Device::DataFolder() + "/" + words[1])) Fail("there is no such file");
    } else if (command == "random") {
        co_await PlayAtRandom(static_cast<uint32_t>(Number(words[1])), Number(words[2]));
    } else if (command == "restart" || command == "kill") {
        if (words.size() > 1) m_secondsAway = Number(words[1]);
        m_end = command == "kill" ? ScenarioEnd::Kill : ScenarioEnd::Restart;
    } else if (command == "crash-server" && m_game.crashServer) {
        m_game.crashServer();
    } else if (m_game.setServerAnswering) {
        // Commands that no branch above took end here: "online" lets the server answer, another
        // word silences it.
        m_game.setServerAnswering(command == "online");
    } else {
        Fail("there is no local server to control");
    }
}

// Long waits pass in long frames: a day takes seconds. While the server owes an answer they are short, or it would seem
// to take so long that the game saves less often.
engine::Task Scenario::Wait(double seconds) {
    constexpr double LONG_FRAME = 0.26, LAST_SECONDS = 1;
    const double end = engine::Clock::RealTime() + seconds;
    // Only a manual clock lets the frame's length be chosen. A wait of 10 seconds takes 35 long
    // frames, 9.1 seconds, and the rest passes in usual frames, so that the wait doesn't end up to
    // a long frame late.
    if (seconds > 2 * LAST_SECONDS && engine::Clock::IsManual()) {
        const double usual = engine::App::FrameSeconds();
        while (engine::Clock::RealTime() < end - LAST_SECONDS) {
            engine::App::SetFrameSeconds(m_game.isServerAsked && m_game.isServerAsked() ? usual : LONG_FRAME);
            co_await engine::NextFrame();
        }
        engine::App::SetFrameSeconds(usual);
    }
    // Measured from the end, so what the last long frame took beyond its mark is not waited for
    // again.
    co_await engine::RealSeconds(end - engine::Clock::RealTime());
}

std::optional<Vector2> Scenario::Find(const std::string& name, std::string& problem) const {
    // "house#2" means the second entity of the kind "house"; without a mark the number is 1 and
    // the whole name is the kind. Widgets are looked up by the full name, mark included.
    const size_t mark = name.find('#');
    const int number = mark == std::string::npos ? 1 : static_cast<int>(Number(name.substr(mark + 1)));
    engine::SceneObject* widget = engine::FindWidget(name);
    std::optional<Vector2> position;  // of an entity; a widget that shows goes before it
    // A hidden widget gives way to an entity of the same name, and is reported only if there is
    // none.
    if (m_game.entityPosition && !(widget && widget->IsActive()))
        position = m_game.entityPosition(name.substr(0, mark), number);
    if (widget && !position) {
        // Widgets are measured in points, but the result is in pixels, as InjectTouch takes it.
        if (engine::IsWidgetTouchable(*widget)) return engine::Canvas::PointToPixel(engine::WidgetCenter(*widget));
        // From here on only the reason is sought. Hidden is tested first, because whatever lies at
        // the place of a hidden widget doesn't cover it.
        engine::SceneObject* hit = engine::Touches::HitAt(engine::WidgetCenter(*widget));
        problem = !widget->IsActive() ? "\"" + name + "\" is hidden"
                  : hit               ? "\"" + name + "\" is covered by \"" + hit->Name() + "\""
                                      : "\"" + name + "\" is disabled or off the screen";
        return std::nullopt;
    }
    if (!position) problem = "there is no widget and no entity \"" + name + "\"";
    // Widgets lie above the entities and would catch the touch, so an entity counts as reachable
    // only where no widget is hit.
    if (position && engine::Touches::HitAt(engine::Canvas::PixelToPoint(*position))) {
        problem = "\"" + name + "\" is covered by \"" +
                  engine::Touches::HitAt(engine::Canvas::PixelToPoint(*position))->Name() + "\"";
        return std::nullopt;
    }
    return position;
}

engine::Task Scenario::Touch(Vector2 place, double seconds) {
    engine::Input::InjectTouch(1, engine::TouchPhase::Began, place);
    co_await engine::RealSeconds(seconds);
    engine::Input::InjectTouch(1, engine::TouchPhase::Ended, place);
}

engine::Task Scenario::Tap(std::string name, int times, double seconds) {
    std::string problem;
    // Looked up once, so both touches of a double tap land on the same place, even if the first
    // one moves the target.
    const auto position = Find(name, problem);
    if (!position) {
        Fail(problem);
        co_return;
    }
    for (int i = 0; i < times; ++i) {
        co_await Touch(*position, seconds);
        co_await engine::RealSeconds(FINGER_SECONDS);
    }
    co_await engine::NextFrame();
}

engine::Task Scenario::Drag(Vector2 from, Vector2 to) {
    constexpr int MOVES = 12;
    engine::Input::InjectTouch(1, engine::TouchPhase::Began, from);
    co_await engine::RealSeconds(FINGER_SECONDS);
    for (int i = 1; i <= MOVES; ++i) {
        // The finger moves a twelfth of the way in each frame: from x = 0 to 120 it is at 10, then
        // 20, and the last move reaches the goal.
        engine::Input::InjectTouch(1, engine::TouchPhase::Moved, engine::Lerp(from, to, static_cast<float>(i) / MOVES));
        co_await engine::NextFrame();
    }
    co_await engine::RealSeconds(0.2);  // a finger that rests before it lifts doesn't swipe
    engine::Input::InjectTouch(1, engine::TouchPhase::Ended, to);
    co_await engine::RealSeconds(FINGER_SECONDS);
}

engine::Task Scenario::Pinch(float factor) {
    constexpr int MOVES = 12;
    const Vector2 center = engine::Canvas::ScreenSize() * 0.5f;
    // The distance of each finger from the center: on a screen 720 points high they begin 108 to
    // its left and right.
    const float reach = engine::Canvas::ScreenSize().y * 0.15f;
    const auto fingers = [&](engine::TouchPhase phase, float distance) {
        engine::Input::InjectTouch(1, phase, center - Vector2{distance, 0});
        engine::Input::InjectTouch(2, phase, center + Vector2{distance, 0});
    };
    fingers(engine::TouchPhase::Began, reach);
    co_await engine::NextFrame();
    for (int i = 1; i <= MOVES; ++i) {
        // Each move multiplies the distance by the same ratio, so the zoom runs evenly: with a
        // factor of 2 it is 1.41 times as wide after 6 moves and twice after 12. The lower bound
        // keeps the base above zero, as a negative one has no real fractional power.
        fingers(engine::TouchPhase::Moved, reach * std::pow(std::max(0.01f, factor), static_cast<float>(i) / MOVES));
        co_await engine::NextFrame();
    }
    fingers(engine::TouchPhase::Ended, reach * std::max(0.01f, factor));
    co_await engine::RealSeconds(FINGER_SECONDS);
}

engine::Task Scenario::WaitFor(std::vector<std::string> condition, double seconds) {
    const double end = engine::Clock::RealTime() + seconds;
    Answer answer = Ask(condition);
    // The condition was asked once before, so one that already holds passes without a frame, even
    // with a limit of 0.
    while (!answer.holds && engine::Clock::RealTime() < end) {
        // Other threads and the server work no faster when the scenario's time flies.
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        co_await engine::NextFrame();
        answer = Ask(condition);
    }
    if (!answer.holds) Fail(answer.found + fmt::format(", still after {} seconds", seconds));
}

Scenario::Answer Scenario::Ask(const std::vector<std::string>& words) const {
    const std::string& kind = words[0];
    if (kind == "window") {
        const auto open = m_game.isWindowOpen ? m_game.isWindowOpen(words[1]) : std::nullopt;
        if (!open) return {false, "there is no window \"" + words[1] + "\""};
        // A third word other than "open" asks for a closed window.
        return {*open == (words[2] == "open"), *open ? "it is open" : "it is closed"};
    }
    if (kind == "text") {
        engine::SceneObject* widget = engine::FindWidget(words[1]);
        if (!widget) return {false, "there is no widget \"" + words[1] + "\""};
        const auto* field = widget->GetComponent<engine::InputField>();
        const auto* label = widget->GetComponentInChildren<engine::Label>();
        if (!field && !label) return {false, "\"" + words[1] + "\" shows no text"};
        // If there are both, the field's value counts, not the label inside it. Only a label's
        // text has its markup removed.
        std::string text = field ? field->Value() : engine::StripMarkup(label->Text());
        // If the text holds nothing but spaces and line breaks, the search gives npos, and npos +
        // 1 is 0, so all of it is erased.
        text.erase(text.find_last_not_of(" \n") + 1);
        return {text == words[2], "the text is \"" + text + "\""};
    }
    if (kind == "texts") {
        const auto cramped = engine::FindCrampedTexts(engine::Canvas::Main()->Object());
        return {cramped.empty(), fmt::format("these have no room: {}", fmt::join(cramped, ", "))};
    }
    if (kind == "zoom") {
        const float size = engine::Camera::Main()->OrthographicSize();
        return {Compare(size, words[1], Number(words[2])), fmt::format("found {}", size)};
    }
    if (kind == "clock") {
        // Counted from Start on the engine's clock, which runs ahead of real time during long
        // frames.
        const double now = engine::Clock::RealTime() - m_start;
        return {now >= Number(words[2]), fmt::format("{:.1f} seconds have passed", now)};
    }
    if (kind == "downloads") {
        const int64_t missing = m_game.missingDownloads ? m_game.missingDownloads() : 0;
        return {missing == 0, fmt::format("{} bytes are still to come", missing)};
    }
    if (kind == "log") {
        // The condition holds while no line of this severity was logged; without the function it
        // counts as 0.
        const int lines = m_game.loggedLines ? m_game.loggedLines(words[1]) : 0;
        return {lines == 0, fmt::format("{} such lines were logged", lines)};
    }
    std::optional<double> found;
    if (kind == "entities" && m_game.countEntities) found = m_game.countEntities(words[1]);
    if (kind == "total" && m_game.total) found = m_game.total(words[1]);
    // This covers an unknown kind, a function that isn't set and a name for which the game has no
    // answer.
    if (!found) return {false, "the game doesn't know \"" + words[1] + "\""};
    return {Compare(*found, words[2], Number(words[3])), fmt::format("found {}", *found)};
}

void Scenario::Fail(const std::string& found) {
    // Only stores the text; the command itself has to return. The text must not be empty, since an
    // empty m_problem means that all is well.
    m_problem = found;
}

}  // namespace client
