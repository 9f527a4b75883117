#pragma once

#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"

// Which picture stands for a thing that a player can have.
namespace game {

struct LootItem;

namespace Util {

std::string GetSpriteName(const LootItem& loot);
std::string GetItemIcon(TagEnum key, const std::string& keyString);  // by what the item does
std::string GetArtifactTokenSpriteName(std::string_view name);       // by its digit
// Of a troop or defender, in the look of the player's nation or of another one.
std::string GetUnitSpriteName(TagEnum troop, int troopLevel, const std::string& nationOverride = {});
std::string GetSpellSpriteName(TagEnum spellKey, int level);

}  // namespace Util
}  // namespace game
