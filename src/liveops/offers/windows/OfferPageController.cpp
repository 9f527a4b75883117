/*
 * Fills the page for one offer entry. Init sets the fixed texts, clicks and price callbacks; Show
 * then keeps the entry, its config and a snapshot of its step and remaining amount, and lays out
 * either the special deal panel or the offer panel. On the offer panel, texts, goods, link and
 * splash are set in turn, and parts that don't apply are hidden. HasChanged compares the snapshot
 * with the present state, while UpdateTime keeps the price and the countdown going. A splash that
 * has to be downloaded comes in through a callback, which is matched to the page by its address.
 */
#include "liveops/offers/windows/OfferPageController.h"

#include <exception>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/MerchantSettings.h"
#include "config/settings/StoreSettings.h"
#include "content/bundles/BundleDownloader.h"
#include "content/texts/MiscMessageMgr.h"
#include "content/texts/UtilLocale.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/ConfigEventConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/windows/OfferItems.h"
#include "liveops/offers/windows/RecommendationSlotController.h"
#include "liveops/offers/windows/StepUpSaleSlotController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"

namespace game {
namespace {

using Kind = OfferEntry::Kind;

const engine::TemplateComponent<OfferPageController> s_offerPage("OfferPageController");

void ShowOrHide(engine::Label& label, const std::string& text) {
    label.SetText(text);
    label.Object().SetActive(!text.empty());
}

// Entries that aren't sales count as 0, so this part of the comparison in HasChanged can't make
// them look changed.
int32_t RemainingOf(const OfferEntry& entry) {
    return entry.IsSale() ? Main::pm()->GetSaleRemainingAmount(entry.hash) : 0;
}

}  // namespace

void OfferPageController::Init() {
    tapForMoreInfoLabel->SetText(MiscMessageMgr::GetWithLoc("tap_for_more_info"));
    featuredItemAndLabel->SetText(MiscMessageMgr::GetWithLoc("step_up_sale_and"));
    vipBannerLabel->SetText(MiscMessageMgr::GetWithLoc("vip_special_deals_banner_title"));
    Util::SetOnClick(saleInfoButton, [this](engine::SceneObject*) {
        DBG::AddEventHistory("promowin_sale_info_click");
        moreInfoWin->SetActive(true);
    });
    Util::SetOnClick(moreInfoClose, [this](engine::SceneObject*) {
        DBG::AddEventHistory("promowin_moreinfo_close_click");
        moreInfoWin->SetActive(false);
    });
    // Both callbacks have to be in place before the first Show, because price->Show can find a
    // price at once and call onPriceShown before it returns.
    price->onPriceShown = [this] { ShowStepPrices(); };
    price->onCooldown = [] {
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_FREQUENCY_CHARGE_UP_COOLDOWN, "charge_up_frequency_cooldown");
    };
    specialDeal->Init();
}

// The snapshot is taken before anything is drawn, since the methods called below read m_entry and
// m_offer rather than take parameters.
void OfferPageController::Show(const OfferEntry& entry) {
    m_entry = entry;
    m_offer = entry.Find();
    m_step = m_offer ? m_offer->curSaleIdx : 0;
    m_remaining = RemainingOf(entry);
    // A negative value makes the UpdateTime call below treat this as a first showing, so it sets
    // the time panel and writes the label whatever the last entry left there.
    m_shownSeconds = -1;
    HideAllInfoBubbles();
    dealPanel->SetActive(entry.IsSpecialDeal());
    offerPanel->SetActive(!entry.IsSpecialDeal());
    // A special deal has its own panel, so the texts, goods, link and splash of the offer panel
    // are left alone while that panel is hidden.
    if (entry.IsSpecialDeal()) return ShowDeal();
    ShowTexts();
    ShowGoods();
    ShowLink();
    contentScroll->ResetPosition();
    // The merchant's picture comes from a global setting, other entries take theirs from the
    // config. Without a config the address is empty, which leaves the placeholder.
    LoadSplash(entry.kind == Kind::TravelingMerchant ? GlobalVars::TravelingMerchantSplash
               : m_offer                             ? m_offer->GetSplashURL()
                                                     : "");
    UpdateTime();
    TryFirstTimeGuides();
}

