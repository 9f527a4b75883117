/*
 * Shows an alliance's level, progress and perks in one window and announces a new level in
 * another. UpdateUI rebuilds the perk window from the given record and the game's configuration,
 * and ShowInfo swaps the perk list for the explanation of war experience. Levels() and Perks()
 * fall back to default objects, so the windows need no check for a missing configuration. RailsMgr
 * can hold back both the explanation and the closing of the window.
 */
#include "social/alliance/windows/AlliancePerksWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/WarSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceRecord.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<AlliancePerksWinSlotController> s_perkSlot("AlliancePerksWinSlotController");

// Returns a copy, because the default object for a missing configuration exists just for this
// call.
AllianceLevelsConfig Levels() {
    const auto& levels = Main::gameConfig().allianceLevelsConfig;
    return levels ? *levels : AllianceLevelsConfig();
}

AlliancePerksConfig Perks() {
    const auto& perks = Main::gameConfig().alliancePerksConfig;
    return perks ? *perks : AlliancePerksConfig();
}

std::string WarXpText() {
    constexpr int32_t LOW_AGE = 4, NEXT_AGE = 5;
    const auto xpOf = [](int32_t age) { return GlobalVars::GetAllianceXPWarBaseDefeated(age); };
    // The order of the arguments has to match the placeholders of the localized text: the
    // experience for age 4 and for NUM_AGES, then for ages 4 and 5.
    return MiscMessageMgr::GetWithLoc("alliance_info_first_attack", xpOf(LOW_AGE), xpOf(GlobalVars::NUM_AGES),
                                      xpOf(LOW_AGE), xpOf(NEXT_AGE)) +
           '\n' +
           MiscMessageMgr::GetWithLoc("alliance_info_forty_percent", GlobalVars::alliance_xp_war_40pct_stars_bonus) +
           '\n' +
           MiscMessageMgr::GetWithLoc("alliance_info_sixty_percent", GlobalVars::alliance_xp_war_60pct_stars_bonus) +
           '\n' + MiscMessageMgr::GetWithLoc("alliance_info_win_war", GlobalVars::alliance_xp_war_win_bonus);
}

}  // namespace

void AlliancePerksWinSlotController::Init(const AlliancePerkConfig& perk, int32_t allianceLevel) {
    constexpr engine::Color UNLOCKED{0.12f, 0.45f, 0.16f, 1};
    titleLabel->SetText(perk.GetDisplayName());
    // A locked perk keeps the colour of the pattern. This works because each row is a new copy; a
    // row that was used again would need its colour reset.
    if (allianceLevel >= perk.level) titleLabel->SetColor(UNLOCKED);
    descriptionLabel->SetText(perk.GetDescription());
    levelLabel->SetText(std::to_string(perk.level));
    doneSprite->SetActive(allianceLevel >= perk.level);
}

void AlliancePerksWinController::Init() {
    WindowController::Init();
    // Built once in Init, so later changes to these settings do not reach the label.
    warLabel->SetText(WarXpText());
    Util::OnTap(infoButton, "alliance_perks_info_click", [this] {
        if (RailsMgr::ShouldAllowAllianceWinAction()) ShowInfo(true);
    });
    Util::OnTap(backButton, "alliance_perks_back_click", [this] { ShowInfo(false); });
}

void AlliancePerksWinController::Close() {
    // While RailsMgr forbids the action, the request to close is dropped and the window stays
    // open.
    if (RailsMgr::ShouldAllowAllianceWinAction()) WindowController::Close();
}

void AlliancePerksWinController::ShowInfo(bool isShown) {
    // The panel and its back button are shown exactly when the list and the info button are
    // hidden, so the player can always switch to the other view.
    infoPanel->SetActive(isShown);
    backButton->SetActive(isShown);
    infoButton->SetActive(!isShown);
    perkScroll->SetActive(!isShown);
}

