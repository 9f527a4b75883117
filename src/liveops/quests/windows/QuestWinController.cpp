/*
 * Fills the rows of the goals page from the current quest list and carries out taps on their
 * buttons. Init ties the buttons to their rows and has to run first, since UpdateUI draws nothing
 * until then. A row and a quest are linked only by their position in the list, so each tap looks
 * its quest up again. Claiming and dismissing share the page's animation lock, and each handler
 * ends in UpdateUI, which redraws all rows from the list as it then stands.
 */
#include "liveops/quests/windows/QuestWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "config/settings/VideoSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/Templates.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgrState.h"
#include "liveops/quests/QuestRewards.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/MarketWinController.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

const engine::TemplateComponent<QuestSlotController> s_questSlot("QuestSlotController");
const engine::TemplateComponent<QuestWinController> s_questWin("QuestWinController");

constexpr engine::Color QUEST_EXPIRED_COLOR{0.96f, 0.35f, 0.25f, 1}, QUEST_RUNNING_COLOR{1, 0.8f, 0, 1},
    QUEST_COMPLETE_COLOR{0.36f, 0.96f, 0.36f, 1};

// Returns null for a row without a quest, which the tap handlers test for. The returned pointer
// shares ownership, so the quest stays valid in a handler even after a claim or dismissal takes it
// off the list.
std::shared_ptr<Quest> QuestInRow(size_t row) {
    const QuestMgr::Quests& quests = QuestMgr::GetCurrentQuests();
    return row < quests.size() ? quests[row] : nullptr;
}

// Up to three of something show as so many icons. Experience isn't listed.
std::string QuestRewardText(const QuestConfig& config) {
    constexpr int32_t MOST_ICONS = 3;
    std::string text;
    for (const DeltaConfig& reward : config.rewards) {
        if (reward.tag == TagEnum::XP) continue;
        const std::string icon = UIMarkup::GetResourceTextIcon(reward.tag);
        // The gap goes in front of an entry only when another precedes it, so skipped experience
        // leaves no stray spaces.
        if (!text.empty()) text += "  ";
        // An amount of 3 gives three icons side by side, while 4 gives one icon followed by a
        // coloured 4.
        if (reward.amount > MOST_ICONS)
            text +=
                icon + Extensions::Colorized(NumericFormatter::ToDelimitedString(reward.amount), UIMarkup::goldColor);
        else
            for (int32_t i = 0; i < reward.amount; ++i) text += icon;
    }
    return text;
}

// Expiry is tested first, so a quest that is both expired and complete reads as expired. A
// negative count shows as 0.
std::string QuestProgressText(const Quest& quest) {
    if (quest.IsExpired()) return MiscMessageMgr::GetWithLoc("quest_expired");
    if (quest.IsComplete()) return MiscMessageMgr::GetWithLoc("quest_complete");
    return NumericFormatter::ToDelimitedString(std::max<int64_t>(0, quest.GetCurrentAmount())) + " / " +
           NumericFormatter::ToDelimitedString(quest.GetTotalAmount());
}

}  // namespace

