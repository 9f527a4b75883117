#pragma once

#include <cstdint>
#include <string>

namespace game {

class EntityController;
enum class TagEnum : uint16_t;

// Resolves a promotion's suggestions for the home player: the level that an upgrade leads to, the building to upgrade,
// the package that is still on sale.
namespace RecommendationRules {

bool TroopResearchAvailable(TagEnum troop);  // now, or once a building is upgraded
int32_t GetTroopLevel(TagEnum troop);        // that research leads to; the present one without any

int32_t GetHighestTacticLevel(TagEnum tactic);  // that the war academy allows, now or after its next upgrade
int32_t GetTacticLevel(TagEnum tactic);

bool CanBuildAnother(TagEnum kind);
// Returns the building of the lowest level that can be upgraded, or null. If another one can still be built, only
// returns one that is being upgraded.
EntityController* FindBuildingToUpgrade(TagEnum kind);
int32_t GetBuildingLevel(TagEnum kind);  // that the upgrade, or a new building, would have

// Returns the smallest package of crowns in place of a package that can be bought only once and has been.
std::string GetPackageOnSale(const std::string& package);

}  // namespace RecommendationRules
}  // namespace game
