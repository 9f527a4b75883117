/*
 * Opens a workshop's presents as mystery boxes and sells further ones through server requests. The
 * client keeps two things, the time of the last claim and a flag for a bought present that is
 * still unopened. A purchase sets the flag before the server answers, and a refusal clears it
 * again. Opening shows the box window, and only its final callback uses up the flag or starts the
 * wait.
 */
#include "liveops/events/buildings/EventPresentWorkshopV2Helper.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/requests/ServerRewards.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

EventPresentWorkshopV2HelperConfig::EventPresentWorkshopV2HelperConfig(const BXmlNode& node)
    : respawnTimeSeconds(Util::BXmlDouble(node, "respawnTime", 0)),
      boxTitleId(Util::BXmlString(node, "boxTitleId", "")),
      guitarPickId(Util::BXmlEnum(node, "guitarPickId", GuitarPick::Icon::Event_Present_Workshop)),
      box{.base = Util::BXmlString(node, "boxBaseSprite", ""),
          .topClosed = Util::BXmlString(node, "boxTopClosed", ""),
          .topOpen = Util::BXmlString(node, "boxTopOpen", "")} {
    // The position of each entry is its level: the first belongs to level 1, the second to level
    // 2. Moving an entry therefore changes what buildings of that level offer.
    for (const BXmlNode& present : node.FindChildren("config")) {
        const BXmlNode& cost = present.FindChild("cost");
        presents.push_back({{Util::BXmlTagEnum(cost, "name", TagEnum::NULL_TAG), Util::BXmlInt(cost, "amount", 0)},
                            Util::BXmlString(present.FindChild("reward"), "name", "")});
    }
}

const Present* EventPresentWorkshopV2HelperConfig::GetPresent(int32_t level) const {
    // Level 0 becomes the largest size_t, so the one comparison below rejects levels that are too
    // low as well as too high. With three presents, level 3 gives index 2 and level 4 gives index
    // 3, which is out of range.
    const auto index = static_cast<size_t>(level - 1);
    return index < presents.size() ? &presents[index] : nullptr;
}

const EventPresentWorkshopV2HelperConfig& EventPresentWorkshopV2Helper::Config() const {
    return *ec.c->eventPresentWorkshopV2HelperConfig;
}

const Present* EventPresentWorkshopV2Helper::GetCurrentPresent() const {
    return Config().GetPresent(ec.GetLevel());
}

// --- opening a present

// The wait begins when the server has paid, so a failed request costs nothing.
void EventPresentWorkshopV2Helper::CollectPresent() {
    const Present* present = GetCurrentPresent();
    if (!present || !CanHarvest()) return;
    // Showing the window changes nothing in the building yet. All that follows from the claim is
    // in FinishClaim.
    WinMgr::ShowMysteryBoxWin({
        .form = BoxOpening::Form::Present,
        .box =
            MysteryBox::GetSimple(MiscMessageMgr::GetWithLoc(Config().boxTitleId), {}, Config().box, present->reward),
        .source = std::to_string(ec.uniqueId()),
        .onFinishClaim =
            [self = engine::Ref(&ec)] {
                // The building may be gone by the time the window finishes, so the reference is
                // tested first.
                if (self) self->Get<EventPresentWorkshopV2Helper>()->FinishClaim();
            },
    });
}

void EventPresentWorkshopV2Helper::FinishClaim() {
    // Reads and clears the flag in one step. A bought present is used up before the free one and
    // starts no wait, so a wait that is already running keeps its time.
    if (!std::exchange(m_buyThrough, false)) StartWait();
    // After a bought present the free one may still be ready, and then the building must not look
    // empty.
    if (OnCooldown()) ShowEmpty();
    Main::UpdateEntity(ec);
    ServerHVMREST::FlushAllBatches();
}

// --- buying one

// One at a time: the next is for sale once this one was opened.
const PresentWorkshop::Price* EventPresentWorkshopV2Helper::GetPrice() const {
    const Present* present = m_buyThrough ? nullptr : GetCurrentPresent();
    return present ? &present->cost : nullptr;
}

PresentWorkshop::Words EventPresentWorkshopV2Helper::GetWords() const {
    return {"action_present", "event_giving_shipment", "popup_present_title", "popup_present_body"};
}

// The price and the present reach the server in one request.
void EventPresentWorkshopV2Helper::BuyPresent() {
    const Present* present = GetCurrentPresent();
    // GetPrice already offers nothing while a bought present waits, but the flag is tested here
    // too, so a repeated call can't pay twice.
    if (!present || m_buyThrough || !CanPay(present->cost)) return;
    const Price price = present->cost;
    ReportPurchase(price, "present", present->reward);
    // What this returns goes along with the request, so the server learns of the payment together
    // with the purchase.
    const JsonValue spend = RefusedPayments::Pay(price.first, price.second);
    // Set before the answer arrives, which blocks a second purchase in the meantime. If the server
    // accepts, nothing more has to be done.
    m_buyThrough = true;
    Main::UpdateEntity(ec);
    WinMgr::ShowSavingAnimation();
    GameInputArbitrator::DoUnselect(false);
    ServerHVMREST::BuyPresent(ec.uniqueId(), spend, [self = engine::Ref(&ec)](const JsonValue&, bool isDeclined) {
        // The animation is hidden after either answer, even if the building no longer exists.
        WinMgr::HideSavingAnimation();
        if (isDeclined && self) self->Get<EventPresentWorkshopV2Helper>()->TakeBackPurchase();
    });
}

void EventPresentWorkshopV2Helper::TakeBackPurchase() {
    m_buyThrough = false;
    // Without the flag only the free present counts, so the building is shown empty just when its
    // wait is still running.
    if (OnCooldown()) ShowEmpty();
    Main::UpdateEntity(ec);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("mystery_box_failed"));
}

// --- saving

void EventPresentWorkshopV2Helper::Reset() {
    PresentWorkshop::Reset();
    m_buyThrough = false;
}

JsonValue EventPresentWorkshopV2Helper::GetSaveObject() {
    // The flag is saved along with the time. Otherwise a present that was paid for but not opened
    // would be missing after loading.
    return JsonValue::MakeMap({{"m_lastClaimedTime", JsonValue(m_lastClaimedTime).ToText()},
                               {"m_buyThrough", m_buyThrough ? "True" : "False"}});
}

void EventPresentWorkshopV2Helper::LoadObject(const JsonValue& save) {
    m_lastClaimedTime = save["m_lastClaimedTime"].ToDouble();
    m_buyThrough = save["m_buyThrough"].ToBool();
}

REGISTER_HELPER(EventPresentWorkshopV2Helper, EventPresentWorkshopV2HelperConfig);

}  // namespace game