// Rows are reused, so this sets every part that ShowEmpty or an earlier quest may have left in
// another state.
void QuestSlotController::Show(const Quest& quest) {
    // Here isComplete means that the reward can be claimed. QuestProgressText asks IsComplete
    // instead.
    const bool isExpired = quest.IsExpired(), isComplete = quest.CanClaimReward();
    Object().SetActive(true);
    m_emptyLabel->SetActive(false);
    m_content->SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(m_icon, "goal_" + Tag::GetStringFromTag(quest.GetCategory()));
    m_title->SetText(quest.config->GetDisplayName());
    m_body->SetText(isExpired ? quest.GetFailed() : isComplete ? quest.GetSummary() : quest.GetDescription());
    m_reward->SetText(QuestRewardText(*quest.config));
    // Switching the parent hides whatever surrounds the label along with it, as an expired quest
    // has no reward to offer.
    m_reward->Object().Parent()->SetActive(!isExpired);
    m_progress->SetText(QuestProgressText(quest));
    m_progress->SetColor(isExpired ? QUEST_EXPIRED_COLOR : isComplete ? QUEST_COMPLETE_COLOR : QUEST_RUNNING_COLOR);
    // At least 1, so that a quest with a total of 0 doesn't divide by zero below.
    const auto total = static_cast<float>(std::max<int64_t>(1, quest.GetTotalAmount()));
    // An expired quest has an empty bar and a claimable one a full bar, whatever the counts say.
    // Otherwise 3 of 12 gives 0.25.
    m_progressBar->SetValue(isExpired ? 0 : isComplete ? 1 : static_cast<float>(quest.GetCurrentAmount()) / total);

    // The countdown is for a timed quest that still has time left and can't be claimed yet. In
    // other cases its whole parent is hidden.
    const bool isTicking = quest.IsTimedQuest() && quest.GetTimeRemaining() > 0 && !isComplete;
    timeLabel->Object().Parent()->SetActive(isTicking);
    if (isTicking)
        timeLabel->SetText(
            std::string(UIMarkup::timedquestblueColor) +
            MiscMessageMgr::GetWithLoc("timed_quest_ends_in", UIMarkup::GetTimeString(quest.GetTimeRemaining())));
    Util::SetActive(claimButton.Get(), isComplete);
    Util::SetActive(dismissButton.Get(), isExpired);
    Util::SetActive(cheatButton.Get(), Util::HasDeveloperTools());
}

// Only the first row after the last quest stays visible, with the empty label. Rows further down
// are hidden altogether.
void QuestSlotController::ShowEmpty(bool isFirstEmpty) {
    Object().SetActive(isFirstEmpty);
    m_content->SetActive(false);
    m_emptyLabel->SetActive(isFirstEmpty);
}

void QuestSlotController::PlayRewardFlyout(const Quest& quest) {
    constexpr float RISE = 70, FLIGHT_SECONDS = 1.25f;
    const auto& rewards = quest.config->rewards;
    // Only one reward flies up: the last in the list that isn't experience, found by searching
    // from the end. A quest that gives nothing else has no flyout.
    const auto last = std::find_if(rewards.rbegin(), rewards.rend(),
                                   [](const DeltaConfig& reward) { return reward.tag != TagEnum::XP; });
    if (last == rewards.rend()) return;
    m_flyout->SetText("+" + NumericFormatter::ToDelimitedString(Util::GetAmountWithRoom(last->tag, last->amount)) +
                      UIMarkup::GetResourceTextIcon(last->tag));
    m_flyout->Object().SetActive(true);
    // The alpha falls with the cube of the share, so the text stays readable for most of the way
    // and fades near the end. Halfway up it is 35 units high with an alpha of 0.875.
    engine::Tween::Run(m_flyout, "flyout", FLIGHT_SECONDS, [label = m_flyout.Get()](float share) {
        label->Object().SetLocalPosition({0, RISE * share, 0});
        label->SetColor({1, 1, 1, 1 - share * share * share});
    }).OnComplete([label = m_flyout.Get()] { label->Object().SetActive(false); });
}

// If the page closes in mid-flight, the label is hidden here, so that it doesn't show when the row
// is next enabled.
void QuestSlotController::OnDisable() {
    Util::SetActive(m_flyout.Get(), false);
}

void QuestWinController::Init() {
    // The handlers keep the row's index and not a quest, because the quest in a row changes as
    // others are claimed. Numbers in the names start at 1, so the first row has ClaimButton01 and
    // TimeLabel01.
    for (size_t i = 0; i < m_rows.size(); ++i) {
        QuestSlotController& row = *m_rows[i];
        // Guided sequences find these two by their row's number.
        row.claimButton->Object().SetName("ClaimButton0" + std::to_string(i + 1));
        row.timeLabel->Object().SetName("TimeLabel0" + std::to_string(i + 1));
        row.claimButton->SetOnClick({this, [this, i](engine::SceneObject*) { ClaimQuest(i); }});
        row.dismissButton->SetOnClick({this, [this, i](engine::SceneObject*) { DismissQuest(i); }});
        row.cheatButton->SetOnClick({this, [this, i](engine::SceneObject*) { CheatQuest(i); }});
    }
    m_offerButton->SetOnClick({this, [this](engine::SceneObject*) {
                                   WinMgr::OpenOfferWall();
                                   UpdateUI();
                               }});
    m_isInitialized = true;
}

