#pragma once

#include "engine/Task.h"

// Gives memory back: on a low-memory warning, when large windows close and when the game resets.
namespace game::Util {

void FlushAllPools();
void OnLowMemoryNotification();
void FreeUpMemory();
engine::Task FreeUpResources();  // the costly steps, spread over several frames

}  // namespace game::Util
