#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "Service.h"

// What players buy for real money, which nobody takes here; see docs/protocol/store.md.
namespace gameserver {

struct Product {
    std::string title;
    int64_t cents = 0;                 // of a US dollar
    int64_t vipPoints = 0;             // that it brings beside its items
    JsonValue items = {};              // a list of {"tag", "level", "quantity"}, paid out when the purchase is verified
    bool isHandedOutByClient = false;  // a package of the market
    int64_t paidAt = 0;                // milliseconds; 0 until then
};

// Where products come from. A feature registers its own, in its own source file. The token is the offer's, as the
// client sent it.
struct ProductSource {
    const char* name;  // stays with a purchase
    // Nothing for what the feature doesn't sell, or not to this player now.
    std::optional<Product> (*find)(Call& call, const std::string& product, const std::string& token);
    // Called when the player has the goods, to count the purchase. The offer may have ended since the payment.
    void (*onPaid)(Call& call, const std::string& product, const std::string& token) = nullptr;
    bool needsToken = false;  // without one its products have a price, but can't be bought
};
using ProductSources = Registry<ProductSource>;

// Told of each purchase for real money, once, whoever sells the product.
struct PurchaseListener {
    void (*onPaid)(Call& call, const std::string& id, const Product& product);
};
using PurchaseListeners = Registry<PurchaseListener>;

// Crowns and VIP points to the player's amounts, everything else as loot.
void PayGoods(Call& call, const JsonValue& items);
// Returns the entry's amount. With a growth it is that of the entry's "firstAge", and rises with each later age.
int64_t AmountAtAge(const JsonValue& entry, int64_t age, const char* amount = "amount", const char* growth = "growth");

// Adds what replies to paying requests contain: "crownsAndStarter", "userVIPData", "mailbox".
void AddPossessions(Call& call, JsonValue& data);
void AddVipData(Call& call, int64_t player, JsonValue& data);

}  // namespace gameserver
