/*
 * Fills the achievements page and handles the claim of a tier's reward. When the page is enabled,
 * UpdateUI builds the rows if the list of achievements has changed, then refreshes each row, and a
 * frame later the view scrolls to the first row with a claim. A row claims for itself, then locks
 * the page and has it refresh everything, so the counter and the HUD button follow. Rows are bound
 * to their achievement by init, which must run before any other call on them.
 */
#include "liveops/quests/windows/AchievementWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Button.h"
#include "engine/ui/Grid.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Templates.h"
#include "liveops/quests/Achievement.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/QuestMgrState.h"
#include "liveops/quests/QuestRewards.h"
#include "presentation/audio/AudioMgr.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<AchievementSlotController> s_achievementSlot("AchievementSlotController");
const engine::TemplateComponent<AchievementWinController> s_achievementWin("AchievementWinController");

}  // namespace

void AchievementSlotController::init(std::shared_ptr<Achievement> achievement, AchievementWinController& page) {
    m_achievement = std::move(achievement);
    m_page = &page;
    Object().SetName(m_achievement->GetTitle());
    titleLabel->SetText(m_achievement->GetDisplayTitle());
    claimButton->SetOnClick(engine::Bind<&AchievementSlotController::Claim>(this));
}

bool AchievementSlotController::CanClaim() const {
    return m_achievement->GetCurrentTier().CanClaimReward();
}

void AchievementSlotController::UpdateUI() {
    const AchievementTier& tier = m_achievement->GetCurrentTier();
    const bool isFinished = tier.RewardClaimed();
    descLabel->SetText(tier.GetDescription());
    for (size_t i = 0; i < starSprites.size(); ++i)
        starSprites[i]->SetActive(std::cmp_less(i, m_achievement->GetNumTiersCompleted()));
    completeLabel->SetActive(isFinished);
    rewardBackSprite->SetActive(!isFinished);
    const std::vector<DeltaConfig>& rewards = tier.GetRewards();
    // Goes over the labels and not the rewards, so unused labels are hidden, and rewards beyond
    // the last label are not shown.
    for (size_t i = 0; i < rewardLabels.size(); ++i) {
        Util::SetActive(rewardLabels[i], i < rewards.size());
        if (i < rewards.size())
            rewardLabels[i]->SetText(NumericFormatter::ToDelimitedString(rewards[i].amount) +
                                     UIMarkup::GetResourceTextIcon(rewards[i].tag));
    }
    Util::SetActive(claimButton.Get(), CanClaim());
    // A complete tier hides the bar, whether or not its reward has been claimed.
    Util::SetActive(m_progressBar.Get(), !tier.IsComplete());
    UpdateProgressBar();
}

void AchievementSlotController::UpdateProgressBar() {
    const AchievementTier& tier = m_achievement->GetCurrentTier();
    m_progressLabel->SetText(NumericFormatter::ToDelimitedString(tier.GetCurrentAmount()) + "/" +
                             NumericFormatter::ToDelimitedString(tier.GetTotalAmount()));
    // The cast comes before the division, so 30 of 120 gives 0.25 and not 0. The lower limit of 1
    // prevents a division by zero.
    m_progressBar->SetValue(static_cast<float>(tier.GetCurrentAmount()) /
                            static_cast<float>(std::max(1, tier.GetTotalAmount())));
}

void AchievementSlotController::Claim() {
    AchievementTier& tier = m_achievement->GetCurrentTier();
    // The order matters: a tier that can't be claimed stops before the check for room, which may
    // show a message, and ClaimReward runs only once there is room.
    if (!tier.CanClaimReward() || !HasRoomForGoalRewards(tier.GetRewards()) || !tier.ClaimReward()) return;
    AudioMgr::Play(TagEnum::ui_claim_achievement);
    DBG::AddEventHistory("claim_achievement");
    // Saved right after the claim, before any of the display work.
    Main::SavePlayerState();
    // From here the window can't close or change pages until the lock ends.
    m_page->LockDuringAnimation();
    m_page->UpdateUI();
}

void AchievementWinController::Init() {
    m_isInitialized = true;
}

void AchievementWinController::OnEnable() {
    // The page can be enabled before Init has run; it is then left alone.
    if (!m_isInitialized) return;
    UpdateUI();
    // The view starts at the top and stays there if nothing can be claimed.
    m_scroll->ResetPosition();
    Util::WaitForNextFrame([self = engine::Ref(this)] {  // once the rows are in their places
        // Within that frame the page may have been destroyed or switched off, so both are checked.
        if (self && self->IsActiveAndEnabled()) self->ScrollToFirstClaim();
    });
}

void AchievementWinController::CreateRows() {
    // The member is emptied before the old rows are destroyed, so it holds no references to them.
    for (const auto& row : std::exchange(m_slotControllers, {})) row->Object().DestroyNow();
    // Keeps a copy of the list for UpdateUI to compare with, and shares ownership of the
    // achievements shown.
    m_listed = AchievementMgr::achievements();
    for (const auto& achievement : m_listed) {
        engine::SceneObject* object = engine::AddChild(achievementSlotContainer->Object(), achievementSlot->Object());
        object->SetActive(true);
        m_slotControllers.emplace_back(object->GetComponent<AchievementSlotController>())->init(achievement, *this);
    }
}

void AchievementWinController::UpdateUI() {
    // Compares pointers, not contents: progress in an achievement keeps the rows, while new
    // objects rebuild them.
    if (m_listed != AchievementMgr::achievements()) CreateRows();
    completedLabel->SetText(std::to_string(AchievementMgr::GetNumCompleted()) + "/" +
                            std::to_string(AchievementMgr::GetTotalAvailable()));
    for (const auto& row : m_slotControllers) row->UpdateUI();
    RefreshGoalsButton();
}

void AchievementWinController::ScrollToFirstClaim() {
    const auto first = std::ranges::find_if(m_slotControllers, [](const auto& row) { return row->CanClaim(); });
    if (first == m_slotControllers.end()) return;
    constexpr float ROWS_IN_VIEW = 4;
    // The last row that can be at the top is the row count less the four in view, and at least 1
    // to avoid dividing by zero or a negative number.
    const float lastTopRow = std::max(1.0f, static_cast<float>(m_slotControllers.size()) - ROWS_IN_VIEW);
    // With 12 rows the divisor is 8: a claim in row 2, counted from 0, scrolls to 0.25, and one in
    // row 10 gives 1.25, which is cut to 1.
    m_scroll->SetShare(0, std::min(1.0f, static_cast<float>(first - m_slotControllers.begin()) / lastTopRow));
}

}  // namespace game
