/*
 * Keeps the tutorial milestones as bits and reconciles them with the player's ordinary stats when
 * saving and loading. The position of a stat in GlobalVars::FtueStats selects its bit, so
 * reordering that list would give saved bits another meaning. Both directions pass through
 * AddReachedTo, which adds to the flags what the stats know; LoadObject also carries flags back
 * into the stats.
 */
#include "liveops/rails/FtueStatsHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GuideSettings.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"

namespace game {

namespace {

size_t MilestoneWords() {
    // Rounds up to whole words: 32 milestones need one word and 33 need two.
    return (GlobalVars::FtueStats.size() + 31) / 32;
}

// -1: no milestone.
int32_t MilestoneIndex(TagEnum stat) {
    const auto& list = GlobalVars::FtueStats;
    const auto found = std::find(list.begin(), list.end(), stat);
    return found == list.end() ? -1 : static_cast<int32_t>(found - list.begin());
}

bool IsMilestoneSet(const std::vector<uint32_t>& words, size_t index) {
    // Index 37 is bit 5 of word 1. A word beyond the end counts as unset, since the vector is
    // empty after a Reset.
    return index / 32 < words.size() && (words[index / 32] >> (index % 32) & 1) != 0;
}

bool AreMilestonesChecked() {
    return Main::IsOnHomeBlob() && GlobalVars::ValidateFtueStats && !GlobalVars::RemoveFtueStats;
}

}  // namespace

int32_t FtueStatsHelper::GetFtueStat(TagEnum stat) const {
    const int32_t index = MilestoneIndex(stat);
    return index >= 0 && IsMilestoneSet(m_ftueFields, static_cast<size_t>(index));
}

void FtueStatsHelper::AddFtueStat(TagEnum stat) {
    const int32_t index = MilestoneIndex(stat);
    if (index < 0) return;
    // Only ever grows, so bits that are already set are kept.
    m_ftueFields.resize(std::max(m_ftueFields.size(), MilestoneWords()));
    m_ftueFields[static_cast<size_t>(index) / 32] |= 1u << (index % 32);
}

void FtueStatsHelper::SubtractFtueStat(TagEnum stat) {
    DBG::Log("Attempting to subtract ftue stat {0} in LIVE. This is not allowed.", DBG::WARN, DBG::Main,
             Tag::GetStringFromTag(stat));
}

bool FtueStatsHelper::AddReachedTo(Words& words, const PlayerModel& player, const char* occasion) {
    if (!AreMilestonesChecked()) return false;
    // The words must already cover the whole list, because the loop below writes by milestone
    // index. Both callers size them with MilestoneWords first.
    Words expected(words.size());
    for (size_t i = 0; i < GlobalVars::FtueStats.size(); ++i)
        if (player.GetTotalStat(GlobalVars::FtueStats[i]) > 0) expected[i / 32] |= 1u << (i % 32);
    // Compared before the merge below, which would hide some of the differences.
    const bool isDifferent = words != expected;
    for (size_t i = 0; i < words.size(); ++i) {
        if (words[i] == expected[i]) continue;
        DBG::Log(
            "[FTUESTAT] Mismatch between FtueStatsHelper and StatsHelper on {0} in index {1}! FtueStats={2} Stats={3}",
            DBG::ERROR, DBG::Main, occasion, i, words[i], expected[i]);
        // Or-ing keeps flags that the stats lack, so nothing reached is lost.
        words[i] |= expected[i];
    }
    return isDifferent;
}

JsonValue FtueStatsHelper::GetSaveObject(const PlayerModel& player) const {
    // The merge works on a copy; saving leaves the flags in memory unchanged.
    Words words = m_ftueFields;
    words.resize(MilestoneWords());
    AddReachedTo(words, player, "save");
    JsonValue save = JsonValue::MakeList();
    // Words are written as signed numbers, so one with all 32 bits set becomes "-1". The cast in
    // LoadObject restores the same bits.
    for (const uint32_t word : words) save.Append(std::to_string(static_cast<int32_t>(word)));
    return save;
}

void FtueStatsHelper::LoadObject(const JsonValue& save, PlayerModel& player) {
    Words loaded(MilestoneWords());
    for (size_t i = 0; i < loaded.size(); ++i) loaded[i] = static_cast<uint32_t>(save[i].ToInt());
    const bool isDifferent = AddReachedTo(loaded, player, "load");
    // Has to come before the loop below, as GetFtueStat reads this field.
    m_ftueFields = std::move(loaded);
    if (!isDifferent) return;
    // Restores milestones in the stats that only the flags had.
    for (const TagEnum stat : GlobalVars::FtueStats)
        if (GetFtueStat(stat) && player.GetTotalStat(stat) <= 1) player.SimAdd(stat, 1);
    Main::SavePlayerModel();
}

}  // namespace game
