/*
 * Keeps the war loot of the latest sync until the command post can take it. TakeFromSync only
 * stores the list; StoreIn later empties it into the building, and the ids in stored keep a
 * repeated delivery from counting twice.
 */
#include "social/war/WarLootDelivery.h"

#include <algorithm>
#include <set>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerWar.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

struct Deliveries {
    JsonValue waiting;
    std::set<int32_t> stored;  // war ids; a sync that overtakes the save lists their loot again
};

Deliveries& WarLoot() {
    static auto* state = new Deliveries;
    return *state;
}

}  // namespace

// The new list replaces the old one. If the ids outlived a login, loot that missed the save would
// be skipped and lost.
void WarLootDelivery::TakeFromSync(const JsonValue& deliveries, bool isFirstSync) {
    if (isFirstSync) WarLoot().stored.clear();  // a login loads the city as it was saved
    WarLoot().waiting = deliveries;
}

void WarLootDelivery::StoreIn(EntityController& post) {
    Deliveries& loot = WarLoot();
    // These tests precede the exchange, so loot that can't be stored yet stays waiting.
    if (loot.waiting.Count() == 0 || !Main::IsAtPeacefulHome() || !GlobalVars::isWorldFinishedPopulating ||
        !Main::ShouldPersist() || !post.IsConstructed())
        return;
    const JsonValue deliveries = std::exchange(loot.waiting, {});
    for (const JsonValue& delivery : deliveries.Items()) {
        const int32_t war = delivery["war"].ToInt(-1);
        // If war 7 is stored and the next sync lists 7 and 8, only 8 is added.
        if (!loot.stored.insert(war).second) continue;
        for (const auto& [resource, amount] : delivery["loot"].Entries())
            post.AddLoot(Tag::GetTagFromString(resource), std::max(0, amount.ToInt()));
        Main::UpdateEntity(post);
        // Confirmed only after the building has the loot.
        ServerHVMREST::ConfirmWarLoot(Main::pm()->id(), war);
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("war_loot_arrived"));
    }
}

}  // namespace game
