#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/io/JsonValue.h"
#include "server/ServerTypes.h"

namespace game {

// Callbacks from the server layer into the game, also for replies that concern other features. Until a feature installs
// its hooks, they return neutral defaults.
struct ServerHooks {
    std::function<JsonValue(PlayerBlobType)> GetHomeBlob = [](PlayerBlobType) { return JsonValue(); };
    std::function<int64_t()> GetPlayerBoosts = [] { return int64_t{0}; };
    std::function<void(const JsonValue& mail)> UpdatePlayerMailInventory = [](const JsonValue&) {};
    std::function<void(const JsonValue& tray)> LoadStrongholdTroopSpells = [](const JsonValue&) {};
    std::function<void()> InstantRetrainAll = [] {};
    // When each of the player's treasure passes brings its next shipment, in milliseconds by id; null without a player.
    std::function<JsonValue()> GetTreasurePasses = [] { return JsonValue(); };

    std::function<void(const JsonValue& consumables)> OnSpeedUpUsed = [](const JsonValue&) {};
    // The server has refused something that was paid for, and owes the price (RefusedPayments.h).
    std::function<void(const JsonValue& refund)> OnPaymentRefused = [](const JsonValue&) {};

    std::function<void(const std::string& key, const JsonValue& data)> OnDefenderEntityUpdated =
        [](const std::string&, const JsonValue&) {};

    std::function<std::string()> GetLanguage = [] { return std::string("en-us"); };
    std::function<std::string()> GetDeviceGuid = [] { return std::string(); };
    std::function<bool()> IsMobileDevice = [] { return false; };
    std::function<void(const std::string& message)> ShowServerMaintenanceScreen = [](const std::string&) {};
    std::function<bool()> IsBattleForReal = [] { return false; };  // against a real player, or a friendly one

    std::function<void(const std::string& messageId)> ShowBanner = [](const std::string&) {};
    std::function<void(const std::string& messageId)> SetLoadingTooltip = [](const std::string&) {};
};

ServerHooks& ServerLayer();

}  // namespace game
