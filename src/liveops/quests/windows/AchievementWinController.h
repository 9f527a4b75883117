/*
 * Declares the achievements page and its rows. The page copies one template row for each
 * achievement and keeps references to the copies. Each row shares ownership of its achievement and
 * refers back to the page, because a claim in one row has to lock and refresh the whole page.
 */
#pragma once

#include <memory>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Grid.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/ScrollView.h"
#include "liveops/quests/windows/GoalsPage.h"

namespace game {

class Achievement;
class AchievementWinController;

// One row of the achievements page. It shows the current tier.
class AchievementSlotController : public engine::Controller {
  public:
    // Must be called before UpdateUI or CanClaim, which use the achievement without a null check.
    void init(std::shared_ptr<Achievement> achievement, AchievementWinController& page);
    void UpdateUI();
    bool CanClaim() const;

  private:
    // Does nothing if the tier can't be claimed or there is no room.
    void Claim();
    void UpdateProgressBar();

    engine::Bound<engine::Label> titleLabel{this, "titleLabel"}, descLabel{this, "descLabel"};
    engine::BoundList<engine::SceneObject> starSprites{this, "star"};
    engine::Bound<engine::ProgressBar> m_progressBar{this, "progressBar"};
    engine::Bound<engine::Label> m_progressLabel{this, "ProgressLabel"};
    engine::Bound<engine::SceneObject> rewardBackSprite{this, "rewardBack"}, completeLabel{this, "completeLabel"};
    engine::BoundList<engine::Label> rewardLabels{this, "rewardLabel"};
    engine::Bound<engine::Button> claimButton{this, "claimButton"};
    std::shared_ptr<Achievement> m_achievement;
    engine::Ref<AchievementWinController> m_page;
};

// The achievements page: a row for each achievement.
class AchievementWinController : public GoalsPage {
  public:
    void Init();
    // Refreshes the rows, and replaces them first if the achievements are other objects than
    // before.
    void UpdateUI();
    void OnEnable() override;

  private:
    void CreateRows();
    void ScrollToFirstClaim();

    engine::Bound<engine::Label> completedLabel{this, "completedLabel"};
    engine::Bound<engine::ScrollView> m_scroll{this, "achievementScroll"};
    engine::Bound<engine::Grid> achievementSlotContainer{this, "achievementSlotContainer"};
    // The template that CreateRows copies; it is not in m_slotControllers itself.
    engine::Bound<AchievementSlotController> achievementSlot{this, "achievementSlot"};
    std::vector<engine::Ref<AchievementSlotController>> m_slotControllers;
    std::vector<std::shared_ptr<Achievement>> m_listed;  // a new configuration brings other ones
    // Set by Init; until then OnEnable does nothing.
    bool m_isInitialized = false;
};

}  // namespace game
