#pragma once

#include "engine/Callback.h"
#include "engine/Component.h"
#include "engine/ui/TouchArea.h"

namespace game {

// Callbacks for clicks on a widget. If an object has several, the first one that gets a click plays the sound and runs
// all of them. Only one click counts in each frame.
class InputHandler : public engine::Component, public engine::TouchTarget {
  public:
    engine::Event<> OnClickEventCallback;
    engine::Callback<> OnClickAction;

    InputHandler() = default;
    InputHandler(const InputHandler& other) : Component(other) {}  // without the handlers

    void OnClick() override;
    void OnClickFromClickListener() { DoClick(); }
    void DoClick();
    void ProcessClicks();  // with the sound, at any time

    // Every click in the interface sounds, and none counts while the world war loads.
    static void InstallClickRules();
};

}  // namespace game
