#pragma once

#include <optional>
#include <span>
#include <string>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// How many buildings of a kind a city may hold, and the guard against saved cities that hold more.
namespace Util {

using BuildingSurplus = SmallerDictionary<TagEnum, int>;

// False when there are too many of some kind. Every finding is logged, and added to `result` as a line. A `result`
// without a text only collects them.
bool ValidateBuildingCounts(BuildingSurplus& buildingOverCount, std::optional<std::string>& result);
bool ValidateBuildingCounts(BuildingSurplus& buildingOverCount);
// Deletes the surplus, here and on the server, the lowest levels first.
void RepairBuildingCounts(const BuildingSurplus& buildingOverCount);

int GetMaxBuildingLevel(TagEnum building);
int GetMaxBuildingLimit(TagEnum building);  // 0 without a town hall
int GetMaxLevelBuilding(TagEnum tag);       // the highest that stands, at least 1
int GetNumberOfBuildingsOfTypeInList(std::span<const engine::Ref<EntityController>> buildings, TagEnum tag);

}  // namespace Util
}  // namespace game
