#include "core/ApplicationHooks.h"

namespace game {

ApplicationHooks& Application() {
    static ApplicationHooks hooks;
    return hooks;
}

}  // namespace game
