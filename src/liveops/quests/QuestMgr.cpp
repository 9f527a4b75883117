#include "liveops/quests/QuestMgr.h"

#include <algorithm>
#include <limits>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/VideoSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgrState.h"
#include "liveops/quests/QuestRewards.h"
#include "liveops/quests/TimedQuestMgr.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/LiveEvents.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

QuestMgrState& QuestState() {
    return QuestMgrState::instance();
}

int32_t AsStatAmount(int64_t amount) {
    using Limits = std::numeric_limits<int32_t>;
    return static_cast<int32_t>(std::clamp<int64_t>(amount, Limits::min(), Limits::max()));
}

void OnLifetimeStatChanged(TagEnum stat) {
    QuestMgr::UpdateCurrentQuests();
    AchievementMgr::UpdateAchievementsByCounter(stat);
    Main::SavePlayerModel();
}

bool IsPrereqMet(const QuestPrereqConfig& prereq) {
    if (prereq.type == "quest") return QuestMgr::IsQuestCompleted(Tag::GetTagFromString(prereq.value));
    if (prereq.type != "lifetimeStat") return true;
    const std::string_view value = prereq.value;
    const size_t colon = value.find(':');
    const int32_t amount = colon == value.npos ? 1 : Util::ParseInt(value.substr(colon + 1), 1);
    return QuestMgr::GetLifetimeStat(Tag::GetTagFromString(value.substr(0, colon))) >= amount;
}

bool HasFreeQuestSlot() {
    return QuestState().m_currentQuests.size() < QuestMgr::MAX_CURRENT_QUESTS;
}

void OfferQuest(std::shared_ptr<Quest> quest) {
    Analytics::GetEvent<QuestEvent>().Started(*quest);
    QuestState().m_currentQuests.push_back(std::move(quest));
}

void OfferStandardQuest(std::shared_ptr<const QuestConfig> config) {
    QuestState().m_seenQuestsNames.push_back(config->name);
    const auto quest = std::make_shared<Quest>(std::move(config));
    quest->PopulateStartingAmounts();
    OfferQuest(quest);
}

void OfferStandardQuests() {
    for (const auto& [name, config] : Main::gameConfig().quests) {
        if (!HasFreeQuestSlot()) return;
        const bool isCategoryTaken =
            std::ranges::count(QuestState().m_currentQuests, config->category, &Quest::GetCategory) > 0;
        if (!QuestMgr::HasQuestBeenSeen(name) && !isCategoryTaken && QuestMgr::IsQuestAvailable(*config))
            OfferStandardQuest(config);
    }
}

void OfferTimedQuests(PlayerModel& player) {
    const double now = Main::getTime();
    while (HasFreeQuestSlot() && now - player.GetTimedQuestTimestamp() >= GlobalVars::TimedQuestCooldownTime) {
        std::shared_ptr<Quest> quest = TimedQuestMgr::FindNewTimedQuest();
        if (!quest) return;
        OfferQuest(std::move(quest));
        player.SetTimedQuestTimestamp(now);
        Main::SavePlayerEventProgressState();  // the quest too: the timestamp alone would make the player wait for it
    }
}

// The counter shows the crowns once the claim's animation has brought them there.
void DelayCrownsOnCounter(int32_t amount) {
    constexpr float FLIGHT_SECONDS = 1.25f;
    Main::Context().gemModifier += amount;
    Util::WaitSeconds(FLIGHT_SECONDS, [amount] {
        int32_t& held = Main::Context().gemModifier;
        held = std::max(0, held - amount);
    });
}

void PayQuest(const QuestConfig& config) {
    std::string listed;
    for (const DeltaConfig& reward : PayGoalRewards(config.rewards, "quest", Tag::GetStringFromTag(config.name), 0)) {
        if (reward.tag == TagEnum::GEMS) DelayCrownsOnCounter(reward.amount);
        if (reward.tag == TagEnum::XP || reward.amount < 1) continue;
        if (!listed.empty()) listed += ' ';
        listed += NumericFormatter::ToDelimitedString(reward.amount) + UIMarkup::GetResourceTextIcon(reward.tag);
    }
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("quest_reward") + listed);
}

void EndQuest(const std::shared_ptr<Quest>& quest, bool isClaimed) {
    QuestMgrState& state = QuestState();
    const TagEnum name = quest->config->name;
    DBG::AddEventHistory((isClaimed ? "quest_claim:" : "quest_dismiss:") + Tag::GetStringFromTag(name));
    if (quest->IsLifetimeStatDeltaQuest())
        Main::pm()->UpdateLifetimeQuestResetPoint(quest->GetLifetimeStatId(), AsStatAmount(quest->GetTotalAmount()));
    std::erase(state.m_currentQuests, quest);
    if (isClaimed) PayQuest(*quest->config);
    if (quest->IsTimedQuest())
        isClaimed ? TimedQuestMgr::CompletedTimedQuest() : TimedQuestMgr::FailedTimedQuest();
    else if (isClaimed)
        state.m_completedQuests.push_back(name);
    if (isClaimed)
        Analytics::GetEvent<QuestEvent>().Completed(*quest);
    else
        Analytics::GetEvent<QuestEvent>().Failed(*quest);
    state.m_lastQuestCompleted = name;
    QuestMgr::TryGettingMoreQuests();
    Main::SavePlayerState();
}

