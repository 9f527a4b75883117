/*
 * Queues milestone events as JSON text and posts them to the server one at a time. Track completes
 * an event, appends it and calls SendWaiting, whose reply handler removes the front event and
 * sends the next. Tokens, queue and sending flag are one shared state. LoadTokens must run first,
 * because an event without a token is dropped. The queue is only in memory, so what still waits at
 * exit is lost.
 */
#include "services/analytics/AdjustHandler.h"

#include <fmt/format.h>

#include <deque>
#include <random>
#include <vector>

#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Preferences.h"
#include "engine/net/Http.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/Omniata.h"

namespace game {

namespace {

constexpr const char* ADJUST_ID_KEY = "attribution_id";
constexpr size_t MOST_WAITING_EVENTS = 50;  // beyond that, the oldest one is dropped

// The names and EventType come from the same list, so the number of a type is its index here and
// in the tokens.
constexpr std::string_view ATTRIBUTION_NAMES[] = {
#define ATTRIBUTION_EVENT(name) #name,
#include "services/analytics/AttributionEvents.inc"
#undef ATTRIBUTION_EVENT
};

struct AttributionState {
    std::vector<std::string> tokens;  // by event type
    std::deque<std::string> waiting;
    bool isSending = false;
};

AttributionState& Attribution() {
    static AttributionState state;
    return state;
}

void Track(AdjustHandler::EventType type, const char* operation, JsonValue event) {
    AttributionState& state = Attribution();
    const std::string_view token = AdjustHandler::GetKey(type);
    if (token.empty() || !AdjustHandler::IsAvailable()) return;
    event.Set("token", token);
    event.Set("user_code", Omniata::Instance().UserCode());
    event.Set("adid", AdjustHandler::GetAdjustId());
    // Drops the second one, because the first may be being sent.
    if (state.waiting.size() == MOST_WAITING_EVENTS) state.waiting.erase(state.waiting.begin() + 1);
    state.waiting.push_back(Util::JsonSerialize(event));
    DBG::Log("[ADJUST]: {0} -> EventToken: {1} - {2}", operation, ATTRIBUTION_NAMES[static_cast<size_t>(type)], token);
    AdjustHandler::SendWaiting();
}

}  // namespace

void AdjustHandler::LoadTokens(const BXmlNode& node) {
    std::vector<std::string>& tokens = Attribution().tokens;
    tokens.assign(std::size(ATTRIBUTION_NAMES), {});
    // An event without an attribute gets an empty token, which makes Track ignore it.
    for (size_t i = 0; i < tokens.size(); ++i) tokens[i] = Util::BXmlString(node, ATTRIBUTION_NAMES[i], "");
}

bool AdjustHandler::IsAvailable() {
    return !ServerHVMREST::GetBaseURL().empty();
}

std::string AdjustHandler::GetAdjustId() {
    std::string id = engine::Preferences::GetText(ADJUST_ID_KEY);
    if (!id.empty()) return id;
    std::random_device random;
    // Each number is padded to eight hexadecimal digits, so 255 gives 000000ff and the id always
    // has 16 characters.
    id = fmt::format("{:08x}{:08x}", random(), random());
    engine::Preferences::SetText(ADJUST_ID_KEY, id);
    engine::Preferences::Save();
    return id;
}

// The view points into the stored tokens, so it must not be kept beyond the next LoadTokens.
std::string_view AdjustHandler::GetKey(EventType type) {
    const std::vector<std::string>& tokens = Attribution().tokens;
    const auto place = static_cast<size_t>(type);
    return place < tokens.size() ? std::string_view(tokens[place]) : std::string_view();
}

void AdjustHandler::SendWaiting() {
    AttributionState& state = Attribution();
    if (state.isSending || state.waiting.empty()) return;
    // Until the answer comes, further calls return above, so the front event isn't posted twice.
    state.isSending = true;
    engine::HttpRequest request;
    request.url = ServerHVMREST::GetBaseURL() + "attribution";
    request.method = engine::HttpMethod::Post;
    request.headers = {{"Content-Type", "application/json"}};
    // Copied, not moved, because the event stays in the queue until it is answered and may have to
    // be sent again.
    request.body = state.waiting.front();
    request.timeout = GlobalVars::MINOR_REQUEST_TIMEOUT_TIME;
    engine::Http::Start(std::move(request), [](const engine::HttpTransfer& transfer) {
        AttributionState& attribution = Attribution();
        // Cleared on every outcome, and before the call below, which would otherwise return at
        // once and leave the queue standing.
        attribution.isSending = false;
        // An event that the service refuses is dropped. Without an answer, it is sent again with the next event or
        // tick.
        if (transfer.Response().status == 0 || attribution.waiting.empty()) return;
        attribution.waiting.pop_front();
        SendWaiting();
    });
}

void AdjustHandler::TrackEvent(EventType type) {
    Track(type, "TrackEvent", JsonValue::MakeMap());
}

void AdjustHandler::TrackRevenueEvent(EventType type, double amount, std::string_view currency,
                                      std::string_view transactionId) {
    Track(type, "TrackRevenueEvent",
          JsonValue::MakeMap({{"revenue", amount}, {"currency", currency}, {"receipt", transactionId}}));
}

void AdjustHandler::TrackURLEvent(EventType type, std::string_view url) {
    Track(type, "TrackURLEvent", JsonValue::MakeMap({{"url", url}}));
}

void AdjustHandler::HandleThirdPartyAnalytics(const RevenueRecord& revenue) {
    TrackUAFirstPurchase();
    // The price goes with priceLocale, while total is in US dollars and would not fit that
    // currency.
    TrackRevenueEvent(EventType::CustomRevenue, revenue.price, revenue.priceLocale, revenue.transactionId);
}

}  // namespace game
