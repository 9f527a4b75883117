#pragma once

#include <functional>
#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// The current coalition prices, set by the server.
struct CoalitionConfig {
    PENDING("coalitions: their prices");
    static void GetFromServer(const JsonValue&) {}  // into the configuration in use
    static bool ShouldRefresh() { return false; }
    static double GetRemainingRecipeInputRefreshTime() { return 86400; }  // seconds
    static void RequestPrices(const std::function<void()>& onReply) { onReply(); }
    static const JsonValue& GetPrices() {
        return JsonValue::Null();
    }  // by coalition, as RecipeConfig::SetInputs takes them
};

}  // namespace game