void MakeRoomForForcedQuest() {
    QuestMgr::Start();
    QuestMgrState& state = QuestState();
    if (!state.m_currentQuests.empty()) state.m_currentQuests.erase(state.m_currentQuests.begin());
    if (!state.m_seenQuestsNames.empty()) state.m_seenQuestsNames.erase(state.m_seenQuestsNames.begin());
}

}  // namespace

QuestMgrState& QuestMgrState::instance() {
    static auto* state = new QuestMgrState;
    return *state;
}

std::vector<LocalNotif> QuestMgrState::onRetrieveNotif() const {
    std::vector<LocalNotif> reminders;
    for (const auto& quest : m_currentQuests)
        if (quest->IsTimedQuest() && quest->GetTimeRemaining() > 0)
            reminders.push_back(LocalNotifManager::CreateLocalNotif(
                "notification_new_goals", LocalNotif::Category::Misc, quest->GetTimeRemaining(), "goals"));
    return reminders;
}

void RefreshGoalsButton() {
    if (LAYPWinController* panel = WinMgr::laypWin(Load::Never)) panel->UpdateUI();
}

// --- the progress hook

void QuestMgr::AddLifetimeStat(TagEnum stat, int64_t amount) {
    if (!Main::pm() || !Main::ShouldSaveInBattle()) return;
    Main::pm()->UpdateLifetimeQuestStat(stat, AsStatAmount(amount));
    OnLifetimeStatChanged(stat);
}

void QuestMgr::SetLifetimeStat(TagEnum stat, int64_t amount) {
    if (!Main::pm()) return;
    Main::pm()->SetLifetimeQuestStat(stat, AsStatAmount(amount));
    OnLifetimeStatChanged(stat);
}

void QuestMgr::AddLifetimeStat_Defender(TagEnum stat, int64_t amount) {
    PlayerModel* defender = BattleMgr::GetDefenderModel();
    if (!defender || !Main::ShouldSaveInBattle() || BattleMgr::IsWorldWar()) return;
    defender->UpdateLifetimeQuestStat(stat, AsStatAmount(amount));
    Main::SavePlayerModelImmediate_Defender();
}

int64_t QuestMgr::GetLifetimeStat(TagEnum stat) {
    return Main::pm() ? Main::pm()->GetLifetimeQuestStat(stat) : 0;
}

// --- life

void QuestMgr::Init() {
    QuestMgrState& state = QuestState();
    LocalNotifManager::RegisterNotifSource(state);
    Reset();
    state.m_lifeTimeStatDeltaCountersByStatId.Clear();
    state.m_lifeTimeStatDeltaFromValuesByQuestName.Clear();
    state.m_lastUpdate = 0;
    for (const auto& [name, config] : Main::gameConfig().quests) AddLifetimeStatDeltaData(*config);
    StartUpdates();
}

void QuestMgr::Reset() {
    QuestMgrState& state = QuestState();
    state.m_completedQuests.clear();
    state.m_seenQuestsNames.clear();
    state.m_currentQuests.clear();
}

void QuestMgr::Start() {
    TryGettingMoreQuests();
    QuestState().hasStarted = true;
    RefreshGoalsButton();
}

void QuestMgr::StartUpdates() {
    QuestState().m_updateStarted = true;
}

void QuestMgr::StopUpdates() {
    QuestState().m_updateStarted = false;
}

void QuestMgr::Update() {
    QuestMgrState& state = QuestState();
    if (!state.m_updateStarted || !GlobalVars::isWorldFinishedPopulating || !Main::IsAtPeacefulHome()) return;
    if (state.m_lastUpdate + UPDATE_TICK_TIME >= Main::getTime()) return;
    state.m_lastUpdate = Main::getTime();
    UpdateCurrentQuests();
    TimedQuestMgr::TryIntroduction();
}

void QuestMgr::UpdateCurrentQuests() {
    QuestMgrState& state = QuestState();
    for (const auto& quest : state.m_currentQuests) quest->Update();
    if (state.m_currentQuests.size() > MAX_CURRENT_QUESTS + 1 && !std::exchange(state.m_tooManyQuestsErrorShown, true))
        DBG::Log("Possible blob corruption detected. Quest Count: {0}", DBG::SEVERE, DBG::Main,
                 state.m_currentQuests.size());
    if (!Main::IsAtPeacefulHome()) return;
    const bool hasNews = CanClaimReward() || HasExpiredQuest();
    if (std::exchange(state.m_hasNews, hasNews) != hasNews) RefreshGoalsButton();
    if (AchieveGoalsWinController* goals = WinMgr::achieveGoalsWin(Load::Never)) goals->questWin().UpdateUI();
}

