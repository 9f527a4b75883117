/*
 * Answers questions about an offer from its own fields, from the package at curSaleIdx and, for a
 * conditional sale, from the template whose looks it borrows. The getters for the package go
 * through CurrentPackage, so an index outside the list gives neutral values instead of a bad
 * access. IncrementSale moves that index, and with it what these getters return.
 */
#include "liveops/offers/PromoConfig.h"

#include <fmt/format.h>

#include "app/Main.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/offers/ConditionalTemplateConfig.h"
#include "world/rules/UtilItemKinds.h"

// One offer: what it shows, and the package that it sells now.
namespace game {
namespace {

std::string HourOf(const DateTime& date) {
    const std::chrono::hh_mm_ss time(date - std::chrono::floor<std::chrono::days>(date));
    return fmt::format("{:02}:{:02}", time.hours().count(), time.minutes().count());
}

std::string DayOf(const DateTime& date) {
    const std::chrono::year_month_day day(std::chrono::floor<std::chrono::days>(date));
    const std::string language = LocMgr::GetCurrentLanguage();
    // The arguments are day, month and two-digit year, and the numbered places put them in order.
    // 7 March 2025 becomes 07.03.25 for de-de, 07/03/25 for es-latm and 03/07/25 for the rest.
    const char* format = language == "de-de"     ? "{0:02}.{1:02}.{2:02}"
                         : language == "es-latm" ? "{0:02}/{1:02}/{2:02}"
                                                 : "{1:02}/{0:02}/{2:02}";
    return fmt::format(fmt::runtime(format), static_cast<unsigned>(day.day()), static_cast<unsigned>(day.month()),
                       static_cast<int>(day.year()) % 100);
}

}  // namespace

bool PromoConfig::IsRunning() const {
    // Only the end counts here. An offer that was given no end keeps MIN_DATE_TIME and so isn't
    // running.
    return endDate > Main::GetUnwarpedDateTime();
}

double PromoConfig::GetSecondsLeft() const {
    // Negative once the offer has ended.
    return std::chrono::duration<double>(endDate - Main::GetUnwarpedDateTime()).count();
}

std::string PromoConfig::GetTitle() const {
    const SaleConfig* package = CurrentPackage();
    // In a series each package has its own name, which goes before the template's title. A single
    // package's saleName isn't used.
    if (package && NumSalePackages() > 1) return package->saleName;
    return conditionalTemplate ? conditionalTemplate->GetTitle() : title;
}

const std::string& PromoConfig::GetSaleSubtitle() const {
    const SaleConfig* package = CurrentPackage();
    return package && NumSalePackages() > 1 ? package->subtitle : description;
}

const std::string& PromoConfig::GetSplashURL() const {
    return conditionalTemplate ? conditionalTemplate->splashURL : splashURL;
}

const std::string& PromoConfig::GetSlotSprite() const {
    return conditionalTemplate ? conditionalTemplate->slotSprite : slotSprite;
}

std::string PromoConfig::GetDateRange() const {
    if (!showDates) return {};
    return MiscMessageMgr::GetWithLoc("utc_date_range", HourOf(startDate), DayOf(startDate), HourOf(endDate),
                                      DayOf(endDate));
}

// --- the package on offer

const SaleConfig* PromoConfig::CurrentPackage() const {
    // The index can come straight from the server's record, so both bounds are checked before the
    // cast: -1 would otherwise become a huge size_t.
    return curSaleIdx >= 0 && curSaleIdx < NumSalePackages() ? &packages[static_cast<size_t>(curSaleIdx)] : nullptr;
}

int32_t PromoConfig::GetPurchaseLimitCount() const {
    // A conditional sale can be bought once, whatever its package says.
    if (conditionalTemplate) return 1;
    const SaleConfig* package = CurrentPackage();
    return package ? package->purchaseLimitCount : 0;
}

int32_t PromoConfig::GetCostAmount() const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->costAmount : 0;
}

TagEnum PromoConfig::GetResourceType() const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->resourceType : TagEnum::CASH;
}

std::string PromoConfig::GetPackageId() const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->packageId : std::string();
}

std::string PromoConfig::GetPackageHash() const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->packageHash : std::string();
}

int32_t PromoConfig::GetPackageSaleId() const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->packageSaleId : -1;
}

std::string PromoConfig::GetToken() const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->GetToken() : std::string();
}

int PromoConfig::GetStoreId() const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->GetStoreId() : -1;
}

int PromoConfig::GetOriginalPriceId() const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->GetOriginalPriceId() : -1;
}

std::span<const SaleConfig> PromoConfig::GetRemainingSaleConfigs() const {
    // Goes by place in the list, not by nextSale. The span points into packages, so it must not
    // outlive a change to them.
    return CurrentPackage() ? std::span(packages).subspan(static_cast<size_t>(curSaleIdx))
                            : std::span<const SaleConfig>();
}

std::string PromoConfig::GetPurchasedSaleId() const {
    // In a series this is the present package's id, so it changes with IncrementSale; read it
    // before moving on if the purchase just made is meant.
    return NumSalePackages() < 2 ? saleId : GetPackageId();
}

int32_t PromoConfig::GetNextSale() const {
    const SaleConfig* package = CurrentPackage();
    return package && NumSalePackages() > 1 ? package->nextSale : -1;
}

std::string PromoConfig::GetNextSaleName() const {
    const int32_t next = GetNextSale();
    return next >= 0 && next < NumSalePackages() ? packages[static_cast<size_t>(next)].saleName : std::string();
}

void PromoConfig::IncrementSale() {
    const SaleConfig* package = CurrentPackage();
    // A negative nextSale leaves the index where it is. One past the end is taken over: with 3
    // packages, a nextSale of 3 makes CurrentPackage return null from then on.
    if (package && package->nextSale >= 0) curSaleIdx = package->nextSale;
}

// --- what that package holds

std::string PromoConfig::GetFeaturedTag(bool first) const {
    const SaleConfig* package = CurrentPackage();
    return package ? package->GetFeaturedTag(first) : std::string();
}

std::optional<SaleItem> PromoConfig::GetFeaturedItem(bool first) const {
    // A copy, because Util::GetFeaturedItem takes the item it finds out of the list. The first
    // item has to be taken before the second is looked for, even if only the second is wanted.
    std::vector<SaleItem> items = GetAllSaleItems();
    auto item = Util::GetFeaturedItem(items, GetFeaturedTag(true));
    return first ? item : Util::GetFeaturedItem(items, GetFeaturedTag(false));
}

std::vector<SaleItem> PromoConfig::GetSaleItems() const {
    std::vector<SaleItem> items = GetAllSaleItems();
    if (Util::GetFeaturedItem(items, GetFeaturedTag(true))) Util::GetFeaturedItem(items, GetFeaturedTag(false));
    return items;
}

const std::vector<SaleItem>& PromoConfig::GetAllSaleItems() const {
    // Static, so that the reference returned for an offer without a package stays valid.
    static const std::vector<SaleItem> NOTHING;
    const SaleConfig* package = CurrentPackage();
    return package ? package->saleItems : NOTHING;
}

}  // namespace game
