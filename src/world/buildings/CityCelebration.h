#pragma once

namespace game {

class EntityController;

namespace Util {

// A fanfare, fireworks over the town hall and the homes, and everybody cheers: a new age, or a new nation.
void CelebrateInCity(EntityController& townHall);

}  // namespace Util
}  // namespace game
