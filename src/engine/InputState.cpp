#include "engine/InputState.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <utility>

#include "engine/InputTimes.h"

namespace engine {
namespace {

constexpr double TAP_SECONDS = 0.35;
constexpr float TAP_DISTANCE = 40;

enum class EventKind : uint8_t { Touch, Key, Text };

constexpr double UNREAD = -1;  // the time of an event that came since the last frame

struct WaitingEvent {
    EventKind kind = EventKind::Touch;
    double time = UNREAD;
    int touchId = -1;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;
    KeyPress key;
    std::string text;
};

struct LastTap {
    double time = -1000;
    Vector2 position;
    int count = 0;
};

struct TouchTime {
    int id = 0;
    double known = 0;     // its movement up to this time has been reported
    double movement = 0;  // seconds that its movement in this frame took
};

struct InputQueue {
    InputState current;
    InputState next;  // without touches, keys and text, which wait in `events`
    std::vector<WaitingEvent> events;
    std::vector<TouchTime> times;  // of the current touches
    double now = -1;               // the time of the last frame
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

bool FollowsLastTap(Vector2 position, double time) {
    const LastTap& last = s_input.lastTap;
    return time - last.time <= TAP_SECONDS && (position - last.position).Length() <= TAP_DISTANCE;
}

int CountTap(Vector2 position, double time) {
    LastTap& last = s_input.lastTap;
    last = {time, position, FollowsLastTap(position, time) ? last.count + 1 : 1};
    return last.count;
}

TouchTime& TimeOf(int touchId) {
    const auto found = std::ranges::find(s_input.times, touchId, &TouchTime::id);
    return found != s_input.times.end() ? *found : s_input.times.emplace_back(TouchTime{touchId});
}

// Spreads the times of the events that came since the last frame evenly over it.
void DateEvents(double now) {
    auto& events = s_input.events;
    const auto isUnread = [](const WaitingEvent& event) { return event.time == UNREAD; };
    const auto unread = std::ranges::count_if(events, isUnread);
    const double length = s_input.now < 0 ? 0 : std::max(0.0, now - s_input.now);
    auto following = unread;
    for (WaitingEvent& event : events)
        if (isUnread(event)) event.time = now - length * static_cast<double>(--following) / static_cast<double>(unread);
}

bool TypesText(const KeyPress& press) {
    return press.key >= Key::Space && press.key < Key::Delete && !press.control;
}

// A frame reports touches first, then keys, then text. An event that would overtake an earlier one that way waits for
// the next frame. So does a second Escape, because each closes a window.
bool ApplyTyping(const WaitingEvent& event) {
    InputState& current = s_input.current;
    if (event.kind == EventKind::Text) {
        current.text += event.text;
        return true;
    }
    if (!current.text.empty() && !TypesText(event.key)) return false;
    if (event.key.key == Key::Escape && current.BackPressed()) return false;
    current.keys.push_back(event.key);
    return true;
}

// Ids of the touches that have begun, ended or been held back in this frame. Their later events wait for the next
// frame.
using Settled = std::vector<int>;

// False if the event has to wait for the next frame.
bool ApplyTouch(const WaitingEvent& event, bool followsTyping, Settled& settled) {
    auto& touches = s_input.current.touches;
    const auto touch = std::ranges::find(touches, event.touchId, &Touch::id);
    const bool known = touch != touches.end();
    if (std::ranges::count(settled, event.touchId) > 0) return false;
    if (event.phase == TouchPhase::Began) {
        if (known) return true;  // ignores a repeated press without a release
        settled.push_back(event.touchId);
        if (followsTyping) return false;  // waits, because it may select another text field
        touches.push_back({event.touchId, event.position, {}, TouchPhase::Began, CountTap(event.position, event.time)});
        TimeOf(event.touchId) = {event.touchId, event.time, 0};
        return true;
    }
    if (!known) return true;
    TouchTime& time = TimeOf(event.touchId);
    time.movement += event.time - std::exchange(time.known, event.time);
    touch->delta += event.position - touch->position;
    touch->position = event.position;
    touch->phase = event.phase == TouchPhase::Stationary ? touch->phase : event.phase;
    if (event.phase == TouchPhase::Ended || event.phase == TouchPhase::Canceled) settled.push_back(event.touchId);
    return true;
}

void ApplyEvents() {
    Settled settled;
    bool wasTyped = false, isAnyWaiting = false;
    std::erase_if(s_input.events, [&](const WaitingEvent& event) {
        const bool isTouch = event.kind == EventKind::Touch;
        const bool applied = isTouch ? ApplyTouch(event, wasTyped, settled) : !isAnyWaiting && ApplyTyping(event);
        wasTyped = wasTyped || !isTouch;
        isAnyWaiting = isAnyWaiting || !applied;
        return applied;
    });
}

// A touch without waiting events has stayed in place until now, which counts as time of its movement.
void RestTouches(double now) {
    for (const Touch& touch : s_input.current.touches) {
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled) continue;
        if (std::ranges::count(s_input.events, touch.id, &WaitingEvent::touchId) > 0) continue;
        TouchTime& time = TimeOf(touch.id);
        time.movement += now - std::exchange(time.known, now);
    }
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

    std::erase_if(s_input.times,
                  [&](const TouchTime& time) { return std::ranges::count(current.touches, time.id, &Touch::id) == 0; });
    for (TouchTime& time : s_input.times) time.movement = 0;
    DateEvents(now);
    ApplyEvents();
    RestTouches(now);
    s_input.now = now;
}

double TouchAge(int touchId) {
    const auto found = std::ranges::find(s_input.times, touchId, &TouchTime::id);
    return found != s_input.times.end() ? s_input.now - found->known : 0;
}

float SecondsOfMovement() {
    double longest = 0;
    for (const Touch& touch : s_input.current.touches)
        if (touch.delta != Vector2{}) longest = std::max(longest, TimeOf(touch.id).movement);
    return static_cast<float>(longest);
}

bool IsWaiting() {
    return !s_input.events.empty();
}

bool WouldFollowTap(Vector2 position) {
    return FollowsLastTap(position, s_input.now);
}

void InjectTouch(int id, TouchPhase phase, Vector2 position) {
    auto& events = s_input.events;
    // Merges consecutive moves of a touch: only the last position counts.
    const bool goesOn = phase == TouchPhase::Moved && !events.empty() && events.back().kind == EventKind::Touch &&
                        events.back().touchId == id && events.back().phase == phase;
    if (!goesOn) events.push_back({.touchId = id, .phase = phase});
    events.back().position = position;
    events.back().time = UNREAD;
}

void InjectPointer(Vector2 position) {
    s_input.next.pointer = position;
}
void InjectWheel(float notches) {
    s_input.next.wheel += notches;
}
void InjectKey(KeyPress press) {
    s_input.events.push_back({.kind = EventKind::Key, .key = press});
}
void InjectText(std::string_view utf8) {
    s_input.events.push_back({.kind = EventKind::Text, .text = std::string(utf8)});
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
