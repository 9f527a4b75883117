/*
 * Shows what a sale costs and lets the buy button work once the price is known. Show sets up a
 * waiting state and tries for the price at once; if there is none yet, Refresh tries again on each
 * call until TryShowPrice succeeds. That success fills in the old price, the discount and the
 * hint, enables the button where buying is possible, and tells the owner through onPriceShown.
 * Charge-up sales also get a progress bar, and those that count purchases a cooldown, which
 * Refresh keeps up to date.
 */
#include "liveops/offers/windows/OfferPriceController.h"

#include <fmt/format.h>

#include <cmath>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SalePurchase.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<OfferPriceController> s_offerPrice("OfferPriceController");

constexpr double PERCENT_SCALE = 100;

void ShowPriceText(engine::Label& label, const std::string& text) {
    label.SetText(text);
    label.Object().SetActive(!text.empty());
}

bool IsForCrowns(const SaleConfig& package) {
    return package.resourceType == TagEnum::GEMS;
}

// What the age-up deal would cost without its discount, in the store's currency.
std::string UndiscountedPrice(const PromoConfig& deal) {
    const StoreItem& item = PurchaseMgr::GetItemDescription(deal.GetStoreId());
    // A discount of 100 would divide by zero below, one under 1 leaves nothing to strike through,
    // and a price of 0 or less gives nothing to compute from. The empty result hides the label.
    if (deal.discount < 1 || deal.discount >= PERCENT_SCALE || item.decimalPrice <= 0) return {};
    // Turns the reduced price back into the full one: 7.50 at a discount of 25 gives 7.50 * 100 /
    // 75 = 10.
    const double original = item.decimalPrice * PERCENT_SCALE / (PERCENT_SCALE - deal.discount);
    // Without the currency symbol the price is rounded to whole units, so 19.98 becomes 20. With
    // it the cents are kept: 19.98 is passed on as 1998, and rounding evens out floating-point
    // error.
    if (!GlobalVars::EnableAgeUpDealCurrencySymbol) return NumericFormatter::ToDelimitedString(std::round(original));
    return CashPurchase::FormatCents(std::llround(original * PERCENT_SCALE));
}

}  // namespace

std::optional<std::string> GetPackagePrice(const SaleConfig& package) {
    if (IsForCrowns(package)) {
        // While a crown payment is running the price counts as unknown, which puts the button of a
        // newly shown sale into its waiting state.
        if (SalePurchase::IsPayingCrowns()) return std::nullopt;
        return package.GetPriceText(true);
    }
    return CashPurchase::GetPrice(package.GetStoreId(), package.costAmount);
}

