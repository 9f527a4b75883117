#pragma once

#include <cstdint>

#include "engine/Math.h"

// Places and amounts that differ from time to time; from the general random stream unless said otherwise.
namespace game::Util {

// Around the middle of the position's cell.
engine::Vector3 RandomSpotCloseTo(engine::Vector3 position, float distance);
engine::Vector3 RandomSpotCloseToForBattle(engine::Vector3 position, float distance);
engine::Vector3 GetRandomInBounds(const engine::Bounds& box, float xOffset, float yOffset);
engine::Vector3 GetRandomPointOnPlayableEdge();

// On an edge of a box, away from its corners. The lower half are the two edges that face the player.
engine::Vector3 GetRandomOnBoundsEdge(const engine::Bounds& box, bool bottomHalfOnly);
// The same with its corners, from the stream of battles.
engine::Vector3 GetRandomOnBoundsEdgeForBattle(const engine::Bounds& box, bool bottomHalfOnly);

// A whole amount around the midpoint, as far from it as GlobalVars::REWARD_VARIANCE percent.
int32_t AddRewardVariance(int32_t midpoint);

}  // namespace game::Util
