#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace game {

class JsonValue;
enum class TagEnum : uint16_t;

// What the player paid for a contribution to a law or for help with a job, and the server then refused, because a law
// was complete or somebody else was faster. The payment was saved with the attempt. So the server keeps a record of it
// until the player has the amount back, also when the game ends in between.
//
// A record is {"id", "kind", "object", "points", "spend": {"resource", "resourceAmount", "given", …}}.
namespace RefusedPayments {

// Call this before the price is taken. Returns the "spend" to send with the attempt. For crowns it includes their
// origin.
JsonValue Describe(TagEnum resource, int32_t amount);
// Adds goods that the player got in the same save. They are taken back when the price is refunded.
void AddGiven(JsonValue& spend, TagEnum resource, int32_t amount);
void GiveBack(const JsonValue& record);  // once, and only at home; saves the player
void TakeFromSync(const JsonValue& records, bool isFirstSync);
// Refunds an attempt that was never sent, so that the server has no record of it.
void GiveBackUnsent(const JsonValue& spend, std::string_view category, std::string_view object, int32_t points);
// For a request that includes the player's record: takes the price, and returns the refund to call if the server
// declines. It has saved nothing then.
std::function<void()> Pay(TagEnum resource, int32_t amount, std::string category, std::string object);

}  // namespace RefusedPayments
}  // namespace game
