#include "engine/InputState.h"

#include <algorithm>
#include <array>
#include <cctype>

namespace engine {
namespace {

constexpr double TAP_SECONDS = 0.35;
constexpr float TAP_DISTANCE = 40;

struct TouchEvent {
    int id;
    TouchPhase phase;
    Vector2 position;
};

struct LastTap {
    double time = -1000;
    Vector2 position;
    int count = 0;
};

struct InputQueue {
    InputState current;
    InputState next;  // its touches stay empty: they wait as events
    std::vector<TouchEvent> touchEvents;
    LastTap lastTap;
};
InputQueue s_input;

constexpr std::array<std::pair<std::string_view, Key>, 16> KEY_NAMES{{
    {"backspace", Key::Backspace},
    {"tab", Key::Tab},
    {"enter", Key::Enter},
    {"return", Key::Enter},
    {"escape", Key::Escape},
    {"back", Key::Escape},
    {"space", Key::Space},
    {"delete", Key::Delete},
    {"left", Key::Left},
    {"right", Key::Right},
    {"up", Key::Up},
    {"down", Key::Down},
    {"home", Key::Home},
    {"end", Key::End},
    {"pageup", Key::PageUp},
    {"pagedown", Key::PageDown},
}};

int CountTap(Vector2 position, double now) {
    LastTap& last = s_input.lastTap;
    const bool follows = now - last.time <= TAP_SECONDS && (position - last.position).Length() <= TAP_DISTANCE;
    last = {now, position, follows ? last.count + 1 : 1};
    return last.count;
}

// False if the event has to wait for the next frame.
bool ApplyTouch(const TouchEvent& event, double now, std::vector<int>& changed) {
    auto& touches = s_input.current.touches;
    const auto touch = std::find_if(touches.begin(), touches.end(), [&](const Touch& t) { return t.id == event.id; });
    const bool known = touch != touches.end();
    if (std::find(changed.begin(), changed.end(), event.id) != changed.end()) return false;
    if (event.phase == TouchPhase::Began) {
        if (known) return true;  // a second beginning without an end says nothing new
        touches.push_back({event.id, event.position, {}, TouchPhase::Began, CountTap(event.position, now)});
        changed.push_back(event.id);
        return true;
    }
    if (!known) return true;
    touch->delta += event.position - touch->position;
    touch->position = event.position;
    touch->phase = event.phase == TouchPhase::Stationary ? touch->phase : event.phase;
    if (event.phase == TouchPhase::Ended || event.phase == TouchPhase::Canceled) changed.push_back(event.id);
    return true;
}

}  // namespace

void PumpWindowEvents();  // WindowEvents.cpp

bool InputState::WasPressed(Key key) const {
    return std::any_of(keys.begin(), keys.end(), [key](const KeyPress& press) { return press.key == key; });
}

Key KeyFromName(std::string_view name) {
    std::string lower(name);
    for (char& c : lower) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    for (const auto& [text, key] : KEY_NAMES)
        if (text == lower) return key;
    if (lower.size() == 1 && lower[0] > ' ' && lower[0] < 127)
        return static_cast<Key>(std::toupper(static_cast<unsigned char>(lower[0])));
    if (lower.size() >= 2 && lower.size() <= 3 && lower[0] == 'f') {
        int number = 0;
        for (const char c : lower.substr(1)) number = c >= '0' && c <= '9' ? number * 10 + (c - '0') : 100;
        if (number >= 1 && number <= 12) return static_cast<Key>(static_cast<int>(Key::F1) + number - 1);
    }
    return Key::None;
}

namespace Input {

const InputState& Current() {
    return s_input.current;
}

void Update(double now) {
    PumpWindowEvents();
    InputState& current = s_input.current;
    std::vector<Touch> touches = std::move(current.touches);
    std::erase_if(touches,
                  [](const Touch& t) { return t.phase == TouchPhase::Ended || t.phase == TouchPhase::Canceled; });
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }
    const bool quit = current.quit || s_input.next.quit;
    const Vector2 pointer = s_input.next.pointer;
    current = std::move(s_input.next);
    current.touches = std::move(touches);
    current.quit = quit;
    s_input.next = {};
    s_input.next.pointer = pointer;

    std::vector<int> changed;
    std::erase_if(s_input.touchEvents, [&](const TouchEvent& event) { return ApplyTouch(event, now, changed); });
}

void InjectTouch(int id, TouchPhase phase, Vector2 position) {
    auto& events = s_input.touchEvents;
    // A hand moves several times a frame; only where it arrives counts.
    if (phase == TouchPhase::Moved && !events.empty() && events.back().id == id && events.back().phase == phase)
        events.back().position = position;
    else
        events.push_back({id, phase, position});
}

void InjectPointer(Vector2 position) {
    s_input.next.pointer = position;
}
void InjectWheel(float notches) {
    s_input.next.wheel += notches;
}
void InjectKey(KeyPress press) {
    s_input.next.keys.push_back(press);
}
void InjectText(std::string_view utf8) {
    s_input.next.text += utf8;
}
void InjectQuit() {
    s_input.next.quit = true;
}
void InjectFocus(bool gained) {
    (gained ? s_input.next.focusGained : s_input.next.focusLost) = true;
}
void InjectResize() {
    s_input.next.resized = true;
}
void InjectLowMemory() {
    s_input.next.lowMemory = true;
}
void Reset() {
    s_input = {};
}

}  // namespace Input
}  // namespace engine