void AlliancePerksWinController::UpdateUI(const Clan2& alliance) {
    // Each update returns to the perk list, even if the explanation was open.
    ShowInfo(false);
    Extensions::SetUISpriteNameUsingXmlId(flagSprite, alliance.GetCrestSpriteId());
    levelLabel->SetText(std::to_string(alliance.level));
    const AllianceLevelsConfig levels = Levels();
    const bool canGrow = alliance.level < levels.maxLevel;
    xpArea->SetActive(canGrow);
    maxLevelLabel->SetActive(!canGrow);
    const int32_t needed = levels.GetLevel(alliance.level + 1).xpNeeded;
    // The record holds progress as a percentage, so the points are derived: 45 percent of 2000
    // gives 900. Rounding toward zero keeps 99.9 percent of 500 at 499, so the goal is not shown
    // as reached too early.
    const auto has = engine::RoundTowardZero<int32_t>(alliance.nextLevelPercent * needed / 100);
    xpLabel->SetText(NumericFormatter::ToDelimitedString(has) + " / " + NumericFormatter::ToDelimitedString(needed) +
                     "[axp]");
    // The bar takes a share from 0 to 1, so 45 percent becomes 0.45.
    xpBar->SetValue(static_cast<float>(alliance.nextLevelPercent / 100));

    Util::DestroyChildren(*perkGrid, true);
    int reached = 0;
    const AlliancePerksConfig perks = Perks();
    for (const AlliancePerkConfig& perk : perks.perks) {
        AlliancePerksWinSlotController& row = Util::AddCopy(*perkSlot, *perkGrid);
        row.Object().SetActive(true);
        row.Init(perk, alliance.level);
        // Adds 1 for each perk at or below the alliance's level. The scrolling below takes reached
        // - 1 for the index of the highest one, so the perks must be in ascending order of level.
        reached += perk.level <= alliance.level;
    }
    // Scroll to the highest perk that the alliance has reached.
    constexpr int ROWS_IN_VIEW = 6;
    // With 14 perks, 8 are out of view. If 5 are reached, last is 4 and the share 4/8, or halfway;
    // if 10 are reached, 9 is cut to 8 and the list goes to its end. With none reached it stays at
    // the top. The lower limit of 1 for hidden avoids a division by zero when all the rows fit.
    const int last = std::max(reached - 1, 0),
              hidden = std::max(static_cast<int>(perks.perks.size()) - ROWS_IN_VIEW, 1);
    perkGrid->GetComponentInParent<engine::ScrollView>()->SetShare(
        0, static_cast<float>(std::min(last, hidden)) / static_cast<float>(hidden));
}

void AllianceLevelUpWinController::Init() {
    WindowController::Init();
    Util::OnTap(okButton, "alliance_level_up_ok", [this] { Close(); });
}

void AllianceLevelUpWinController::UpdateUI(int32_t level) {
    SetTitle(MiscMessageMgr::GetWithLoc("alliance_level_up_title", level));
    // Looked up by the new level itself, so this is the perk that has just been gained.
    const AlliancePerkConfig perk = Perks().GetAlliancePerk(level);
    perkTitleLabel->SetText(perk.GetDisplayName());
    perkLabel->SetText(perk.GetDescription());
    Extensions::SetUISpriteNameUsingXmlId(flagSprite, Main::pm()->GetAllianceCrestSprite());
    // At the highest level the two labels about the next perk are emptied, and no perk beyond the
    // maximum is looked up.
    const bool canGrow = level < Levels().maxLevel;
    nextLabel->SetText(canGrow ? MiscMessageMgr::GetWithLoc("alliance_level_up_coming_soon") : "");
    nextPerkLabel->SetText(canGrow ? Perks().GetAlliancePerk(level + 1).GetDescription() : "");
}

REGISTER_WINDOW(AlliancePerksWinController);
REGISTER_WINDOW(AllianceLevelUpWinController);

}  // namespace game
