/*
 * Shows a special deal on one or two cards and starts its purchase. ShowSpecialDeal takes a given
 * deal, while ShowWorkerDeal looks for one that suits a player short of citizens and may fall back
 * to a plain house from the market. Both kinds of deal go through ShowContents, which stores the
 * id that GetDeal and OnBuy look up later. The flag m_directToStoreMode tells OnBuy whether to
 * open the market or to begin a cash purchase.
 */
#include "liveops/offers/windows/SpecialDealPanelController.h"

#include "app/Main.h"
#include "config/settings/StoreSettings.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/MarketRules.h"
#include "world/market/windows/WinMgrMarket.h"

namespace game {
namespace {

const engine::TemplateComponent<DealCardController> s_dealCard("DealCardController");
const engine::TemplateComponent<SpecialDealPanelController> s_specialDealPanel("SpecialDealPanelController");

std::string DealText(const std::string& id) {
    return MiscMessageMgr::GetWithLoc(id);
}

// The amount comes as a copy and grows by one icon per resource: "500" with two resources becomes
// 500 and two icons, in the order of the list.
std::string WithIcons(std::string amount, const std::vector<TagEnum>& resources) {
    for (const TagEnum resource : resources) amount += UIMarkup::GetResourceTextIcon(resource);
    return amount;
}

std::string WorkerDealText(const SpecialDealConfig& deal) {
    const std::string prefix = "finish_worker_special_deal_description_";
    switch (deal.packageKey) {
        case TagEnum::purchased_crowns_starter:
            return DealText(prefix + "starter_pack");
        case TagEnum::purchased_atomic_house:
            return DealText(prefix + "starter_pack_2");
        case TagEnum::purchased_digital_house:
            return DealText(prefix + "starter_pack_3");
        case TagEnum::purchased_estate:
            // This package uses the deal's own text for the player's nation, where the others have
            // a text made for this occasion.
            return deal.GetBodyLabel(Main::pm()->GetNation());
        default:
            return DealText(prefix + "house");
    }
}

// The name is passed in because ShowPlainHouse borrows a deal's second slot for the centre card
// but puts the house's name on it.
void FillSlotTwo(DealCardController& card, const SpecialDealConfig& deal, const std::string& name) {
    card.Fill(name, WithIcons(deal.slotTwoAmount, deal.slotTwoResourceKey), deal.slotTwoSprite,
              LocMgr::Get(deal.slotTwoDescID));
}

}  // namespace

void DealCardController::Fill(const std::string& name, const std::string& amount, const std::string& sprite,
                              const std::string& text) {
    title->SetText(name);
    price->SetText(amount);
    descriptionLabel->SetText(text);
    // A refilled card starts with its description closed, even if the player had opened it for the
    // former deal. Without a text there is no info button to open it.
    description->SetActive(false);
    infoButton->SetActive(!text.empty());
    Extensions::SetUISpriteNameUsingXmlId(picture, sprite);
}

void SpecialDealPanelController::Init() {
    Util::SetOnClick(buyButton, engine::Callback<>(this, [this] { OnBuy(); }));
    // Each card gets its own handler, which captures the card's pointer by value, since the loop
    // variable changes with each round.
    for (DealCardController* card : {slotOne.Get(), slotTwo.Get(), slotCenter.Get()})
        Util::SetOnClick(card->infoButton, engine::Callback<>(card, [card] { card->Flip(); }));
    notices->Show(RegionNoticesController::Seller::SpecialDeal);
}

const SpecialDealConfig* SpecialDealPanelController::GetDeal() const {
    // Only the id is kept, so the record is looked up anew each time and callers have to expect
    // null.
    return SpecialDealConfig::Get(m_dealId);
}

void SpecialDealPanelController::ShowSpecialDeal(int32_t id) {
    const SpecialDealConfig* deal = SpecialDealConfig::Get(id);
    if (deal)
        ShowContents(*deal, deal->GetTitleLabel(), deal->GetBodyLabel(Main::pm()->GetNation()));
    else
        DBG::Log("[ERROR] Failed to show special deal {0} due to: there is none", DBG::WARN, DBG::Main, id);
}

void SpecialDealPanelController::ShowContents(const SpecialDealConfig& deal, const std::string& title,
                                              const std::string& body) {
    const TagEnum nation = Main::pm()->GetNation();
    // The panel may have shown the plain house before. If the flag stayed set, the buy button
    // would lead to the market instead of this deal.
    m_directToStoreMode = false;
    m_dealId = deal.id;
    m_title = title;
    bodyLabel->SetText(body);
    const int storeId = deal.GetStoreId();
    // A negative store id means there is no store item to ask, so the price stays empty. An empty
    // price, from here or from the store, gives the button the deal's own label.
    const std::string price = storeId < 0 ? std::string() : PurchaseMgr::GetItemDescription(storeId).formattedPrice;
    buyButtonLabel->SetText(price.empty() ? deal.GetBuyButtonLabel() : price);

    // With two or more slots the side cards and the plus are shown, and otherwise just the centre
    // card. The first slot's contents go to whichever card is in use.
    const bool hasTwo = deal.numSlots >= 2;
    slotOne->Object().SetActive(hasTwo);
    slotTwo->Object().SetActive(hasTwo);
    plusSprite->SetActive(hasTwo);
    slotCenter->Object().SetActive(!hasTwo);
    DealCardController& first = hasTwo ? *slotOne : *slotCenter;
    // The picture follows the nation only on the side card, while the centre card takes the usual
    // one.
    first.Fill(deal.GetSlotOneTitle(nation), WithIcons(LocMgr::Get(deal.slotOneAmountID), deal.slotOneResourceKey),
               hasTwo ? deal.GetSlotOneSprite(nation) : deal.slotOneSprite.usual, LocMgr::Get(deal.slotOneDescID));
    if (hasTwo) FillSlotTwo(*slotTwo, deal, LocMgr::Get(deal.slotTwoTitleID));
    Analytics::GetEvent<PaymentEvent>().ProductStep(ToText(deal.packageKey), "view_special_deal");
}

// --- for a player who lacks citizens

const SpecialDealConfig* SpecialDealPanelController::FindWorkerDeal() {
    const PlayerModel& player = *Main::pm();
    for (const TagEnum package : GlobalVars::HouseBuyWinSpecialDeals) {
        const SpecialDealConfig* deal = SpecialDealConfig::GetByTag(package);
        // Both ends of the age range count: with ageReq 2 and endAge 4, ages 2, 3 and 4 fit. The
        // stat must still be below 1. The first match wins, so the order of the packages is their
        // priority.
        if (deal && deal->ageReq <= player.GetAge() && player.GetAge() <= deal->endAge &&
            player.GetTotalStat(deal->killStat) < 1)
            return deal;
    }
    return nullptr;
}

bool SpecialDealPanelController::CanOfferHouse() {
    // Either a fitting deal or room for one more house is enough. ShowWorkerDeal decides by the
    // same test, and if neither holds it leaves the panel as it is.
    return FindWorkerDeal() || MarketRules::GetNumAvailableToBuild(TagEnum::house, {}) > 0;
}

void SpecialDealPanelController::ShowWorkerDeal() {
    if (const SpecialDealConfig* deal = FindWorkerDeal())
        ShowContents(*deal, DealText("finish_worker_special_deal_title"), WorkerDealText(*deal));
    else if (CanOfferHouse())
        ShowPlainHouse();
}

void SpecialDealPanelController::ShowPlainHouse() {
    // The id of a deal shown earlier stays in m_dealId, so this flag is what keeps OnBuy from
    // selling that deal.
    m_directToStoreMode = true;
    m_title = DealText("finish_worker_special_deal_title");
    bodyLabel->SetText(DealText("finish_worker_special_deal_description_house"));
    buyButtonLabel->SetText(DealText("finish_worker_special_deal_button_label"));
    for (engine::SceneObject* part : {&slotOne->Object(), &slotTwo->Object(), plusSprite.Get()}) part->SetActive(false);
    slotCenter->Object().SetActive(true);
    // The market's record supplies just the name, and if it is missing the card gets an empty
    // title.
    const MarketItemConfig* house = MarketItemConfig::GetByName(TagEnum::house);
    if (const SpecialDealConfig* looks = SpecialDealConfig::GetByTag(TagEnum::purchased_atomic_house))
        FillSlotTwo(*slotCenter, *looks, house ? house->GetDisplayName() : std::string());
}

// --- buying

void SpecialDealPanelController::OnBuy() {
    // The mode is tested before the deal, as a plain house has none of its own.
    if (m_directToStoreMode) {
        WinMgr::HideSpecialDeal();
        return WinMgr::ShowMarketCategory("economy");
    }
    const SpecialDealConfig* deal = GetDeal();
    // The deal may be gone since it was shown, and then the tap does nothing.
    if (!deal) return;
    DBG::AddEventHistory("special_deal_" + m_title + "_do_click");
    const std::string& package = ToText(deal->packageKey);
    Analytics::GetEvent<PaymentEvent>().ProductStep(package, "click_package");
    // The handler for success keeps a copy of the id instead of the pointer, so it doesn't depend
    // on the record still being there when the purchase ends.
    const bool begins = CashPurchase::Begin({.storeId = deal->GetStoreId(),
                                             .funnelObject = package,
                                             .onSuccess = [id = deal->id](const StorePurchase& bought) {
                                                 SpecialDealMgr::HandlePurchaseSuccess(id, bought);
                                                 WinMgr::HideSpecialDeal();
                                             }});
    // The owner is told only of a purchase that has begun, and setting this callback is optional.
    // The offers window uses it to report the purchase and hide.
    if (begins && onPurchaseBegins) onPurchaseBegins();
}

}  // namespace game
