#include "core/ApplicationHooks.h"

#include "engine/App.h"
#include "engine/Clock.h"

namespace game {

ApplicationHooks::ApplicationHooks()
    : GetTime([] { return static_cast<double>(engine::Clock::UtcMilliseconds()) / 1000; }),
      Quit([] { engine::App::Quit(1); }) {}

ApplicationHooks& Application() {
    static auto* hooks = new ApplicationHooks;  // never destroyed: others may log while the process ends
    return *hooks;
}

}  // namespace game
