#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "engine/Pending.h"

namespace game {

// A promotion or a sale, and the deal that goes with a new age.
struct PromoConfig {
    DateTime startDate = MIN_DATE_TIME, endDate = MIN_DATE_TIME;  // a conditional sale has no end before it begins
    int32_t targetDuration = 0;                                   // seconds, of a conditional sale
    std::string configEventId;
    int64_t bundleSize = 0;  // bytes of its picture

    bool IsRunning() const;

    // Of the package that is on offer now. A promotion without one sells nothing.
    PENDING("promotions: their records, with their packages, as the server sends them");
    int32_t NumSalePackages() const { return 0; }
    int32_t GetPurchaseLimitCount() const { return 0; }  // below 1: none
    int32_t GetCostAmount() const { return 0; }
    TagEnum GetResourceType() const { return TagEnum::CASH; }
    std::string GetPackageId() const { return {}; }
    std::string GetPackageHash() const { return {}; }
    std::string GetPurchasedSaleId() const { return {}; }
    std::string GetSplashURL() const { return {}; }
    int32_t GetNextSale() const { return -1; }  // of the packages: what can be bought after this one
    std::string GetNextSaleName() const { return {}; }
    void IncrementSale() const {}

    int32_t category = 0, priority = 0, iconAge = 0;
    std::string iconURL;
    double GetSecondsLeft() const { return 0; }
    bool IsChargeUpEvent() const { return false; }
    bool IsChargeUpSaleLocked() const { return false; }
    static std::string GetHiPriSaleHash() { return {}; }
    static std::string GetFirstPromoHash() { return {}; }
    static std::shared_ptr<PromoConfig> GetHiPriSaleConfig() { return nullptr; }

    static const PromoConfig* GetPurchasedSaleConfig(std::string_view) { return nullptr; }  // by the sale's hash
    static std::vector<const PromoConfig*> GetChargeUpSales() { return {}; }
    static std::vector<std::string> GetSortedSaleHashes() { return {}; }  // in the order in which they are shown
    static std::string GetCurrentPackageIdByTargetId(std::string_view) { return {}; }
    static bool IsAgeUpDealActive() { return false; }
    static bool CanBeginAgeUpDeal() { return false; }            // there is one, and it doesn't run yet
    static void BeginAgeUpDeal(const std::function<void()>&) {}  // shows it; the action runs when it is closed
    static void ShowAgeUpDeal() {}
    static std::string GetAgeUpDealTitle() { return {}; }
    static bool HasChargeUpSale() { return false; }  // one that adds crowns to packages by what was spent
    static std::string DisplayChargeUpAmountForCost(int32_t) { return {}; }
    static void IncrementAllChargeUpSales(int32_t) {}  // what was spent in real money, in cents
    static bool IsBuildingInAgeUpDeal(TagEnum) { return false; }
};

}  // namespace game
