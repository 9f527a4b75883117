#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"

// The player's input since the last frame, as plain data. Window events and injected events take the same path, so a
// script's input acts exactly like the player's.
namespace engine {

enum class TouchPhase : uint8_t { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int id = 0;        // 0 is the left mouse button, fingers count from 1
    Vector2 position;  // pixels of the drawing surface, from its lower left corner
    Vector2 delta;     // movement since the last frame
    TouchPhase phase = TouchPhase::Began;
    int tapCount = 1;  // 2 for the second of two quick touches at one place, and so on
};

// Printable keys have the value of their capital letter or character.
enum class Key : uint16_t {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Escape = 27,
    Space = 32,
    Delete = 127,
    Left = 256,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
};
Key KeyFromName(std::string_view name);  // "escape", "enter", "a"…; None for an unknown name

struct KeyPress {
    Key key = Key::None;
    bool shift = false, control = false, repeated = false;
};

struct InputState {
    std::vector<Touch> touches;
    std::vector<KeyPress> keys;  // pressed in this frame, in order
    std::string text;            // typed in this frame, UTF-8
    Vector2 pointer;             // where the mouse is, touching or not
    float wheel = 0;             // notches, up is positive
    bool resized = false, focusGained = false, focusLost = false, lowMemory = false;
    bool quit = false;  // stays set once asked for

    bool WasPressed(Key key) const;
    bool BackPressed() const { return WasPressed(Key::Escape); }
};

namespace Input {

const InputState& Current();

// Once at the start of each frame. `now` is unscaled time in seconds; it tells double taps from single ones. A touch
// shows at most one beginning or end per frame: what comes sooner waits for the next frame, so no tap is ever lost.
void Update(double now);

void InjectTouch(int id, TouchPhase phase, Vector2 position);
void InjectPointer(Vector2 position);
void InjectWheel(float notches);
void InjectKey(KeyPress press);
void InjectText(std::string_view utf8);
void InjectQuit();
void InjectFocus(bool gained);
void InjectResize();
void InjectLowMemory();

// Opens and closes the on-screen keyboard or input method, where there is one.
void StartTextInput();
void StopTextInput();

// Forgets everything, current and waiting (restart of the game).
void Reset();

}  // namespace Input
}  // namespace engine
