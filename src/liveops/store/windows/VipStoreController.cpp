/*
 * Shows the VIP store's offers and the countdown to the next set. UpdateUI filters the offers,
 * fits the pool of cards to them and remembers the refresh time they belong to. FixedUpdate
 * compares that time with the current one and reloads when they differ, so an open store renews
 * itself. Below VIP level 1 a locked text takes the place of the row.
 */
#include "liveops/store/windows/VipStoreController.h"

#include <algorithm>
#include <functional>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/SaleConfig.h"
#include "liveops/store/VipBonusConfig.h"
#include "liveops/store/VipPurchase.h"
#include "player/PlayerModel.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/items/ConsumableConfig.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const engine::TemplateComponent<VipOfferController> s_vipOffer("VipOfferController");
const engine::TemplateComponent<VipStoreController> s_vipStore("VipStoreController");

// A manual for a general is sold while the player has the general, and can still raise them.
bool IsOfUse(const VipData::Offer& offer) {
    // Only the first sale item is judged, and Fill shows the same one, so each package must have
    // at least one.
    const ConsumableConfig* manual = ConsumableConfig::Get(offer.package->saleItems.front().tag);
    // An item that is no consumable always stays. A manual is dropped as soon as one troop it
    // includes is locked or at its top level; kinds that aren't troops don't count.
    return !manual || std::ranges::none_of(manual->includes, [](TagEnum kind) {
        return Util::IsTroop(kind) && (!Main::pm()->IsTroopUnlocked(kind) || TroopConfig::UnitAtMaxLevel(kind));
    });
}

}  // namespace

void VipOfferController::Fill(const VipData::Offer& offer) {
    // A copy, because the info button's callback needs the item after this call.
    const SaleItem item = offer.package->saleItems.front();
    const bool isLeft = offer.GetRemaining() > 0;
    Object().SetName(item.key);
    nameLabel->SetText(WinMgr::GetDisplayName(item));
    amountLabel->SetText("x" + NumericFormatter::ToDelimitedString(item.amount));
    Extensions::SetUISpriteNameUsingXmlId(picture, item.GetSpriteName());
    limitLabel->SetText(isLeft ? MiscMessageMgr::GetWithLoc("vip_store_left", offer.GetRemaining()) : std::string());
    priceLabel->SetText(offer.package->GetPriceText(false));
    buyButton->SetActive(isLeft);
    soldOut->SetActive(!isLeft);
    // The callback keeps the package and not the offer, since UpdateUI's list of offers is gone by
    // the time of a tap. It is set again on each Fill because a card can pass to another offer.
    Util::SetOnClick(buyButton, engine::Callback<>(this, [package = offer.package] { BuyVipOffer(package); }));
    Util::SetOnClick(infoButton, engine::Callback<>(this, [item] { WinMgr::ShowInfo(item); }));
}

void VipStoreController::Init() {
    offerCard->Object().SetActive(false);
}

void VipStoreController::OnEnable() {
    UpdateUI();
    // Opening the store is what marks it as seen; a plain UpdateUI, such as the one from the VIP
    // window, does not.
    VipData::SetVipStoreSeen();
}

void VipStoreController::UpdateUI() {
    if (!Main::pm()) return;
    const bool isOpen = VipBonusConfig::CurrentLevel() >= 1;
    lockedLabel->Object().SetActive(!isOpen);
    lockedLabel->SetText(MiscMessageMgr::GetWithLoc("vip_store_locked"));
    offerRow->Object().SetActive(isOpen);
    // Stored together with the offers, so that FixedUpdate can tell when they are out of date.
    m_refreshTime = Main::pm()->sm.vipData.GetRefreshTime();
    std::vector<VipData::Offer> offers = Main::pm()->sm.vipData.GetOffers();
    std::erase_if(offers, std::not_fn(IsOfUse));
    // The pool only grows. After 5 offers, a day with 3 fills cards 0 to 2 and hides cards 3 and 4
    // for later use.
    while (m_cards.size() < offers.size())
        m_cards.push_back(
            engine::AddChild(offerRow->Object(), offerCard->Object())->GetComponent<VipOfferController>());
    for (size_t i = 0; i < m_cards.size(); ++i) {
        m_cards[i]->Object().SetActive(i < offers.size());
        if (i < offers.size()) m_cards[i]->Fill(offers[i]);
    }
    offerRow->repositionNow = true;
}

void VipStoreController::FixedUpdate() {
    if (!Main::pm()) return;
    const double refreshTime = Main::pm()->sm.vipData.GetRefreshTime();
    // OnEnable stores the new time through UpdateUI, so this happens once for each change and not
    // on every step. It also marks the new offers as seen, as the player is looking at them.
    if (refreshTime != m_refreshTime) OnEnable();  // the next day's offers have come
    const double left = refreshTime - Main::getUnwarpedTime();
    // A time already past counts as 0, so the countdown never goes negative.
    refreshLabel->SetText(
        MiscMessageMgr::GetWithLoc("vip_store_refresh_time", UIMarkup::GetTimeString(std::max(left, 0.0))));
}

}  // namespace game
