/*
 * Finds the sales that purchases are charging and passes each purchase on to them. IsCharging
 * decides which sales count, and the lookups and the increment rest on it. The points live in each
 * sale's ChargeUpConfig inside the game's configuration, so IncrementAllChargeUpSales changes the
 * shared records themselves.
 */
#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextFormat.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "ui/popups/GlobalMessage.h"

// Sales that open once the player has spent enough elsewhere.
namespace game {
namespace {

// A sale without a limit is never charged.
bool IsCharging(const std::string& hash, const PromoConfig& sale) {
    // IsChargeUpEvent comes first and proves that chargeUpConfig is set, which the code that
    // dereferences it for these sales relies on.
    return sale.IsChargeUpEvent() && sale.IsRunning() && sale.GetPurchaseLimitCount() > 0 &&
           Main::pm()->GetSaleRemainingAmount(hash) > 0;
}

template <class Match>
PromoConfig* FindCharging(Match match) {
    // Returns the first match in the map's order. The configuration owns the sale, so the bare
    // pointer must not be kept across a sync that may replace it.
    for (const auto& [hash, sale] : Main::gameConfig().saleConfigs)
        if (match(*sale) && IsCharging(hash, *sale)) return sale.get();
    return nullptr;
}

}  // namespace

float PromoConfig::GetChargeUpPointsProgress() const {
    return IsChargeUpEvent() ? chargeUpConfig->GetChargeUpPointsProgress() : 0;
}

std::string PromoConfig::DEBUG_GetChargeStat() const {
    if (!chargeUpConfig) return "No charge up";
    return TextFormat::Format("Charge Up stat: currentPoints[{0}], mod[{1}], pointsGoal[{2}], chargeUpType[{3}]",
                              chargeUpConfig->currentPoints, chargeUpConfig->mod, chargeUpConfig->pointsGoal,
                              chargeUpConfig->typeOfSale == ChargeUpType::PERCENT ? "PERCENT" : "FREQUENCY");
}

std::vector<const PromoConfig*> PromoConfig::GetChargeUpSales() {
    std::vector<const PromoConfig*> charging;
    for (const auto& [hash, sale] : Main::gameConfig().saleConfigs)
        if (IsCharging(hash, *sale)) charging.push_back(sale.get());
    return charging;
}

const PromoConfig* PromoConfig::GetChargeUpSaleByType(ChargeUpType type) {
    return FindCharging([type](const PromoConfig& sale) {
        return sale.IsChargeUpSaleType(type) && sale.IsChargeUpSaleLocked();  // a full one takes no more
    });
}

PromoConfig* PromoConfig::GetChargeUpSaleByEventID(std::string_view id) {
    // Unlike the search by type, this also finds a sale that is already full, as long as it runs
    // and can still be bought.
    return FindCharging([id](const PromoConfig& sale) { return sale.saleId == id; });
}

int32_t PromoConfig::DisplayChargeUpAmountForCost(int32_t cents) {
    const PromoConfig* sale = GetChargeUpSaleByType(ChargeUpType::PERCENT);
    return sale ? sale->chargeUpConfig->DisplayChargeUpAmountForCost(cents) : 0;
}

void PromoConfig::IncrementAllChargeUpSales(int32_t cents) {
    for (const auto& [hash, sale] : Main::gameConfig().saleConfigs) {
        if (!IsCharging(hash, *sale)) continue;
        ChargeUpConfig& charge = *sale->chargeUpConfig;
        // Sales by PERCENT take their points without a message. For FREQUENCY, the player is told
        // only if the purchase was counted.
        if (!charge.IncrementChargeUpPoints(cents, Main::GetUnwarpedTimeMilliseconds()) ||
            charge.typeOfSale != ChargeUpType::FREQUENCY)
            continue;
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("charge_up_frequency_contribution", charge.currentPoints, charge.pointsGoal),
            true);
        // Checked after the points were added, so the purchase that opens the sale shows both
        // messages: the progress and the completion.
        if (!charge.IsChargeUpSaleLocked())
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("charge_up_frequency_complete", sale->GetTitle()));
    }
}

}  // namespace game
