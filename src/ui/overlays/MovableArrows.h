#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "engine/Component.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"

namespace game {

class EntityController;

// Four arrows around a selected entity say that it can be dragged. They are shared by all entities.
class MovableArrows final : public engine::Component {
  public:
    class MovableArrow {
      public:
        enum class Direction : uint8_t { NE, NW, SW, SE };

        explicit MovableArrow(Direction dir);
        void Init(Direction dir, EntityController& entity);
        void Reset();  // also destroys its sprite
        engine::SceneObject* GetArrow() const { return arrow.Get(); }
        Direction GetDirection() const { return direction; }
        void OnArrowClick();  // moves the entity by one cell
        static engine::Task FinishMove();

      private:
        engine::Ref<engine::SceneObject> arrow;
        Direction direction;
        engine::Ref<EntityController> parent;
    };
    using Arrow = std::unique_ptr<MovableArrow>;
    using Direction = MovableArrow::Direction;

    static constexpr float LAYER = 300;  // depth within the entity's display

    MovableArrows() = default;
    MovableArrows(const MovableArrows& other) : Component(other), speed(other.speed) {}

    static void ShowArrows(EntityController& entity);
    static void HideArrows(const EntityController& entity);
    void Show(EntityController& entity);
    void Hide();
    void Reset();
    const MovableArrow* GetArrow(Direction dir) const { return m_arrows[static_cast<size_t>(dir)].get(); }

    static Arrow GetArrowFromPool(Direction dir, EntityController& entity);
    static void AddArrowToPool(Arrow arrow);
    static void FlushPool();

    float speed = 0.25f;  // seconds of a slide and a fade

  private:
    void Return(Direction dir);

    std::array<Arrow, 4> m_arrows;  // by direction
    bool m_showing = false;
};

}  // namespace game
