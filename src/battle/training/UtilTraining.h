#pragma once

#include <cstdint>
#include <string_view>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {
class ClientModel;
class PlayerModel;
}  // namespace game

// Training rules for the home player: prices and times with all bonuses, finishing every queue, and dismissing.
namespace game::Util {

TagEnum GetTroopCostType(TagEnum type);
int32_t GetTroopCostAmount(TagEnum type);
double GetBuildTime(TagEnum type, int troopLevel = -1);  // seconds; -1 stands for the player's level
int32_t GetTrainingTimeBlessingAmount(TagEnum type);     // percent

// The number of a kind of troop or tactic in all buildings.
int32_t GetOwnedCount(TagEnum kind);
int32_t GetQueuedCount(TagEnum kind);

// --- all queues at once; buildings that are being upgraded are left out
bool CanFinishTraining();                                 // something costs crowns, and all queued troops fit
int32_t GetFinishAllTrainingCost();                       // crowns, for what fits
bool FinishAllTraining(std::string_view classification);  // false, and nothing happens, when crowns are short

// --- giving up what is owned, without a refund
void DismissOne(TagEnum kind);  // a troop or a tactic; what came from the stronghold goes back there
void DismissMercenaries();

// --- what the last attack has cost (Retrain.h has the rules)
// Remembers the losses, unless the attacker only looked at the city: then the last ones stay on the list.
void RememberLosses(ClientModel& player, const SmallerDictionary<TagEnum, int32_t>& spentTroops);
// Called before the player returns home; defined beside ClientModel::SetRetrainArmy, with which it shares the count.
bool HasRetrainable(const SmallerDictionary<TagEnum, int32_t>& troops,
                    const SmallerDictionary<TagEnum, int32_t>& spentTroops, const ClientModel& player);
bool InstantRetrainAll(bool charge);  // false, and nothing happens, when crowns are short
void OnRetrainRewarded();             // a video was watched: a later fixed step retrains for free

}  // namespace game::Util
