#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "world/items/LootTable.h"

namespace game {
class EntityController;
}

// Rewards that a hut or a workshop picks at random from a list of candidates.
namespace game::Util {

enum class MysteryGrant : uint8_t {
    Granted,
    NotNow,  // the city lacks what it needs
    Never    // not a kind of thing that can be given
};
MysteryGrant GrantMysteryReward(EntityController& source, TagEnum resourceKey, int amount, bool isGoodyHut);

// True when granted. Otherwise the candidate leaves the list, so that picking again ends.
template <class Reward>
bool CheckMysterySelection(EntityController& ec, TagEnum resourceKey, int amount, std::vector<Reward>& rewards,
                           size_t index, bool ecIsGoodyHut) {
    if (GrantMysteryReward(ec, resourceKey, amount, ecIsGoodyHut) == MysteryGrant::Granted) return true;
    if (index < rewards.size()) rewards.erase(rewards.begin() + static_cast<std::ptrdiff_t>(index));
    return false;
}

// By roll, and within a roll the rarest first.
std::vector<LootItem>& GetSortedLootItemsByRollNum(std::vector<LootItem>& loot);

}  // namespace game::Util