void OfferPriceController::Show(const OfferEntry& entry) {
    m_entry = entry;
    const auto sale = entry.Find();
    Object().SetActive(sale != nullptr);
    // Stays true until TryShowPrice finds a price, and is cleared at once if the sale can't be
    // found.
    m_isWaiting = sale != nullptr;
    if (!sale) return;
    buyButton->Object().SetActive(!sale->IsChargeUpSaleLocked());  // a locked sale shows its progress bar instead
    // Forgets the cooldown of the sale shown before, so ShowCooldown writes its text and calls
    // onCooldown anew for this one.
    m_lastCooldownSeconds = -1;
    ShowChargeUp(*sale);
    // The button starts out waiting and grey. If the price is known already, TryShowPrice below
    // replaces this within the same call.
    buyLabel->SetText(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    Util::GrayOutButton(buyButton);
    oldPriceLabel->Object().SetActive(false);
    percentOffSign->SetActive(false);
    chargeUpInfoLabel->Object().SetActive(false);
    const bool isLimited = sale->GetPurchaseLimitCount() > 0 && !sale->isEventPass && !sale->IsChargeUpEvent();
    // An age-up deal counts as having one left, without asking the player model. The number also
    // picks the text: 1 takes the singular, 3 the plural.
    const int32_t remaining = entry.IsAgeUpDeal() ? 1 : Main::pm()->GetSaleRemainingAmount(entry.hash);
    ShowPriceText(*buyRemainingLabel,
                  isLimited ? MiscMessageMgr::GetWithLoc(remaining == 1 ? "sale_event_purchase_limit_label_singular"
                                                                        : "sale_event_purchase_limit_label_plural",
                                                         remaining)
                            : "");
    // Recorded here and not in Refresh, so one showing reports the wait at most once, however many
    // frames it lasts.
    if (!TryShowPrice(*sale)) Analytics::GetEvent<PaymentEvent>(this).Step("saw_please_wait");
}

void OfferPriceController::Hide() {
    m_isWaiting = false;
    Object().SetActive(false);
}

void OfferPriceController::Refresh() {
    if (!Object().IsActiveSelf()) return;
    const auto sale = m_entry.Find();
    if (!sale) return;
    // The old price is looked at only after the price itself is there, because TryShowPrice sets
    // m_lacksOldPrice anew when it succeeds. It may come later than the price and is then retried
    // on its own.
    if (m_isWaiting)
        TryShowPrice(*sale);
    else if (m_lacksOldPrice)
        ShowOldPrice(*sale);
    if (sale->IsChargeUpEvent() && sale->IsChargeUpSaleType(ChargeUpType::FREQUENCY)) ShowCooldown(*sale);
}

bool OfferPriceController::TryShowPrice(const PromoConfig& sale) {
    const SaleConfig* package = sale.CurrentPackage();
    // No package gives an empty text, not a missing one, so the waiting ends instead of going on
    // with nothing to wait for.
    const auto price = package ? GetPackagePrice(*package) : std::string();
    m_isWaiting = !price;
    if (!price) return false;
    // Free takes both a cost of 0 and a store id of -1. A package with a store id shows the price
    // it was given, even if its cost is 0.
    buyLabel->SetText(package && package->costAmount == 0 && package->GetStoreId() == -1
                          ? MiscMessageMgr::GetWithLoc("action_free")
                          : *price);
    ShowOldPrice(sale);
    ShowHint(sale);
    // Closed purchasing stops sales for cash, while sales for other resources can still be bought.
    const bool isClosed = GlobalVars::purchasingUnavailable && sale.GetResourceType() == TagEnum::CASH;
    Util::EnableButton(buyButton, !sale.IsChargeUpSaleLocked() && !isClosed);
    // Called last, when this sale's own price and button are done.
    if (onPriceShown) onPriceShown();
    return true;
}

void OfferPriceController::ShowOldPrice(const PromoConfig& sale) {
    // An id of -1 means the sale names no original item. If it names one, that item's price is
    // used and the computed price of an age-up deal isn't considered.
    const int originalId = sale.GetOriginalPriceId();
    const bool isDeal = m_entry.IsAgeUpDeal() && GlobalVars::EnableAgeUpDealStrikeThru;
    const std::string old = originalId != -1 ? PurchaseMgr::GetItemDescription(originalId).formattedPrice
                            : isDeal         ? UndiscountedPrice(sale)
                                             : "";
    // The store hasn't told it yet.
    m_lacksOldPrice = old.empty() && (originalId != -1 || (isDeal && sale.discount > 0));
    ShowPriceText(*oldPriceLabel, old.empty() ? "" : "[s]" + old + "[/s]");
    // The sign is left out for sales with a charge-up config, whatever their discount.
    const bool showsPercent = sale.discount > 0 && !sale.chargeUpConfig;
    percentOffSign->SetActive(showsPercent);
    if (showsPercent) percentOffLabel->SetText(MiscMessageMgr::GetWithLoc("sale_event_discount_label", sale.discount));
}

// Shows how much buying this would charge up another sale.
void OfferPriceController::ShowHint(const PromoConfig& sale) {
    // The hint is for cash purchases while some sale can be charged up, but not on a charge-up
    // sale itself.
    const bool helps =
        sale.GetResourceType() == TagEnum::CASH && !sale.IsChargeUpEvent() && PromoConfig::HasChargeUpSale();
    ShowPriceText(*chargeUpInfoLabel,
                  helps ? MiscMessageMgr::GetWithLoc("charge_up_special_deal_title",
                                                     PromoConfig::DisplayChargeUpAmountForCost(sale.GetCostAmount()))
                        : "");
}

// --- how far it is charged up

void OfferPriceController::ShowChargeUp(const PromoConfig& sale) {
    chargeUpContainer->SetActive(sale.IsChargeUpEvent());
    if (!sale.IsChargeUpEvent()) return;
    // Relies on the check above: a charge-up event is expected to have its config.
    const ChargeUpConfig& charge = *sale.chargeUpConfig;
    const bool isLocked = charge.IsChargeUpSaleLocked(), countsPurchases = charge.typeOfSale == ChargeUpType::FREQUENCY;
    const float progress = charge.GetChargeUpPointsProgress();
    chargeUpProgressBar->Object().SetActive(isLocked);
    // Purchase-counting sales report progress in points, so 2 of 5 has to be divided to give 0.4.
    // For other types the value is a fraction already.
    chargeUpProgressBar->SetValue(countsPurchases ? progress / static_cast<float>(charge.pointsGoal) : progress);
    chargeUpCompleteLabel->SetText(MiscMessageMgr::GetWithLoc("charge_up_special_deal_unlock"));
    chargeUpCompleteLabel->Object().SetActive(!isLocked);
    chargeUpPercentLabel->Object().SetActive(isLocked);
    // Purchases read as "2/5". Otherwise the fraction becomes a whole percentage and the cast
    // drops the rest, so 0.456 shows as 45.
    chargeUpPercentLabel->SetText(
        countsPurchases ? fmt::format("{}/{}", charge.currentPoints, charge.pointsGoal)
                        : MiscMessageMgr::GetWithLoc("charge_up_progress",
                                                     static_cast<int>(progress * static_cast<float>(PERCENT_SCALE))));
    // Hidden for now; the next Refresh shows it through ShowCooldown if a cooldown is running.
    frequencyCooldownLabel->Object().SetActive(false);
    frequencyDividerGrid->SetActive(countsPurchases && isLocked);
    if (countsPurchases) AdjustFrequencyDividerGrid(charge.pointsGoal);
}

void OfferPriceController::ShowCooldown(const PromoConfig& sale) {
    const double left =
        sale.chargeUpConfig->GetChargeUpCooldownTimeRemaining(Main::GetUnwarpedTimeMilliseconds()) / 1000;
    // Once the sale is unlocked the cooldown no longer matters, even if time is left. While it is
    // locked, either the cooldown or the progress text shows, not both.
    const bool isWaiting = left > 0 && sale.IsChargeUpSaleLocked();
    frequencyCooldownLabel->Object().SetActive(isWaiting);
    chargeUpPercentLabel->Object().SetActive(!isWaiting && sale.IsChargeUpSaleLocked());
    const int64_t seconds = isWaiting ? static_cast<int64_t>(left) : -1;
    // Holds -1 whenever no cooldown runs. A negative old value therefore marks the start of one,
    // which writes the text at once and calls onCooldown a single time until the cooldown ends and
    // another begins.
    const int64_t last = std::exchange(m_lastCooldownSeconds, seconds);
    if (!isWaiting || (last >= 0 && !UIMarkup::HasTimeChangedEnoughToUpdateString(last, seconds))) return;
    frequencyCooldownLabel->SetText(UIMarkup::GetTimeString(left));
    if (last < 0 && onCooldown) onCooldown();
}

// One part of the bar for each purchase.
void OfferPriceController::AdjustFrequencyDividerGrid(int purchases) {
    // Parts are interchangeable, so a grid that already has the right number is kept: going from
    // one sale with a goal of 5 to another with 5 rebuilds nothing.
    if (frequencyDividerGrid->ChildCount() == purchases) return;
    Util::DestroyChildren(*frequencyDividerGrid, true);
    for (int i = 0; i < purchases; ++i) frequencyDivider->Clone(frequencyDividerGrid)->SetActive(true);
}

}  // namespace game
