/*
 * Handles a tap on an entity that may have something to collect. It harvests when it can;
 * otherwise it looks for the reason by resource and tells the player, either in a bubble at the
 * entity or in a banner. An empty text from ExplainNoHarvest means that a bubble has been shown
 * already and no banner should follow.
 */
#include "world/production/UtilHarvest.h"

#include <string>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/roads/TollMgr.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

// The first full storage of a new player is explained.
void TeachFullStorage(TagEnum resource) {
    PlayerModel* player = Main::pm();
    if (!player || player->GetTotalStat(TagEnum::STAT_FTUE_RESOURCES) > 0) return;
    if (resource != TagEnum::GOLD && resource != TagEnum::FOOD) return;
    RailsMgr::Go(resource == TagEnum::GOLD ? "gold_cap" : "food_cap");
    // One stat covers both resources, so a player who was taught about gold won't be taught about
    // food later. It is saved at once so that the lesson doesn't return after a restart.
    player->SimAdd(TagEnum::STAT_FTUE_RESOURCES, 1);
    Main::SavePlayerModel();
}

bool HasOilStorage() {
    const auto storage = TagQuery::FirstOfKind(TagEnum::oil_storage);
    // A storage still under construction doesn't count.
    return storage && storage->IsConstructed();
}

// Why an entity's resource can't be collected, as a banner; empty when it was said otherwise.
std::string ExplainNoHarvest(EntityController& entity, TagEnum resource, bool messageOnNothingToCollect) {
    TeachFullStorage(resource);
    entity.SetHideDisabledPick(true);
    const std::string icon = UIMarkup::GetResourceTextIcon(resource);
    // Where the storages are full, there is something to collect.
    if (messageOnNothingToCollect && TollMgr::GetResourceAvailable() < 1 && Util::GetAmountWithRoom(resource, 1) > 0)
        return MiscMessageMgr::GetWithLoc("harvest_nothing_collect", icon);
    // Oil gets the limit banner only if a finished oil storage exists. Without one, a bubble names
    // the building that is needed, with an empty name if its config isn't found.
    if (resource != TagEnum::OIL || HasOilStorage()) return MiscMessageMgr::GetWithLoc("global_resource_limit", icon);
    const EntityConfig* storage = EntityConfig::Get(TagEnum::oil_storage);
    entity.AddBubbleText(
        MiscMessageMgr::GetWithLoc("global_market_requirement", storage ? storage->GetDisplayName() : std::string()));
    return {};
}

}  // namespace

// False also covers the cases where a message was shown, so the caller can't tell from it whether
// the player was told anything.
bool Util::TryHarvestObject(EntityController& entity, bool messageOnNothingToCollect) {
    if (!entity.ShouldHarvestOnTap()) return false;
    if (entity.CanHarvest()) {
        entity.DoHarvest({});
        return true;
    }
    const TagEnum resource = entity.GetHarvestResourceType();
    // Without a resource there is nothing to explain, so the tap ends silently.
    if (resource == TagEnum::NULL_TAG) return false;
    if (resource == TagEnum::TROOPS) {
        entity.AddBubbleText(MiscMessageMgr::GetWithLoc("troop_over_cap"));
        return false;
    }
    const std::string message = resource == TagEnum::COALITION
                                    ? MiscMessageMgr::GetWithLoc("inventory_national_trade_goods_embassy_error")
                                    : ExplainNoHarvest(entity, resource, messageOnNothingToCollect);
    if (!message.empty()) GlobalMessage::Add(message);
    return false;
}

}  // namespace game
