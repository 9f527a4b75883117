#pragma once

namespace game {

class OmniataCall;

namespace ServerHVMREST {

// Takes a record to the collector: the configured gateway, or else the game server. Delivery is best effort. What fails
// is dropped, and an outage is logged once.
void SendAnalyticsRequestSnowflake(const OmniataCall& record);

}  // namespace ServerHVMREST
}  // namespace game
