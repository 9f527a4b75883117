/*
 * Drives the HUD over a replay: who fights, what was and can be looted, the clock, and the buttons
 * for pace, pause and leaving. Show fills in what stays fixed for the battle. After that, OnStep
 * just marks that the simulation moved, and Update turns the mark into at most one refresh per
 * frame. Changes of pace go through UpdateReplaySpeed and SetPaused, which keep the engine's time
 * scale, the speed label, the icons and the global pause flag in step.
 */
#include "battle/replay/windows/ReplayHudController.h"

#include <utility>

#include "app/Main.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ReplaySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

void ShowReplayPlayer(PlayerCard& card, const PlayerModel& player) {
    card.Show(player);
    // The id is appended to the text that the label holds after Show, so Show has to come first.
    if (Util::HasDeveloperTools())
        card.nameLabel->SetText(card.nameLabel->Text() + TextFormat::Format("({0})", player.id()));
}

}  // namespace

// Touches beside its widgets move the camera, so it doesn't block input as other windows do.
void ReplayHudController::Init() {
    Util::SetOnClick(endBattleButton, engine::Bind<&ReplayHudController::Close>(this));
    Util::SetOnClick(playspeedButton, engine::Bind<&ReplayHudController::ToggleSpeedButtonCallback>(this));
    Util::SetOnClick(pauseButton, engine::Bind<&ReplayHudController::TogglePauseButtonCallback>(this));
    SetInitialized();
}

void ReplayHudController::OnEnable() {
    WindowController::OnEnable();
    // Takes over the engine's current pace, so that the label agrees with a clock that was set
    // before the window opened.
    UpdateReplaySpeed(engine::Clock::TimeScale(), true);
}

void ReplayHudController::Close() {
    if (!Main::IsInReplay()) return WindowController::Close();
    // The time scale belongs to the whole engine, so it is put back before going home, which would
    // otherwise be entered at the replay's pace. The call also lifts a pause.
    UpdateReplaySpeed(1, true);
    Main::GoHomeFromBattle();
}

void ReplayHudController::Show(const BattleConfig& config) {
    // Forgets the choice made in an earlier replay, so that unforced speed changes apply again.
    m_userManipulated = false;
    damagePercentWin->OnOpen();
    pauseButton->SetActive(GlobalVars::EnableReplayPause);
    betaLabel->SetActive(config.isWorldWar && GlobalVars::worldWarReplayBeta);
    for (Part* loot : {&stolenPart, &availablePart}) (*loot)->SetActive(!Main::IsInFriendlyChallengeReplay());
    Object().SetActive(true);
    if (!config.attackerModel || !config.defenderModel) return;
    ShowReplayPlayer(*attackerCard, *config.attackerModel);
    ShowReplayPlayer(*defenderCard, *config.defenderModel);
    // Index 2 is the oil row in both lists. Whether it shows depends on the attacker's stat alone,
    // not on the amounts.
    const bool showsOil = config.attackerModel->GetTotalStat(TagEnum::STAT_SHOULD_SHOW_OIL) > 0;
    Util::SetActive(stolenLoot[2], showsOil);
    Util::SetActive(availableLoot[2], showsOil);
    // The full duration stays on the clock until the battle rages, since UpdateUI leaves the text
    // alone before that.
    SetTimeRemainingText(UIMarkup::GetTimeString(BattleMgr::GetBattleDuration()));
    ShowBuffs(*config.attackerModel, *config.defenderModel);
    UpdateUI();
}

// Blessings come first. In a world war the coalitions of each side's dot are appended, and a
// player without a dot adds none. A side whose list ends up empty has its strip hidden.
void ReplayHudController::ShowBuffs(const PlayerModel& attacker, const PlayerModel& defender) {
    std::vector<TagEnum> defensive = BattleUI::GetDefenseBlessings(), offensive = attacker.GetAttackBlessings();
    if (BattleMgr::IsWorldWar()) {
        if (const WorldWarDotData* dot = WorldWarMgr::GetDot(defender.id()))
            std::ranges::copy(dot->GetDefensiveCoalitions(), std::back_inserter(defensive));
        if (const WorldWarDotData* dot = WorldWarMgr::GetDot(attacker.id()))
            std::ranges::copy(dot->GetOffensiveCoalitions(), std::back_inserter(offensive));
    }
    BattleUI::FillIcons(*defensiveBuffs, *buffSlot, "buff_", defensive);
    BattleUI::FillIcons(*offensiveBuffs, *buffSlot, "buff_", offensive);
    defensiveBuffs->SetActive(!defensive.empty());
    offensiveBuffs->SetActive(!offensive.empty());
}

