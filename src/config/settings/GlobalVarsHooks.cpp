/*
 * Keeps the one set of hooks, built on the first call, so even static initializers can use it.
 */
#include "config/settings/GlobalVarsHooks.h"

namespace game {

GlobalVarsHooks& SettingsHooks() {
    static GlobalVarsHooks hooks;
    return hooks;
}

}  // namespace game
