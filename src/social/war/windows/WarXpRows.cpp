/*
 * Fills the block that lists what brings an alliance experience in a war. WarXpRows::Show takes
 * the earned sum from its caller, asks WorldWarMgr and the settings for the rest, and passes a
 * title, an amount and a flag to its four rows. A row turns that flag into colours and a check or
 * loss mark. Nothing is kept between calls, so a later state of the war needs another Show.
 */
#include "social/war/windows/WarXpRows.h"

#include "app/Main.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/WarSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"

namespace game {
namespace {

const engine::TemplateComponent<WarXpRow> s_warXpRow("WarXpRow");
const engine::TemplateComponent<WarXpRows> s_warXpRows("WarXpRows");

constexpr engine::Color EARNED_TITLE{0.85f, 0.73f, 0.51f}, EARNED_AMOUNT{0.45f, 1, 0.51f};
constexpr engine::Color NOT_EARNED{0.66f, 0.66f, 0.66f};

std::string OfPossible(int32_t earned, int32_t possible) {
    return NumericFormatter::ToDelimitedString(earned) + "/" + NumericFormatter::ToDelimitedString(possible);
}

// Fills in the number of stars that the participants need together.
std::string StarsText(const char* textId, int32_t starsInPercent) {
    // Multiplies before dividing, so the integer division loses nothing early: 10 participants at
    // 200 percent give 10 * 200 / 100 = 20 stars.
    const auto participants = static_cast<int32_t>(WorldWarMgr::GetGoodGuys().size());
    return MiscMessageMgr::GetWithLoc(textId, participants * starsInPercent / 100);
}

}  // namespace

// The flag sets both colours and both marks, so a row that is shown again keeps nothing of its
// former state.
void WarXpRow::Show(const std::string& title, const std::string& amount, bool isEarned) {
    titleLabel->SetText(title);
    titleLabel->SetColor(isEarned ? EARNED_TITLE : NOT_EARNED);
    amountLabel->SetText(amount);
    amountLabel->SetColor(isEarned ? EARNED_AMOUNT : NOT_EARNED);
    check->SetActive(isEarned);
    loss->SetActive(!isEarned);
}

void WarXpRows::Show(int32_t earned) {
    // In percent of one star per participant: two of five stars are 40 percent, three of five are
    // 60.
    constexpr int32_t FORTY_PERCENT_STARS = 200, SIXTY_PERCENT_STARS = 300;  // of five for each participant
    totalXPAmountLabel->SetText(OfPossible(earned, WorldWarMgr::GetTotalPossibleXP()));
    const int32_t territories = WorldWarMgr::GetTotalTerritoryEarnedXP();
    // One point from territories is enough to mark this row as earned, while its amount still
    // counts up to what is possible.
    firstWin->Show(MiscMessageMgr::GetWithLoc("worldwar_post_screen_first_win"),
                   OfPossible(territories, WorldWarMgr::GetTotalTerritoryPossibleXP()), territories >= 1);
    fortyPercent->Show(StarsText("worldwar_post_screen_forty_percent", FORTY_PERCENT_STARS),
                       std::to_string(GlobalVars::alliance_xp_war_40pct_stars_bonus), WorldWarMgr::HasFortyPercentXP());
    sixtyPercent->Show(StarsText("worldwar_post_screen_sixty_percent", SIXTY_PERCENT_STARS),
                       std::to_string(GlobalVars::alliance_xp_war_60pct_stars_bonus), WorldWarMgr::HasSixtyPercentXP());
    // The winner is compared only once the war is in RESULTS; until then the row shows its bonus
    // as not earned.
    const bool hasWon = GlobalVars::WorldWarAXPEnabled && WorldWarMgr::GetState() == WorldWarState::RESULTS &&
                        WorldWarMgr::GetWinner() == Main::pm()->GetClanId2();
    winWar->Show(MiscMessageMgr::GetWithLoc("worldwar_post_screen_win_war"),
                 std::to_string(GlobalVars::alliance_xp_war_win_bonus), hasWon);
}

}  // namespace game
