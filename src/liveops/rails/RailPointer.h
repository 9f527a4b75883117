#pragma once

#include <optional>
#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;
class RailStep;

// The arrows of the current step: one on the interface, or one above each of some entities.
class RailPointer {
  public:
    static constexpr float UPDATE_TIME = 0.1667f;  // seconds between two placements

    // Degrees from the centre of the canvas towards a point, measured in shares of the canvas's sides.
    static float AngleTowards(engine::Vector2 point);

    // Every frame while the step wants the arrow. It stays hidden until the step's control shows.
    void UpdatePositionAndRotationOfArrow(const RailStep& step, float seconds);
    void HideArrow();

    void PointAt(EntityController& entity);
    void Follow(EntityController& entity);  // the camera stays on it, and can't be panned
    void KeepCameraOnTarget() const;        // every frame
    void RemoveWorldArrows();               // and frees the camera

    std::optional<engine::Vector2> ShownPoint() const { return m_point; }  // on the canvas
    EntityController* ShownEntity() const;                                 // the last one

  private:
    engine::SceneObject* GetArrow();
    void MoveArrowTo(const engine::Rect& control);

    engine::Ref<engine::SceneObject> m_arrow;
    std::optional<engine::Vector2> m_point;  // none while the arrow is hidden
    float m_time = 0;
    std::vector<engine::Ref<engine::SceneObject>> m_worldArrows;
    engine::Ref<EntityController> m_lastEntity, m_followed;
    bool m_isPanLocked = false;
};

}  // namespace game
