#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// The player's VIP level beside what is sold for real money. A tap leads to the VIP window. The template part is
// `vipSurface` (data/ui/store/storeParts.ui).
class VipSurfaceController : public engine::Controller {
  public:
    engine::Bound<engine::Label> vipTitleLabel{this, "vipTitleLabel"}, vipDescriptionLabel{this, "vipDescriptionLabel"};
    engine::Bound<engine::Label> vipLevelTitleLabel{this, "vipLevelTitleLabel"}, vipLevelLabel{this, "vipLevelLabel"};
    engine::Bound<engine::Label> vipXpLabel{this, "vipXpLabel"}, vipInfoPanelLabel{this, "vipInfoPanelLabel"};
    engine::Bound<engine::ProgressBar> vipProgressBar{this, "vipProgressBar"};
    engine::Bound<engine::SceneObject> vipInfoButton{this, "vipInfoButton"}, vipInfoPanel{this, "vipInfoPanel"};

    void Init();
    void Refresh();
};

}  // namespace game
