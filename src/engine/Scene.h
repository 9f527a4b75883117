#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace engine {

class SceneObject;

// The places in a frame, always in this order. Systems of the engine layer hook themselves in.
enum class Stage : uint8_t {
    Events,      // window events, replies and hand-overs from other threads
    FixedSteps,  // none to several; each ends with the tasks that wait for it
    Input,       // presses and releases
    Update,      // per-frame callbacks
    Tasks,       // waiting tasks, in the order in which they started
    Animate,     // tweens and animation clips
    Late,        // late callbacks
    Layout,
    Draw,
    EndOfFrame,  // tasks that wait for it
    Destroy,     // what was marked for it
    Count
};

// The one scene and its frame.
class Scene {
  public:
    static void RunFrame();  // the clock has been advanced or follows the machine

    // Runs at every frame's stage, before the scene's own work of that stage; the order is that of adding.
    static void AddHook(Stage stage, std::string name, std::function<void()> hook);
    static bool RemoveHook(const std::string& name);

    static void NotifyPause(bool paused);
    static void NotifyFocus(bool focused);
    static void NotifyQuit();
    static void NotifyLowMemory();

    // Destroys everything and forgets the hooks' objects: for a restart inside the process and between tests.
    static void Clear();

    // Whether work that is spread over frames may continue in this one. Always false with manual time, so that the
    // frames are the same on every machine.
    static bool HasTimeLeft();

  private:
    static void FreeBuried();
    static void FreeTree(SceneObject* object);
};

}  // namespace engine
