/*
 * Builds and refreshes the statistics tab, where each row compares one figure of the two
 * alliances. Init reads the groups and columns from the war's configuration and copies a template
 * row for each column; UpdateUI later refreshes those same rows. A row decides by its key how to
 * get its values: from a table of simple figures, from a star count at the end of the key's name,
 * or from the best battle, which also offers a replay. The good side is always on the left.
 */
#include "social/war/windows/WorldWarReportStatsWinController.h"

#include <fmt/format.h>

#include <algorithm>

#include "battle/replay/AttackHistoryData.h"
#include "battle/session/windows/BattleUI.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Templates.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarReportStatsSlotController> s_reportStatsSlot(
    "WorldWarReportStatsSlotController");
const engine::TemplateComponent<WorldWarReportStatsWinController> s_reportStatsWin("WorldWarReportStatsWinController");

std::string Whole(int32_t value) {
    return std::to_string(value);
}

// Pairs a key with a plain function that returns the finished text for one side. A new simple
// figure needs only a new entry in SIDE_STATS, as UpdateUI finds it by its key.
struct SideStat {
    TagEnum key;
    std::string (*text)(bool isGood);
};
// New stars per attack are rounded to two decimals and then printed with at most three significant
// digits: 1.6667 becomes 1.67, and 2 prints as 2 without trailing zeros.
constexpr SideStat SIDE_STATS[] = {
    {TagEnum::world_war_attacks_used, [](bool good) { return Whole(WorldWarMgr::GetAttacksUsed(good)); }},
    {TagEnum::world_war_attacks_won, [](bool good) { return Whole(WorldWarMgr::GetAttacksWon(good)); }},
    {TagEnum::world_war_attacks_lost, [](bool good) { return Whole(WorldWarMgr::GetAttacksLost(good)); }},
    {TagEnum::world_war_attacks_remaining, [](bool good) { return Whole(WorldWarMgr::GetAttacksRemaining(good)); }},
    {TagEnum::world_war_new_stars_per_attack,
     [](bool good) { return fmt::format("{:.3g}", std::round(WorldWarMgr::GetNewStarsPerAttack(good) * 100) / 100); }},
    {TagEnum::world_war_average_destruction,
     [](bool good) { return WarUI::Percent(WorldWarMgr::GetAverageDestruction(good)); }},
    {TagEnum::world_war_average_attack_duration,
     [](bool good) { return UIMarkup::GetTimeString(WorldWarMgr::GetAverageAttackTime(good)); }},
    {TagEnum::world_war_total_attack_duration,
     [](bool good) { return UIMarkup::GetTimeString(WorldWarMgr::GetTotalAttackTime(good)); }},
};

// Returns the number of stars at the end of a key such as world_war_stat_attacks3, which counts the bases with that
// result. Returns 0 for any other key.
int32_t StarsOfKey(TagEnum key) {
    constexpr std::string_view PREFIX = "world_war_stat_attacks";
    const std::string& name = Tag::GetStringFromTag(key);
    // For world_war_stat_attacks3 the name is one character longer than the prefix, and '3' - '0'
    // gives 3. A longer ending fails the size check and gives 0, which callers read as no such
    // key.
    return name.starts_with(PREFIX) && name.size() == PREFIX.size() + 1 ? name.back() - '0' : 0;
}

}  // namespace

// --- a row

void WorldWarReportStatsSlotController::Init(const WorldWarStatColumnConfig& config) {
    m_config = config;
    // The handlers read leftReplay and rightReplay when tapped, so they are set up once and still
    // play the battle found by the latest UpdateUI.
    Util::OnTap(leftReplayButton, "world_war_stat_replay_click", [this] { WarUI::PlayReplay(leftReplay, true); });
    Util::OnTap(rightReplayButton, "world_war_stat_replay_click", [this] { WarUI::PlayReplay(rightReplay, true); });
}

void WorldWarReportStatsSlotController::UpdateUI() {
    centerColumn->SetText(m_config.GetTitle());
    // Only the best attack and best defense have replays, so both buttons start hidden and
    // ShowBestBattle turns them on where it can.
    leftReplayButton->SetActive(false);
    rightReplayButton->SetActive(false);
    const TagEnum key = m_config.key;
    // The order matters little, as the cases exclude each other, but the star count doubles as the
    // condition: 0 moves on to the next case. A key that fits no case leaves both values
    // unchanged.
    if (const auto stat = std::ranges::find(SIDE_STATS, key, &SideStat::key); stat != std::end(SIDE_STATS)) {
        leftColumn->SetText(stat->text(true));
        rightColumn->SetText(stat->text(false));
    } else if (const int32_t stars = StarsOfKey(key)) {
        leftColumn->SetText(Whole(WorldWarMgr::GetGoodSideBattleResultCount(stars)));
        rightColumn->SetText(Whole(WorldWarMgr::GetBadSideBattleResultCount(stars)));
    } else if (key == TagEnum::world_war_best_attack || key == TagEnum::world_war_best_defense) {
        ShowBestBattle(true, key == TagEnum::world_war_best_attack);
        ShowBestBattle(false, key == TagEnum::world_war_best_attack);
    }
}

void WorldWarReportStatsSlotController::ShowBestBattle(bool isGood, bool isAttack) {
    std::string name;
    // A reference to the member, so the battle found here is also the one that the replay button
    // plays.
    std::shared_ptr<AttackHistoryData>& record = isGood ? leftReplay : rightReplay;
    // Cleared before the search, so that a battle from an earlier refresh cannot remain when none
    // is found. A null record then shows the text for no battle and hides the button.
    record = nullptr;
    (isAttack ? &WorldWarMgr::GetBestAttack : &WorldWarMgr::GetBestDefense)(isGood, name, record);
    (isGood ? leftColumn : rightColumn)
        ->SetText(record ? BattleUI::SafeName(name) : MiscMessageMgr::GetWithLoc("battle_results_none"));
    (isGood ? leftReplayButton : rightReplayButton)->SetActive(record && record->CanPlayWWReplay(true));
}

// --- the tab

void WorldWarReportStatsWinController::Init() {
    // The template row is only a source for copies and stays hidden itself. The groups are hidden
    // too, and only those named by the configuration are shown again. Call Init once, as each call
    // adds another set of rows.
    Util::SetActive(statSlot, false);
    for (const auto& group : groups) group->SetActive(false);
    for (const WorldWarStatConfig& config : WorldWarMgr::GetConfig().statConfigs) {
        // The id is the index into groups; a negative id has no group, and its figures are left
        // out.
        engine::SceneObject* group = config.id >= 0 ? groups[static_cast<size_t>(config.id)] : nullptr;
        if (!group) continue;
        group->SetActive(true);
        group->FindChild("title")->GetComponent<engine::Label>()->SetText(config.GetTitle());
        for (const WorldWarStatColumnConfig& column : config.columns) {
            WorldWarReportStatsSlotController& row = Util::AddCopy(*statSlot, *group->FindChild("Grid"));
            row.Object().SetActive(true);
            row.Init(column);
            // Remembered so that UpdateUI can refresh the rows without building them again.
            statSlots.emplace_back(&row);
        }
    }
}

void WorldWarReportStatsWinController::UpdateUI() {
    for (const auto& row : statSlots) row->UpdateUI();
    xpRows->Show(WorldWarMgr::GetTotalEarnedXP());
    // Each refresh also resets the scroll position, so the player's place in the list is not kept.
    statsContainer->ResetPosition();
}

}  // namespace game
