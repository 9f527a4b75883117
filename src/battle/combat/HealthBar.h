#pragma once

#include <string_view>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {
class Image;
class SceneObject;
}  // namespace engine

namespace game {

class EntityController;

// A small bar over an entity, made from a template whose image "Foreground" fills. Without its object it does nothing.
class EntityBar {
  public:
    EntityBar() = default;
    explicit EntityBar(engine::SceneObject* object);

    engine::SceneObject* Object() const;
    void SetActive(bool active) const;
    void SetColor(engine::Color color) const;
    void SetFill(float fraction) const;
    float GetFill() const;

  private:
    engine::Ref<engine::SceneObject> m_object;
    engine::Ref<engine::Image> m_slider;
};

// An entity's health. The bar of a weakened entity jolts when the health changes.
class HealthBar : public EntityBar {
  public:
    static constexpr engine::Vector3 BuildingScale{1.5f, 1, 1}, OtherScale{1, 1, 1}, DEFAULT_SHAKE_OFFSET{-4, 4, 0};

    using EntityBar::EntityBar;
    static HealthBar InstantiateHealthBar();

    void Attach(EntityController& entity);
    void Detach();
    void SetHealthPercentage(float fraction);
    void Enable() const { SetActive(true); }
    void Disable();
    void Reset();
    void UpdateColor() const;
    void UpdateShake();  // once per fixed step

    engine::Ref<EntityController> assignedEntity;

  private:
    void MoveTo(engine::Vector3 offset) const;

    int m_shakeStepsLeft = 0;
};

}  // namespace game
