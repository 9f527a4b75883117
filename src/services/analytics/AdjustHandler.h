#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace game {

struct BXmlNode;
struct RevenueRecord;

// Tells the attribution service which milestones a player has reached. The service knows each by a token, which the
// configuration names.
struct AdjustHandler {
    enum class EventType : int32_t {
#define ATTRIBUTION_EVENT(name) name,
#include "services/analytics/AttributionEvents.inc"
#undef ATTRIBUTION_EVENT
    };

    static void LoadTokens(const BXmlNode& node);  // an attribute for each event
    static bool IsAvailable();                     // whether a service is configured
    static void SendWaiting();                     // what had no answer yet
    static std::string GetAdjustId();              // random, and the same over restarts

    static std::string_view GetKey(EventType type);
    static void TrackEvent(EventType type);
    static void TrackRevenueEvent(EventType type, double amount, std::string_view currency,
                                  std::string_view transactionId);
    static void TrackURLEvent(EventType type, std::string_view url);
    static void TrackUAFirstPurchase() { TrackEvent(EventType::FirstTimePurchase); }
    static void HandleThirdPartyAnalytics(const RevenueRecord& revenue);  // of a purchase that succeeded
};

}  // namespace game
