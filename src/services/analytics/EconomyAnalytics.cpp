/*
 * Builds and sends the records of currency earned, currency spent and real money paid. Callers can
 * pass a record through EarnOf or SpendOf first, which fill its gaps from an object in the world.
 * EarnEvent and SpendEvent then copy it into a call with the Fill functions, add the player, send,
 * and log conspicuously large amounts of gems. The gift events are earnings with fixed texts and
 * take the same path.
 */
#include "services/analytics/EconomyAnalytics.h"

#include <algorithm>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "services/analytics/AddPlayerInfo.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/AnalyticsCall.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

constexpr int64_t SUSPICIOUS_CROWNS = 95453;  // in one record

// Maps a currency to the stat that counts its bought part. NULL_TAG means that no such part is
// kept, and FillSpendRecord then treats the whole cost as free.
TagEnum PaidPartOf(TagEnum currency) {
    switch (currency) {
        case TagEnum::GEMS:
            return TagEnum::PAID_GEMS;
        case TagEnum::GOLD:
            return TagEnum::PAID_GOLD;
        case TagEnum::OIL:
            return TagEnum::PAID_OIL;
        case TagEnum::FOOD:
            return TagEnum::PAID_FOOD;
        default:
            return TagEnum::NULL_TAG;
    }
}

void ReportManyCrowns(std::string_view what, TagEnum currency, int64_t amount) {
    // The limit itself is already reported. Other currencies are not checked, whatever the amount.
    if (currency == TagEnum::GEMS && amount >= SUSPICIOUS_CROWNS)
        Util::ForceSplunkLog("TOO MANY CROWNS: " + std::string(what) + std::to_string(amount), true, DBG::SEVERE);
}

// Adds what a purchase contributes to sales that are unlocked by spending, and the progress of these sales.
void AddChargeUpInfo(OmniataCall& call, double total) {
    constexpr double CENTS = 100;
    const ChargeUpConfig *byAmount = nullptr, *byPurchases = nullptr;
    // If several sales of one kind run at once, the last in the list is the one told. Each sale
    // listed here must have its chargeUpConfig, as it is read without a check.
    for (const PromoConfig* sale : PromoConfig::GetChargeUpSales())
        (sale->IsChargeUpSaleType(ChargeUpType::PERCENT) ? byAmount : byPurchases) = &*sale->chargeUpConfig;
    // The total is converted to whole cents first: 2.5 becomes 250. Without a sale by amount the
    // percentage is 0.
    const int32_t percent = byAmount ? byAmount->DisplayChargeUpAmountForCost(static_cast<int32_t>(total * CENTS)) : 0;
    const auto textOf = [](const ChargeUpConfig* charge, int32_t ChargeUpConfig::*value) {
        // Without a sale by number of purchases, both frequency parameters are sent without a
        // value, which differs from a progress of 0.
        return charge ? AnalyticsValue(std::to_string(charge->*value)) : AnalyticsValue(nullptr);
    };
    call.Set({{"charge_percent", std::to_string(percent)},
              {"frequency_progress", textOf(byPurchases, &ChargeUpConfig::currentPoints)},
              {"frequency_total", textOf(byPurchases, &ChargeUpConfig::pointsGoal)}});
}

// Adds the object's name and level, unless the record already names something else.
template <class Record>
Record WithObject(const EntityController& object, Record record) {
    if (record.objectName.empty()) {
        record.objectName = Tag::GetStringFromTag(object.entityId);
        // A level is taken from the object just together with its name, so it cannot end up beside
        // the name of something else.
        if (record.objectLevel == 0) record.objectLevel = object.GetLevel();
    }
    // Wallet and cap belong to the object's player; without one they stay as the caller has set
    // them.
    if (!object.pm) return record;
    // Zero means "not given" here, so a caller's real zero is replaced by the player's current
    // total too.
    if (record.wallet_size == 0) record.wallet_size = object.pm->GetTotalStat(record.currency);
    if (record.cap == 0) record.cap = object.pm->GetTotalMaxStat(record.currency);
    return record;
}

}  // namespace

void FillEarnRecord(OmniataCall& call, const EarnRecord& record) {
    call.Set({{"action", record.action},
              {"category", record.category},
              {"classification", record.classification},
              {"currency", record.currency},
              {"free_amount", record.free_amount},
              {"base_amount", record.base_amount},
              {"tech_amount", record.tech_amount},
              {"boost_amount", record.boost_amount},
              {"object", record.objectName},
              {"object_level", record.objectLevel},
              {"paid_amount", record.paid_amount},
              {"quantity", record.quantity},
              {"total_amount", record.free_amount + record.paid_amount},
              {"wallet_size", record.wallet_size},
              {"resource_cap", record.cap},
              {"vip_level", VipBonusConfig::CurrentLevel()}});
}

