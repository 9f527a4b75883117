#pragma once

#include <bitset>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// How much of the city is destroyed, and the stars as they are won. It announces each star and each bonus once.
class DamagePercentWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> damageLabel{this, "DamageLabel"};
    engine::BoundList<engine::Image> victoryAnimSprites{this, "victoryAnim"};

    void OnOpen();
    void FixedUpdate() override;

  private:
    void ShowStar(engine::Image& star, TagEnum kind);
    void AnnounceBonuses();

    size_t m_starsShown = 0;
    std::bitset<4> m_bonusMessageShown;
};

}  // namespace game
