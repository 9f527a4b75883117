#pragma once

namespace game {

// Gives the lower layers what they ask of the application object: see core/ApplicationHooks.h and
// config/GlobalVarsHooks.h.
void InstallMainHooks();

}  // namespace game
