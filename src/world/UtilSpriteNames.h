#pragma once

#include <string>
#include <string_view>

#include "config/TagEnum.h"
#include "core/JsonValue.h"

// Which picture stands for a thing that a player can have.
namespace game {

// One thing of a reward.
struct LootItem {
    std::string key;  // as inventories name it
    int level = 1;
    JsonValue extraData;  // what the server adds; of a mystery box what it looks like
};

namespace Util {

std::string GetSpriteName(const LootItem& loot);
std::string GetItemIcon(TagEnum key, const std::string& keyString);  // by what the item does
std::string GetArtifactTokenSpriteName(std::string_view name);       // by its digit
// Of a troop or defender, in the look of the player's nation or of another one.
std::string GetUnitSpriteName(TagEnum troop, int troopLevel, const std::string& nationOverride = {});
std::string GetSpellSpriteName(TagEnum spellKey, int level);

}  // namespace Util
}  // namespace game
