#pragma once

#include "features/war/War.h"

// The cities that a war is fought over.
namespace gameserver {

// What a participant's record counts of the city: its age, levels, strength, and room for donations.
JsonValue SurveyCity(Call& call, int64_t player, int64_t alliance);
JsonValue MeasureRoom(Call& call, int64_t player);  // for allies' troops and tactics
// Where the player has placed the building for wars.
bool StandsInWarLayout(Call& call, int64_t player, std::string_view kind);
void FreezeCities(Call& call, const War& war);  // from now on battles and visits see them as they stand
JsonValue ReadCoalitionsOf(Database& database, int64_t player);  // names with their levels

}  // namespace gameserver
