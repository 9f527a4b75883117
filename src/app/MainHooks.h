#pragma once

namespace game {

// Gives the lower layers what they ask of the application object: see core/ApplicationHooks.h and
// config/settings/GlobalVarsHooks.h.
void InstallMainHooks();

}  // namespace game
