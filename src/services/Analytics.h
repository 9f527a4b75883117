#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

struct Clan2;

// Events that tell how the game is used. Nothing leaves this computer yet.
struct Analytics {
    PENDING("analytics");
    // Steps from the start to the city, with the time that each took.
    static void BeginLoading() {}
    static void PassStep(std::string_view) {}
    static void FinishLoading() {}

    static void ErrorEvent(std::string_view, std::string_view, std::string_view) {}  // type, source, detail
    static void UserEvent(std::string_view) {}
    static void UidAssignedEvent() {}
    static void SpendEvent(std::string_view, std::string_view, TagEnum, int64_t) {}  // action, object, currency, cost
    static void RevenueEvent(std::string_view, double, int64_t) {}                   // package, US dollars, crowns
    static void PaymentEvent(std::string_view, std::string_view = {}) {}     // step on the way to a purchase, package
    static void DialogEvent(std::string_view, std::string_view, int32_t) {}  // dialog, object, level
    static void EarnEvent(std::string_view, TagEnum, int64_t) {}
    static void SetLoginType(std::string_view) {}
    static void EndAllEvents() {}
    static void BattleLoadEvent(std::string_view, std::string_view, std::string_view, int32_t) {}

    static void GiftEvent(TagEnum, int32_t, int32_t) {}          // currency, amount, what the player had
    static void SpecialDealGiftEvent(int32_t) {}                 // the deal's place in the server's list
    static void LeagueEvent() {}                                 // the league may have changed
    static void AllianceUserEvent(std::string_view, int32_t) {}  // Join, Leave; the alliance's id
    static void AllianceEvent(const Clan2&) {}                   // founded

    static std::string GetAPIKey() { return {}; }
    static void LoadAnalyticsEventsFromDisk() {}
    static void DispatchAnalyticsEvents(int32_t) {}
    static void Flush() {}
    static void FlushPreEnrichmentQueue() {}
};

}  // namespace game
