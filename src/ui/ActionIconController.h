/*
 * Declares an icon that refreshes itself once SetData has given it something to show, and that
 * destroys its own object after Leave.
 */
#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/ActionIconData.h"

namespace game {

// One icon of the action bar.
class ActionIconController : public engine::Controller {
  public:
    engine::Bound<engine::Button> button{this, "button"};
    engine::Bound<engine::Image> icon{this, "actionPicture"};
    engine::Bound<engine::Label> actionLabel{this, "actionLabel"};
    engine::Bound<engine::Label> amountLabel{this, "amountLabel"};  // cost, citizens, time
    engine::Bound<engine::Image> costbackSprite{this, "costbackSprite"};

    void Awake() override;
    void SetData(ActionIconData data);
    void UpdateUI();
    const std::string& GetTitle() const { return m_data.title; }
    const std::string& GetId() const { return m_data.id; }
    bool IsHiding() const { return m_isHiding; }
    // The object may already be destroyed when this returns, so the caller should let go of the
    // icon.
    void Leave();  // fades and is gone
    // Polls at each fixed step, so that price colours and availability follow the player's
    // resources without any notice. Whatever UpdateUI calls, canDo included, has to be cheap.
    void FixedUpdate() override { UpdateUI(); }

  private:
    std::string DescribeAmount() const;
    std::string DescribeCost() const;
    std::string DescribeCitizens() const;
    void ShowAmount(const std::string& amount);
    void ShowAvailable(bool canDo);
    void OnClick();

    ActionIconData m_data;
    bool m_isHiding = false;
};

}  // namespace game
