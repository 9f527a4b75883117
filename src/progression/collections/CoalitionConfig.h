#pragma once

#include <functional>

#include "core/io/JsonValue.h"

namespace game {

// The current prices of coalitions. The server sets them for everybody, for a while.
struct CoalitionConfig {
    double inputRefreshTime = 0;  // seconds of game time, when they end
    JsonValue coalitions;         // by coalition, as RecipeConfig::SetInputs takes them

    // --- of the configuration in use
    static void GetFromServer(const JsonValue& reply);  // ignored unless it is complete
    static bool ShouldRefresh() { return GetRemainingRecipeInputRefreshTime() < 1; }
    static double GetRemainingRecipeInputRefreshTime();               // seconds; below 0 once they have ended
    static void RequestPrices(const std::function<void()>& onReply);  // also after a failure
    static const JsonValue& GetPrices();
};

}  // namespace game
