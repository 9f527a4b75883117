#pragma once

#include <functional>
#include <vector>

#include "engine/ui/Widgets.h"
#include "liveops/store/VipBonusConfig.h"
#include "liveops/store/windows/VipStoreController.h"
#include "ui/manager/WindowController.h"

namespace game {

// A VIP level: its points, and what it brings.
class VipLevelController : public engine::Controller {
  public:
    engine::Bound<engine::Label> levelLabel{this, "levelLabel"}, pointsLabel{this, "pointsLabel"};
    engine::Bound<engine::SceneObject> reachedMark{this, "reachedMark"}, currentFrame{this, "currentFrame"};
    engine::Bound<engine::Arrangement> bonusList{this, "bonusList"};
    engine::Bound<engine::SceneObject> bonusLine{this, "bonusLine"};  // the template of the lines

    void Fill(const VipBonusConfig& config, int32_t level);
    void ShowProgress(int32_t currentLevel);

  private:
    int32_t m_level = 0;
};

// The VIP levels, and the store that is open from the first one on.
class VIPWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> levelsContainer{this, "levelsContainer"};
    engine::Bound<engine::SceneObject> storeContainer{this, "storeContainer"};
    engine::Bound<engine::Button> levelsTab{this, "levelsTab"}, storeTab{this, "storeTab"};
    engine::Bound<engine::Button> infoButton{this, "infoButton"};
    engine::Bound<engine::Label> standingLabel{this, "standingLabel"}, pointsLabel{this, "progressLabel"};
    engine::Bound<engine::ProgressBar> progressBar{this, "progressBar"};
    engine::Bound<engine::Arrangement> levelRow{this, "levelRow"};
    engine::Bound<VipLevelController> levelCard{this, "levelCard"};  // the template of the levels
    engine::Bound<VipStoreController> store{this, "storeContainer"};

    void Init() override;
    void Close() override;
    void ShowWin(const std::function<void()>& onClose);
    bool ShowVipStore();  // false: it can't be shown now
    void UpdateUI();

  private:
    void ShowTab(bool isStore);

    std::vector<VipLevelController*> m_levels;  // they live as long as the window
    std::function<void()> m_onClose;
};

}  // namespace game
