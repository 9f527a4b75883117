#pragma once

#include "engine/Tween.h"
#include "engine/ui/Bound.h"

namespace game {

// A panel with a list of players that slides in from the left and out again. The template part `warSidePanel`.
class WarSidePanel : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> panelCloseButton{this, "panelCloseButton"};

    bool IsPanelShown() const { return panelShown; }
    void ClosePanel();

  protected:
    void InitPanel();
    void SlideIn();

  private:
    void Slide(bool isShown);

    bool panelShown = false;
};

}  // namespace game
