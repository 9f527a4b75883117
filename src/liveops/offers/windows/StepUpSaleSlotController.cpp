/*
 * Fills one step of a sale: its number, purchase limit, featured item and the grid of other items.
 * Init sets every part whether it is shown or hidden, so a slot can be filled again. The price
 * comes separately, through UpdatePrice.
 */
#include "liveops/offers/windows/StepUpSaleSlotController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/SaleConfig.h"
#include "liveops/offers/windows/OfferItems.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const engine::TemplateComponent<StepUpSaleSlotController> s_stepUpSaleSlot("StepUpSaleSlotController");

}  // namespace

void StepUpSaleSlotController::Init(const SaleConfig& package, int tier, int tierCount, bool isLocked,
                                    const engine::SceneObject& itemSlot) {
    constexpr engine::Color LOCKED{0.5f, 0.5f, 0.5f, 1};
    // A copy, as the list is handed on for the featured item to be picked and the config must stay
    // unchanged.
    std::vector<SaleItem> items = package.saleItems;
    const auto featured = Util::GetFeaturedItem(items, package.GetFeaturedTag(true));
    tierTitleLabel->SetText(MiscMessageMgr::GetWithLoc("step_up_sale_tier"));
    tierNumberLabel->SetText(std::to_string(tier));
    // A limit of -1 means unlimited; a limit of 3 puts the 3 into the text.
    limitLabel->SetText(package.purchaseLimitCount == -1
                            ? MiscMessageMgr::GetWithLoc("step_up_sale_unlimited")
                            : MiscMessageMgr::GetWithLoc("step_up_sale_limit", package.purchaseLimitCount));
    priceLabel->SetText(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    andLabel->SetText(MiscMessageMgr::GetWithLoc("step_up_sale_and"));
    // The word joins the featured item to the others, so it needs both.
    andLabel->Object().SetActive(featured && !items.empty());
    lockSprite->SetActive(isLocked);
    // With three steps, this shows on step 3 and not on 1 or 2.
    specialGradContainer->SetActive(tier == tierCount);
    featuredItem->Object().SetActive(featured.has_value());
    if (featured) featuredItem->Init(*featured, package);
    featuredItem->SetTint(isLocked ? LOCKED : engine::Color());
    itemGrid->SetActive(!items.empty());
    ShowOfferItems(*itemGrid, itemSlot, items, false);
}

}  // namespace game
