#pragma once

#include <functional>
#include <string>

#include "battle/session/windows/BattlePrepGroups.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

// One group of the preparation window: the template part `prepGroup`.
class BattlePrepGroupView : public engine::Controller {
  public:
    engine::Bound<engine::Label> countLabel{this, "groupCountLabel"}, lockLabel{this, "lockLabel"};
    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};
    engine::Bound<engine::SceneObject> grid{this, "grid"};

    void Show(const BattlePrep::Group& group, const engine::SceneObject& slotTemplate);
};

// Lists what the player takes into an attack on another player. Its button runs the action that the opener gave.
class BattlePrepWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> attackButton{this, "attackButton"}, trainButton{this, "trainButton"};
    engine::Bound<engine::SceneObject> retrainButton{this, "retrainButton"}, armySlot{this, "armySlot"};
    engine::Bound<engine::Image> ribbon{this, "ribbon"};
    engine::Bound<engine::Label> descLabel{this, "descLabel"}, attackLabel{this, "attackLabel"};
    bool isDirty = false;  // the army has changed; the next fixed step refreshes

    void Init() override;
    void Close() override;
    void Open(std::function<void()> onAttack, const std::string& description, bool isRegularBattle,
              bool isRevengeAttack);
    void UpdateUI();
    void SetScrollLock(bool isLocked);
    void FixedUpdate() override;

  private:
    BattlePrepGroupView& ViewOf(const BattlePrep::Group& group) const;
    std::string GetAttackText() const;
    void Attack();

    std::function<void()> OnAttack;
    bool m_isRegularBattle = false, m_isRevengeAttack = false;
};

}  // namespace game
