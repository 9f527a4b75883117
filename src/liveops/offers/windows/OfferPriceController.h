#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"
#include "liveops/offers/OfferEntry.h"

namespace game {

struct PromoConfig;
struct SaleConfig;

// None while it has to wait.
std::optional<std::string> GetPackagePrice(const SaleConfig& package);

// The price of the sale that is shown, its button, and how far purchases have charged it up. While the store can't tell
// a price, or crowns are under way, the player is asked to wait. The template part is `offerPrice`
// (data/ui/offers/offerParts.ui).
class OfferPriceController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::Button> buyButton{this, "buyButton"};
    Text buyLabel{this, "buyLabel"}, buyRemainingLabel{this, "buyRemainingLabel"};
    Text oldPriceLabel{this, "oldPriceLabel"}, percentOffLabel{this, "percentOffLabel"};
    Part percentOffSign{this, "percentOffSign"}, chargeUpContainer{this, "chargeUpContainer"};
    engine::Bound<engine::ProgressBar> chargeUpProgressBar{this, "chargeUpProgressBar"};
    Text chargeUpPercentLabel{this, "chargeUpPercentLabel"}, chargeUpCompleteLabel{this, "chargeUpCompleteLabel"};
    Text frequencyCooldownLabel{this, "frequencyCooldownLabel"}, chargeUpInfoLabel{this, "chargeUpInfoLabel"};
    Part frequencyDividerGrid{this, "frequencyDividerGrid"}, frequencyDivider{this, "frequencyDivider"};

    std::function<void()> onPriceShown;  // the prices of the sale's later steps can be shown as well
    std::function<void()> onCooldown;    // a purchase wouldn't count now

    void Show(const OfferEntry& sale);
    void Hide();
    void Refresh();  // each frame

  private:
    void ShowChargeUp(const PromoConfig& sale);
    void ShowCooldown(const PromoConfig& sale);
    void AdjustFrequencyDividerGrid(int purchases);
    bool TryShowPrice(const PromoConfig& sale);  // false: it has to wait
    void ShowOldPrice(const PromoConfig& sale);
    void ShowHint(const PromoConfig& sale);

    OfferEntry m_entry;
    bool m_isWaiting = false, m_lacksOldPrice = false;
    int64_t m_lastCooldownSeconds = -1;
};

}  // namespace game
