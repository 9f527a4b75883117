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

// Before it is paid: the "spend" that goes with the attempt. Of crowns it also says how the player had come by them.
JsonValue Describe(TagEnum resource, int32_t amount);
// Goods that were saved with the attempt, too. They go when the price comes back.
void AddGiven(JsonValue& spend, TagEnum resource, int32_t amount);
void GiveBack(const JsonValue& record);  // once, and only at home; saves the player
void TakeFromSync(const JsonValue& records, bool isFirstSync);
// An attempt that never left: nobody else knows of its payment.
void GiveBackUnsent(const JsonValue& spend, std::string_view category, std::string_view object, int32_t points);
// For a request that carries the player's record along: takes the price, and returns what gives it back if the server
// declines, which has saved nothing then.
std::function<void()> Pay(TagEnum resource, int32_t amount, std::string category, std::string object);

}  // namespace RefusedPayments
}  // namespace game
