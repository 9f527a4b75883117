#include "world/upgrades/windows/UpgradeOffer.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenManager.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/windows/UpgradeWinController.h"

namespace game {

std::string UpgradeOffer::PriceText(int amount, TagEnum resource, bool isEnough, bool isDiscounted) {
    const auto color = !isEnough ? UIMarkup::errorColor : isDiscounted ? UIMarkup::discountColor : UIMarkup::baseColor;
    return Extensions::Colorized(Util::AmountWithIcon(amount, resource), color);
}

std::string UpgradeOffer::WithClock(const std::string& time) {
    return std::string(UIMarkup::timeIcon) + time;
}

void UpgradeOffer::Count(const PlayerModel& player) {
    missing = amount - player.GetTotalStat(resource);
    available = CitizenManager::GetNumCitizensAvailable();
    resourceCrowns = resource == TagEnum::GEMS ? amount
                     : missing > 0             ? BuyoutCalculator::ConvertResourcesToGems(missing, resource)
                                               : 0;
    timeCrowns = BuyoutCalculator::ConvertTimeToGems(time, false);
}

void UpgradeOffer::Show(UpgradeWinController& window, const PlayerModel& player, bool displayOnly) const {
    const bool hasCitizenDiscount = HasCitizens() && citizens != undiscountedCitizens;
    const auto price = [this](bool isCheaper, bool takesFewer) {
        return PriceText(amount, resource, missing <= 0, isCheaper) + "  " +
               PriceText(citizens, TagEnum::BUILDERS, HasCitizens(), takesFewer);
    };
    window.reqLabel->Object().SetActive(false);
    window.upgradeLabel->SetText(price(false, false));
    window.costDiscountLabel->SetText(price(undiscounted != amount, hasCitizenDiscount));
    window.percentOffLabel->SetText(
        MiscMessageMgr::GetWithLoc("sale_event_discount_label", NumericFormatter::ToDelimitedString(percentOff)) + " " +
        UIMarkup::GetResourceTextIcon(resource));
    window.UpdateButtonLabels(percentOff > 0, hasCitizenDiscount, true);
    window.upgradeTimeLabel->SetText(WithClock(UIMarkup::GetTimeString(time)));
    window.instantLabel->SetText(
        resource == TagEnum::GEMS ? Util::AmountWithIcon(Crowns(), TagEnum::GEMS)
                                  : Util::GetCostButtonText(resource, ShownAmount(), TagEnum::GEMS, Crowns(), false));
    window.instantTimeLabel->SetText(WithClock(MiscMessageMgr::GetWithLoc("upgrade_instant_label")));
    window.upgradeButton->SetActive(true);
    window.claimButton->SetActive(false);
    window.useManualsButton->SetActive(false);
    window.instantButton->SetActive(timeCrowns > 0 && player.GetAge() > 1 && !displayOnly);
}

std::string UpgradeOffer::GetConfirmText() const {
    if (Crowns() < 1) return MiscMessageMgr::GetWithLoc("popup_finish_instant_body_free");
    if (resource == TagEnum::GEMS)
        return MiscMessageMgr::GetWithLoc("popup_finish_instant_body", NumericFormatter::ToDelimitedString(Crowns()),
                                          UIMarkup::GetResourceTextIcon(TagEnum::GEMS));
    return Util::GetInstantBuyoutConfirmText(resource, ShownAmount(), TagEnum::GEMS, Crowns());
}

}  // namespace game
