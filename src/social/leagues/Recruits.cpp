/*
 * Keeps the recruited friends, the player's own code and the reward preview in one state shared by
 * all functions here. The RECRUITS sync reader fills it through GetByServer, and the answers to
 * claims and entered codes change it between syncs. Windows read it through the getters, whose
 * pointers and references lead straight into that state. Config() needs the recruiting rules to be
 * loaded, so GetByServer and CanShowRecruitNotifPip test for them first.
 */
#include "social/leagues/Recruits.h"

#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/LocalData.h"
#include "core/text/TextFormat.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "server/RequestLock.h"
#include "server/requests/ServerItems.h"
#include "server/requests/ServerLeagues.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/EconomyEvents.h"

namespace game {
namespace {

// In recruitedByUserId, 0 means that nobody has recruited the player, and -1 that a code was
// accepted but the recruiter's id isn't known yet. The preview is a table laid out row by row,
// which GetRewardPreview indexes.
struct RecruitState {
    std::vector<Recruit> recruits;
    std::string code;
    int32_t daysSinceCreated = 0, recruitedByUserId = 0;
    std::vector<LootItem> preview;
    RequestLock previewRequest;
} s_state;

Recruit ReadRecruit(const JsonValue& record) {
    Recruit recruit{record["userID"].ToInt(), record["name"].ToText(), record["age"].ToInt(), {}};
    for (const JsonValue& reward : record["rewards"].Items())
        recruit.rewards.push_back(
            {reward["claimed"].ToBool(), reward["unlockedAtAge"].ToInt(), LootItem::GetFromServer(reward["lootItem"])});
    return recruit;
}

// Once, unless a restart has dropped the request.
void AskForPreview() {
    if (!s_state.preview.empty() || !s_state.previewRequest.TryHold()) return;
    ServerHVMREST::GetLootTable(Recruits::Config().RewardLootTableName, [](const JsonValue& table) {
        s_state.preview = LootTable::GetFromServer(table).guaranteedItems;
    });
}

// Runs after a successful claim, while the friend is still in the list. The age is that of the
// claimed reward, not the friend's present one.
void ReportClaim(const Recruit& recruit, int32_t age) {
    constexpr int32_t AGE_OF_A_RECRUIT = 2;  // reaching this age counts as a successful recruitment
    PlayerModel& player = *Main::pm();
    if (age == AGE_OF_A_RECRUIT && player.PlayerQualifiesForNewUserAnalytics())
        AdjustHandler::TrackEvent(AdjustHandler::EventType::FriendsRecruited);
    // Only gems go into the earnings event, along with the player's gem totals at this moment.
    const RecruitReward* reward = recruit.FindReward(age);
    if (reward && reward->lootItem.key == ToText(TagEnum::GEMS))
        Analytics::GetEvent<EarnEvent>().RecruitAFriendReward(TagEnum::GEMS, reward->lootItem.amount, recruit.userId,
                                                              player.GetTotalStat(TagEnum::GEMS),
                                                              player.GetTotalMaxStat(TagEnum::GEMS));
}

}  // namespace

// --- a friend

const RecruitReward* Recruit::FindReward(int32_t rewardAge) const {
    // The result points into the rewards vector, so it holds only until the list of friends is
    // changed or replaced.
    const auto reward = std::ranges::find(rewards, rewardAge, &RecruitReward::age);
    return reward == rewards.end() ? nullptr : &*reward;
}

// An age without a reward can't be claimed. A friend of age 4 allows the rewards for 2, 3 and 4,
// but not 5, and each just once.
bool Recruit::CanClaim(int32_t rewardAge) const {
    const RecruitReward* reward = FindReward(rewardAge);
    return reward && age >= rewardAge && !reward->claimed;
}

bool Recruit::HasUnclaimedRewards() const {
    return std::ranges::any_of(rewards, [this](const RecruitReward& reward) { return CanClaim(reward.age); });
}

// Also true for a friend with no rewards at all, since all_of accepts an empty range.
bool Recruit::HasClaimedAllRewards() const {
    return std::ranges::all_of(rewards, &RecruitReward::claimed);
}

// Relies on the rewards being sorted by age. With rewards at 2, 3 and 4, a friend of age 3 gives
// 3, and one of age 6 gives 4, the last reward there is.
bool Recruit::IsLatestClaimableAge(int32_t rewardAge) const {
    return !rewards.empty() && rewardAge == std::min(age, rewards.back().age);
}

// --- the server's data

const RecruitFriendConfig& Recruits::Config() {
    return *Main::gameConfig().recruitFriendConfig;
}

void Recruits::GetByServer(const JsonValue& syncReply) {
    if (!GlobalVars::EnableRecruitFriend() || !Main::gameConfig().recruitFriendConfig) return;
    AskForPreview();
    // The old value is the fallback here and for the code below, so a reply without these fields
    // doesn't wipe them.
    s_state.daysSinceCreated = syncReply["cohortAge"].ToInt(s_state.daysSinceCreated);
    const JsonValue& data = syncReply["recruitAFriend"];
    s_state.code = data["recruitToken"].ToText(s_state.code);
    const JsonValue& model = data["recruitAFriendModel"];
    // A reply without the model leaves the friends as they are. With one, the list is rebuilt from
    // scratch, and pointers from Find or FindReward become invalid.
    if (!model.IsMap()) return;
    s_state.recruitedByUserId = model["recruitedByUserID"].ToInt();
    s_state.recruits.clear();
    for (const JsonValue& record : model["recruits"].Items()) s_state.recruits.push_back(ReadRecruit(record));
}

const std::vector<Recruit>& Recruits::GetAll() {
    return s_state.recruits;
}

const Recruit* Recruits::Find(int32_t userId) {
    const auto recruit = std::ranges::find(s_state.recruits, userId, &Recruit::userId);
    return recruit == s_state.recruits.end() ? nullptr : &*recruit;
}

const std::string& Recruits::GetRecruitCode() {
    return s_state.code;
}

std::string Recruits::GetShareRecruitCode() {
    return TextFormat::Format(MiscMessageMgr::GetWithLoc("refer_a_friend_share_message"), s_state.code);
}

// Needs both a young account and no recruiter. The -1 that AcceptCode sets is enough to turn this
// off before the next sync.
bool Recruits::CanShowRecruitButton() {
    return s_state.daysSinceCreated < Config().MinDays && s_state.recruitedByUserId == 0;
}

// With a friend, the reward comes from his own record. Without one, for an empty place, it is
// looked up in the preview table by the player's age.
LootItem Recruits::GetRewardPreview(const Recruit* recruit, int32_t rewardAge) {
    if (recruit) {
        const RecruitReward* reward = recruit->FindReward(rewardAge);
        return reward ? reward->lootItem : LootItem();
    }
    const RecruitFriendConfig& config = Config();
    // Row times row length plus column. With ages 2 to 5 a row has 4 entries, so a player of age 3
    // and a reward for age 4 give 4 * (3 - 2) + (4 - 2) = 6. The check below covers the table as a
    // whole, not the row, so rewardAge has to lie between the start and end ages. Until the table
    // has arrived, the result is an empty item.
    const int32_t index =
        config.RewardLimit() * (Main::pm()->GetAge() - config.RewardStartAge) + (rewardAge - config.RewardStartAge);
    return index >= 0 && index < std::ssize(s_state.preview) ? s_state.preview[static_cast<size_t>(index)] : LootItem();
}

void Recruits::ClaimReward(int32_t userId, int32_t age, std::function<void(bool)> OnComplete) {
    ServerHVMREST::ClaimRecruitFriendReward(
        userId, age, [userId, age, OnComplete = std::move(OnComplete)](bool success) {
            // A sync may have replaced the list meanwhile.
            const auto recruit = std::ranges::find(s_state.recruits, userId, &Recruit::userId);
            if (success && recruit != s_state.recruits.end()) {
                // Marks the reward locally so that the windows needn't wait for a sync. The |=
                // keeps rewards that were claimed earlier.
                for (RecruitReward& reward : recruit->rewards) reward.claimed |= reward.age == age;
                ReportClaim(*recruit, age);
            }
            OnComplete(success);  // still shows a friend who has brought everything
            // Searches again by id instead of using the iterator, because the callback may have
            // changed the list. Afterwards a pointer to this friend may be invalid.
            std::erase_if(s_state.recruits, [userId](const Recruit& candidate) {
                return candidate.userId == userId && candidate.HasClaimedAllRewards();
            });
        });
}

void Recruits::AcceptCode(const std::string& code, std::function<void(bool)> OnComplete) {
    ServerHVMREST::AcceptRecruitCodeInvite(code, [OnComplete = std::move(OnComplete)](bool success) {
        if (success) s_state.recruitedByUserId = -1;  // the next sync says who
        OnComplete(success);
    });
}

// --- the mark at the tab

void Recruits::UpdateLastSeenRecruitTab() {
    const auto& localData = Main::Context().localData;
    if (!localData) return;
    // Stored in whole seconds, the unit that CanShowRecruitNotifPip divides by DAY.
    localData->LastKnownRecruitFriendData = {.LastSeenRecruitTab = engine::RoundDown<int64_t>(Main::getUnwarpedTime())};
    localData->QueueSave();
}

// The checks run from the most to the least urgent: a claimable reward, then an introduction not
// yet seen, then a long absence from the tab.
bool Recruits::CanShowRecruitNotifPip() {
    constexpr double DAY = 86400;
    const PlayerModel* player = Main::pm();
    if (!GlobalVars::EnableRecruitFriend() || !player || !Main::gameConfig().recruitFriendConfig) return false;
    if (std::ranges::any_of(s_state.recruits, &Recruit::HasUnclaimedRewards)) return true;
    // Which introduction counts depends on whether the player can still enter a friend's code.
    const TagEnum introduction = CanShowRecruitButton() ? TagEnum::STAT_FTUE_RECRUIT_FRIEND_RECRUIT
                                                        : TagEnum::STAT_FTUE_RECRUIT_FRIEND_RECRUITER;
    if (player->GetTotalStat(introduction) < 1) return true;
    const auto& localData = Main::Context().localData;
    const auto seen = localData ? localData->LastKnownRecruitFriendData : std::nullopt;
    // A missing record counts as a visit at time 0. With MinDays at 7, a visit 3 days ago gives no
    // mark and one 7 days ago does, provided that there is still room for another friend.
    const double days = (Main::getUnwarpedTime() - static_cast<double>(seen ? seen->LastSeenRecruitTab : 0)) / DAY;
    return std::ssize(s_state.recruits) < Config().RecruitLimit && days >= Config().MinDays;
}

SYNC_READER(RECRUITS, [](const SyncReply& reply) { Recruits::GetByServer(reply.data); });

}  // namespace game