void ReplayHudController::Update(float) {
    // The mark is cleared as it is read: ten steps within a frame cost one refresh, and a frame
    // without steps costs none.
    if (std::exchange(m_hasStepped, false)) UpdateUI();
}

void ReplayHudController::UpdateUI() {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker) return;
    // Both lists and LOOT_RESOURCES are walked with one index, so they must have the same order,
    // and the other two need at least as many entries as stolenLoot.
    for (size_t i = 0; i < stolenLoot.size(); ++i) {
        stolenLoot[i]->Show(attacker->GetResourceLooted(BattleUI::LOOT_RESOURCES[i]));
        availableLoot[i]->Show(BattleMgr::GetResource(BattleUI::LOOT_RESOURCES[i]));
    }
    if (!BattleMgr::IsBattleRaging()) return;
    // Clamped at zero, so a timer at 182 in a battle of 180 seconds shows no time left instead of
    // minus 2.
    SetTimeRemainingText(
        UIMarkup::GetTimeString(std::max(0.0, BattleMgr::GetReplayBattleDuration() - BattleMgr::GetBattleTimer())));
}

// To be called once the battle has an attacker, whose embassy stat decides. In a world war the
// panel is told not to show, embassy or not.
void ReplayHudController::UpdateTradeGoodWin() {
    const bool hadEmbassy = BattleMgr::GetAttackerModel()->GetTotalStat(TagEnum::STAT_HAS_ACTIVE_EMBASSY) > 0;
    tradeGoods->Show(hadEmbassy && !BattleMgr::IsWorldWar());
}

void ReplayHudController::UpdateReplaySpeed(float speed, bool force) {
    if (m_userManipulated && !force) return;
    m_timeScale = speed;
    speedUpLabel->SetText(TextFormat::Format("{0}[x]", speed));
    // Setting a speed also ends a pause, and this call is what hands the new m_timeScale to the
    // clock.
    SetPaused(false);
}

// A pause is a time scale of one millionth, not zero: one real second moves scaled time by a
// microsecond. m_timeScale isn't touched, and the sprite shown is the action that the button
// offers next.
void ReplayHudController::SetPaused(bool isPaused) {
    constexpr float PAUSED_TIME_SCALE = 0.000001f;
    GlobalVars::isInReplayPausedState = isPaused;
    engine::Clock::SetTimeScale(isPaused ? PAUSED_TIME_SCALE : m_timeScale);
    pausesprite->SetActive(!isPaused);
    playsprite->SetActive(isPaused);
}

void ReplayHudController::ToggleSpeedButtonCallback() {
    DBG::AddEventHistory("battle_win_speed_toggle_click");
    if (!GlobalVars::FIGHT_SPEEDUP_ENABLED)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("battle_unsupported_speedup"));
    // Before the fighting starts, the viewer's first click goes to 2 whatever the current pace.
    // Otherwise a click doubles the speed, and one at or above the maximum returns to 1: with a
    // maximum of 4, the speeds run 1, 2, 4, 1.
    const bool isScouting = !BattleMgr::IsBattleRaging() && !m_userManipulated;
    UpdateReplaySpeed(isScouting ? 2 : m_timeScale >= GlobalVars::MAX_SPEEDUP_SCALE ? 1 : 2 * m_timeScale, true);
    m_userManipulated = true;
}

void ReplayHudController::TogglePauseButtonCallback() {
    DBG::AddEventHistory("battle_win_pause_button_click");
    SetPaused(!GlobalVars::isInReplayPausedState);
}

REGISTER_WINDOW(ReplayHudController);

}  // namespace game
