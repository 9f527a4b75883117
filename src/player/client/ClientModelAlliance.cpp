/*
 * Keeps the alliance's id, name, crest and display level as text in the player's attributes and
 * turns them back into values when read. Once the alliance itself has loaded, OnAllianceLoaded
 * brings the perk stats into line with its level, then refreshes a displayed level that differs
 * and fills in a missing name or crest. The applied perks are recorded in pm.am.AddedPerks beside
 * m_currentAllianceLevel, and the two belong together, because the level decides which perks are
 * still to be added. A separate list holds bookmarked alliances.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/UtilEncoding.h"
#include "core/log/UtilSplunk.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceLevelsConfig.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/windows/WinMgrAlliance.h"

// The alliance as the player carries it: shown for every player without loading the alliance.
namespace game {

// Empty text gives -1, while text that doesn't parse gives 0, so the two cases can be told apart.
int32_t ClientModel::GetClanId2() const {
    const std::string_view text = attribs.Get(ATTRIB_ALLIANCE_ID);
    return text.empty() ? -1 : ParseNumber<int32_t>(text).value_or(0);
}

void ClientModel::SetClanId2(int32_t id) {
    attribs.Set(ATTRIB_ALLIANCE_ID, std::to_string(id));
    if (Main::IsAtPeacefulHome()) Main::SavePlayerModel();
}

std::string ClientModel::GetAllianceName() const {
    if (!IsInAlliance()) return {};
    // The Base64 form wins if both are present. SetAllianceNameAndCrest writes only that one, so
    // the escaped form is a fallback.
    if (attribs.Has(ATTRIB_ALLIANCE_NAME64)) return Util::Base64Decode(attribs.Get(ATTRIB_ALLIANCE_NAME64));
    return Util::TotallyUnEscape(attribs.Get(ATTRIB_ALLIANCE_NAME));
}

void ClientModel::SetAllianceNameAndCrest(const std::string& name, int32_t crest) {
    attribs.Set(ATTRIB_ALLIANCE_NAME64, Util::Base64Encode(name));
    attribs.Set(ATTRIB_ALLIANCE_CREST, std::to_string(crest));
}

int32_t ClientModel::GetAllianceCrest() const {
    if (!attribs.Has(ATTRIB_ALLIANCE_CREST)) return 0;
    const std::string_view text = attribs.Get(ATTRIB_ALLIANCE_CREST);
    const auto crest = ParseNumber<int32_t>(text);
    // A missing crest has already returned 0 silently. Only text that is present but unreadable is
    // logged, and it ends as 0 too.
    if (!crest)
        Util::ForceSplunkLog("[AllianceCrest] Alliance ID " + std::to_string(GetClanId2()) + " failed to parse " +
                                 std::string(text) + " as int.",
                             false, DBG::SEVERE);
    return crest.value_or(0);
}

std::string ClientModel::GetAllianceCrestIcon() const {
    return IsInAlliance() ? "[" + GetAllianceCrestSprite() + "]" : std::string();
}

int32_t ClientModel::GetAllianceLevel() const {
    return ParseNumber<int32_t>(attribs.Get(ATTRIB_ALLIANCE_DISPLAY_LEVEL)).value_or(0);
}

void ClientModel::SetAllianceDisplayLevel(int32_t level) {
    attribs.Set(ATTRIB_ALLIANCE_DISPLAY_LEVEL, std::to_string(level));
}

// Makes the stats contain exactly the perks up to the alliance's level, even if that has dropped.
void ClientModel::SyncAlliancePerks(const Clan2* alliance) {
    if (!alliance) return;
    auto& added = pm.am.AddedPerks;
    if (m_currentAllianceLevel == 0) added.clear();  // the stats were reset
    // After a drop from level 5 to 3, the perks of levels 4 and 5 are subtracted. The recorded
    // amounts are used, so the stats come out right even if the config has changed since.
    std::erase_if(added, [&](const AllianceModel::AddedPerk& perk) {
        if (perk.level <= alliance->level) return false;
        SubtractNonPersistent(perk.stat, perk.amount);
        return true;
    });
    if (const auto& config = Main::gameConfig().alliancePerksConfig) {
        for (const AlliancePerkConfig& perk : config->perks) {
            // Only newly gained levels pass: from 3 to 5, the perks of levels 4 and 5 are added.
            // After a drop none does.
            if (perk.level <= m_currentAllianceLevel || perk.level > alliance->level) continue;
            AddNonPersistent(perk.effectKey, perk.effectAmount);
            added.push_back({perk.level, perk.effectKey, perk.effectAmount});
        }
    }
    m_currentAllianceLevel = alliance->level;
}

// Leaves the records in AddedPerks. Level 0 keeps a second call from subtracting again, and makes
// the next SyncAlliancePerks discard the records.
void ClientModel::ClearAlliancePerks() {
    if (m_currentAllianceLevel > 0)
        for (const AllianceModel::AddedPerk& perk : pm.am.AddedPerks) SubtractNonPersistent(perk.stat, perk.amount);
    m_currentAllianceLevel = 0;
}

void ClientModel::OnAllianceLoaded(const Clan2& alliance) {
    // Must come first, as the comparison and the stored level below use the m_currentAllianceLevel
    // that it sets.
    SyncAlliancePerks(&alliance);
    if (m_currentAllianceLevel > 0 && GetAllianceLevel() != m_currentAllianceLevel) {
        SetAllianceDisplayLevel(m_currentAllianceLevel);
        WinMgr::TryAllianceLevelUpWin(m_currentAllianceLevel);
        Main::SavePlayerModel();
    }
    if (!attribs.Has(ATTRIB_ALLIANCE_NAME64) || !attribs.Has(ATTRIB_ALLIANCE_CREST)) {
        SetAllianceNameAndCrest(alliance.clanName, alliance.crest);
        Main::SavePlayerModel();
    }
}

void ClientModel::OnAllianceCreated(const Clan2& alliance) {
    SyncAlliancePerks(&alliance);
    SetAllianceDisplayLevel(m_currentAllianceLevel);
    if (GetTotalStat(TagEnum::STAT_FTUE_ALLIANCE_PERKS) > 0) WinMgr::TryAllianceLevelUpWin(m_currentAllianceLevel);
}

void ClientModel::AddAllianceBookmark(AllianceBookmarkData alliance) {
    if (alliance.allianceMemberCount > 0) allianceBookmarks.push_back(std::move(alliance));
}

void ClientModel::RemoveAllianceBookmark(int32_t id) {
    const auto found = std::ranges::find(allianceBookmarks, id, &AllianceBookmarkData::allianceId);
    if (found != allianceBookmarks.end()) allianceBookmarks.erase(found);
}

bool ClientModel::IsAllianceBookmarked(int32_t id) const {
    return std::ranges::find(allianceBookmarks, id, &AllianceBookmarkData::allianceId) != allianceBookmarks.end();
}

// An alliance without members loses its bookmark. Otherwise the entry is replaced where it stands,
// so the order is kept, and an unknown id changes nothing.
void ClientModel::UpdateBookmark(const AllianceBookmarkData& alliance) {
    if (alliance.allianceMemberCount < 1) return RemoveAllianceBookmark(alliance.allianceId);
    std::ranges::replace_if(
        allianceBookmarks, [&](const auto& known) { return known.allianceId == alliance.allianceId; }, alliance);
}

}  // namespace game
