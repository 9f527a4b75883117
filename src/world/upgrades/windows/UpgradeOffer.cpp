/*
 * Holds the price of a timed job and writes it onto the upgrade window. The caller fills in
 * resource, amount, time and citizens; Count then adds what this player lacks. Show must come
 * after Count, since its colours depend on the missing amount and on the available citizens.
 */
#include "world/upgrades/windows/UpgradeOffer.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenManager.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/windows/UpgradeWinController.h"

namespace game {

std::string UpgradeOffer::PriceText(int amount, TagEnum resource, bool isEnough, bool isDiscounted) {
    // Lack of means wins over a discount: a reduced price that the player can't pay still gets the
    // error colour.
    const auto color = !isEnough ? UIMarkup::errorColor : isDiscounted ? UIMarkup::discountColor : UIMarkup::baseColor;
    return Extensions::Colorized(Util::AmountWithIcon(amount, resource), color);
}

std::string UpgradeOffer::WithClock(const std::string& time) {
    return std::string(UIMarkup::timeIcon) + time;
}

void UpgradeOffer::Count(const PlayerModel& player, bool freeUnderFive) {
    // Assigns the base part alone, so the citizens, discounts and time set by the caller stay as
    // they are.
    CrownPrice::operator=(For(player, resource, amount, time, freeUnderFive));
    available = CitizenManager::GetNumCitizensAvailable();
}

void UpgradeOffer::Show(UpgradeWinController& window, const PlayerModel& player, bool displayOnly) const {
    const bool hasCitizenDiscount = HasCitizens() && citizens != undiscountedCitizens;
    const auto price = [this](bool isCheaper, bool takesFewer) {
        return PriceText(amount, resource, missing <= 0, isCheaper) + "  " +
               PriceText(citizens, TagEnum::BUILDERS, HasCitizens(), takesFewer);
    };
    window.reqLabel->Object().SetActive(false);
    // Both labels carry the same amounts and differ in colour; UpdateButtonLabels then decides
    // which of them is seen.
    window.upgradeLabel->SetText(price(false, false));
    window.costDiscountLabel->SetText(price(undiscounted != amount, hasCitizenDiscount));
    window.percentOffLabel->SetText(
        MiscMessageMgr::GetWithLoc("sale_event_discount_label", NumericFormatter::ToDelimitedString(percentOff)) + " " +
        UIMarkup::GetResourceTextIcon(resource));
    // With 20 percent off, 20 of them VIP, no cost discount is announced; with 30 and 20 it is.
    window.UpdateButtonLabels(percentOff > vipPercentOff, hasCitizenDiscount, true);
    window.upgradeTimeLabel->SetText(WithClock(UIMarkup::GetTimeString(time)));
    window.instantLabel->SetText(GetButtonText());
    window.instantTimeLabel->SetText(WithClock(MiscMessageMgr::GetWithLoc("upgrade_instant_label")));
    window.upgradeButton->SetActive(true);
    window.claimButton->SetActive(false);
    window.useManualsButton->SetActive(false);
    window.instantButton->SetActive(timeCrowns > 0 && player.GetAge() > 1 && !displayOnly);
}

}  // namespace game
