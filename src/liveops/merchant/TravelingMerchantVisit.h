#pragma once

namespace game {

class JsonValue;

// The merchant's visit to the home city: who stands there, and what else goes with it.
namespace TravelingMerchantVisit {

// Takes the visit out of a sync reply. One without a visit ends the present one.
void Sync(const JsonValue& data);
void End();  // its trades, offers and guided steps are over; the merchant still has to leave

}  // namespace TravelingMerchantVisit
}  // namespace game
