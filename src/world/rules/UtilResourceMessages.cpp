/*
 * Works out how much of a resource the home player's storages can take, and tells the player when
 * it is too little. GetAmountWithRoom is the base: HasRoomFor judges its result, RefuseWithoutRoom
 * adds a banner to that, and WithRoomForRefund changes a question by it. AddOrWarn goes the other
 * way round, adding first and warning about the rest. Event progress and the road levels are
 * handled apart from this.
 */
#include "world/rules/UtilResourceMessages.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/EventsSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/rules/UtilBuildingLimits.h"
#include "world/rules/UtilResources.h"

namespace game::Util {

namespace {

std::string CapacityText(TagEnum resource) {
    return MiscMessageMgr::GetWithLoc("resource_capacity_reached", UIMarkup::GetResourceTextIcon(resource),
                                      UIMarkup::errorColor, UIMarkup::endMarkup);
}

// For gold, the first market found decides: none means buy one, one in the middle of an upgrade
// means speed it up, any other means upgrade it. Every resource besides food and gold gets the oil
// hints.
const char* HintForStorage(TagEnum resource) {
    if (resource == TagEnum::FOOD) return "resource_upgrade_mill";
    if (resource == TagEnum::GOLD) {
        const EntityController* market = TagQuery::First(TagEnum::market).Get();
        if (!market) return "resource_buy_market";
        return market->IsUpgrading() ? "resource_speedup_market" : "resource_upgrade_market";
    }
    return PlayerHasConstructedBuilding(TagEnum::oil_storage) ? "resource_upgrade_refinery" : "resource_build_refinery";
}

}  // namespace

void ResourceCapacityErrorMessage(TagEnum collectibleId) {
    GlobalMessage::Add(CapacityText(collectibleId));
}

void ShowCantHoldResourceMessage(TagEnum resource) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("resource_cant_hold", UIMarkup::GetResourceTextIcon(resource)) +
                       "\n" + MiscMessageMgr::GetWithLoc(HintForStorage(resource)));
}

int GetAmountWithRoom(TagEnum resource, int amount) {
    const PlayerModel* player = Main::pm();
    if (!player || GetStorageTag(resource) == TagEnum::NULL_TAG) return amount;
    // Computed in 64 bits so that the difference can't overflow. With a maximum of 1000, a total
    // of 900 and an amount of 250, 100 fits. A total above the maximum gives negative room, which
    // becomes 0. The inner max keeps the upper bound from falling below 0, as std::clamp requires.
    const int64_t room = int64_t{player->GetTotalMaxStat(resource)} - player->GetTotalStat(resource);
    return static_cast<int>(std::clamp<int64_t>(room, 0, std::max(0, amount)));
}

bool HasRoomFor(TagEnum resource, int amount) {
    const int fitting = GetAmountWithRoom(resource, amount);
    if (fitting >= amount) return true;
    // A player exists here, since without one the whole amount counts as fitting and the line
    // above has returned. With a maximum of 1000, a reward of 5000 passes if 900 fits and is
    // refused at 899.
    const int most = Main::pm()->GetTotalMaxStat(resource);
    return fitting > 0 && fitting >= most - most / 10;
}

bool RefuseWithoutRoom(TagEnum resource, int amount) {
    if (HasRoomFor(resource, amount)) return false;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_resource_limit", UIMarkup::GetResourceTextIcon(resource)));
    return true;
}

std::string WithRoomForRefund(std::string question, TagEnum resource, int refund) {
    const int fitting = GetAmountWithRoom(resource, refund);
    if (fitting >= refund) return question;
    return MiscMessageMgr::GetWithLoc("popup_upgrade_refund_half", NumericFormatter::ToDelimitedString(fitting),
                                      UIMarkup::GetResourceTextIcon(resource)) +
           "\n" + CapacityText(resource);
}

int AddOrWarn(PlayerModel& player, TagEnum resource, int amount) {
    // SimAdd gives back what found no room: of 500 with 120 unplaced, 380 is returned.
    const int unplaced = player.SimAdd(resource, amount);
    if (unplaced > 0) ResourceCapacityErrorMessage(resource);
    return amount - unplaced;
}

void UpdateResourceEventProgress(TagEnum stat, int amount) {
    PlayerModel* pm = Main::pm();
    if (!pm) return;
    using enum TagEnum;
    if (stat == OIL) {
        // Oil is weighted in the shared goal but not in its own: with a multiplier of 2, 100 oil
        // counts as 200 there and as 100 below. The product is made in double and saturated, so a
        // huge one stops at the int32 limit.
        const double worth = static_cast<double>(amount) * GlobalVars::EVENT_OIL_COLLECT_MULTIPLIER;
        pm->UpdateEventProgress(event_collect_food_gold_oil, engine::SaturatingCast<int32_t>(worth));
        pm->UpdateEventProgress(event_collect_oil, amount);
    } else if (stat == FOOD || stat == GOLD) {
        pm->UpdateEventProgress(stat == FOOD ? event_collect_food : event_collect_gold, amount);
        pm->UpdateEventProgress(event_collect_food_gold_oil, amount);
    }
}

void FixRoadLevels() {
    static bool m_fixingRoadLevels = false;
    PlayerModel* pm = Main::pm();
    // The flag keeps a call that arises from the updates below from starting the loop again. The
    // player is tested first, because exchange() sets the flag and an early return after it would
    // leave it set.
    if (!pm || std::exchange(m_fixingRoadLevels, true)) return;
    const int highest = GetMaxBuildingLevel(TagEnum::road);
    for (const auto& road : TagQuery::AllAlive(TagEnum::road)) {
        // Written inside the loop, so the attribute stays untouched in a city without living
        // roads.
        pm->attribs.Set(ClientModel::ROAD_LEVEL, std::to_string(highest));
        road->SetLevel(highest);
        road->UpdateDisplay();
        Main::UpdateEntity(*road);
    }
    m_fixingRoadLevels = false;
}

}  // namespace game::Util
