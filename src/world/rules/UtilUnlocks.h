#pragma once

#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"

namespace game {

class EntityController;
class PlayerModel;

// Requirements for building, upgrading and researching. Windows turn the levels into texts.
namespace Util {

TagEnum GetLevelKey(TagEnum kind);                 // LEVEL_ARCHER: how far a thing may go
TagEnum GetUnlockKey(std::string_view troopName);  // UNLOCK_ARCHER

// --- levels of the town hall, -1 when none is enough
int GetAgeRequirement(TagEnum techName, int modifier, bool unique);  // for one more building of a kind
int GetAgeRequirementForNextLevel(const EntityController& entity);
int GetAgeRequirementOffensiveMissile();
int GetLevelRequirementOffensiveMissile();  // of the silo itself

// --- levels of other buildings, 0 when none is needed
int GetBlacksmithRequirement(TagEnum troopType);
int GetBlacksmithTroopLevel(TagEnum troopType, int blacksmithLevel);
int GetTroopFactoryRequirement(std::string_view troopName, const EntityController& factory);
int GetTempleRequirement(TagEnum spellType);
int GetEmbassyRequirement(TagEnum coalition);
int GetEmbassyRequirement(TagEnum coalition, const PlayerModel& pm, bool gettingHighestLevelDefensiveCoalition);
int GetPortRequirement(int slot);

// --- technologies
std::string GetTechRequirement(TagEnum objectName, int modifier);  // its name, or empty
int GetAdditionalTechAmount(TagEnum techKey);
std::string GetCoalitionRecipeName(TagEnum coalition);
std::string GetLibraryTechWithoutLevel(std::string_view techWithLevel);
int GetLevelFromTechID(std::string_view techID);

}  // namespace Util
}  // namespace game
