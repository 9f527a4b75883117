#pragma once

#include <span>

#include "world/items/LootTable.h"

namespace engine {
class SceneObject;
}

namespace game {

// Fills a list with a tile for each item: the template part `lootTile`. A tap on a tile explains its item.
void ShowLootTiles(engine::SceneObject& list, const engine::SceneObject& tileTemplate, std::span<const LootItem> items,
                   bool showChances);
// Lets the tiles of a list appear one after the other.
void PopInLootTiles(engine::SceneObject& list, float delay);
std::string LootChanceText(float chance);  // 0.1 gives "10%"

}  // namespace game
