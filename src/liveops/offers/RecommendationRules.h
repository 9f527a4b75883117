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
// The lowest one that can rise further; null without any. While another can be built, only one that is being upgraded.
EntityController* FindBuildingToUpgrade(TagEnum kind);
int32_t GetBuildingLevel(TagEnum kind);  // that the upgrade, or a new building, would have

// Some packages can be bought once. Then the smallest package of crowns stands in.
std::string GetPackageOnSale(const std::string& package);

}  // namespace RecommendationRules
}  // namespace game
