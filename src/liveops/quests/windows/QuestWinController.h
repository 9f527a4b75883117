/*
 * Declares the goals page and the row that it repeats. The page owns the logic of claiming and
 * dismissing, while a row only displays the quest handed to it and keeps no reference to it.
 */
#pragma once

#include "config/tags/TagEnum.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"
#include "liveops/quests/windows/GoalsPage.h"

namespace game {

class Quest;

// One row of the goals page.
class QuestSlotController : public engine::Controller {
  public:
    // Public because the page's Init attaches the click handlers and renames some of these widgets
    // by row number.
    engine::Bound<engine::Button> claimButton{this, "ClaimButton"}, dismissButton{this, "dismissButton"};
    engine::Bound<engine::Button> cheatButton{this, "cheatButton"};
    engine::Bound<engine::Label> timeLabel{this, "TimeLabel"};

    void Show(const Quest& quest);
    void ShowEmpty(bool isFirstEmpty);
    void PlayRewardFlyout(const Quest& quest);
    void OnDisable() override;

  private:
    // These two are alternatives: Show turns on the content and ShowEmpty at most the label.
    engine::Bound<engine::SceneObject> m_content{this, "content"}, m_emptyLabel{this, "emptyLabel"};
    engine::Bound<engine::Image> m_icon{this, "icon"};
    engine::Bound<engine::Label> m_title{this, "titleLabel"}, m_body{this, "bodyLabel"};
    engine::Bound<engine::Label> m_progress{this, "progressLabel"}, m_reward{this, "rewardLabel"};
    engine::Bound<engine::Label> m_flyout{this, "rewardFlyout"};
    engine::Bound<engine::ProgressBar> m_progressBar{this, "progressBar"};
};

// The goals page: a row for each current quest.
class QuestWinController : public GoalsPage {
  public:
    void Init();
    void UpdateUI();
    // The row counts from 0. A row without a quest, or a tap during the lock, claims nothing but
    // still redraws.
    void ClaimQuest(size_t row);
    void FinishClaim(TagEnum rewardType, int32_t amount);  // of a video's reward
    static bool VideosEnabled();                           // whether the game offers rewarded videos at all
    void OnEnable() override { UpdateUI(); }

  private:
    void DismissQuest(size_t row);
    void CheatQuest(size_t row);
    void UpdateOfferWall();

    // The position in this list is also the index into the current quests.
    engine::BoundList<QuestSlotController> m_rows{this, "QuestSlot0"};
    engine::Bound<engine::Button> m_offerButton{this, "offerButton"};
    engine::Bound<engine::SceneObject> m_offerPanel{this, "offerPanel"};
    engine::Bound<engine::Label> m_offerEventLabel{this, "offerEventLabel"};
    // Set at the end of Init; until then OnEnable's update does nothing.
    bool m_isInitialized = false;
};

}  // namespace game
