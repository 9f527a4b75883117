#pragma once

#include <functional>
#include <vector>

#include "engine/Component.h"
#include "engine/Ref.h"

namespace engine {
class DrawableHost;
class Widget;
}  // namespace engine

namespace game {

// Shows its object's picture unless it is hidden. Each Hide needs a Show.
class Asset : public engine::Component {
  public:
    void Hide() {
        ++m_hideCounter;
        UpdateMe();
    }
    void Show() {
        if (m_hideCounter > 0) --m_hideCounter;
        UpdateMe();
    }

  private:
    void UpdateMe() const;
    int m_hideCounter = 0;
};

// Lists what weak devices do without.
class LODMarker : public engine::Component {
  public:
    // If the root itself is listed, it stays as an empty object.
    void RemoveLowLODObjects(const engine::SceneObject& root);
    std::vector<engine::Ref<engine::SceneObject>> m_objectsToRemove;
};

// Draws the particles of its object and below it before or after others: those with the higher queue come later, and so
// in front.
class SetParticleRenderQueue : public engine::Component {
  public:
    static constexpr int USUAL_QUEUE = 3000;
    int renderQueue = USUAL_QUEUE;
    void Start() override;
};

// Draws the particles below its object just in front of a widget, or just behind it.
class RenderQueueModifier : public engine::Component {
  public:
    enum class RenderType { FRONT, BACK };
    engine::Ref<engine::Widget> m_target;
    RenderType m_type = RenderType::FRONT;

    void Start() override { Init(); }
    void LateUpdate(float seconds) override;
    void Init();

  private:
    engine::Ref<engine::DrawableHost> m_particles;
};

// Forwards the events of an animation clip.
class AnimationEventRedirect : public engine::Component {
  public:
    void Redirect() const {
        for (const auto& call : eventDelegate) call();
    }
    std::vector<std::function<void()>> eventDelegate;
};

}  // namespace game
