#pragma once

#include "battle/campaign/CampaignConfig.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// One place on a campaign's map: a way point, or a battle that is conquered, next or locked.
class CampaignDotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> label{this, "label"};
    engine::Bound<engine::Image> sprite{this, "sprite"}, pingSprite{this, "pingSprite"};
    engine::Bound<engine::SceneObject> lockSprite{this, "lockSprite"}, starsContainer{this, "starsContainer"};
    engine::BoundList<engine::Image> stars{this, "star"};

    void Init(const CampaignDotConfig& dot);
    void UpdateUI();
    const CampaignDotConfig& GetDot() const { return m_dot; }

  private:
    CampaignDotConfig m_dot;
};

// The road between two dots. It sits on a picture that it stretches from one to the other.
class CampaignEdgeController : public engine::Component {
  public:
    void Init(CampaignDotController& from, CampaignDotController& to);
    void UpdateUI();

  private:
    engine::Ref<CampaignDotController> a, b;
};

}  // namespace game
