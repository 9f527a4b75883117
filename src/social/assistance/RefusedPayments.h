#pragma once

#include <cstdint>
#include <string_view>

namespace game {

class JsonValue;
enum class TagEnum : uint16_t;

// What the player paid for a contribution to a law or for help with a job, and the server then refused, because a law
// was complete or somebody else was faster. The payment was saved with the attempt. So the server keeps a record of it
// until the player has the amount back, also when the game ends in between.
//
// A record is {"id", "kind", "object", "points", "spend": {"resource", "resourceAmount", …}}.
namespace RefusedPayments {

// Before it is paid: the "spend" that goes with the attempt. Of crowns it also says how the player had come by them.
JsonValue Describe(TagEnum resource, int32_t amount);
void GiveBack(const JsonValue& record);  // once, and only at home; saves the player
void TakeFromSync(const JsonValue& records, bool isFirstSync);
// An attempt that never left: nobody else knows of its payment.
void GiveBackUnsent(const JsonValue& spend, std::string_view category, std::string_view object, int32_t points);

}  // namespace RefusedPayments
}  // namespace game
