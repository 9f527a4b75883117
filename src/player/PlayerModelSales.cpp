/*
 * Carries out what follows a purchase: it moves the charge-up sales forward, records the purchase
 * in the server model, tells the conditional sales and may open the promotion window again for the
 * next step. The other methods pass on conditions and tell whether the current offers have been
 * seen.
 */
#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SalePurchase.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrOpenings.h"

// The effects of a purchased sale, and which offers the player has already seen.
namespace game {

// These come nearer with whatever is bought for real money.
void PlayerModel::AdvanceChargeUpSales(const std::string& hash) const {
    if (PromoConfig::GetChargeUpSales().empty()) return;
    // The first list that holds the hash decides. A listed sale with another price than cash ends
    // the search too, so the age-up deal below is tried only for hashes in neither list.
    for (const auto* sales : {&Main::gameConfig().saleConfigs, &Main::gameConfig().conditionalSaleConfigs}) {
        const auto* sale = sales->Find(hash);
        if (!sale) continue;
        if ((*sale)->GetResourceType() == TagEnum::CASH)
            PromoConfig::IncrementAllChargeUpSales((*sale)->GetCostAmount());
        return;
    }
    if (Main::pm() && Main::pm()->m_lastPurchasedAgeUpDeal == hash)
        PromoConfig::IncrementAllChargeUpSales(lastPurchasedAgeUpDealCost);
}

void PlayerModel::PurchasedSale(const std::string& hash, const PromoConfig* sale) {
    AdvanceChargeUpSales(hash);
    sm.PurchasedSale(hash);
    if (!sale) sale = PromoConfig::GetPurchasedSaleConfig(hash);
    // The purchase is already recorded by now; without a configuration only the follow-up is left
    // out.
    if (!sale) return;
    SalePurchase::TellConditionalSales(*this, *sale);
    const bool hasSteps = sale->NumSalePackages() >= 2;
    // The check of the conditional sales comes last, so it runs only when no rail is in the way.
    // If it returns true, the window stays closed.
    if (RailsMgr::IsEnabled() || !RailsMgr::RailId().empty() || CheckConditionalSaleStatus()) return;
    if (hasSteps && !WinMgr::IsActive(WindowId::mapEditorWin) && GetSaleRemainingAmount(hash) != 0)
        WinMgr::ShowPromoWin({.displaySaleHash = hash, .shouldSendAnalytics = true});
}

void PlayerModel::UpdateConditional(ConditionalID condition, int32_t amount, std::string_view extraData,
                                    bool checkSales) {
    ClientModel::UpdateConditional(condition, amount, extraData);
    // Comes after the update, so the check sees the new amount.
    if (checkSales) CheckConditionalSaleStatus();
}

bool PlayerModel::HasSeenAllTreasurePassSales() const {
    // A pass with a daily login bonus counts as seen. With no passes configured the answer is
    // true.
    for (const auto& [id, offer] : Main::gameConfig().treasurePassEventConfigs)
        if (!HasSeenTreasurePassId(id) && !sm.HasDailyLoginBonus(id)) return false;
    return true;
}

bool PlayerModel::HasSeenCurrentTravelingMerchant() const {
    return !GlobalVars::TravelingMerchantIsActive ||
           LastTravelingMerchantHashSeen() == GlobalVars::TravelingMerchantHash;
}

}  // namespace game