// True when the config is another object than the one shown, when a step-up sale has moved to
// another step, or when the remaining amount differs. For example, a sale shown at step 0 counts
// as changed once curSaleIdx is 1. Special deals never report a change here.
bool OfferPageController::HasChanged() const {
    if (m_entry.IsSpecialDeal()) return false;
    const auto offer = m_entry.Find();
    return offer != m_offer || (offer && offer->curSaleIdx != m_step) || RemainingOf(m_entry) != m_remaining;
}

void OfferPageController::ShowDeal() {
    // The price part belongs to sales. Hiding it also ends its waiting for a price, which would
    // otherwise go on for the sale shown before.
    price->Hide();
    specialDeal->ShowSpecialDeal(m_entry.GetDealId());
    vipBannerLabel->Object().SetActive(GlobalVars::vipBonusEnabled);
    const SpecialDealConfig* deal = specialDeal->GetDeal();
    // Either lookup may yield null. The label then gets an empty text and is hidden, just as when
    // no sale can be charged up.
    const EntityConfig* package = deal ? EntityConfig::Get(deal->packageKey) : nullptr;
    ShowOrHide(*dealChargeUpLabel,
               package && PromoConfig::HasChargeUpSale()
                   ? MiscMessageMgr::GetWithLoc(
                         "charge_up_special_deal_title",
                         PromoConfig::DisplayChargeUpAmountForCost(static_cast<int32_t>(package->GetStoreCostAmount())))
                   : "");
}

// For a special deal the title comes from the panel, so Show has to have run for that entry first.
std::string OfferPageController::GetTitle() const {
    return m_entry.IsSpecialDeal() ? specialDeal->GetTitle() : m_entry.GetTitle();
}

// Searches below the page for the item controllers instead of keeping a list, as tiles are
// replaced when another entry is shown. The window with more information is closed along with the
// bubbles.
void OfferPageController::HideAllInfoBubbles() {
    std::vector<OfferItemController*> items;
    Object().GetComponentsInChildren(items, true);
    for (OfferItemController* item : items) item->HideInfo();
    moreInfoWin->SetActive(false);
}

// --- its texts

void OfferPageController::ShowTexts() {
    // An empty config stands in when the entry has none, so the texts below can be read without
    // null checks. Static, because the reference to it must stay valid and one copy is enough.
    static const PromoConfig NOTHING;
    const PromoConfig& offer = m_offer ? *m_offer : NOTHING;
    // Plain sales have no description, only a picture and items.
    const bool isDescribed = !m_entry.IsSale() || offer.IsChargeUpEvent() || offer.IsAdvancementRewards();
    // Passing an empty text for entries without a description hides the label, so nothing of an
    // earlier entry's description remains.
    const auto describe = [isDescribed](engine::Label& label, const std::string& text) {
        ShowOrHide(label, isDescribed ? text : "");
    };
    describe(*descriptionTitleLabel, offer.h1Title);
    describe(*descriptionSubtitleLabel, offer.h2Subtitle);
    describe(*descriptionTimeLabel, offer.GetDateRange());
    describe(*descriptionLabel, m_entry.kind == Kind::TravelingMerchant
                                    ? MiscMessageMgr::GetWithLoc("traveling_merchant_description")
                                    : offer.description);
    // The card below the picture has room for one of them.
    const bool hasTip = !offer.battleTipBody.empty(),
               hasInfo = !offer.moreInfoBody.empty() && offer.moreInfoBody != offer.description;
    // With both texts present, the tip takes the card and this button opens the window with the
    // other text. With just one, that one is on the card and the button isn't needed. Information
    // equal to the description doesn't count, so the same text isn't offered twice.
    saleInfoButton->SetActive(hasTip && hasInfo);
    moreInfoTitle->SetText(offer.moreInfoTitle);
    moreInfoBody->SetText(offer.moreInfoBody);
    battleTipsWin->SetActive(hasTip || hasInfo);
    battleTipsTitleLabel->SetText(hasTip ? offer.battleTipTitle : offer.moreInfoTitle);
    battleTipsInfoLabel->SetText(hasTip ? offer.battleTipBody : offer.moreInfoBody);
}

