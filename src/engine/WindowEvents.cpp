// Turns the window's events into the engine's own.
#include <SDL.h>

#include <algorithm>
#include <vector>

#include "engine/InputState.h"
#include "engine/graphics/Gl.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

// Stored as the SDL id plus one, because 0 is itself a valid SDL finger id and would read as a
// free place.
std::vector<SDL_FingerID> s_fingers;  // a finger's place here is its id, less one; 0 marks a free place

// Set and cleared by PumpWindow; between events it keeps its last value.
bool s_isWindowHidden = false;

// Gives a finger a small number that holds until it lifts, and hands freed numbers out again.
// Numbers begin at 1, since PumpMouse uses touch 0 for the mouse. If fingers 7 and 9 go down, they
// become 1 and 2; when 7 lifts, that event still carries 1, and the next new finger gets 1.
int FingerNumber(SDL_FingerID finger, bool ends) {
    auto place = std::find(s_fingers.begin(), s_fingers.end(), finger + 1);
    if (place == s_fingers.end()) {
        place = std::find(s_fingers.begin(), s_fingers.end(), 0);
        // Insertion may move the vector's memory, so the iterator it returns has to replace the
        // old one.
        if (place == s_fingers.end()) place = s_fingers.insert(place, 0);
    }
    *place = ends ? 0 : finger + 1;
    return static_cast<int>(place - s_fingers.begin()) + 1;
}

// Scales window units to drawable pixels, which differ on high-density screens, and turns y to
// count from the bottom. With a window of 800 x 600 and 1600 x 1200 pixels, (100, 50) becomes
// (200, 1100). A window without area gives the origin instead of a division by zero.
Vector2 PixelFromWindow(float x, float y) {
    const Vector2 window = Renderer::WindowSize(), pixels = Renderer::DrawableSize();
    if (window.x <= 0 || window.y <= 0) return {};
    return {x * pixels.x / window.x, pixels.y - y * pixels.y / window.y};
}

// SDL gives finger positions as shares of the window, 0 to 1, so the window's size isn't needed:
// (0.25, 0.25) of 1600 x 1200 pixels is (400, 900).
Vector2 PixelFromFinger(const SDL_TouchFingerEvent& event) {
    const Vector2 pixels = Renderer::DrawableSize();
    return {event.x * pixels.x, pixels.y - event.y * pixels.y};
}

// The cast for the function keys relies on Key listing F1 to F12 in unbroken order, as SDL does.
Key KeyFromCode(SDL_Keycode code) {
    if (code >= SDLK_F1 && code <= SDLK_F12) return static_cast<Key>(static_cast<int>(Key::F1) + (code - SDLK_F1));
    switch (code) {
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_PAGEUP:
            return Key::PageUp;
        case SDLK_PAGEDOWN:
            return Key::PageDown;
        case SDLK_KP_ENTER:
            return Key::Enter;
        case SDLK_AC_BACK:
            return Key::Escape;
        default:
            break;
    }
    // SDL names letter keys by their lowercase code, while Key uses the capital's: 'a' (97)
    // becomes 65.
    if (code >= 'a' && code <= 'z') return static_cast<Key>(code - 'a' + 'A');
    // Other ASCII keys keep their code. SDL's codes for keys without a character lie far above
    // 127, so those not listed above end as None.
    return code > 0 && code < 128 ? static_cast<Key>(code) : Key::None;
}

// The left button acts as touch 0, so dragging arrives as a touch that moves. The pointer's
// position is passed on with or without a button held.
void PumpMouse(const SDL_Event& event) {
    if (event.type == SDL_MOUSEWHEEL) return Input::InjectWheel(event.wheel.preciseY);
    if (event.type == SDL_MOUSEMOTION) {
        const Vector2 position = PixelFromWindow(event.motion.x, event.motion.y);
        Input::InjectPointer(position);
        if (event.motion.state & SDL_BUTTON_LMASK) Input::InjectTouch(0, TouchPhase::Moved, position);
        return;
    }
    if (event.button.button != SDL_BUTTON_LEFT) return;
    const bool down = event.type == SDL_MOUSEBUTTONDOWN;
    // The release must arrive even if the mouse has left the window.
    SDL_CaptureMouse(down ? SDL_TRUE : SDL_FALSE);
    Input::InjectTouch(0, down ? TouchPhase::Began : TouchPhase::Ended,
                       PixelFromWindow(event.button.x, event.button.y));
}

void PumpWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
        // SDL sends this event for size changes made by the program as well as by the user, unlike
        // SDL_WINDOWEVENT_RESIZED.
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            return Input::InjectResize();
        case SDL_WINDOWEVENT_HIDDEN:
        case SDL_WINDOWEVENT_MINIMIZED:
            // In the other render modes a hidden or minimized window doesn't count as hidden.
            s_isWindowHidden = Renderer::Mode() == RenderMode::Window;
            return;
        case SDL_WINDOWEVENT_SHOWN:
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
            s_isWindowHidden = false;
            return;
        case SDL_WINDOWEVENT_EXPOSED:
            return ShowScreenAgain();
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return Input::InjectFocus(true);
        case SDL_WINDOWEVENT_FOCUS_LOST:
            return Input::InjectFocus(false);
        default:
            return;
    }
}

void PumpEvent(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT:
            return Input::InjectQuit();
        case SDL_APP_LOWMEMORY:
            return Input::InjectLowMemory();
        case SDL_WINDOWEVENT:
            return PumpWindow(event.window);
        case SDL_TEXTINPUT:
            return Input::InjectText(event.text.text);
        case SDL_MOUSEWHEEL:
        case SDL_MOUSEMOTION:
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            return PumpMouse(event);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            const bool ends = event.type == SDL_FINGERUP;
            const TouchPhase phase = ends                           ? TouchPhase::Ended
                                     : event.type == SDL_FINGERDOWN ? TouchPhase::Began
                                                                    : TouchPhase::Moved;
            return Input::InjectTouch(FingerNumber(event.tfinger.fingerId, ends), phase,
                                      PixelFromFinger(event.tfinger));
        }
        case SDL_KEYDOWN: {
            const Uint16 modifiers = event.key.keysym.mod;
            // Has to come before KeyFromCode, which knows no Insert and would give None, dropping
            // the key.
            if (event.key.keysym.sym == SDLK_INSERT && (modifiers & KMOD_SHIFT) != 0)  // the older name of Ctrl+V
                return Input::InjectKey({.key = static_cast<Key>('V'), .control = true});
            const Key key = KeyFromCode(event.key.keysym.sym);
            if (key == Key::None) return;
            // Held, they would close one window after the other, or answer one question after the other.
            if ((key == Key::Escape || key == Key::Enter) && event.key.repeat) return;
            return Input::InjectKey(
                {key, (modifiers & KMOD_SHIFT) != 0, (modifiers & KMOD_CTRL) != 0, event.key.repeat != 0});
        }
        default:
            return;
    }
}

}  // namespace

bool IsWindowHidden() {
    return s_isWindowHidden;
}

// Empties SDL's queue in one call, in order of arrival. Without SDL's video part there is nothing
// to poll.
void PumpWindowEvents() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    SDL_Event event;
    while (SDL_PollEvent(&event)) PumpEvent(event);
}

// While text input is on, SDL sends the typed text as SDL_TEXTINPUT, apart from the key events;
// PumpEvent passes on both.
void Input::StartTextInput() {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StartTextInput();
}

void Input::StopTextInput() {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StopTextInput();
}

}  // namespace engine
