/*
 * Spreads a resource over the storages of the loaded city. RedistributeResources empties the
 * constructed storages, deals the amount out in rounds of equal shares, and pours the remainder
 * into those that still have room. Because of the emptying, the amount has to be the whole new
 * total and not a difference. SetResource takes this path for gold and food, and leaves other
 * resources to the player model.
 */
#include "world/rules/UtilResources.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game::Util {

namespace {

using Storages = std::vector<engine::Ref<EntityController>>;

Storages EmptiedStorages(TagEnum resource) {
    Storages storages;
    for (const engine::Ref<EntityController>& storage : TagQuery::All(GetStorageTag(resource))) {
        if (!storage || !storage->IsConstructed()) continue;
        storage->SetResource(resource, 0);
        storages.push_back(storage);
    }
    // Smallest capacity first, which is the order in which the final pass of RedistributeResources
    // fills them. Storages of equal size keep the order of the query.
    std::stable_sort(storages.begin(), storages.end(), [resource](const auto& a, const auto& b) {
        return a->GetMaxResource(resource) < b->GetMaxResource(resource);
    });
    return storages;
}

}  // namespace

TagEnum GetStorageTag(TagEnum resource) {
    switch (resource) {
        case TagEnum::GOLD:
            return TagEnum::gold_store;
        case TagEnum::FOOD:
            return TagEnum::food_store;
        case TagEnum::OIL:
            return TagEnum::oil_store;
        default:
            return TagEnum::NULL_TAG;
    }
}

int32_t Distribute(int32_t amount, TagEnum resource, Storages& containers) {
    if (containers.empty()) return amount;
    const auto count = static_cast<int32_t>(containers.size());
    const int32_t share = amount / count;
    int32_t left = amount % count;
    // With 100 for capacities of 10, 50 and 50, the share is 33 and 1 is left. The first takes 10,
    // is full and leaves the list, which raises `left` to 24; the others hold 33 each. The next
    // round gives them 12 more, and nothing is left. PSCAdd returns what it couldn't place, so
    // partly filled storages count correctly too.
    std::erase_if(containers, [&](const engine::Ref<EntityController>& storage) {
        const int32_t capacity = storage->GetMaxResource(resource);
        const int32_t give = std::min(capacity, share);
        left += share - give + storage->PSCAdd(resource, give);
        if (storage->PSCGet(resource) != capacity) return false;
        storage->UpdateSecondaryDisplay();
        return true;
    });
    return left;
}

int32_t RedistributeResources(TagEnum statName, int32_t amount) {
    constexpr int32_t ROUNDS = 5;
    Main::OnStoragesChanged();
    Storages storages = EmptiedStorages(statName);
    int32_t left = amount;
    // Once `left` is smaller than the number of storages, the share is 0 and a round changes
    // nothing, so the number of rounds is limited and the pass below places the rest.
    for (int32_t round = 0; round < ROUNDS && left > 1; ++round) left = Distribute(left, statName, storages);
    // Full storages had their display updated when Distribute dropped them; this pass does it for
    // the others, even if nothing is left to add.
    for (const engine::Ref<EntityController>& storage : storages) {
        left = storage->PSCAdd(statName, left);
        storage->UpdateSecondaryDisplay();
    }
    if (left > 0 && !GlobalVars::isWorldFinishedPopulating && Main::IsInSinglePlayerAttack())
        DBG::Log("Unable to dstribute {0} / {1} {2}(Need more/bigger containers", DBG::ERROR, DBG::World, left, amount,
                 statName);
    return left;
}

void SetResource(TagEnum key, int32_t newTotal, PlayerModel* pm) {
    if (key != TagEnum::GOLD && key != TagEnum::FOOD) {
        if (pm) pm->DebugSetResource(key, newTotal);
        return;
    }
    // The old contents go first, so that they don't add to the new total.
    for (const engine::Ref<EntityController>& container : TagQuery::AllAlive(TagEnum::resource_container))
        container->RemoveResource(key, container->GetResourceAvailable(key));
    RedistributeResources(key, newTotal);
}

}  // namespace game::Util
