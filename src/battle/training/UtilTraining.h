#pragma once

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {
class PlayerModel;
}  // namespace game

namespace game::Util {

// Seconds that the home player takes to train one unit, with blessings, research and a valued customer's bonus.
double GetBuildTime(TagEnum type, int troopLevel);

PENDING("training: bringing back at once what the last battle has cost");
inline void InstantRetrainAll(PlayerModel&, bool /*charge*/) {}

}  // namespace game::Util
