/*
 * Turns the merchant part of a sync reply into the state of the home city. Sync chooses between
 * Visit and LeaveCity, which swap the merchant and his debris at one shared location and set the
 * global hash, while the active flag tells a visit that starts or ends from one that merely goes
 * on. The work on promo windows and special deals hangs on that flag, so repeated replies don't
 * redo it. A second reader keeps the login count and its reset time.
 */
#include "liveops/merchant/TravelingMerchantVisit.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/MerchantSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "liveops/merchant/TravelingMerchantConfig.h"
#include "liveops/merchant/TravelingMerchantHelper.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "liveops/rails/FTUEHelper.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/OffScreenNotifMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

constexpr const char *MERCHANT_RAIL = "traveling_merchant", *NO_VISIT = "0";

// PlaceOnce asks this after its search for a standing entity found none, so that one still waiting
// in the queue isn't made twice.
bool IsOnItsWay(TagEnum kind) {
    return std::ranges::any_of(Main::Context().entitiesToAddQueue,
                               [kind](const auto& entity) { return entity && entity->entityId == kind; });
}

// Makes the entity, or moves one that stands elsewhere. Returns a new one.
EntityController* PlaceOnce(TagEnum kind) {
    if (EntityController* standing = TagQuery::FirstOfKind(kind).Get()) {
        // One that already stands at the right spot is left alone, so repeated replies cause no
        // new layout.
        if (standing->isobody && standing->isobody->position() != GlobalVars::TravelingMerchantLocation) {
            standing->ForcePosition(GlobalVars::TravelingMerchantLocation);
            standing->SyncLayouts();
        }
        return nullptr;
    }
    if (IsOnItsWay(kind)) return nullptr;
    EntityController* entity = EntityFactory::CreateEntityByConfig(kind, *Main::pm());
    // Null means the same to the caller as an entity that already stood there: nothing new has
    // arrived.
    if (!entity) return nullptr;
    entity->ForcePosition(GlobalVars::TravelingMerchantLocation);
    entity->SyncLayouts();
    Main::AddToSimulation(entity);
    return entity;
}

void RemoveOne(TagEnum kind) {
    // Done even if no entity is found, so no notification stays behind for a kind that is gone.
    OffScreenNotifMgr::Deregister(kind);
    if (EntityController* entity = TagQuery::FirstOfKind(kind).Get()) Main::RemoveFromSimulation(entity);
}

void LeaveCity() {
    GlobalVars::TravelingMerchantHash = NO_VISIT;
    // End does this too, but it is skipped below when no visit is active, and the rail must not
    // outlive the merchant.
    if (RailsMgr::IsEnabled() && RailsMgr::RailId() == MERCHANT_RAIL) RailsMgr::Finish();
    RemoveOne(TagEnum::traveling_merchant);
    if (Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0)
        PlaceOnce(TagEnum::traveling_merchant_debris);
    if (GlobalVars::TravelingMerchantIsActive) TravelingMerchantVisit::End();
}

void Visit(const std::string& hash, std::shared_ptr<TravelingMerchantConfig> visit) {
    GlobalVars::TravelingMerchantHash = hash;
    Main::gameConfig().travelingMerchantConfig = std::move(visit);
    EntityController* arrived = PlaceOnce(TagEnum::traveling_merchant);
    // PlaceOnce returns an entity only when it is new, so the guide is readied on arrival and not
    // again with later replies.
    if (arrived && Main::pm()->GetTotalStat(TagEnum::TRAVELING_MERCHANT_FTUE) < 1)
        if (auto* guide = arrived->Get<FTUEHelper>()) guide->ReadyFTUE({}, GuitarPick::Icon::FTUE);
    RemoveOne(TagEnum::traveling_merchant_debris);
    // The exchange sets the flag and yields its old value, so this block runs on the change from
    // inactive to active.
    if (!std::exchange(GlobalVars::TravelingMerchantIsActive, true)) {
        WinMgr::ReinitPromoWin();
        Main::GetPromoSplashes();
        SpecialDealMgr::refreshSpecialDealsFlag = true;
    }
    // Looked up again because PlaceOnce returns null for a merchant who was already there.
    if (EntityController* merchant = TagQuery::FirstOfKind(TagEnum::traveling_merchant).Get())
        merchant->Get<TravelingMerchantHelper>()->UpdateOffScreenNotifications();
}

void ForgetOldPopup() {
    const auto& seen = Main::pm()->GetLastSeenTravelingMerchantPopup();
    const std::string& hash = GlobalVars::TravelingMerchantHash;
    // With "a1" seen and "b2" present, the record of "a1" goes; with "b2" seen, it stays. After
    // LeaveCity the hash is NO_VISIT and nothing is removed.
    if (GlobalVars::TravelingMerchantIsActive && hash != NO_VISIT && seen && !seen->empty() && *seen != hash)
        Main::pm()->RemovePopupInfo(std::string(*seen));
}

void ApplyMerchantLogins(PlayerModel& pm, const JsonValue& data) {
    if (!TagQuery::FirstOfKind(TagEnum::traveling_merchant)) return;
    pm.travelingMerchantNumLogins = data["travelingMerchantNumLogins"].ToInt(pm.travelingMerchantNumLogins);
    // Without a reset time in the reply, the present one stays and the count isn't checked against
    // it.
    if (!data["travelingMerchantLoginResetTime"].IsNumber()) return;
    pm.travelingMerchantLoginResetTime = data["travelingMerchantLoginResetTime"].ToDouble();
    // A reset time that has passed clears the count, even one that just came with the reply, and
    // the next period is counted from now, not from the old time.
    if (pm.travelingMerchantLoginResetTime >= Main::getUnwarpedTime()) return;
    pm.travelingMerchantNumLogins = 0;
    pm.travelingMerchantLoginResetTime = Main::getUnwarpedTime() + GlobalVars::TravelingMerchantLoginReset;
}

}  // namespace

void TravelingMerchantVisit::Sync(const JsonValue& data) {
    if (!Main::IsAtPeacefulHome() || !Main::Context().initLateAssetsComplete) return;
    const JsonValue& record = data["merchant_event"];
    // A record without a hash says nothing about the visit, so the present state stays. An empty
    // hash, or a config that can't be made from the record, sends the merchant away.
    if (record.IsMap() && !record.Has("dataHash")) return;
    const std::string hash = record["dataHash"].ToText();
    auto visit = hash.empty() ? nullptr : TravelingMerchantConfig::GetByServer(record);
    visit ? Visit(hash, std::move(visit)) : LeaveCity();
    ForgetOldPopup();
}

// Leaves the hash, the config and the entity as they are; LeaveCity deals with the hash and the
// entity before it calls this.
void TravelingMerchantVisit::End() {
    if (RailsMgr::IsEnabled() && RailsMgr::RailId() == MERCHANT_RAIL) RailsMgr::Finish();
    GlobalVars::TravelingMerchantIsActive = false;
    SpecialDealMgr::ResetDeal();
    SpecialDealMgr::refreshSpecialDealsFlag = true;
    WinMgr::ReinitPromoWin();
}

SYNC_READER(MERCHANT_LOGINS, [](const SyncReply& reply) { ApplyMerchantLogins(reply.pm, reply.data); });
SYNC_READER(MERCHANT_VISIT, [](const SyncReply& reply) { TravelingMerchantVisit::Sync(reply.data); });

}  // namespace game
