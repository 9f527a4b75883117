/*
 * Keeps the server's coalition prices in the shared game configuration: RequestPrices fetches
 * them, GetFromServer checks and stores them, and the getters read what is stored.
 */
#include "progression/collections/CoalitionConfig.h"

#include <memory>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/UtilJson.h"
#include "server/requests/ServerCoalitions.h"

namespace game {

void CoalitionConfig::GetFromServer(const JsonValue& reply) {
    const std::string* costs = reply["costs"].AsText();
    if (!costs || !reply.Has("end_time_ms")) return;
    CoalitionConfig config;
    // The reply counts in milliseconds: 90000 becomes 90 seconds.
    config.inputRefreshTime = reply["end_time_ms"].ToDouble() / 1000;
    config.coalitions = Util::JsonDeserialize(*costs);
    // The stored object is replaced as a whole, so costs that don't parse to a map leave the
    // earlier prices in force.
    if (config.coalitions.IsMap())
        Main::gameConfig().coalitionConfig = std::make_shared<const CoalitionConfig>(std::move(config));
}

double CoalitionConfig::GetRemainingRecipeInputRefreshTime() {
    const auto& config = Main::gameConfig().coalitionConfig;
    // Without prices the end counts as 0, which makes ShouldRefresh true.
    return (config ? config->inputRefreshTime : 0) - Main::getTime();
}

void CoalitionConfig::RequestPrices(const std::function<void()>& onReply) {
    ServerHVMREST::GetRecipeInputs([onReply](const JsonValue& reply) {
        GetFromServer(reply);
        onReply();
    });
}

const JsonValue& CoalitionConfig::GetPrices() {
    const auto& config = Main::gameConfig().coalitionConfig;
    return config ? config->coalitions : JsonValue::Null();
}

}  // namespace game