// Entries without a subtitle of their own show the time left.
bool OfferPageController::HasCountdown() const {
    if (m_entry.kind == Kind::TravelingMerchant || m_entry.kind == Kind::SupplyDrop) return true;
    return m_offer && (m_offer->GetSaleSubtitle().empty() || m_offer->IsChargeUpEvent() || m_offer->isEventPass ||
                       m_offer->IsAdvancementRewards());
}

// The price is refreshed before the checks on time, because it may still be waiting for the store
// even if no new time has to be written.
void OfferPageController::UpdateTime() {
    if (m_entry.IsSpecialDeal()) return;
    price->Refresh();
    const bool showsTime = m_entry.kind != Kind::Promotion && m_entry.kind != Kind::TreasurePass;
    if (m_shownSeconds < 0) timePanel->SetActive(showsTime);
    if (!showsTime) return;
    const auto seconds = static_cast<int64_t>(m_entry.GetSecondsLeft());
    const bool isFirst = m_shownSeconds < 0;
    // The new value is compared with the one last written, not with that of the last frame, so
    // small steps add up until the text is due. A negative time is not recorded, which keeps the
    // next call a first one.
    if (seconds < 0 || (!isFirst && !UIMarkup::HasTimeChangedEnoughToUpdateString(m_shownSeconds, seconds))) return;
    m_shownSeconds = seconds;
    if (HasCountdown())
        timeLabel->SetText(MiscMessageMgr::GetWithLoc("battle_time_remaining_label") + " [5DF75D]" +
                           UIMarkup::GetTimeString(static_cast<double>(seconds)));
    else if (isFirst)
        timeLabel->SetText(m_offer ? m_offer->GetSaleSubtitle() : std::string());
}

// --- what it holds

void OfferPageController::ShowGoods() {
    // A pass is told by its config alone, whereas isSale needs both a sale entry and a config. The
    // code below relies on that when it reads m_offer under isSale.
    const bool isPass = m_offer && m_offer->isEventPass, isSale = m_entry.IsSale() && m_offer;
    const bool isAdvancement = isSale && m_offer->IsAdvancementRewards();
    isPass ? eventPass->Show() : eventPass->Hide();
    isAdvancement ? advancementRewards->Show() : advancementRewards->Hide();
    m_offer && m_offer->showVIPCollection ? vipContact->Show(m_entry.hash) : vipContact->Hide();
    // Passes and advancement rewards have panels of their own, so they show neither steps nor an
    // item grid. Of the other sales, one with a single package fills the grid, and one with three
    // packages fills the step-up table instead.
    const bool hasGoods = isSale && !isPass && !isAdvancement, hasSteps = hasGoods && m_offer->NumSalePackages() > 1;
    // Old rows have to go before new ones are added, because ShowStepPrices pairs rows with
    // packages by position.
    Util::DestroyChildren(*stepUpTable, true);
    stepUpTable->SetActive(hasSteps);
    if (hasSteps) ShowSteps();
    std::vector<SaleItem> items;
    if (hasGoods && !hasSteps) items = m_offer->GetSaleItems();
    itemGrid->SetActive(!items.empty());
    ShowOfferItems(*itemGrid, *itemSlot, items, m_entry.IsAgeUpDeal());
    // Both panels start hidden, and ShowFeatured turns on those that have an item. Sales with
    // steps, passes and entries without goods thus show neither.
    firstFeaturedItem->Object().SetActive(false);
    secondFeaturedItem->Object().SetActive(false);
    if (hasGoods && !hasSteps) ShowFeatured();
    // The joining word needs something on both sides: a first featured item and at least one item
    // in the grid. It is decided after ShowFeatured, whose result it reads.
    featuredItemAndLabel->Object().SetActive(firstFeaturedItem->Object().IsActiveSelf() && !items.empty());
    // Has to come before the hint label below, which looks at whether this grid is active.
    ShowRecommendations();
    tapForMoreInfoLabel->Object().SetActive(!items.empty() || recommendationsGrid->IsActiveSelf());
    // Comes after ShowSteps, since a price that is known at once fires onPriceShown, and
    // ShowStepPrices then needs the rows to be there.
    isSale ? price->Show(m_entry) : price->Hide();
    isSale ? regionNotices->Show(isPass ? RegionNoticesController::Seller::Pass : RegionNoticesController::Seller::Sale)
           : regionNotices->Hide();
}

