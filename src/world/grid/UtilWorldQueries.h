#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class JsonValue;
class PlayerModel;

// Small questions about the world that is shown, and about what the player has reached.
namespace Util {

using EntityRefs = std::vector<engine::Ref<EntityController>>;

// From records of the server. One of an unknown kind is logged and skipped.
EntityRefs GetEntitiesFromEntityArray(const JsonValue& entityArray, PlayerModel& pm);
EntityRefs GetEntitiesFromJSONData(const JsonValue& reply, PlayerModel& pm);
// The entity records of a reply, which has them as a map by unique id. The map and its records may each be JSON in a
// string.
JsonValue GetEntityArray(const JsonValue& reply, int64_t player);

EntityRefs GetUpgradingEntities();
EntityController* GetCurrentWorldTownHall();
EntityController* FindBattleEntity(int battleId);
bool IsPlayerModelTheAttacker(const PlayerModel* pm);
bool IsPlayerModelTheDefender(const PlayerModel* pm);
bool ShouldShowOil(bool checkGameState = false);

// --- what the home player has reached
bool HasCompletedMuseumFtue();
bool HasActiveMuseum();
bool HasActiveEmbassy();
bool HasActiveWarAcademy();
bool HasActiveVilla();
bool HasActiveArchive();
bool HasInstantTownCenterUpgrade();
bool HasSeenWorldWarParticipantFtue();
bool HasTankDefenders(const PlayerModel& pm);
int GetMuseumCapOffset();  // artifact slots that stay locked until the museum has been introduced

// --- levels of the defenders that buildings send out, at least 1
int GetHighestGarrisonDefenderLevel();
int GetHighestForestDefenderLevel();
int GetHighestHeavyTankDefenderLevel();
int GetHighestMercIndustrialHeavyTankDefenderLevel();
int GetHighestUniqueUnitDefenderLevel();  // of the home player's nation
int GetUniqueDefenderLevel(TagEnum nation);

}  // namespace Util
}  // namespace game
