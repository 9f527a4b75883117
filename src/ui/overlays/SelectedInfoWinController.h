#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

class EntityController;

// The small panel over the selected entity: its name, its level, what it holds, or what it costs while it is placed.
class SelectedInfoWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"};
    engine::Bound<engine::Label> levelLabel{this, "levelLabel"};
    engine::Bound<engine::Label> costLabel{this, "costLabel"};
    engine::Bound<engine::Label> limitLabel{this, "limitLabel"};
    engine::Bound<engine::Image> titleBacking{this, "titleBacking"};
    engine::Bound<engine::Image> levelBacking{this, "levelBacking"};

    // From the entity's top anchor. It doesn't cover the bar, or else the icon to tap, while that shows.
    void SetPlace(engine::Vector3 place, bool isOverBar, engine::SceneObject* icon);
    void LateUpdate(float) override;
    void FadeIn();
    void FadeOut();
    void SetEntity(EntityController& ec);
    void SetLevelLabel(EntityController& ec);
    void UpdateCapacityLabel(const EntityController& ec);
    // For laying out a line of walls or roads: the cost of `count` more of them. `modifier` corrects the number that
    // the city has already.
    void SetCostLabel(const EntityController& ec, int count, int modifier);

  private:
    void HideBackings();
    static void FitBacking(engine::Image& backing, engine::Label& label);

    engine::Vector3 m_place;
    bool m_isOverBar = false;
    engine::Ref<engine::SceneObject> m_icon;
    bool m_isShown = false;  // from the start of its fading in
};

}  // namespace game
