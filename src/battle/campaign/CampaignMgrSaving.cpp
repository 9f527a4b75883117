/*
 * Turns the campaign progress into a JSON map for the player's save, and such a map back into
 * progress. Loading fills a separate Progress first and replaces the shared m_progress only when
 * all of it could be read. The steps after that work on the new progress: the index goes through
 * MoveTo, an old win flag is translated into a campaign, lifetime stats are filled in and the
 * current campaign is loaded. Both directions use the same key constants, and tags are stored by
 * name.
 */
#include <algorithm>
#include <stdexcept>

#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"

// The player's campaign blob.
namespace game {
namespace {

constexpr const char *CAMPAIGN_INDEX = "m_currentCampaignIndex", *CAMPAIGN_RECORDS = "campaignStats",
                     *CAMPAIGN_PLAYS = "m_campaignMapPlayCount", *CAMPAIGN_CAN_ADVANCE = "canAdvanceCampaign",
                     *CAMPAIGN_CLAIMS = "m_hasClaimedRewards", *CAMPAIGNS_WON = "wonCampaigns";

// Turns a failed conversion into an exception that carries only the key, which LoadObject then
// puts into its log line.
template <class T>
T ReadCampaignValue(const JsonValue& value, std::string_view key) {
    const std::optional<T> read = value.To<T>();
    if (!read) throw std::invalid_argument(std::string(key));
    return *read;
}

// A map that is missing counts as empty.
const JsonValue::Map& ReadCampaignMap(const JsonValue& value, std::string_view key) {
    if (!value.IsMap() && !value.IsNull()) throw std::invalid_argument(std::string(key));
    return value.Entries();
}

// Older versions saved only a flag that a campaign had been won. It meant the latest one.
std::vector<TagEnum> FindLatestWonCampaign() {
    // Walks from the last level down, so that with campaigns 1 and 2 both conquered it returns 2.
    // IsConquered asks CampaignMgr, so the loaded progress must already be in place.
    for (int32_t level = CampaignMgr::GetNumCampaigns(); level >= 1; --level) {
        const TagEnum campaign = CampaignMgr::GetCampaign(level);
        const auto config = CampaignConfig::GetCampaignConfig(campaign);
        const auto isConquered = [campaign](auto& dot) { return CampaignMgr::IsConquered(dot.id, campaign); };
        if (config && std::ranges::all_of(config->campaignDots, isConquered)) return {campaign};
    }
    // No campaign is fully conquered, so the old flag has no effect.
    return {};
}

// Throws the key of the first value that is of the wrong kind.
CampaignMgr::Progress ReadCampaignProgress(const JsonValue& saved) {
    CampaignMgr::Progress progress;
    progress.m_currentCampaignIndex = ReadCampaignValue<int32_t>(saved[CAMPAIGN_INDEX], CAMPAIGN_INDEX);
    for (const auto& [mapId, amounts] : ReadCampaignMap(saved[CAMPAIGN_RECORDS], CAMPAIGN_RECORDS)) {
        // The record is created before its amounts are read, so a map saved with no amounts still
        // has one after loading.
        TagCounts& record = progress.m_campaignMapResourcesEarned.GetOrAdd(mapId);
        // A bad amount is reported under the id of its map, not under the name of the resource.
        for (const auto& [name, amount] : ReadCampaignMap(amounts, mapId))
            record.Set(Tag::GetTagFromString(name), ReadCampaignValue<int32_t>(amount, mapId));
    }
    for (const auto& [mapId, count] : ReadCampaignMap(saved[CAMPAIGN_PLAYS], CAMPAIGN_PLAYS))
        progress.m_campaignMapPlayCount.Set(mapId, ReadCampaignValue<int32_t>(count, CAMPAIGN_PLAYS));
    for (const auto& [name, isClaimed] : ReadCampaignMap(saved[CAMPAIGN_CLAIMS], CAMPAIGN_CLAIMS))
        progress.m_hasClaimedRewards.Set(Tag::GetTagFromString(name), ReadCampaignValue<bool>(isClaimed, name));
    for (const JsonValue& name : saved[CAMPAIGNS_WON].Items())
        progress.wonCampaigns.push_back(Tag::GetTagFromString(name.ToText()));
    return progress;
}

}  // namespace

JsonValue CampaignMgr::GetSaveObject() {
    JsonValue records = JsonValue::MakeMap(), plays = JsonValue::MakeMap(), claims = JsonValue::MakeMap();
    for (const auto& [mapId, record] : m_progress.m_campaignMapResourcesEarned) {
        JsonValue amounts = JsonValue::MakeMap();
        for (const auto& [tag, amount] : record) amounts.Set(Tag::GetStringFromTag(tag), amount);
        records.Set(mapId, std::move(amounts));
    }
    for (const auto& [mapId, count] : m_progress.m_campaignMapPlayCount) plays.Set(mapId, count);
    for (const auto& [campaign, isClaimed] : m_progress.m_hasClaimedRewards)
        claims.Set(Tag::GetStringFromTag(campaign), isClaimed);
    JsonValue won = JsonValue::MakeList();
    for (const TagEnum campaign : m_progress.wonCampaigns) won.Append(Tag::GetStringFromTag(campaign));
    // The flag canAdvanceCampaign is derived from the list of won campaigns. LoadObject looks at
    // it only in a save that has no such list.
    return JsonValue::MakeMap({{CAMPAIGN_INDEX, m_progress.m_currentCampaignIndex},
                               {CAMPAIGN_RECORDS, std::move(records)},
                               {CAMPAIGN_PLAYS, std::move(plays)},
                               {CAMPAIGN_CAN_ADVANCE, !m_progress.wonCampaigns.empty()},
                               {CAMPAIGN_CLAIMS, std::move(claims)},
                               {CAMPAIGNS_WON, std::move(won)}});
}

bool CampaignMgr::LoadObject(const JsonValue& saved) {
    // A map without an index counts as loaded, but leaves the current progress untouched.
    if (saved.IsMap() && !saved.Has(CAMPAIGN_INDEX)) return true;
    try {
        // The assignment happens only after ReadCampaignProgress has returned, so an exception
        // leaves the old progress whole.
        m_progress = saved.IsNull() ? Progress() : ReadCampaignProgress(saved);
    } catch (const std::invalid_argument& key) {
        DBG::Log("The saved campaigns are damaged at \"{0}\"", DBG::ERROR, DBG::Player, key.what());
        return false;
    }
    // This has to come before LoadCampaign, which loads the campaign that is current by then.
    MoveTo(m_progress.m_currentCampaignIndex);
    // A saved list is kept even if it is empty. Only a save without the key falls back to the
    // flag.
    if (!saved.Has(CAMPAIGNS_WON) && saved[CAMPAIGN_CAN_ADVANCE].ToBool())
        m_progress.wonCampaigns = FindLatestWonCampaign();
    BackFillLifetimeStats();
    LoadCampaign();
    return true;
}

// Older versions didn't count these two victories of the first campaign.
void CampaignMgr::BackFillLifetimeStats() {
    constexpr std::pair<int32_t, TagEnum> COUNTED[] = {{3, TagEnum::conquered_assyria}, {12, TagEnum::conquered_ur}};
    for (const auto& [dotId, stat] : COUNTED) {
        // This runs on every successful load, and the test for less than 1 keeps it from counting
        // twice. With 2 stars at dot 3 and a stat of 0, the stat gets 1; at 1 or more it is left
        // alone.
        if (GetStars(GetCampaign(1), dotId) > 0 && Main::pm() && Main::pm()->GetLifetimeQuestStat(stat) < 1)
            QuestMgr::AddLifetimeStat(stat, 1);
    }
}

}  // namespace game
