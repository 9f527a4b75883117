/*
 * Carries out the button of the offer that is open in the promotion window. FollowOfferLink reads
 * what it needs from the window, then acts by the kind of entry. For ordinary offers Follow
 * interprets the link's text, trying its possible meanings in a fixed order: reserved words, web
 * page, another offer, building. A click that is acted on is reported at the end, with values read
 * before the window could close or switch to another offer.
 */
#include "liveops/offers/windows/OfferLinks.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/events/passes/WinMgrPasses.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "liveops/expeditions/windows/ExpeditionWinController.h"
#include "liveops/merchant/windows/WinMgrMerchant.h"
#include "liveops/offers/ConfigEventConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "progression/armory/windows/WinMgrResearch.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "progression/university/windows/WinMgrUniversity.h"
#include "server/transport/ServerUrl.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/UtilWebPages.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/trade/TradeHelper.h"

namespace game {
namespace {

// Connects a kind of building with the window that its link opens.
struct BuildingLink {
    TagEnum kind;
    void (*open)(EntityController& building);
};

// Wrapped, as the table's functions take just the building.
void TrainTroops(EntityController& building) {
    WinMgr::ShowTrainTroops(building, false);
}

void Trade(EntityController& building) {
    WinMgr::ShowTradeWin(building);
}

// Updates the prices of coalitions before the trade window opens.
void TradeWithCoalition(EntityController& building) {
    // The answer comes later. By then the embassy may be gone or the player may have left home,
    // and in both cases no window opens.
    building.GetAndUpdateCoalitionInputs([embassy = engine::Ref(&building)] {
        if (embassy && Main::IsAtPeacefulHome()) Trade(*embassy);
    });
}

// Lambdas without captures convert to plain function pointers, so they can stand next to named
// functions here. For a kind without a row, GoToBuilding hides the promotion and opens nothing.
constexpr BuildingLink BUILDING_LINKS[] = {
    {TagEnum::barracks, TrainTroops},
    {TagEnum::oil_barracks, TrainTroops},
    {TagEnum::air_barracks, TrainTroops},
    {TagEnum::port, [](EntityController&) { WinMgr::ShowExpeditionWin(); }},
    {TagEnum::mercenary_camp, [](EntityController& camp) { WinMgr::ShowMercWin(camp, false); }},
    {TagEnum::spell_factory, [](EntityController& factory) { WinMgr::ShowTrainSpells(factory, false); }},
    {TagEnum::library, [](EntityController& library) { WinMgr::ShowLibraryWin(library, nullptr); }},
    {TagEnum::university, [](EntityController& university) { WinMgr::ShowMasteryWin(university, {}); }},
    {TagEnum::temple, Trade},
    {TagEnum::armory, WinMgr::ShowResearchTroopsWin},
    {TagEnum::embassy, TradeWithCoalition},
    {TagEnum::museum, [](EntityController& museum) { WinMgr::ShowMuseumWin(museum, MuseumWing::PEACE); }},
    {TagEnum::stronghold, [](EntityController& stronghold) { WinMgr::ShowTrainTroopSpells(stronghold, false); }},
    {TagEnum::fort, [](EntityController& fort) { WinMgr::ShowTrainGeneral(fort, false); }},
};

// A building that is built or upgraded can't be used meanwhile. If there is no other, it is only shown.
void GoToBuilding(const std::string& name) {
    const TagEnum kind = Tag::GetTagFromString(name);
    const auto buildings = kind == TagEnum::NULL_TAG ? EntityController::Entities() : TagQuery::AllAlive(kind);
    // With no such building the promotion stays open, as this comes before it is hidden.
    if (buildings.empty()) return;
    WinMgr::HidePromoWin();
    const auto usable = std::ranges::find_if(
        buildings, [](const auto& building) { return building->GetLevel() > 0 && !building->IsUpgrading(); });
    if (usable == buildings.end()) return Util::LookAt(*buildings.front());
    const auto* link = std::ranges::find(BUILDING_LINKS, kind, &BuildingLink::kind);
    if (link != std::end(BUILDING_LINKS)) link->open(**usable);
}

// The player's id is added only if the address has a parameter for it and uses https.
void OpenPage(std::string address) {
    WinMgr::HidePromoWin();
    // Tracked before the player's id is added, so the reported address doesn't contain it.
    AdjustHandler::TrackURLEvent(AdjustHandler::EventType::Divaruz, address);
    // The id goes to the very end of the address, so the parameter has to be the last one for the
    // id to become its value. Escaping keeps special characters in it from being read as part of
    // the query.
    if (address.find("?playerid=") != address.npos && address.starts_with("https://"))
        address += EscapeUrl(Main::pid());
    Util::ShowWebPage(address);
}

void VisitMerchant() {
    WinMgr::HidePromoWin();
    const auto merchant = TagQuery::First(TagEnum::traveling_merchant);
    if (!merchant) return;
    // If the merchant has something to collect, that is done instead of opening the window.
    merchant->CanHarvest() ? merchant->DoHarvest({}) : WinMgr::ShowTravelingMerchantWin({});
}

void GoToCrownPasses() {
    WinMgr::HidePromoWin();
    if (const auto dock = TagQuery::First(TagEnum::crown_dock)) WinMgr::ShowCrownPassWin(*dock, {.fromPromoWin = true});
}

void Follow(PromoWinController& window, const PromoConfig& promotion) {
    const std::string link = promotion.linkURL;
    const std::string ownHash = window.OpenEntry().hash;
    bool isSale = false;
    std::string hash;
    // Takes precedence over the link, whatever it says.
    if (ConfigEventConfig::HasShowMe(promotion.configEventId)) {
        WinMgr::HidePromoWin();
        return WinMgr::ShowShowMeWin({.showMe = true, .promoHash = ownHash});
    }
    // Without a link the button merely closes the window.
    if (link.empty()) return window.Close();
    if (link == "facebook") return;
    if (link == "eventsys") {
        WinMgr::HidePromoWin();
        return WinMgr::ShowEventWin();
    }
    // A dot marks a web address. This comes before the lookups of offers and buildings, so their
    // names can't be linked to if they contain one.
    if (link.find('.') != link.npos) return OpenPage(link);
    // HasPopupHash also fills isSale and hash, which decide what kind of entry is opened in the
    // same window.
    if (PromoConfig::HasPopupHash(link, isSale, hash))
        return window.ActivateSlot({isSale ? OfferEntry::Kind::Sale : OfferEntry::Kind::Promotion, hash});
    if (Tag::GetTagFromString(link, true) != TagEnum::NULL_TAG) return GoToBuilding(link);
    // The linked offer has ended or can't be bought again, so show the first sale instead.
    hash = PromoConfig::GetHiPriSaleHash();
    hash.empty() ? window.Close() : window.ActivateSlot(OfferEntry::OfSale(hash));
}

void ReportClick(std::string_view tabGroup, std::string_view tab, std::string_view package) {
    Analytics::GetEvent<MultiwinEvent>().Click(tabGroup, tab, package);
}

}  // namespace

void FollowOfferLink(PromoWinController& window) {
    const OfferEntry entry = window.OpenEntry();
    const auto offer = entry.Find();
    const bool hasShowMe = offer && ConfigEventConfig::HasShowMe(offer->configEventId);
    // While the guide holds the window, the button works only if the guide permits it and the
    // offer has a "show me" action. Otherwise the tap is dropped, without a report.
    if (window.IsHeldByGuide() && !(RailsMgr::PopupWinOnlyAllowShowMeButtonAction() && hasShowMe)) return;
    // Read now, because the actions below may close the window or open another offer in it, and
    // the report is about the one that was tapped.
    const auto group = window.GetCurrentTabGroup();
    const std::string splash = window.GetCurrentSplashURL(), package = window.GetCurrentPackageId();
    window.isOpenAsDailyPopup = false;  // the player has used the window, so it no longer acts as the daily popup
    // The merchant and the supply drop are reported under fixed names with no package. The other
    // kinds use the values read above.
    switch (entry.kind) {
        case OfferEntry::Kind::TravelingMerchant:
            VisitMerchant();
            return ReportClick(MultiwinEvent::TabGroup::events, "traveling_merchant", "");
        case OfferEntry::Kind::SupplyDrop:
            window.Close();
            return ReportClick(MultiwinEvent::TabGroup::events, "supply_drop", "");
        case OfferEntry::Kind::TreasurePass:
            GoToCrownPasses();
            break;
        default:
            // An offer that can't be found leads nowhere, but the click is still reported.
            if (offer) Follow(window, *offer);
    }
    ReportClick(group, splash, package);
}

}  // namespace game
