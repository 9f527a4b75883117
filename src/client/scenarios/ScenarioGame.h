#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Math.h"

namespace game {
class EntityController;
}

// A scenario's view of the running game.
namespace client {

// Counts the logged lines from now on. Without `printsInfo` the console shows only warnings and errors.
void WatchConsole(bool printsInfo);

// "house#2" is the second entity with the tag house. Null when there is none.
game::EntityController* FindEntity(const std::string& name);
// Pixels from the lower left corner.
engine::Vector2 PixelOfPlace(engine::Vector3 place);
std::vector<engine::Vector2> PixelsOfSelectableEntities();

}  // namespace client
