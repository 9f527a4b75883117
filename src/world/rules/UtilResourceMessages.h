#pragma once

#include <string>

#include "config/tags/TagEnum.h"

namespace game {
class PlayerModel;
}

namespace game::Util {

// Banners: a resource has found no room, and what helps.
void ResourceCapacityErrorMessage(TagEnum collectibleId);
void ShowCantHoldResourceMessage(TagEnum resource);

// What the home player's storages can take now of an amount; all of what needs no storage.
int GetAmountWithRoom(TagEnum resource, int amount);
// Whether the home player's storages can take a reward that can wait. Those that are nine tenths empty take what they
// can: a larger reward could never be claimed.
bool HasRoomFor(TagEnum resource, int amount);
bool RefuseWithoutRoom(TagEnum resource, int amount);  // tells the player and returns true if they can't
// What to ask before work is stopped: `question`, or one that names less if the storages can't take the whole refund.
std::string WithRoomForRefund(std::string question, TagEnum resource, int refund);
// Adds what can't wait. Returns what has found room, and tells the player if that isn't all.
int AddOrWarn(PlayerModel& player, TagEnum resource, int amount);

// The collected amount counts for the live event.
void UpdateResourceEventProgress(TagEnum stat, int amount);

// Roads above their highest level go back to it.
void FixRoadLevels();

}  // namespace game::Util
