#pragma once

#include <memory>

namespace game {

struct SaleConfig;

// Buys an offer of the VIP store: offers what is missing of its price, asks, and pays together with the server's side.
void BuyVipOffer(const std::shared_ptr<const SaleConfig>& package);
bool IsBuyingFromVipStore();  // paid, and not yet answered

}  // namespace game
