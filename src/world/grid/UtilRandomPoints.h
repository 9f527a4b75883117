#pragma once

#include <cstdint>

#include "engine/Math.h"

// Random places and amounts. They are drawn from the general random stream unless a name or comment says otherwise.
namespace game::Util {

// Around the middle of the position's cell.
engine::Vector3 RandomSpotCloseTo(engine::Vector3 position, float distance = 0.4f);
engine::Vector3 RandomSpotCloseToForBattle(engine::Vector3 position, float distance = 0.4f);
engine::Vector3 GetRandomInBounds(const engine::Bounds& box, float xOffset, float yOffset);
engine::Vector3 GetRandomInBoundsForBattle(const engine::Bounds& box);
engine::Vector3 GetInBoundsInFile(const engine::Bounds& box, int32_t index, int32_t max);  // anywhere in the box

// In or on one of the world's spawn areas; the origin without any.
engine::Vector3 GetRandomPointInSpawnableArea();
engine::Vector3 GetRandomPointInSpawnableAreaForBattle();
engine::Vector3 GetRandomPointOnSpawnableAreaEdge();
engine::Vector3 GetRandomPointOnSpawnableAreaEdgeForBattle();
engine::Vector3 GetRandomPointInExpansionArea();  // on the playable edge without any

// Whole numbers on the border of the playable map; the world's edge lies half a cell inside it.
engine::Vector3 GetRandomPointOnPlayableEdge();
engine::Vector3 GetRandomPointOnPlayableEdgeForBattle();
engine::Vector3 GetRandomPointOnWorldEdge();
engine::Vector3 GetRandomPointOnWorldEdgeForBattle();

// On an edge of a box, away from its corners. The lower half are the two edges that face the player.
engine::Vector3 GetRandomOnBoundsEdge(const engine::Bounds& box, bool bottomHalfOnly);
// The same with its corners, from the stream of battles.
engine::Vector3 GetRandomOnBoundsEdgeForBattle(const engine::Bounds& box, bool bottomHalfOnly);
engine::Vector3 GetRandomOnFrontEdgeForBattle(const engine::Bounds& box);

// A random integer that differs from the midpoint by up to GlobalVars::REWARD_VARIANCE percent.
int32_t AddRewardVariance(int32_t midpoint);

}  // namespace game::Util