void OfferPageController::ShowRecommendations() {
    const bool isPromotion = m_offer && !m_entry.IsSale();
    recommendationsGrid->SetActive(isPromotion && m_offer->showRecommended);
    // Emptied even when the grid stays hidden, so UpdateRecommendations finds no tiles of an
    // earlier entry.
    Util::DestroyChildren(*recommendationsGrid, true);
    if (!recommendationsGrid->IsActiveSelf()) return;
    for (const auto& [key, type] : m_offer->recommendations) {
        engine::SceneObject* tile = recommendationsSlot->Clone(recommendationsGrid);
        tile->SetName(key);
        tile->SetActive(true);
        auto& slot = *tile->GetComponent<RecommendationSlotController>();
        slot.Init(key, type);
        // The key and type are copied into the handler, because the loop variables refer into the
        // config and a tap comes long after the loop.
        Util::SetOnClick(slot.goButton,
                         [this, key = key, type = type](engine::SceneObject*) { onRecommendation(key, type); });
    }
}

void OfferPageController::UpdateRecommendations() {
    for (int i = 0; i < recommendationsGrid->ChildCount(); ++i)
        recommendationsGrid->Child(i)->GetComponent<RecommendationSlotController>()->UpdateUI();
}

void OfferPageController::ShowFeatured() {
    const SaleConfig* package = m_offer->CurrentPackage();
    // The same steps serve both panels: a panel without a featured item is hidden, and one with an
    // item is set up from the current package.
    for (const bool isFirst : {true, false}) {
        FeaturedItemWinController& panel = isFirst ? *firstFeaturedItem : *secondFeaturedItem;
        const auto item = m_offer->GetFeaturedItem(isFirst);
        panel.Object().SetActive(item.has_value());
        if (item && package) panel.Init(*item, *package);
    }
}

// Only the step on offer can be bought; those after it are seen already.
void OfferPageController::ShowSteps() {
    const auto packages = m_offer->GetRemainingSaleConfigs();
    // Counts from 1 for display, while curSaleIdx counts from 0. With curSaleIdx 1 and three
    // packages remaining, the rows get tiers 2, 3 and 4; the flag passed to Init is false for 2
    // and true for 3 and 4.
    int tier = m_offer->curSaleIdx;
    for (const SaleConfig& package : packages) {
        ++tier;
        engine::SceneObject* row = stepUpSlot->Clone(stepUpTable);
        row->SetActive(true);
        row->GetComponent<StepUpSaleSlotController>()->Init(package, tier, m_offer->NumSalePackages(),
                                                            tier > m_offer->curSaleIdx + 1, *itemSlot);
    }
}

// Called through onPriceShown once the current package has its price. The packages are fetched
// anew, so the loop stops at the shorter of list and table. A row whose price isn't known keeps
// what it has.
void OfferPageController::ShowStepPrices() {
    if (!m_offer || !stepUpTable->IsActiveSelf()) return;
    const auto packages = m_offer->GetRemainingSaleConfigs();
    for (size_t i = 0; i < packages.size() && i < static_cast<size_t>(stepUpTable->ChildCount()); ++i)
        if (const auto text = GetPackagePrice(packages[i]))
            stepUpTable->Child(static_cast<int>(i))->GetComponent<StepUpSaleSlotController>()->UpdatePrice(*text);
}