void QuestMgr::TryGettingMoreQuests() {
    PlayerModel* player = Main::pm();
    if (!player) return;
    OfferStandardQuests();
    if (!player->IsInFTUE()) OfferTimedQuests(*player);
    UpdateCurrentQuests();
}

// --- queries

const QuestMgr::Quests& QuestMgr::GetCurrentQuests() {
    return QuestState().m_currentQuests;
}

std::shared_ptr<Quest> QuestMgr::GetCurrentQuest(TagEnum name) {
    const Quests& quests = GetCurrentQuests();
    const auto found =
        std::find_if(quests.rbegin(), quests.rend(), [name](const auto& quest) { return quest->config->name == name; });
    return found == quests.rend() ? nullptr : *found;
}

bool QuestMgr::IsQuestCompleted(TagEnum name) {
    return std::ranges::count(QuestState().m_completedQuests, name) > 0;
}

bool QuestMgr::HasQuestBeenSeen(TagEnum name) {
    return std::ranges::count(QuestState().m_seenQuestsNames, name) > 0;
}

bool QuestMgr::IsQuestValid(TagEnum name) {
    return QuestConfig::GetStandard(name) != nullptr;
}

bool QuestMgr::CanClaimReward() {
    return std::ranges::any_of(GetCurrentQuests(), &Quest::CanClaimReward);
}

bool QuestMgr::HasExpiredQuest() {
    return std::ranges::any_of(GetCurrentQuests(), &Quest::IsExpired);
}

bool QuestMgr::IsQuestAvailable(const QuestConfig& config) {
    return ArePrereqsCompleted(config) && IsTroopSpaceAvailableIfNecessary(config);
}

bool QuestMgr::ArePrereqsCompleted(const QuestConfig& config) {
    return std::ranges::all_of(config.prereqs, IsPrereqMet) && Main::pm()->GetAge() >= config.age;
}

bool QuestMgr::IsTroopSpaceAvailableIfNecessary(const QuestConfig& config) {
    if (Main::pm()->GetAge() == 1) return false;
    return !config.requiresTroopSpace || !TroopMgr::IsAtTroopCapacityNoWarning(TagEnum::TROOPS);
}

bool QuestMgr::IsRewardResource(const DeltaConfig& reward) {
    constexpr TagEnum RESOURCES[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL, TagEnum::GEMS};
    return std::ranges::count(RESOURCES, reward.tag) > 0;
}

TagEnum QuestMgr::LastQuestCompleted() {
    return QuestState().m_lastQuestCompleted;
}

// --- ending a quest

bool QuestMgr::ClaimReward(TagEnum name) {
    const auto quest = GetCurrentQuest(name);
    if (!quest || !quest->CanClaimReward()) return false;
    EndQuest(quest, true);
    return true;
}

void QuestMgr::DismissQuest(TagEnum name) {
    if (const auto quest = GetCurrentQuest(name)) EndQuest(quest, false);
}

void QuestMgr::DismissCurrentQuests() {
    for (const auto& quest : Quests(GetCurrentQuests())) DismissQuest(quest->config->name);
}

void QuestMgr::AddLifetimeStatDeltaData(const QuestConfig& config) {
    if (config.quest_type != Quest::QUEST_TYPE_LIFETIME_STAT_DELTA) return;
    QuestMgrState& state = QuestState();
    int32_t& counter = state.m_lifeTimeStatDeltaCountersByStatId.GetOrAdd(config.lifetimeStatId);
    state.m_lifeTimeStatDeltaFromValuesByQuestName.Set(config.name, counter);
    counter = AsStatAmount(int64_t{counter} + config.amount);
}

int32_t QuestMgr::GetLifetimeStatDeltaFromValue(TagEnum name) {
    return QuestState().m_lifeTimeStatDeltaFromValuesByQuestName.At(name);
}

// --- for developers

void QuestMgr::ForceClaimReward(TagEnum name) {
    if (const auto quest = GetCurrentQuest(name); quest && Util::HasDeveloperTools()) EndQuest(quest, true);
}

void QuestMgr::ForceStartQuest(TagEnum name) {
    if (!Util::HasDeveloperTools() || !IsQuestValid(name)) return;
    MakeRoomForForcedQuest();
    OfferStandardQuest(QuestConfig::GetStandard(name));
}

void QuestMgr::ForceStartTimedQuest(TagEnum name) {
    const auto quest = Util::HasDeveloperTools() ? TimedQuestMgr::FindNewTimedQuestByName_DEBUG(name) : nullptr;
    if (!quest) return;
    MakeRoomForForcedQuest();
    QuestState().m_seenQuestsNames.push_back(name);
    OfferQuest(quest);
    Main::SavePlayerState();
}

}  // namespace game
