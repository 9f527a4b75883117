#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/io/JsonValue.h"
#include "server/transport/ServerTransportData.h"

namespace game {

// The player's saves that the server hasn't acknowledged. They outlive a restart of the game and of its process: the
// next login takes them along, and its reply shows the city as they leave it. The server passes over what it has
// carried out already, and over all of them when somebody else has saved since.
namespace ServerSaves {

// Starts anew with what an earlier run left in the file. Without one they end with the process.
void Open(const std::string& file);
void Keep(const ServerTransportData& save);
// Keeps it, and sends it unless it has to wait for a login. Only for the player who has logged in.
void Send(ServerTransportDataPtr save, std::function<void(const ServerTransportData&)> OnEnd);
// Nothing more is sent until a login has taken along what is kept.
void WaitForLogin();
bool WaitsForLogin();

std::string_view Newest();          // that the server has acknowledged
bool AddToLogin(JsonValue& login);  // false: there are none, and only the newest one's time is told
void OnLoggedIn(const JsonValue& reply);

}  // namespace ServerSaves
}  // namespace game
