#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "liveops/offers/ChargeUpConfig.h"
#include "liveops/offers/SaleConfig.h"

namespace game {

struct BXmlNode;
struct ConditionalTemplateConfig;

// The server sends the numbers.
enum class PopupCategory : int32_t {
    CONFIG,
    INFO,
    RELEASE_NOTES,
    SALE_TARGETED,
    SALE_DAILY,
    SALE_ONE_OFF,
    EMERGENCY,
    AGE_UP_DEAL
};

// What a promotion suggests to do next.
enum class SuggestedType : int32_t {
    Upgrade,
    Blessing,
    Tech,
    Merc,
    Treasure,
    Coalition,
    Wonder,
    Nation,
    Mastery,
    None
};

// Everything that is offered for a while: an announcement, a sale with one package or with several that are bought in
// their order, the deal that goes with a new age, the pass of a live event. The game's configuration holds those that
// there are now, by their hashes; each sync may put new records in the place of old ones. So whoever acts later keeps
// the shared pointer, or a copy.
//
// The readers of the server's records return null, logged, for one that makes no sense.
struct PromoConfig {
    std::string saleId;  // the offer's own id, not its hash
    PopupCategory category{};
    int32_t priority = 0;                                         // within its category; the lowest comes first
    DateTime startDate = MIN_DATE_TIME, endDate = MIN_DATE_TIME;  // a conditional sale has no end before it begins
    int32_t targetDuration = 0;                                   // seconds, once it has begun

    // --- what its window shows
    std::string title, description, h1Title, h2Subtitle;
    std::string moreInfoTitle, moreInfoBody, battleTipTitle, battleTipBody;
    std::string splashURL, iconURL, slotSprite;
    int64_t bundleSize = 0;  // bytes of its picture
    std::string linkURL, linkName;
    bool showLinkButton = false, showDates = false, showVIPCollection = false;
    std::string configEventId;
    std::vector<std::pair<std::string, SuggestedType>> recommendations;
    bool showRecommended = false;

    // --- what it sells
    std::vector<SaleConfig> packages;
    int32_t curSaleIdx = 0;  // the package on offer
    std::optional<ChargeUpConfig> chargeUpConfig;
    bool isEventPass = false;
    std::shared_ptr<const ConditionalTemplateConfig> conditionalTemplate;  // whose looks a conditional sale borrows
    std::optional<int32_t> eventTargetAge;  // only of the rewards for each new age: the age in which they are sold
    int32_t discount = 0, iconAge = 0;      // of the age-up deal: percent off, and the age whose picture the HUD shows

    // --- readers (PromoConfigReaders.cpp)
    static std::shared_ptr<PromoConfig> GetByXml(const BXmlNode& node);
    static std::shared_ptr<PromoConfig> GetByServer(const JsonValue& record);
    // Also updates the sale's conditions in the player's ConditionalInfo.
    static std::shared_ptr<PromoConfig> GetConditionalSaleByServer(const JsonValue& record, const std::string& hash);
    static std::shared_ptr<PromoConfig> GetAgeUpDealByServer(const JsonValue& record);
    static std::shared_ptr<PromoConfig> GetSupplyDropFromServer(const JsonValue& record);
    static std::shared_ptr<PromoConfig> GetAdvancementRewardsFromServer(const JsonValue& record);
    static SuggestedType ClassifySuggestion(const std::string& item);

    // --- the offer
    bool IsRunning() const;
    double GetSecondsLeft() const;
    bool IsAdvancementRewards() const { return eventTargetAge.has_value(); }
    std::string GetTitle() const;
    const std::string& GetSaleSubtitle() const;
    const std::string& GetSplashURL() const;
    const std::string& GetSlotSprite() const;
    std::string GetDateRange() const;  // empty unless it is to be shown

    // --- the package on offer. Promotions without a package return neutral values.
    const SaleConfig* CurrentPackage() const;
    int32_t NumSalePackages() const { return static_cast<int32_t>(packages.size()); }
    int32_t GetPurchaseLimitCount() const;  // below 1: none
    int32_t GetCostAmount() const;
    TagEnum GetResourceType() const;
    std::string GetPackageId() const;
    std::string GetPackageHash() const;
    int32_t GetPackageSaleId() const;
    std::string GetToken() const;
    int GetStoreId() const;
    int GetOriginalPriceId() const;
    std::span<const SaleConfig> GetRemainingSaleConfigs() const;  // with the present one
    std::string GetPurchasedSaleId() const;                       // under which its purchase is known
    int32_t GetNextSale() const;                                  // of several packages: the one after this; else -1
    std::string GetNextSaleName() const;
    void IncrementSale();

