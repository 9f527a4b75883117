#pragma once

#include <functional>
#include <span>

#include "engine/ui/Bound.h"

namespace game {

class EntityController;

// Confirm and cancel over an entity that is being placed. Whoever places it adds the overlay to its object, sets what
// the buttons do, and removes it at the end.
class ConfirmationOverlay : public engine::Component {
  public:
    using Action = std::function<void()>;
    using Entities = std::span<const engine::Ref<EntityController>>;

    virtual void Init(EntityController* purchaseEntity, Entities confirmationEntities) {}
    virtual Action GetConfirmationAction() const { return {}; }
    virtual void SetConfirmationAction(Action action) {}
    virtual void ApplyConfirmationAction() {}
    virtual void SetCancelAction(Action action) {}
    virtual void SetCancelVisibility(bool onoff) {}
    virtual void Destroy() {}  // its buttons; the component is removed by whoever added it
};

// The two buttons.
class PlacementConfirmationController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> m_confirmationButton{this, "m_confirmationButton"};
    engine::Bound<engine::SceneObject> m_cancelButton{this, "m_cancelButton"};

    void SetCancelVisibility(bool onoff) { m_cancelButton->SetActive(onoff); }
    void SetPlace(engine::Vector3 localPosition) { m_place = localPosition; }
    void LateUpdate(float) override;  // keeps them on the screen, and clear of the HUD

  private:
    engine::Vector3 m_place;
};

class SimpleConfirmationOverlay final : public ConfirmationOverlay {
  public:
    void Init(EntityController* purchaseEntity, Entities confirmationEntities) override;
    Action GetConfirmationAction() const override { return m_confirmAction; }
    void SetConfirmationAction(Action action) override;
    void SetCancelAction(Action action) override;
    void SetCancelVisibility(bool onoff) override;
    void Destroy() override;

  private:
    engine::Ref<PlacementConfirmationController> m_viewController;
    Action m_confirmAction;
};

}  // namespace game
