/*
 * Shows the charge-up label for a price in cents while a charge-up sale exists, and hides it
 * otherwise.
 */
#include "liveops/offers/windows/SaleSurfaceBannerController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "engine/ui/Label.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/PromoConfig.h"

namespace game {
namespace {

const engine::TemplateComponent<SaleSurfaceBannerController> s_saleSurfaceBanner("SaleSurfaceBannerController");

}  // namespace

void SaleSurfaceBannerController::UpdateUI(int32_t cents) {
    const bool helps = PromoConfig::HasChargeUpSale();
    Object().SetActive(helps);
    // The amount is worked out only when there is a sale to charge, so a hidden label keeps its
    // former text.
    if (helps)
        Object().GetComponent<engine::Label>()->SetText(MiscMessageMgr::GetWithLoc(
            "charge_up_special_deal_title", PromoConfig::DisplayChargeUpAmountForCost(cents)));
}

}  // namespace game
