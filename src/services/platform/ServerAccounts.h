#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace game {

enum class SocialNetwork : int32_t;

namespace ServerHVMREST {

// Links the player's city with the user of an outside account who is logged in here. When that user has another city,
// the player is asked which of the two to go on with. After the answer `otherCity` is the one that isn't kept.
void NetworkLoginPlayer(int32_t playerId, SocialNetwork network, const std::string& networkId,
                        std::function<void(bool isLinked)> OnComplete, int32_t otherCity = -1);

// Asks whose city the code of another device would bring, and then the player whether to go on with it.
void GetDeviceLinkUser(int32_t playerId, SocialNetwork network, const std::string& networkId, const std::string& code);

}  // namespace ServerHVMREST
}  // namespace game
