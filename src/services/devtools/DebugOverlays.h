#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

class EntityController;

// A text that developers' code can change at any time, and texts over entities. Off until the terminal's command
// "debugtext".
class DebugTextDisplay : public engine::Controller {
  public:
    engine::Bound<engine::Label> DebugLabel{this, "DebugLabel"};

    static void Toggle() { Show(!m_shown); }
    static void Show(bool isOn);
    static void SetText(const std::string& text);
    static void FireBubbleText(const std::string& message, const EntityController& entity);

    void Init() {}

  private:
    static inline bool m_shown = false;
};

// What the game knows about the selected entity. The terminal's command "tooltip" shows it.
class DebugTooltipOverlay : public engine::Controller {
  public:
    engine::Bound<engine::Label> tooltipLabel{this, "tooltipLabel"};

    static void Toggle();
    void Init() {}
    void FixedUpdate() override;
};

}  // namespace game
