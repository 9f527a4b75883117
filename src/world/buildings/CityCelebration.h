#pragma once

namespace game {

class EntityController;

namespace Util {

// Celebrates a new age or nation with a fanfare, fireworks over the town hall and the homes, and cheering citizens.
void CelebrateInCity(EntityController& townHall);

}  // namespace Util
}  // namespace game
