/*
 * Keeps the player's progress through the campaigns and works out what is open, conquered,
 * finished and claimable. Stars are stored per map ID, and conquest, reachability and tallies are
 * computed from them on demand. A battle begins with StartAttack, may save interim results with
 * SaveResources, and finishes with EndAttack; in between, activeDot tells which map the results
 * belong to. The campaign index and the loaded campaign are separate state: MoveTo changes only
 * the index, so LoadCampaign has to follow before the loaded dots and edges match.
 */
#include "battle/campaign/CampaignMgr.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "services/analytics/Analytics.h"

namespace game {

CampaignMgr::Progress CampaignMgr::m_progress;

// Drops the map records and the running battle. The campaign index, play counts, won campaigns and
// claimed rewards stay.
void CampaignMgr::Reset() {
    m_progress.m_campaignMapResourcesEarned.Clear();
    activeDot = nullptr;
}

void CampaignMgr::ResetCampaigns() {
    m_progress.m_currentCampaignIndex = 1;
    m_progress.m_campaignMapResourcesEarned.Clear();
    LoadCampaign();
}

void CampaignMgr::LoadCampaign() {
    m_loaded = CampaignConfig::GetCampaignConfig(GetCurrentCampaign());
}

// While nothing is loaded, callers get a shared empty campaign, so they can go through its lists
// without testing for null.
const CampaignConfig& CampaignMgr::Loaded() {
    static const CampaignConfig NONE;
    return m_loaded ? *m_loaded : NONE;
}

int32_t CampaignMgr::GetNumCampaigns() {
    return static_cast<int32_t>(Main::gameConfig().campaignLevels.size());
}

const CampaignLevelConfig* CampaignMgr::TryGetCampaignLevel(int32_t level) {
    return CampaignLevelConfig::GetCampaignLevelConfig(level);
}

TagEnum CampaignMgr::GetCampaign(int32_t level) {
    const CampaignLevelConfig* entry = TryGetCampaignLevel(level);
    return entry ? entry->campaignId : TagEnum::NULL_TAG;
}

const CampaignLevelConfig* CampaignMgr::GetCampaignDotRequirement(TagEnum campaign) {
    return CampaignLevelConfig::GetCampaignLevelConfig(campaign);
}

int32_t CampaignMgr::GetCampaignLevel(TagEnum campaign) {
    const CampaignLevelConfig* entry = GetCampaignDotRequirement(campaign);
    return entry ? entry->level : 0;
}

int32_t CampaignMgr::GetCampaignAgeRequirement(TagEnum campaign) {
    const CampaignLevelConfig* entry = GetCampaignDotRequirement(campaign);
    return entry ? entry->age : 0;
}

std::string CampaignMgr::GetCampaignName(TagEnum campaign) {
    const auto config = CampaignConfig::GetCampaignConfig(campaign);
    return config ? LocMgr::Get(config->displayNameId) : std::string();
}

bool CampaignMgr::CanAccess(TagEnum campaign) {
    const CampaignLevelConfig* entry = GetCampaignDotRequirement(campaign);
    if (!entry) return false;
    // An age requirement settles the matter alone: the required dot is then not looked at, and
    // without a player the campaign is closed.
    if (entry->age > 0) return Main::pm() && Main::pm()->GetAge() >= entry->age;
    return entry->requiredCampaign == TagEnum::NULL_TAG || IsConquered(entry->requiredDot, entry->requiredCampaign);
}

void CampaignMgr::MoveTo(int32_t level) {
    // With 5 campaigns, moving on from 5 stays at 5 and moving back from 1 stays at 1. The inner
    // max matters when none are configured: std::clamp requires an upper bound that isn't below
    // the lower one.
    m_progress.m_currentCampaignIndex = std::clamp(level, 1, std::max(1, GetNumCampaigns()));
}

bool CampaignMgr::ShouldAdvanceCampaign() {
    return std::ranges::count(m_progress.wonCampaigns, GetCurrentCampaign()) > 0;
}

void CampaignMgr::AdvanceToNextCampaign() {
    // Must come before the move, because it erases the entry of whichever campaign is current.
    ForgetWonCampaign();
    MoveTo(GetCurrentCampaignIndex() + 1);
}

void CampaignMgr::ForgetWonCampaign() {
    std::erase(m_progress.wonCampaigns, GetCurrentCampaign());
}

void CampaignMgr::RevertToPreviousCampaign() {
    MoveTo(GetCurrentCampaignIndex() - 1);
}

void CampaignMgr::SetCampaign(int32_t level) {
    MoveTo(level);
    LoadCampaign();
}

// An unknown campaign isn't finished, but one without dots is, since all_of holds for an empty
// list.
bool CampaignMgr::IsCampaignFinished(TagEnum campaign) {
    const auto config = CampaignConfig::GetCampaignConfig(campaign);
    return config && std::ranges::all_of(config->campaignDots, [campaign](const CampaignDotConfig& dot) {
               return IsConquered(dot.id, campaign);
           });
}

// Builds the key for both map records and play counts: dot 7 gives the campaign's tag followed by
// "_7". Entries stored under another format would no longer be found.
std::string CampaignMgr::GetMapID(TagEnum campaign, int32_t dotId) {
    return Tag::GetStringFromTag(campaign) + "_" + std::to_string(dotId);
}

std::string CampaignMgr::GetCurrentMapID() {
    return activeDot ? GetMapID(GetCurrentCampaign(), activeDot->id) : std::string();
}

bool CampaignMgr::IsConquered(int32_t dotId, TagEnum campaign) {
    if (dotId == 0) return false;
    const auto config = CampaignConfig::GetCampaignConfig(campaign);
    const CampaignDotConfig* dot = config ? config->FindDot(dotId) : nullptr;
    // A way point counts without any record. A dot that can be attacked needs at least one star.
    return (dot && !dot->canAttack) || GetStars(campaign, dotId) > 0;
}

// One edge with a conquered end is enough: if 3 is conquered, the edge 3-4 makes 4 reachable. The
// dot's own conquest counts as well, so a conquered dot with an edge stays reachable, while a dot
// without edges never is.
bool CampaignMgr::CanBeReached(const CampaignDotConfig& dot) {
    const auto opens = [](int32_t dotId) { return dotId >= 1 && dotId <= std::ssize(dots()) && IsConquered(dotId); };
    return std::ranges::any_of(edges(), [&](const CampaignEdgeConfig& edge) {
        return edge.Touches(dot.id) && (opens(edge.origin) || opens(edge.destination));
    });
}

int32_t CampaignMgr::GetStars(TagEnum campaign, int32_t dotId) {
    return GetResourceForCampaign(GetMapID(campaign, dotId), TagEnum::STARS);
}

bool CampaignMgr::HasSavedCampaignResources(const std::string& mapId) {
    return m_progress.m_campaignMapResourcesEarned.Find(mapId) != nullptr;
}

// A map without a record and a record without this tag both give 0. Use HasSavedCampaignResources
// to tell them apart.
int32_t CampaignMgr::GetResourceForCampaign(const std::string& mapId, TagEnum tag) {
    const TagCounts* record = m_progress.m_campaignMapResourcesEarned.Find(mapId);
    const int32_t* amount = record ? record->Find(tag) : nullptr;
    return amount ? *amount : 0;
}

void CampaignMgr::SetResourcesForCampaign(const std::string& mapId, TagCounts record) {
    m_progress.m_campaignMapResourcesEarned.Set(mapId, std::move(record));
}

int32_t CampaignMgr::GetPlayCount(const std::string& mapId) {
    const int32_t* count = m_progress.m_campaignMapPlayCount.Find(mapId);
    return count ? *count : 0;
}

// Grants full stars without a battle. The won campaigns aren't updated here, as that happens in
// SaveResources.
void CampaignMgr::Conquer(const CampaignDotConfig& dot) {
    TagCounts record;
    record.Set(TagEnum::STARS, STARS_PER_MAP);
    SetResourcesForCampaign(GetMapID(GetCurrentCampaign(), dot.id), std::move(record));
}

void CampaignMgr::StartAttack(const CampaignDotConfig& dot) {
    AudioMgr::Stream(TagEnum::search_for_battle_music);
    // Set before the play count below, because GetCurrentMapID returns an empty string while no
    // dot is active. The copy keeps the battle independent of the caller's dot.
    activeDot = std::make_shared<const CampaignDotConfig>(dot);
    // Remembered now because the first star saved during the battle makes IsConquered true, and a
    // first conquest could then no longer be told from a replay.
    m_wasActiveDotConquered = IsConquered(dot.id);
    int32_t& count = m_progress.m_campaignMapPlayCount.GetOrAdd(GetCurrentMapID());
    // Adding 1.0 makes the sum a double, so it can't overflow as an int32_t addition would at
    // 2147483647.
    count = engine::SaturatingCast(count + 1.0);
}

void CampaignMgr::SaveResources(TagCounts resources) {
    if (!activeDot) return;
    int32_t& stars = resources.GetOrAdd(TagEnum::STARS);
    // The best result is kept: 1 star now after 3 earlier is stored as 3. This has to happen
    // before the record is stored, since GetStarCount reads the previous one. Only stars are
    // merged this way; the other amounts are those passed in.
    stars = std::max(stars, activeDot->GetStarCount());
    SetResourcesForCampaign(GetCurrentMapID(), std::move(resources));
    // A star conquers the place at once, so that is also when the campaign is won: the battle's end may never come.
    if (stars > 0 && !m_wasActiveDotConquered && IsCampaignFinished() && !ShouldAdvanceCampaign())
        m_progress.wonCampaigns.push_back(GetCurrentCampaign());
}

void CampaignMgr::EndAttack(TagCounts resources) {
    // Saving comes first, because SaveResources does nothing once activeDot is null.
    SaveResources(std::move(resources));
    activeDot = nullptr;
}

// Each dot is limited before it is added, so an oversized record can't make up for stars missing
// elsewhere. Way points are left out here just as in the goal, which keeps the two comparable.
int32_t CampaignMgr::GetStarTallyForCampaign(TagEnum campaign) {
    const auto config = CampaignConfig::GetCampaignConfig(campaign);
    if (!config) return 0;
    int32_t tally = 0;
    for (const CampaignDotConfig& dot : config->campaignDots)
        if (dot.canAttack) tally += std::clamp(GetStars(campaign, dot.id), 0, STARS_PER_MAP);
    return tally;
}

// A campaign of 10 dots, 8 of which can be attacked, has a goal of 8 times STARS_PER_MAP.
int32_t CampaignMgr::GetStarGoalForCampaign(TagEnum campaign) {
    const auto config = CampaignConfig::GetCampaignConfig(campaign);
    if (!config) return 0;
    return STARS_PER_MAP *
           static_cast<int32_t>(std::ranges::count(config->campaignDots, true, &CampaignDotConfig::canAttack));
}

int32_t CampaignMgr::GetCampaignCrownRewards(TagEnum campaign) {
    const auto config = CampaignConfig::GetCampaignConfig(campaign);
    if (!config) return 0;
    // Takes the first GEMS entry only; further ones aren't added up.
    const auto crowns = std::ranges::find(config->rewards, TagEnum::GEMS, &DeltaConfig::tag);
    return crowns == config->rewards.end() ? 0 : crowns->amount;
}

bool CampaignMgr::HasClaimedReward(TagEnum campaign) {
    const bool* isClaimed = m_progress.m_hasClaimedRewards.Find(campaign);
    return isClaimed && *isClaimed;
}

bool CampaignMgr::CanClaimReward(TagEnum campaign) {
    return CampaignConfig::GetCampaignConfig(campaign) && !HasClaimedReward(campaign) &&
           GetStarTallyForCampaign(campaign) >= GetStarGoalForCampaign(campaign);
}

bool CampaignMgr::GiveCampaignRewards(TagEnum campaign) {
    if (!CanClaimReward(campaign)) return false;
    const auto config = CampaignConfig::GetCampaignConfig(campaign);
    for (const DeltaConfig& reward : config->rewards) Main::pm()->SimAdd(reward.tag, reward.amount);
    // Marked before the save, so the rewards and the mark belong to the same saved state and a
    // second call returns false.
    m_progress.m_hasClaimedRewards.Set(campaign, true);
    Main::SavePlayerState();
    return true;
}

void CampaignMgr::GiveCampaignRewards() {
    PlayerModel& player = *Main::pm();
    for (const DeltaConfig& reward : GetCampaignRewards()) {
        player.SimAdd(reward.tag, reward.amount);
        // Only gems are reported to analytics. The wallet size is read after the reward has been
        // added.
        if (reward.tag != TagEnum::GEMS) continue;
        Analytics::EarnEvent({.action = "finish",
                              .category = "campaign",
                              .currency = TagEnum::GEMS,
                              .free_amount = reward.amount,
                              .base_amount = reward.amount,
                              .objectName = Tag::GetStringFromTag(GetCurrentCampaign()),
                              .wallet_size = player.GetTotalStat(TagEnum::GEMS)});
    }
}

}  // namespace game
