#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/overlays/ActionIconData.h"

namespace game {

class ActionIconController;
class EntityController;

// The bar at the bottom of the HUD: what the player can do with the selected entity. It asks the entity at each fixed
// step and makes new icons only when others are due.
class ActionWinController : public engine::Controller {
  public:
    using Icons = std::vector<ActionIconData>;

    engine::Bound<engine::SceneObject> actionIcon{this, "actionIcon"};  // the template of an icon
    engine::Bound<engine::SceneObject> grid{this, "grid"};              // where they stand, around its middle
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"};
    engine::Bound<engine::Image> titleLabelBacking{this, "titleLabelBacking"};

    static ActionWinController* GetInstance();  // null until the HUD is there

    // These act on the single instance, and do nothing before it exists.
    static void SetEntity(EntityController& entity);
    static void HideActionWin();
    static void SetOnMove(bool onMove);  // only what stays useful while an entity is moved

    void Init();
    void Reset();
    void UpdateUI(Icons icons);
    void UpdateTitle(bool show);

    void FixedUpdate() override;
    void LateUpdate(float seconds) override;

  private:
    void Hide();
    void Refresh(const Icons& icons);
    bool RefreshInPlace(const Icons& icons) const;
    ActionIconController* FindIcon(InternedText id) const;
    void FadeTitle(const EntityController& entity, float seconds);
    void BuildRow();
    void BuildIcon(const ActionIconData& data, size_t index, size_t count);

    engine::Ref<EntityController> m_entity;
    std::optional<std::pair<int, int>> m_titled;  // the level and the age for which the title was written
    Icons m_asked;                                // a member, so that its memory is reused
    std::optional<Icons> m_waiting;               // to be built at the end of the frame
    std::vector<engine::Ref<ActionIconController>> m_currentChildren;
    bool m_onMove = false;
};

}  // namespace game
