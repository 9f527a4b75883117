#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "core/SmallTypes.h"

namespace game {
class EntityController;
}  // namespace game

// The home player's generals: what they cost, and how they are activated, posted and rested.
namespace game::Util {

EntityController* GetHomeCastle();                  // not an event building; may be null
EntityController* GetGeneralPost(TagEnum general);  // the building that it defends, other than the castle
bool IsGeneralActiveAt(const EntityController& building, TagEnum general);

// The price of the general who becomes the `place`th active one: the first is free, the third costs more.
Cost<TagEnum> GetGeneralCost(TagEnum general, int32_t place);
Cost<TagEnum> GetGeneralTrainCost(const EntityController& castle, TagEnum general);  // of activating it now
double GetGeneralBuildTime(TagEnum general);                                         // seconds of its cooldown
int32_t GetGeneralBuyoutCost(TagEnum general);                                       // crowns that end its cooldown

// Pays and queues. The caller has checked that it is free and affordable. If the castle is full, its first general is
// deactivated.
void BuyGeneral(EntityController& castle, TagEnum general);
void DeactivateGenerals(EntityController& castle);
bool FinishCooldown(TagEnum general);                        // false, and nothing happens, when crowns are short
void AddOnDefense(EntityController& post, TagEnum general);  // if the post is full, its first general leaves
void DeactivateOnDefense(EntityController& post, TagEnum general);

}  // namespace game::Util
