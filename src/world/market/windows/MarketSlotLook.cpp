/*
 * Switches a card's widgets between the enabled and the disabled look and fills its sale, best
 * value and charge-up badges. SetEnabled stores m_enabled, which the label, sale and ribbon
 * methods read, so it has to run before them. CheckForSale in turn leaves m_isOnSale for
 * UpdateBestValueLabel. UpdateTimeUI works the other way round: it starts a whole refresh once a
 * disabled video card may be used again.
 */
#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "config/settings/VideoSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/CrownSaleInfoConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/rules/UtilCosts.h"

// How a card looks, and its badges.
namespace game {

void MarketSlotController::SetEnabled(bool enabled) {
    // God mode overrules whatever IsAvailable has found.
    m_enabled = enabled || Main::GodMode();
    constexpr engine::Color DEAD{0.8f, 0.8f, 0.8f, 0.5f};
    const bool isOffer = IsOfferWall() || IsWatchVideo();
    backSprite->SetSpriteName(m_enabled ? "buildingBackground" : "buildingBackgroundDEAD");
    frontSprite->SetColor(m_enabled ? engine::Color{} : DEAD);
    titleLabel->SetColor(titleLabel->GetColor().WithAlpha(m_enabled ? 1 : 0.7f));
    // While purchasing is unavailable, IsAvailable refuses cash cards and their button is hidden,
    // so the dead sprite matters for a card that is enabled all the same, as in god mode.
    const bool isDeadButton = m_costType == TagEnum::CASH && GlobalVars::purchasingUnavailable;
    buttonSprite->SetSpriteName(isDeadButton ? "ButtonDEAD" : "ButtonGreen");
    // Offer wall and video cards have the blue button instead, which ToggleNoVideosText switches.
    buttonSprite->Object().SetActive(m_enabled && !isOffer);
    unlockMoreLabel->Object().SetActive(!m_enabled);
}

void MarketSlotController::ToggleNoOfferText() {
    ToggleNoVideosText();
    Extensions::TrySetText(offerwallLabel, MiscMessageMgr::GetWithLoc("no_offers_available"));
}

// The blue button and the label exclude each other: the label takes over as soon as the card is
// disabled.
void MarketSlotController::ToggleNoVideosText() {
    Util::SetActive(blueButtonSprite.Get(), m_enabled);
    Util::SetActive(offerwallLabel.Get(), !m_enabled);
}

// Shows how long the player has to wait for more videos.
void MarketSlotController::UpdateTimeUI() {
    if (!offerwallLabel || !IsWatchVideo() || !GlobalVars::EnableVideoRewardsDaily || !Main::pm()) return;
    // m_enabled still holds the result of the last refresh. UpdateUI brings it up to date, so this
    // doesn't repeat on the next call.
    if (!m_enabled && CheckWatchVideoRequirements()) UpdateUI();  // a new day has begun
    if (Main::pm()->CanWatchVideos()) return;
    const double wait = Main::pm()->GetDailyVideoResetTime() - Main::getUnwarpedTime();
    offerwallLabel->SetText(MiscMessageMgr::GetWithLoc("video_ad_time_remaining", UIMarkup::GetTimeString(wait)));
}

void MarketSlotController::CheckForSale() {
    if (!saleSprite || !saleText) return;
    const CrownSaleInfoConfig* sale = Main::gameConfig().crownSaleInfoConfig.get();
    // A null pointer means that there is no sale or that it leaves this package out.
    const int32_t* percent = sale && sale->CanSeeCrownInfoSale() ? sale->crownSaleInfo.Find(m_type) : nullptr;
    m_isOnSale = percent != nullptr;
    const bool isShown = m_isOnSale && m_enabled && m_marketItem;
    saleSprite->Object().SetActive(isShown);
    saleText->Object().SetActive(isShown);
    if (!isShown) return;
    const int64_t crowns = m_marketItem->GetResourceAmount();
    Extensions::TrySetText(salePercentLabel, "+" + NumericFormatter::ToPercentString(*percent));
    // Replaces the amount that ShowPackage wrote, so this must run after it. With 500 crowns and
    // 20 percent, timeLabel shows +600 and saleText the usual +500. The division drops fractions:
    // 55 crowns at 10 percent give 60.
    timeLabel->SetText("+" + Util::AmountWithIcon(crowns + *percent * crowns / 100, TagEnum::GEMS));
    saleText->SetText("+" + NumericFormatter::ToDelimitedString(crowns));
}

// How far buying the package charges the chest of the charge-up sale.
void MarketSlotController::UpdateEventButton() {
    if (!chargeUpInfoLabel) return;
    const bool isShown = m_costType == TagEnum::CASH && PromoConfig::HasChargeUpSale();
    chargeUpInfoLabel->Object().SetActive(isShown);
    if (isShown)
        chargeUpInfoLabel->SetText(
            MiscMessageMgr::GetWithLoc("market_charge_up", PromoConfig::DisplayChargeUpAmountForCost(m_costAmount)));
}

void MarketSlotController::UpdateBestValueLabel() {
    if (!bestValueLabel || !bestValueRibbon || !m_enabled) return;
    std::string text;
    // The first match wins: a package on sale shows the sale even if it is also the best value.
    if (m_isOnSale)
        text = MiscMessageMgr::GetWithLoc("market_on_sale");
    else if (m_type == GlobalVars::CrownPackageBestValue)
        text = MiscMessageMgr::GetWithLoc("market_best_value");
    else if (m_type == GlobalVars::CrownPackageMostPopular)
        text = MiscMessageMgr::GetWithLoc("market_most_popular");
    else if (IsOfferWall() && GlobalVars::Enable2XEvent)
        text = MiscMessageMgr::GetWithLoc("event_x", 2);
    bestValueLabel->SetText(text);
    bestValueRibbon->SetActive(!text.empty());
}

}  // namespace game