    // --- what that package holds
    std::string GetFeaturedTag(bool first) const;
    std::optional<SaleItem> GetFeaturedItem(bool first) const;
    std::vector<SaleItem> GetSaleItems() const;  // without those that are featured
    const std::vector<SaleItem>& GetAllSaleItems() const;

    // --- sales that are charged up by other purchases (PromoConfigChargeUp.cpp)
    bool IsChargeUpEvent() const { return chargeUpConfig && chargeUpConfig->pointsGoal > 0; }
    bool IsChargeUpSaleType(ChargeUpType type) const { return chargeUpConfig && chargeUpConfig->typeOfSale == type; }
    bool IsChargeUpSaleLocked() const { return chargeUpConfig && chargeUpConfig->IsChargeUpSaleLocked(); }
    float GetChargeUpPointsProgress() const;
    std::string DEBUG_GetChargeStat() const;
    static std::vector<const PromoConfig*> GetChargeUpSales();  // those that purchases still charge
    static const PromoConfig* GetChargeUpSaleByType(ChargeUpType type);
    static PromoConfig* GetChargeUpSaleByEventID(std::string_view id);
    static bool HasChargeUpSale() { return GetChargeUpSaleByType(ChargeUpType::PERCENT) != nullptr; }
    static int32_t DisplayChargeUpAmountForCost(int32_t cents);  // percent, of the first sale that counts cents
    static void IncrementAllChargeUpSales(int32_t cents);        // after each purchase for real money

    // --- all offers, by hash (PromoConfigRegistry.cpp). The order of the window's categories sorts them.
    using Order = std::vector<PopupCategory>;
    static constexpr std::array DEFAULT_ORDER = {PopupCategory::EMERGENCY,    PopupCategory::AGE_UP_DEAL,
                                                 PopupCategory::SALE_ONE_OFF, PopupCategory::SALE_TARGETED,
                                                 PopupCategory::SALE_DAILY,   PopupCategory::CONFIG,
                                                 PopupCategory::INFO,         PopupCategory::RELEASE_NOTES};
    static void SetWindowOrder(Order order);
    static const Order& GetWindowOrder();  // DEFAULT_ORDER until the server sends another
    // By the category's place, then the priority. One that the order lacks comes first.
    static std::pair<int32_t, int32_t> GetPlace(const PromoConfig& offer);
    static void SetHashLists();
    static void SortHashes();
    static const std::vector<std::string>& GetSortedSaleHashes();  // sales and conditional sales
    static const std::vector<std::string>& GetSortedPromoHashes();
    static std::string GetFirstPromoHash();
    static std::shared_ptr<PromoConfig> FindSale(const std::string& hash);   // of either sort; null: none
    static std::shared_ptr<PromoConfig> FindOffer(const std::string& hash);  // also a promotion, or the age-up deal
    static bool IsSaleActive(const std::string& hash);
    static bool CanBuySale(const std::string& hash);  // the player hasn't reached its limit
    static int32_t GetSalePurchaseLimit(const std::string& hash);
    static std::string GetHiPriSaleHash();  // the first that runs and can be bought
    static std::shared_ptr<PromoConfig> GetHiPriSaleConfig() { return FindSale(GetHiPriSaleHash()); }
    static DateTime GetEndDate(const std::string& hash);  // now, for an unknown one
    static const PromoConfig* GetPurchasedSaleConfig(const std::string& hash) { return FindSale(hash).get(); }

    // Returns whether the offer with this id is running. If the id is unknown, `hash` is set to that of the first sale.
    static bool HasPopupHash(std::string_view id, bool& isSale, std::string& hash);
    static bool HasSale(std::string_view id);
    static bool HasPackage(std::string_view packageId);
    static std::string GetPackageIdByHash(std::string_view packageHash);
    static std::string GetCurrentPackageIdByTargetId(std::string_view packageId);  // of the sale that has this package

    // --- the deal that goes with a new age (AgeUpDeal.cpp)
    static bool IsAgeUpDealActive();
    static bool CanBeginAgeUpDeal();                                   // there is one, and it doesn't run yet
    static void BeginAgeUpDeal(const std::function<void()>& onClose);  // shows it, too
    static void ShowAgeUpDeal();
    static std::string GetAgeUpDealTitle();
    static bool IsBuildingInAgeUpDeal(TagEnum building);  // or an item that raises it
};

}  // namespace game
