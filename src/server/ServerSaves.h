#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/io/JsonValue.h"
#include "server/transport/ServerTransportData.h"

namespace game {

// The player's saves that the server hasn't acknowledged. They outlive a restart of the game and of its process: the
// next login takes them along, and its reply shows the city as they leave it. The server passes over what it has
// carried out already, and over all of them when somebody else has saved since.
//
// Other changes that the player has asked for (ServerDataTransferHVMREST::Change) are kept here too, in one order with
// the saves, until their answer is there.
namespace ServerSaves {

// Loads the saves that an earlier run left in the file. Without a file name, saves are kept in memory only.
void Open(const std::string& file);
void Keep(const ServerTransportData& save);
// Keeps the save, and sends it unless it has to wait for a login. Call it only for saves of the player who has logged
// in.
void Send(ServerTransportDataPtr save, std::function<void(const ServerTransportData&)> OnEnd);
// Keeps a change that isn't a save. Returns the completion to send it with, which forgets the change after OnEnd.
std::function<void(const ServerTransportData&)> KeepUntilAnswered(
    const ServerTransportData& change, std::function<void(const ServerTransportData&)> OnEnd);
// Stops sending until the next login, which includes the kept saves.
void WaitForLogin();
bool WaitsForLogin();
bool IsKeepingAny();
bool AreOnlyInMemory();  // as the disk is full: the end of the process would lose them

std::string_view Newest();          // that the server has acknowledged
bool AddToLogin(JsonValue& login);  // false: no saves are kept, so only the time of the newest is added
void OnLoggedIn(const JsonValue& reply);
// The names of the changes that the last login has found done or has done itself. The next call returns none.
std::vector<std::string> TakeLateAnswers();

}  // namespace ServerSaves
}  // namespace game
