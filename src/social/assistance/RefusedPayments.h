#pragma once

#include <cstdint>
#include <string_view>

namespace game {

class JsonValue;
enum class TagEnum : uint16_t;

// What the player has paid for something that the server then refused, because it was over or sold out, or somebody
// else was faster. The payment was saved with the attempt. So the server keeps a record of it until the player has the
// amount back, also when the game ends in between. It comes with the refusal (ServerHooks::OnPaymentRefused) and each
// sync: whoever pays only adds the "spend" to the request, and does nothing about the price when that is refused.
//
// A record is {"id", "kind", "object", "points", "spend": {"resource", "resourceAmount", "also", "given", …}}.
//
// A battle whose answers were late is settled in the same way: the server owes "goods", or wants back "loot" that was
// taken when the city's owner was home already.
namespace RefusedPayments {

// Call this before the price is taken. Returns the "spend" to send with the attempt. For crowns it includes their
// origin.
JsonValue Describe(TagEnum resource, int32_t amount);
JsonValue Pay(TagEnum resource, int32_t amount);  // the same, and takes the price
// For a price in two resources.
void AddPaid(JsonValue& spend, TagEnum resource, int32_t amount);
// Adds goods that the player got in the same save. They are taken back when the price is refunded.
void AddGiven(JsonValue& spend, TagEnum resource, int32_t amount);
void GiveBack(const JsonValue& record);                     // once, and only at home; saves the player
void GiveBackWaiting();                                     // when the player comes home
int32_t WithoutOwedLoot(TagEnum resource, int32_t looted);  // before the last battle's loot is brought home
void TakeFromSync(const JsonValue& records, bool isFirstSync);
// Refunds an attempt that was never sent, so that the server has no record of it.
void GiveBackUnsent(const JsonValue& spend, std::string_view category, std::string_view object, int32_t points);

}  // namespace RefusedPayments
}  // namespace game
