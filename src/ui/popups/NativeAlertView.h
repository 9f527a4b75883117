#pragma once

#include "engine/NativeAlert.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// Draws native alerts in the game's look. It doesn't belong to WinMgr: an alert may come before the window manager
// exists, and has to survive a soft reset.
class NativeAlertView : public engine::Controller {
  public:
    static void Install();

    engine::Bound<engine::Label> titleLabel{this, "titleLabel"}, bodyLabel{this, "bodyLabel"};
    engine::Bound<engine::Label> firstLabel{this, "firstLabel"}, secondLabel{this, "secondLabel"};
    engine::Bound<engine::Button> firstButton{this, "firstButton"}, secondButton{this, "secondButton"};
    engine::Bound<engine::SceneObject> closeButton{this, "closeButton"};

    void Update(float) override;  // Enter presses the first button

  private:
    static void Present(const engine::NativeAlert::Alert* alert);
    void Show(const engine::NativeAlert::Alert& alert);
    void Reply(engine::NativeAlert::Answer answer) const;

    int m_alertId = 0;
};

}  // namespace game