void FillSpendRecord(OmniataCall& call, const SpendRecord& record) {
    const TagEnum paidStat = PaidPartOf(record.currency);
    const PlayerModel* player = Main::pm();
    // This is the balance at the time of the call, so the split below depends on whether the cost
    // has already been taken off.
    const int64_t held = player && paidStat != TagEnum::NULL_TAG ? player->GetTotalStat(paidStat) : 0;
    // Bought currency counts as spent first. A cost of 100 with 30 bought gives 30 paid and 70
    // free; with 500 bought it gives 100 paid and 0 free. The lower bound keeps the paid part from
    // going negative.
    const int64_t paid = std::max<int64_t>(0, std::min(record.cost, held));
    call.Set({{"action", record.action},
              {"available_citizens", CitizenManager::GetNumCitizensAvailable()},
              {"category", record.category},
              {"classification", record.classification},
              {"currency", record.currency},
              {"free_amount", record.cost - paid},
              {"paid_amount", paid},
              {"total_amount", record.cost},
              {"object", record.objectName},
              {"object_level", record.objectLevel},
              {"quantity", record.quantity},
              {"wallet_size", record.wallet_size},
              {"resource_cap", record.cap}});
    // Part of filling rather than of sending, so each caller that fills a gem record also reports
    // the spending to AdjustHandler.
    if (record.currency == TagEnum::GEMS) AdjustHandler::TrackEvent(AdjustHandler::EventType::PremiumCurrencySpend);
}

EarnRecord Analytics::EarnOf(const EntityController& object, EarnRecord record) {
    return WithObject(object, std::move(record));
}

SpendRecord Analytics::SpendOf(const EntityController& object, SpendRecord record) {
    return WithObject(object, std::move(record));
}

void Analytics::EarnEvent(const EarnRecord& record) {
    OmniataCall call("om_econ_earn");
    FillEarnRecord(call, record);
    call.Set("artifact_amount", record.artifact_amount);
    AddPlayerInfo(call, Main::pm());
    // Earnings are not logged when the filter holds them back.
    call.Send({.printEvent = false});
    ReportManyCrowns("EARNED: ", record.currency, record.free_amount);
}

void Analytics::SpendEvent(const SpendRecord& record) {
    OmniataCall call("om_econ_spend");
    FillSpendRecord(call, record);
    call.Set("alliance_id", record.allianceId);
    // When someone other than the home player pays, both the record's player and the age and level
    // added below have to be that player's.
    if (record.alternatePlayer) call.SetAlternatePlayer(record.alternatePlayer->id());
    AddPlayerInfo(call, record.alternatePlayer ? record.alternatePlayer : Main::pm());
    call.Send();
    ReportManyCrowns("SPENT: ", record.currency, record.cost);
}

void Analytics::GiftEvent(TagEnum currency, int32_t amount, int32_t walletSize) {
    EarnEvent({.action = "grant",
               .category = "admin",
               .currency = currency,
               .free_amount = amount,
               .quantity = 0,
               .wallet_size = walletSize});
}

void Analytics::SpecialDealGiftEvent(int32_t specialDeal) {
    const SpecialDealConfig* deal = SpecialDealConfig::Get(specialDeal);
    // An unknown deal is still recorded, with NULL_TAG as its currency.
    EarnEvent({.action = "grant",
               .category = "admin",
               .currency = deal ? deal->packageKey : TagEnum::NULL_TAG,
               .free_amount = 1,
               .quantity = 0});
}

void Analytics::RevenueEvent(const RevenueRecord& record) {
    OmniataCall call("om_revenue");
    call.Set({{"crown_wallet_size", record.crownWallet},
              {"currency_code", record.currencyCode},
              {"name", record.name},
              {"sale_id", record.saleId},
              {"sku", record.sku},
              {"total", record.total},
              {"crowns_purchased", record.crownsPurchased},
              {"transaction_id", record.transactionId},
              {"price_locale", record.priceLocale},
              {"price", record.price},
              {"sale", record.sale},
              {"package", record.package},
              {"vip_level", VipBonusConfig::CurrentLevel()}});
    // Uses the total of this purchase to tell what it adds to the running sales.
    AddChargeUpInfo(call, record.total);
    AddPlayerInfo(call, Main::pm());
    call.Send();
}

}  // namespace game
