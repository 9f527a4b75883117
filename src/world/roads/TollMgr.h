#pragma once

#include <cstdint>

#include "engine/Task.h"

namespace game {

enum class TagEnum : uint16_t;

// The gold that the city's roads earn. Nothing is counted step by step: the amount follows from the time of the last
// collection, and taking a share of it moves that time forward. The first road stands for the whole network.
namespace TollMgr {

// The percentages that boosts in the city add, by their source.
struct Boosts {
    int32_t wonders = 0, eventPass = 0, blessings = 0;
};
Boosts GetBoosts();

int32_t GetResourceAvailable();  // the gold that has accrued
int32_t GetResourceAvailable(TagEnum resource);
int32_t GetTollRate();     // of one road in an hour, without the bonus
float GetTollBonus();      // as a factor
int32_t GetMaxTollGold();  // of one road
int32_t GetAllMaxTollGold();
int32_t GetAllTollRate();
double GetHarvestDeltaTime(double lastTimeCollected);  // the toll stands still during a battle

// Shares are from 0 to 1.
int32_t GetPercentageAmount(float share);
int32_t CollectToll(float share);  // returns the amount, which the caller gives to the player
void RemovePercentage(float share);
void ResetHarvestTime();

struct Harvest {
    int32_t amount = 0;
    bool isComplete = false;  // the storages had room for all of it
};
bool CanHarvest();
// Moves as much gold as fits into the storages. The caller saves.
Harvest TakeIntoStorage(bool countsForEvent);

void FixedUpdate();  // places the toll collector when enough has accrued
engine::Task DoRoadBubbleText(int32_t amount);

}  // namespace TollMgr
}  // namespace game
