#pragma once

#include <optional>

#include "Service.h"

namespace gameserver {

struct Action;

// The answer to the save with which a job begins: its start, moved back by what a wonder saves. Null without a job.
JsonValue AnswerNewJob(Call& call, const Action& action, JsonValue save);

// A save that the client wrote before it knew the answer to its items still holds the old start or level. This puts the
// new one in, and returns whether it changed the save.
bool KeepItemEffects(Call& call, int64_t object, JsonValue& save);
bool KeepItemEffects(Call& call, JsonValue& model);                 // of the player's own record
void ForgetItemEffects(Call& call, std::optional<int64_t> object);  // of a deleted object, or of all

// Speed-up items and upgrade manuals: taken from the inventory, and the target changed in the player's saved data.
Reply UseConsumables(Call& call, const Action& action);

// Takes the speed-up items of a request for a job of that kind. Returns their seconds; 0: they don't suit it, or aren't
// held.
int64_t SpendSpeedUps(Call& call, JsonValue use, const std::string& targetType);

// What one item of that kind and level is worth: seconds, of a speed-up.
int64_t WorthOfItem(const std::string& kind, int64_t level);

// Jobs by what they are: "building", "wonder" and "library" are objects of the city.
bool IsJobRunning(Call& call, const std::string& targetType, const std::string& targetId);
// Returns the job's new start, in seconds; nothing when it has ended. `time`, in milliseconds: when the help came.
std::optional<int64_t> ShortenJob(Call& call, const std::string& targetType, const std::string& targetId,
                                  int64_t seconds, int64_t time);

}  // namespace gameserver
