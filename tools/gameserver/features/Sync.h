#pragma once

#include "Service.h"

namespace gameserver {

// Adds a feature's fields to the data of a sync or login reply.
using SyncPart = void (*)(Call& call, int64_t player, const JsonValue& request, JsonValue& data);
using SyncParts = Registry<SyncPart>;

Reply SyncPlayer(Call& call);

// The data of a sync reply. A login reply has the same and more.
JsonValue ReadSyncData(Call& call, int64_t player, const JsonValue& request, bool isLogin);
// The player's saved data, by the names of the blob types, and the city's objects.
JsonValue ReadBlobs(Database& database, int64_t player);
int64_t ReadLastSync(Call& call);  // when the player's game was last heard of
// The objects alone: the text of a map by unique id.
std::string ReadObjects(Database& database, int64_t player);
// The same for other players, who refuse a city that holds troops: earlier clients saved some as objects of the city.
std::string LeaveOutUnits(std::string objects);

}  // namespace gameserver
