#pragma once

#include <functional>
#include <optional>

#include "world/items/Consumable.h"

// The speed-up that a player gets for watching a video, a few times a day.
namespace game::SpeedUpVideo {

std::optional<Consumable> GetItem();  // none while such videos are switched off
bool CanWatch();                      // asking may begin a new day's allowance
void Watch(std::function<void()> onRewarded);

}  // namespace game::SpeedUpVideo
