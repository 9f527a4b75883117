#pragma once

#include <string>
#include <string_view>

#include "Service.h"

namespace gameserver {

// The newest save of a player's city. Each save names the one that it follows, so that a device that was away can't
// overwrite what another has saved since, or what an attack has left.
std::string NewestSave(Database& database, int64_t player);
void SetNewestSave(Database& database, int64_t player, std::string_view request);  // empty: one that no device knows
// An attack on the city begins. From now on what the player hasn't sent yet is refused.
void OvertakeSaves(Database& database, int64_t player);

// Carries out a request that saves. A purchase may be refused after its price was saved here or on the player's device:
// then the player's record that came with it is saved all the same, and the server owes the price.
Reply HandleSave(Handler handler, Call& call);

// Tells this server's saves from those of others that the same device has played on.
std::string NameOfServer(Database& database);

enum class SavesOfLogin : uint8_t {
    Applied,
    Outdated,   // another device has saved since
    Overtaken,  // an attack has changed the city since. Only the player's own battles still count
    Unfinished  // there are more, but others have waited long enough; the next call goes on
};
// Applies the saves and other changes that the client couldn't send before this login, unless they have been applied
// already.
SavesOfLogin ApplySavesOfLogin(Call& login);
// Which changes that the client has had no answer to have been carried out.
JsonValue FindDone(Call& login);

}  // namespace gameserver
