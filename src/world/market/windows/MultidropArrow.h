#pragma once

#include <cstdint>

#include "engine/Ref.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;
class ItemPurchaser;

// One of the four arrows at a placement by which a purchase of many pieces goes on. Its purchaser keeps it, and decides
// what a tap on it does.
class MultidropArrow {
  public:
    enum class Direction : uint8_t { NE, NW, SE, SW };

    MultidropArrow(Direction dir, ItemPurchaser& purchaser);
    ~MultidropArrow();  // its sprite goes back to the pool
    MultidropArrow(const MultidropArrow&) = delete;
    MultidropArrow& operator=(const MultidropArrow&) = delete;

    void ShowBeside(EntityController& entity);
    void OnClickHandler();

    const Direction direction;
    const engine::Ref<engine::SceneObject> arrow;

  private:
    ItemPurchaser& m_purchaser;
    engine::Ref<engine::SceneObject> m_touch;  // the square that takes the taps
};

}  // namespace game
