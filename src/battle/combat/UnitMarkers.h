#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

// Small marks on the battlefield. Each borrows a sprite from the entity factory and returns it when it is done.
namespace game {

// A sprite that hangs on its entity's object for as long as the component lives.
class EntityMarker : public engine::Component {
  public:
    void OnDestroy() override;

  protected:
    engine::SceneObject* Attach(const char* imageId, engine::Vector3 place, float scale);
    engine::Vector3 FootprintExtents() const;
    void Remove();

  private:
    engine::Ref<engine::SceneObject> m_sprite;
};

class SelectedUnitCircle : public EntityMarker {
  public:
    void Awake() override;
    void OnRemovedFromSimulation() { Remove(); }
};

// A circle that fades after a second.
class Target : public EntityMarker {
  public:
    void Awake() override;
};

// A puff somewhere near the entity, for a second.
class DamageAnimation : public EntityMarker {
  public:
    void Awake() override;
};

// Sits on the arrow's sprite, and dismisses it when its clip has ended.
class MovementArrow : public engine::Component {
  public:
    void Init(engine::Vector2 pixel);
    void Update(float seconds) override;
};

// Shows where a selected unit was sent.
struct MovementArrowAnimation {
    static void ShowAt(engine::Vector2 pixel);
};

}  // namespace game