// --- where it leads

void OfferPageController::ShowLink() {
    // The text decides whether the button shows: if no case below sets it, as for a sale, the
    // button is hidden.
    std::string text;
    if (m_entry.kind == Kind::TravelingMerchant)
        text = MiscMessageMgr::GetWithLoc("traveling_merchant_button");
    else if (m_entry.kind == Kind::SupplyDrop)
        text = MiscMessageMgr::GetWithLoc("popup_ok");
    else if (!m_entry.IsSale() && m_offer) {
        // The order sets the priority: a "show me" target wins over a link address, and the plain
        // confirmation comes last. A link without a name of its own gets the general label.
        if (ConfigEventConfig::HasShowMe(m_offer->configEventId))
            text = MiscMessageMgr::GetWithLoc("show_me");
        else if (!m_offer->linkURL.empty())
            text = m_offer->linkName.empty() ? MiscMessageMgr::GetWithLoc("inventory_sale_go") : m_offer->linkName;
        else if (m_offer->showLinkButton)
            text = MiscMessageMgr::GetWithLoc("popup_ok");
    }
    linkLabel->SetText(text);
    linkButton->Object().SetActive(!text.empty());
}

void OfferPageController::TryFirstTimeGuides() const {
    if (!m_offer) return;
    if (!m_entry.IsSale()) {
        if (ConfigEventConfig::HasShowMe(m_offer->configEventId)) Main::pm()->TryShowMeWinFtue();
        return;
    }
    const bool hasCharge = m_offer->IsChargeUpEvent() && m_offer->IsChargeUpSaleType(ChargeUpType::PERCENT);
    // The guide for charging up is tried only when the call for the general sale guide returns
    // false, so one showing starts at most one of them.
    if (!RailsMgr::GoOnceIfIdle(TagEnum::SALE_FTUE, "sale_win_ftue") && hasCharge)
        RailsMgr::GoOnceIfIdle(TagEnum::CHARGE_UP_FTUE, "charge_up_event");
}

// --- its picture, which may still be on its way

void OfferPageController::LoadSplash(const std::string& address) {
    // Stored before the request, because the callback compares against it to tell whether its
    // picture is still wanted.
    m_splashUrl = Util::GetSpecificSplashUrl(address);
    ShowSplash(nullptr);
    if (m_splashUrl.empty()) return;
    // GetJob either hands back a job to show at once or leaves the picture to the callback. If the
    // player goes from offer A to offer B while A is loading, A's address no longer matches
    // m_splashUrl and its picture is dropped. The weak reference covers a page that is gone by
    // then.
    const auto job = Main::Context().promoSplashManager.GetJob(
        m_splashUrl, this,
        [page = engine::Ref(this)](const std::string& arrived, const std::shared_ptr<BundleJob>& done) {
            if (page && done && arrived == page->m_splashUrl) page->ShowDownloadedSplash(*done);
        });
    if (job) ShowDownloadedSplash(*job);
}

void OfferPageController::ShowSplash(engine::TexturePtr picture) {
    placeholderImage->SetActive(!picture);
    splashImage->Object().SetActive(picture != nullptr);
    // The picture is moved last, as the two lines above still test it.
    splashImage->SetTexture(std::move(picture));
}

// A missing picture and an exception end the same way: the placeholder set by LoadSplash stays.
void OfferPageController::ShowDownloadedSplash(BundleJob& job) {
    std::string problem = "it has no picture";
    try {
        if (auto picture = job.LoadDetachedAsset<engine::Texture>("image")) return ShowSplash(std::move(picture));
    } catch (const std::exception& error) {
        problem = error.what();
    }
    // std::exchange returns the old flag and sets it, so one page logs the first failure and stays
    // quiet about later ones, even for other addresses.
    if (!std::exchange(m_hasLoggedSplash, true))
        DBG::Log("Error loading promo splash from: {0} due to {1}", DBG::ERROR, DBG::Main, m_splashUrl, problem);
}

}  // namespace game
