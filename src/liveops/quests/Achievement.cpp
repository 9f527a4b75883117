/*
 * Tracks the progress of achievements through their tiers, pays their rewards and saves which were
 * claimed. Update carries the player's lifetime stats into the tiers, and each tier compares its
 * amount with its config. Ordinary achievements update every tier, while streaks update just the
 * current one, from one of two counters. A claim updates the achievement again, because the
 * current tier may have changed.
 */
#include "liveops/quests/Achievement.h"

#include <algorithm>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/texts/LocMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "liveops/quests/QuestMgrState.h"
#include "liveops/quests/QuestRewards.h"
#include "player/PlayerModel.h"
#include "services/platform/SocialNetworkMgr.h"

namespace game {

void AchievementTier::Update(TagEnum counter) {
    m_currentAmount = Main::pm()->GetLifetimeQuestStat(counter);
    // The exchange sets the flag as it tests it, so the unlock is reported once per object. Reset
    // leaves the flag as it is.
    if (IsComplete() && !std::exchange(m_alreadyUnlocked, true))
        SocialNetworkMgr::UnlockAchievement(m_config.achievementId);
}

bool AchievementTier::IsComplete() const {
    // A claimed tier stays complete even if its stat falls later.
    return m_rewardClaimed || m_currentAmount >= m_config.amount || Main::GodMode();
}

bool AchievementTier::ClaimReward() {
    if (!CanClaimReward()) return false;
    // Marked before paying and before the update: a repeated call is refused, and GetCurrentTier
    // already finds the next tier.
    m_rewardClaimed = true;
    PayGoalRewards(GetRewards(), "achievement", GetName(), GetNumber());
    m_achievement.Update();  // a long streak may have reached the next tier, too
    return true;
}

void AchievementTier::Reset() {
    m_currentAmount = 0;
    m_rewardClaimed = false;
}

std::string AchievementTier::GetName() const {
    return m_achievement.GetTitle() + "_" + std::to_string(GetNumber());
}

std::string AchievementTier::GetDescription() const {
    return TextFormat::Format(LocMgr::Get(m_config.descriptionID),
                              NumericFormatter::ToDelimitedString(m_config.amount));
}

JsonValue AchievementTier::GetSaveData() const {
    return JsonValue::MakeMap({{"rewardClaimed", m_rewardClaimed}});
}

void AchievementTier::LoadData(const JsonValue& save) {
    m_rewardClaimed = save["rewardClaimed"].ToBool();
}

Achievement::Achievement(std::shared_ptr<const AchievementConfig> config) : m_config(std::move(config)) {
    // Each tier refers to an entry of the shared config, which m_config keeps alive, and to this
    // object.
    for (const AchievementTierConfig& tier : m_config->tiers) tiers.emplace_back(tier, *this);
}

void Achievement::Update() {
    if (GetIsStreak())
        UpdateStreak();
    else
        for (AchievementTier& tier : tiers) tier.Update(StatOf(tier));
    RefreshGoalsButton();
}

// A streak that has reached the tier is kept when a defeat ends it. It is written directly to the player model, as
// QuestMgr::SetLifetimeStat would call this function again.
void Achievement::UpdateStreak() {
    PlayerModel& player = *Main::pm();
    AchievementTier& tier = GetCurrentTier();
    const int32_t streak = player.GetLifetimeQuestStat(GetTempCounter());
    // The permanent counter only rises here, and only once the streak is long enough for the
    // current tier.
    if (streak >= tier.GetTotalAmount() && streak > player.GetLifetimeQuestStat(GetPermanentCounter()))
        player.SetLifetimeQuestStat(GetPermanentCounter(), streak);
    // With an amount of 5, a streak of 3 is read from the temporary counter. At 5 the permanent
    // one becomes 5 and is read instead, so a later 0 in the temporary counter doesn't undo the
    // tier. If the next tier needs 10, 5 is too little and the temporary counter is read again.
    const bool isReached = player.GetLifetimeQuestStat(GetPermanentCounter()) >= tier.GetTotalAmount();
    tier.Update(isReached ? GetPermanentCounter() : GetTempCounter());
}

void Achievement::ResetTempCounter() const {
    if (GetIsStreak()) QuestMgr::SetLifetimeStat(GetTempCounter(), 0);
}

void Achievement::Reset() {
    // This goes first, as setting the counter updates the achievement and could fill tiers that
    // were already cleared.
    ResetTempCounter();
    for (AchievementTier& tier : tiers) tier.Reset();
}

AchievementTier& Achievement::GetCurrentTier() {
    const auto open = std::ranges::find_if_not(tiers, &AchievementTier::RewardClaimed);
    return open == tiers.end() ? tiers.back() : *open;
}

int32_t Achievement::GetNumTiersCompleted() const {
    return static_cast<int32_t>(std::ranges::count_if(tiers, &AchievementTier::IsComplete));
}

TagEnum Achievement::StatOf(const AchievementTier& tier) const {
    const TagEnum alternate = tier.GetConfig().alternateStat;
    // A tier's own stat takes precedence; NULL_TAG means that it has none.
    return alternate == TagEnum::NULL_TAG ? m_config->lifetimeStat : alternate;
}

bool Achievement::Counts(TagEnum stat) const {
    if (GetIsStreak()) return stat == GetTempCounter() || stat == GetPermanentCounter();
    return std::ranges::any_of(tiers, [&](const AchievementTier& tier) { return StatOf(tier) == stat; });
}

const std::string& Achievement::GetTitle() const {
    return Tag::GetStringFromTag(m_config->name);
}

std::string Achievement::GetDisplayTitle() const {
    return LocMgr::Get(m_config->displayNameID);
}

JsonValue Achievement::GetSaveData() const {
    JsonValue save = JsonValue::MakeMap();
    for (const AchievementTier& tier : tiers) save.Set(std::to_string(tier.GetNumber()), tier.GetSaveData());
    return save;
}

void Achievement::LoadData(const JsonValue& save) {
    // Claims are found by tier number, not by position, so renumbering tiers would move them.
    // Amounts stay as they were until the next Update.
    for (AchievementTier& tier : tiers) tier.LoadData(save[std::to_string(tier.GetNumber())]);
}

}  // namespace game
