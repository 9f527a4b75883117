/*
 * Gives out a workshop's presents on the client: a free one after each wait, and another for a
 * price. The building's level picks one shipment, whose contents are the free present and whose
 * reward is the bought one. The spawnPresent flag then splits both ways of getting a present: it
 * is either placed in the city or turned at once into a random reward. In each case the goods come
 * first, and the wait or the payment follows only when they were delivered.
 */
#include "liveops/events/buildings/EventPresentWorkshopHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/EventsSettings.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "liveops/inbox/UtilMysterySelection.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/land/GoodyHutHelper.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

// Null stands both for an unknown tag and for an entity without such a configuration. HasRoomFor
// lets that pass, but GiveMysteryReward then returns false, so nothing is paid.
const GoodyHutHelperConfig* ContentsOf(TagEnum present) {
    const EntityConfig* definition = EntityConfig::Get(present);
    return definition ? definition->goodyHutHelperConfig.Get() : nullptr;
}

// Nobody knows what is in it, so there has to be room for each of the possible rewards.
bool HasRoomFor(TagEnum present) {
    const GoodyHutHelperConfig* contents = ContentsOf(present);
    // One possible reward without room is enough to refuse, even if the roll would have picked
    // another.
    return !contents || std::ranges::none_of(contents->rampingRewards, [](const RampingReward& reward) {
        return Util::RefuseWithoutRoom(reward.type, reward.amount);
    });
}

}  // namespace

EventPresentWorkshopHelperConfig::EventPresentWorkshopHelperConfig(const BXmlNode& node)
    : isAirlift(Util::BXmlString(node, "textSet", "present") == "crate_airlift"),
      isLoot(Util::BXmlString(node, "guitarPickIcon", "present") == "loot"),
      spawnPresent(Util::BXmlBool(node, "spawnPresent", true)) {
    // The order of the recipes is kept, because GetShipment takes the first that matches.
    for (const BXmlNode& recipe : node.FindChildren("recipe")) shipments.push_back(Shipment::GetByXml(recipe));
}

const EventPresentWorkshopHelperConfig& EventPresentWorkshopHelper::Config() const {
    return *ec.c->eventPresentWorkshopHelperConfig;
}

const Shipment* EventPresentWorkshopHelper::GetShipment() const {
    const auto& shipments = Config().shipments;
    const int32_t level = ec.GetLevel();
    // Both ends of the range count. With ranges 1 to 3 and 3 to 5, level 3 gets whichever stands
    // first in the configuration.
    const auto current = std::ranges::find_if(shipments, [level](const Shipment& shipment) {
        return shipment.minLevel <= level && level <= shipment.maxLevel;
    });
    // This points into the configuration's own list, so BuyPresent can hand it to callbacks that
    // run later.
    return current == shipments.end() ? nullptr : &*current;
}

double EventPresentWorkshopHelper::GetWait() const {
    return GlobalVars::EVENT_PRESENTS_COLLECT_PROCESS_TIME;
}

const PresentWorkshop::Price* EventPresentWorkshopHelper::GetPrice() const {
    const Shipment* shipment = GetShipment();
    return shipment ? &shipment->cost : nullptr;
}

GuitarPick::Icon EventPresentWorkshopHelper::GetIcon() const {
    return Config().isLoot ? GuitarPick::Icon::Loot : GuitarPick::Icon::Event_Present_Workshop;
}

// The two flags work apart from each other: isLoot changes only the icon, isAirlift only the
// texts.
PresentWorkshop::Words EventPresentWorkshopHelper::GetWords() const {
    const char* icon = Config().isLoot ? "event_warshipment_action_icon" : "event_giving_shipment";
    if (Config().isAirlift) return {"action_crate", icon, "popup_crate_airlift_title", "popup_crate_airlift_body"};
    return {"action_present", icon, "popup_present_title", "popup_present_body"};
}

// --- the free present

void EventPresentWorkshopHelper::CollectPresent() {
    const Shipment* shipment = GetShipment();
    if (!shipment || !CanHarvest()) return;
    const TagEnum present = shipment->contents.first;
    // A failure leaves before StartWait, so the present stays available for another try.
    if (!(Config().spawnPresent ? SpawnPresent(present) : GiveMysteryReward(present))) return;
    StartWait();
    ShowEmpty();
    Main::UpdateEntity(ec);
    Main::SavePlayerState();  // in one batch: the gift and the wait for the next
}

bool EventPresentWorkshopHelper::SpawnPresent(TagEnum kind) {
    EntityController* present = EntityFactory::CreateEntityByConfig(kind, *ec.pm);
    if (!present) return false;
    // Without a free place the player gets a message, while a present that couldn't be created
    // fails silently. Both return false, and CollectPresent then starts no wait.
    if (!Util::PlaceGift(*present, ec.isobody->position())) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_cant_place"));
        return false;
    }
    ec.AddBubbleText(MiscMessageMgr::GetWithLoc("wonder_received_bonus", 1, present->GetDisplayName()));
    return true;
}

// One of the rewards that citizens would find in such a present.
bool EventPresentWorkshopHelper::GiveMysteryReward(TagEnum shipmentKey) {
    const GoodyHutHelperConfig* hut = ContentsOf(shipmentKey);
    return hut && Util::GiveMysteryReward(ec, hut->rampingRewards, hut->hasWeights, false);
}

// --- the others

void EventPresentWorkshopHelper::BuyPresent() {
    const Shipment* shipment = GetShipment();
    if (!shipment || !CanPay(shipment->cost)) return;
    if (!Config().spawnPresent) {
        const TagEnum present = shipment->reward.first;
        // The order matters: room is checked before the roll, and the price is taken only once a
        // reward was really given.
        if (HasRoomFor(present) && GiveMysteryReward(present)) Pay(*shipment);
        return;
    }
    // Here the payment waits until the placement calls back. What the player owns may have changed
    // by then, so CanPay is asked a second time.
    m_placement.Start(
        ec, shipment->reward.first, [this, shipment] { return CanPay(shipment->cost) && Pay(*shipment); },
        [shipment] {
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("trade_received", LocMgr::Get(shipment->displayNameID)),
                               true);
        });
}

// Takes the price without checking it, so callers must ask CanPay first. The result is always
// true, which lets the call end the placement's condition.
bool EventPresentWorkshopHelper::Pay(const Shipment& shipment) {
    const auto [currency, amount] = shipment.cost;
    ReportPurchase(shipment.cost, "recipe", ToText(shipment.reward.first));
    ec.pm->SimSubtract(currency, amount);
    Main::SavePlayerState();
    return true;
}

// --- saving

JsonValue EventPresentWorkshopHelper::GetSaveObject() {
    // The time of the last claim is saved under the name m_bonusStartTime. LoadObject reads that
    // key alone and ignores m_startTime, which is always zero.
    return JsonValue::MakeMap({{"m_startTime", "0"}, {"m_bonusStartTime", JsonValue(m_lastClaimedTime).ToText()}});
}

void EventPresentWorkshopHelper::LoadObject(const JsonValue& save) {
    m_lastClaimedTime = save["m_bonusStartTime"].ToDouble();
}

REGISTER_HELPER(EventPresentWorkshopHelper, EventPresentWorkshopHelperConfig);

}  // namespace game
