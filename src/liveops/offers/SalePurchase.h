#pragma once

#include <memory>
#include <string>

#include "liveops/offers/OfferEntry.h"

namespace game {

class JsonValue;
class PlayerModel;
struct PromoConfig;
struct StorePurchase;

// Buys the package that a sale offers at that moment: for crowns, whose payment travels in one batch with the request
// for the goods, or for money. Everything that follows knows the sale by a copy: a sync may replace its record
// meanwhile.
//
// The server puts the goods into the inventory, once. What it refuses is paid back.
class SalePurchase : public std::enable_shared_from_this<SalePurchase> {
  public:
    // Returns true if the purchase has started; the caller then closes the window. Otherwise the player has been told
    // why, unless the tap can be ignored.
    static bool Begin(const OfferEntry& sale);
    static bool IsPayingCrowns();     // until the server has answered, nothing else is sold for crowns
    static void RegisterCallbacks();  // for purchases for money that a crash has interrupted

    static const char* TypeOf(const PromoConfig& sale);  // as the server knows it
    // Reports the purchase to conditional sales: some require it, others are only for players who didn't buy.
    static void TellConditionalSales(PlayerModel& player, const PromoConfig& bought);

  private:
    explicit SalePurchase(const OfferEntry& sale);
    static void OnResumed(const StorePurchase& bought);

    void BeginForCrowns();
    void PayCrowns();
    void OnCrownsAnswered(const JsonValue& data, bool isDeclined);
    bool BeginForMoney();
    void OnPaid(const StorePurchase& bought);
    void OnFailed(bool isCancelled) const;

    OfferEntry m_entry;
    std::shared_ptr<const PromoConfig> m_sale;
};

}  // namespace game
