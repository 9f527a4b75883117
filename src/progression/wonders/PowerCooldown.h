#pragma once

#include "config/tags/TagEnum.h"

namespace game {

class EntityController;

// Buildings whose power needs a while before it is ready again: wonders, treaties and workshops. Times are in seconds.
namespace PowerCooldown {

// Returns the cooldown after the player's technologies. hoursStat is the stat with the hours that they subtract for
// wonders of the first four eras.
double WithTechnologies(const EntityController& ec, double cooldown, TagEnum hoursStat);

// The bar over the selected building.
void ShowBar(const EntityController& ec, bool isShown);
void UpdateBar(const EntityController& ec, double elapsed, double cooldown, bool emptiesItself = false);

}  // namespace PowerCooldown
}  // namespace game
