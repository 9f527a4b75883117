#pragma once

#include <vector>

namespace engine {
class SceneObject;
}

namespace game {

struct SaleItem;

// Fills a list with a tile for each item (the template part `unitSlot`). A tap on a tile explains its item.
void ShowOfferItems(engine::SceneObject& list, const engine::SceneObject& tile, const std::vector<SaleItem>& items,
                    bool showLevels);

}  // namespace game