// Calls that come before Init, before the world is populated or while the page is hidden are
// dropped. OnEnable calls this again, so a hidden page catches up when it opens.
void QuestWinController::UpdateUI() {
    if (!m_isInitialized || !GlobalVars::isWorldFinishedPopulating || !Object().IsActive()) return;
    RefreshGoalsButton();
    const QuestMgr::Quests& quests = QuestMgr::GetCurrentQuests();
    // With three quests and five rows, rows 0 to 2 show quests, row 3 shows the empty label and
    // row 4 is hidden. If there are at least as many quests as rows, no empty label appears and
    // the surplus quests have no row.
    for (size_t i = 0; i < m_rows.size(); ++i)
        i < quests.size() ? m_rows[i]->Show(*quests[i]) : m_rows[i]->ShowEmpty(i == quests.size());
    UpdateOfferWall();
}

void QuestWinController::UpdateOfferWall() {
    m_offerPanel->SetActive(MarketWinController::IsOfferWallEnabled());
    Util::SetActive(m_offerEventLabel.Get(), GlobalVars::Enable2XEvent);
    if (GlobalVars::Enable2XEvent) m_offerEventLabel->SetText(MiscMessageMgr::GetWithLoc("event_x", 2));
}

// A locked page takes no claim: the second tap of a double tap would reach the quest that has moved up.
void QuestWinController::ClaimQuest(size_t row) {
    const auto quest = QuestInRow(row);
    if (quest && CanClose() && quest->CanClaimReward() && HasRoomForGoalRewards(quest->config->rewards)) {
        // The lock makes CanClose false for 1.7 seconds, which outlasts the flyout's 1.25 seconds.
        LockDuringAnimation();
        m_rows[row]->PlayRewardFlyout(*quest);  // first, as it shows how much finds room
        QuestMgr::ClaimReward(quest->config->name);
        AudioMgr::Play(TagEnum::ui_claim_quest);
    }
    UpdateUI();
}

// Only an expired quest can be dismissed. The lock is the same as for a claim, since a second tap
// could reach another quest here too.
void QuestWinController::DismissQuest(size_t row) {
    const auto quest = QuestInRow(row);
    if (quest && CanClose() && quest->IsExpired()) {
        LockDuringAnimation();
        QuestMgr::DismissQuest(quest->config->name);
        AudioMgr::Play(TagEnum::ui_claim_quest);
    }
    UpdateUI();
}

// Neither the lock nor the quest's progress is checked here. Show displays the button only where
// developer tools are available.
void QuestWinController::CheatQuest(size_t row) {
    if (const auto quest = QuestInRow(row)) QuestMgr::ForceClaimReward(quest->config->name);
    UpdateUI();
}

// Only announces the reward and redraws the page. Nothing is credited here, and the message uses
// the gems icon whatever the tag.
void QuestWinController::FinishClaim(TagEnum, int32_t amount) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("video_ad_reward", amount, UIMarkup::gemsIcon));
    UpdateUI();
}

// The player model is tested before its age is read, as it can be null; without a player the
// answer is no. A player exactly at the starting age qualifies.
bool QuestWinController::VideosEnabled() {
    return GlobalVars::IronsourceAsia && GlobalVars::videoAdsEnabled && !ScalabilityMgr::IsLowEndDevice() &&
           Main::pm() && Main::pm()->GetAge() >= GlobalVars::videoAdStartAge && !Util::IsIOS8();
}

}  // namespace game
