#pragma once

#include "config/tags/TagEnum.h"

namespace game::Util {

// Banners: a resource has found no room, and what helps.
void ResourceCapacityErrorMessage(TagEnum collectibleId);
void ShowCantHoldResourceMessage(TagEnum resource);

// The collected amount counts for the live event.
void UpdateResourceEventProgress(TagEnum stat, int amount);

// Roads above their highest level go back to it.
void FixRoadLevels();

}  // namespace game::Util
