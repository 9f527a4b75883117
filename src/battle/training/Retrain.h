#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

// Brings back what the last attack has cost the home player. One quote serves the label, the question and the charge.
// Units whose buildings are missing or being upgraded are left out of both the price and the delivery, and stay lost.
namespace game {

class ClientModel;
class EntityController;

namespace Retrain {

using Amounts = SmallerDictionary<TagEnum, int32_t>;

enum class Group : uint8_t { Army, Generals, Tactics, Mercenaries };
inline constexpr Group ALL_GROUPS[] = {Group::Army, Group::Generals, Group::Tactics, Group::Mercenaries};

struct Order {
    enum class Mode : uint8_t { Queued, Instant };  // generals and mercenaries come at once in both

    std::vector<Group> groups;
    Mode mode = Mode::Instant;

    static Order All();  // of the groups whose buildings are available
};

struct Quote {
    Amounts needs;       // resources and trade goods; crowns pay for those that the player lacks
    double seconds = 0;  // of training, one unit after the other
    int32_t crowns = 0;  // for what is missing and, if instant, for the time

    Amounts Taken() const;
    Amounts Missing() const;
};

Amounts GetLost(Group group);
Amounts GetReturning(Group group);  // those that can come back now
bool CanRetrainAnything();
bool IsAvailable(Group group);  // one of its buildings isn't being upgraded
Quote GetQuote(const Order& order);
// Pays, delivers and saves in one batch. False, and nothing happens, when crowns are short.
bool Buy(const Order& order);
void Grant(const Order& order);  // for free

bool IsVIPRetrainAvailable();
void RetrainWithVIPBonus();
bool IsVIPRetrainPending();  // the troops aren't there yet
// Also for a video. Until then the same units can't be paid for.
bool IsFreeRetrainPending();
// Before a battle's losses replace those that a free retrain was asked for, and before another one is asked for.
void KeepLossesForFreeRetrain(const ClientModel& player);
void ForgetKeptLosses();
EntityController* GetRetrainFactory(TagEnum kind);  // with the shortest queue; may be null

}  // namespace Retrain
}  // namespace game
