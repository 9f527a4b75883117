#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The texts by which rewards, offers and inventories name what they hold: a kind's name, or one of a family of names,
// and maybe "!" and a level.
namespace game::Util {

// The level, 1 where the key names none. A boost may carry a level within its name, too, which goes.
int32_t ParseInventoryKey(const std::string& inventoryKey, std::string& keyString);

bool IsMysteryBox(std::string_view key);
bool IsGhostMysteryBox(std::string_view key);
std::string GetMysteryBoxFromGhostMysteryBox(std::string_view fullKey);
bool IsGlobalExpiration(std::string_view key);
bool IsArchiveItem(std::string_view key);
bool IsArtifact(std::string_view key);
bool IsBoost(std::string_view key);
bool IsMuseumCurrency(std::string_view key);

}  // namespace game::Util
