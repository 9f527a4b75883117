/*
 * Applies the event part of a server reply: first the event's definition, then the player's record
 * in it, then the offer of the pass, and last the windows. The order matters, as the record is
 * loaded against the current definition, and the offer depends on the requirement tokens in the
 * player's data. GlobalVars keeps the id and hash of the known event, by which TakeDefinition
 * tells another event from a changed one.
 */
#include "liveops/events/EventSync.h"

#include "app/Main.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventPassConfig.h"
#include "liveops/events/windows/EventWinController.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/manager/WinMgr.h"

namespace game {
namespace {

// The button of the HUD panel is renewed only if there is no event window to do it for.
void ShowNewEvent() {
    if (EventWinController* window = WinMgr::eventWin(Load::Never))
        window->ReInit();
    else if (LAYPWinController* panel = WinMgr::laypWin(Load::Never))
        panel->InitEventButton();
}

// Returns whether another event has taken the place of the one that was known.
bool TakeDefinition(const JsonValue& record) {
    const std::string *id = record["eventId"].AsText(), *hash = record["dataHash"].AsText();
    if (!id || !hash) return false;
    const bool isOther = !id->empty() && *id != GlobalVars::EventId;
    // Example: with event A and hash 1 known, A with hash 1 or an empty hash is ignored. A with
    // hash 2 replaces the definition but returns false, as it is still the same event. B replaces
    // it and returns true, whatever its hash.
    if (!isOther && (hash->empty() || *hash == GlobalVars::EventInfoHash)) return false;
    DBG::LogNonShipbuild("[EVENT] Received new/updated quest event from server");
    Main::gameConfig().eventConfig = EventConfig::GetByServer(record);
    GlobalVars::EventInfoHash = *hash;
    GlobalVars::EventId = *id;
    return isOther;
}

// The event must have a pass, which OfferPass checks before the call. The package can be bought
// once and holds one event_boost_funky.
std::shared_ptr<PromoConfig> MakePassOffer(const EventConfig& event) {
    const EventPassConfig& pass = *event.eventPass;
    const TagEnum boost = TagEnum::event_boost_funky;
    auto offer = std::make_shared<PromoConfig>();
    offer->isEventPass = true;
    offer->saleId = pass.id;
    offer->priority = GlobalVars::EventPassPriority;
    offer->startDate = event.startDate;
    offer->endDate = event.endDate;
    offer->title = event.title;
    offer->h1Title = pass.title;
    offer->h2Subtitle = pass.subtitle;
    offer->splashURL = offer->iconURL = event.splashURL;
    offer->slotSprite = "saleslot_eventpass";
    offer->packages.push_back({.iTunes = pass.iapIOS,
                               .google = pass.iapAndroid,
                               .costAmount = pass.priceInCents,
                               .purchaseLimitCount = 1,
                               .saleItems = {{.key = ToText(boost), .tag = boost, .amount = 1}},
                               .storedToken = pass.token});
    return offer;
}

// The event's pass stands among the offers until the player has it.
void OfferPass(const PlayerModel& player, const EventConfig& event) {
    // Registered before the checks below, so the callback is there even if the sale system is off
    // or the offer is removed.
    if (event.eventPass)
        PurchaseMgr::RegisterPurchaseCallback(event.eventPass->iapAndroid,
                                              EventPassPurchaseController::OnPurchaseSuccess, {});
    if (!GlobalVars::EnableSaleSystem) return;
    GameConfig::Offers& sales = Main::gameConfig().saleConfigs;
    // Any requirement token counts as having the pass. Remove also takes away an offer that an
    // earlier sync has set.
    if (!event.eventPass || !player.GetEventRequirementTokens().empty()) {
        sales.Remove(PromoWinController::EVENT_PASS_HASH);
        return;
    }
    sales.Set(PromoWinController::EVENT_PASS_HASH, MakePassOffer(event));
    GlobalVars::saleActive = true;
}

}  // namespace

void EventSync::Apply(PlayerModel& player, const JsonValue& reply) {
    EventConfig::HasLoaded = true;
    if (!GlobalVars::EventSystemEnabled || !isTakingPart) return;
    // This copy keeps the old definition alive, so a new one can't get the same address, and
    // comparing the pointers later shows reliably whether it was replaced.
    const auto before = Main::gameConfig().eventConfig;
    bool isOther = false;
    if (reply.Has("event")) {
        if (reply["event"].IsNull())
            EventConfig::TerminateEvent();
        else
            isOther = TakeDefinition(Util::JsonDeserialize(reply["event"].ToText()));
    }
    const auto& event = Main::gameConfig().eventConfig;
    if (!event) return;
    // A running guide holds back saves, so the server's record lacks the latest progress and would undo it.
    if (RailsMgr::IsHoldingSaves() && event == before && player.sm.GetEventData()) return;
    const JsonValue& record = reply["userQuestEventData"];
    // Without a record, progress starts from nothing for another event or if there is none yet;
    // otherwise the present progress stays.
    if (!record.IsNull())
        player.sm.LoadEventData(Util::JsonDeserialize(record.ToText()));
    else if (isOther || !player.sm.GetEventData())
        player.sm.CreateEventData(event);
    // Runs even if the event is unchanged, because the record may have brought the pass.
    OfferPass(player, *event);
    if (event == before) return;
    Main::GetPromoSplashes();  // the pass has the event's picture
    ShowNewEvent();
}

SYNC_READER(EVENTS, [](const SyncReply& reply) { EventSync::Apply(reply.pm, reply.data); });

}  // namespace game
