/*
 * Runs the battle HUD from preparation to the way home. Enabling the window calls Prepare, which
 * hides what an earlier battle left and then shows the parts for a visit or an attack;
 * SignalBattleStart later swaps the waiting layout for the fighting one. From then on Update moves
 * the missile scan and FixedUpdate the quick victory countdown, each returning at once until its
 * flag is set. Close decides whether to leave directly or to ask, and a yes leads to EndBattle.
 */
#include "battle/session/windows/BattleWinController.h"

#include "app/Main.h"
#include "app/simulation/MainHome.h"
#include "battle/rules/UtilBattleBonuses.h"
#include "battle/rules/UtilLootBonuses.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/AttackerWinController.h"
#include "battle/session/windows/DamagePercentWinController.h"
#include "battle/session/windows/DefenderWinController.h"
#include "battle/session/windows/DeployTroopsWinController.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/display/IsoTransform.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

// Guards both the collecting of targets and the scan. An attacker with neither kind of missile
// gets no scan, so the progress stays at 0 and CanLaunchMissile stays false.
bool HasMissilesToLaunch() {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    return SpellMgr::HasOffensiveMissileSpell(attacker) || SpellMgr::HasEventOffensiveMissileSpell(attacker);
}

std::string GetEndBattleStep(const char* answer) {
    return std::string(BattleMgr::IsBattleRaging() ? "end_battle" : "surrender") + answer;
}

}  // namespace

// This and the three accessors below look the controller up on its part at each call, so the
// template must put that component on the part.
DeployTroopsWinController& BattleWinController::Tray() const {
    return *deployTroopsWin->GetComponent<DeployTroopsWinController>();
}

DamagePercentWinController& BattleWinController::DamagePanel() const {
    return *damagePercentWin->GetComponent<DamagePercentWinController>();
}

AttackerWinController& BattleWinController::AttackerPanel() const {
    return *attackerWin->GetComponent<AttackerWinController>();
}

DefenderWinController& BattleWinController::DefenderPanel() const {
    return *defenderWin->GetComponent<DefenderWinController>();
}

// Touches beside its widgets go to the battlefield, so it doesn't block input as other windows do.
void BattleWinController::Init() {
    // Both buttons share one handler, because Close itself tells from the state of the game
    // whether a question is needed.
    const auto close = engine::Bind<&BattleWinController::Close>(this);
    endBattleButton->SetOnClick(close);
    Util::SetOnClick(returnHomeButton, close);
    Util::SetOnClick(nextMatchButton, engine::Callback<>(&OnNextMatch));
    Util::SetOnClick(speedToggleButton, engine::Bind<&BattleWinController::ToggleSpeed>(this));
    Tray().Init();
    DefenderPanel().Init();
    InitCarousel();
    SetInitialized();
}

void BattleWinController::OnEnable() {
    WindowController::OnEnable();
    Prepare();
}

void BattleWinController::Prepare() {
    // Comes before the test for a battle, so a window enabled without one doesn't show the parts
    // of the last.
    Reset();
    if (!BattleMgr::HasBattleConfig()) return;
    ShowSpeed();
    nextMatchCostLabel->SetText(BattleUI::MatchCostText());
    SetEndBattleButtonGreen(false);
    ShowTrophies();
    const GamePlayState state = BattleMgr::GetGameState();
    if (state == GamePlayState::Visit) return PrepVisit();
    // Every state except a visit and a campaign attack is prepared as an attack on a player.
    PrepAttack(state != GamePlayState::Attack_Single_Player);
}

void BattleWinController::Reset() {
    // The list holds pointers because a braced list of the members themselves would copy them.
    for (const Part* part : {&nextMatchButton, &battleStartTimerWin, &damagePercentWin, &deployTroopsWin,
                             &battleTimeRemainingWin, &defenderWin, &attackerWin, &returnHomeButton, &speedToggleButton,
                             &defensiveBuffs, &playerCarousel, &coalitionAnimationWin, &botGradient})
        (*part)->SetActive(false);
    Util::SetActive(endBattleButton, false);
    for (engine::Widget* fading : {quickVictoryContainer.Get(), missileSiloAnimContainer.Get()}) {
        // Stopped before the alpha is restored, or a fade still running from the last battle would
        // go on dimming the widget.
        engine::Tween::StopAll(fading);
        fading->SetAlpha(1);
        fading->Object().SetActive(false);
    }
    // The pulse loops without end and EndQuickVictory leaves the star at scale 2 or 0, so both
    // have to be undone here.
    engine::Tween::StopAll(quickVictoryStarSprite);
    quickVictoryStarSprite->SetLocalScale(1);
    m_showMissileScan = m_battleStarted = m_showQuickVictory = m_quickVictoryPulse = false;
    m_scanProgress = 0;
}

void BattleWinController::PrepAttack(bool isAgainstPlayer) {
    for (const Part* part : {&battleStartTimerWin, &attackerWin, &botGradient}) (*part)->SetActive(true);
    defenderLootWin->SetActive(!Main::IsInFriendlyBattle());
    nextMatchButton->SetActive(isAgainstPlayer && !Main::IsInFriendlyBattle() && !BattleMgr::IsRevengeAttack());
    // Against a player the button is always offered, while on a campaign map RailsMgr can withhold
    // it. Close relies on this, since it ignores a request to leave an attack while the button is
    // hidden.
    Util::SetActive(endBattleButton, isAgainstPlayer || !RailsMgr::NoEndBattle());
    DefenderPanel().availableLootLabel->SetText(
        MiscMessageMgr::GetWithLoc(BattleMgr::IsWorldWar() ? "battle_war_loot" : "battle_available_loot_label"));
    if (!isAgainstPlayer) return;
    if (Main::ShouldApplyCoalitions()) ShowCoalitionBanners();
    ShowBuffs();
}

void BattleWinController::GatherStartingInfo() {
    AttackerPanel().GatherStartingInfo();
    DefenderPanel().GatherStartingInfo();
}

// Shows what the best result would win and what a defeat would cost. The best delta is read by
// index, so the list needs more than MAX_STAR_INDEX entries: an index of 5 takes six. With a
// shorter list, or outside a multiplayer attack, both labels are blank.
void BattleWinController::ShowTrophies() {
    const std::vector<int32_t>& deltas = BattleMgr::GetRatingDeltas();
    const auto best = static_cast<size_t>(GlobalVars::MAX_STAR_INDEX);
    const bool isRated = BattleMgr::GetGameState() == GamePlayState::Attack_Multi_Player && best < deltas.size();
    const int32_t loss =
        BattleUI::GetRatingLoss(BattleMgr::GetLossRatingDelta(), engine::RoundTowardZero(Main::psm()->rating));
    conquorValueLabel->SetText(isRated ? std::to_string(deltas[best]) : "");
    // The loss is held as a positive number, so the sign is turned for display: a loss of 20 reads
    // -20.
    defeatValueLabel->SetText(isRated ? std::string(UIMarkup::errorColor) + std::to_string(-loss) : "");
}

void BattleWinController::SignalBattleStart() {
    BattleMatchmaker::UnlockRemainingPlayers(false);
    WinMgr::HidePopups();  // their questions were about a battle that hadn't begun
    nextMatchButton->SetActive(false);
    battleStartTimerWin->SetActive(false);
    damagePercentWin->SetActive(true);
    speedToggleButton->SetActive(true);
    Util::SetActive(speedUpLabel, GlobalVars::FIGHT_SPEEDUP_ENABLED);
    // This flag also gates FixedUpdate, so while IsInFTUE holds there is neither a bar nor a
    // countdown.
    m_showQuickVictory = !Main::pm()->IsInFTUE();
    Util::SetActive(quickVictoryContainer, m_showQuickVictory);
    quickVictoryProgressBar->SetValue(1);
    battleTimeRemainingWin->SetActive(Main::pm()->GetAge() > 1);
    // The text is set even if the part above is hidden for a player of age 1 or lower.
    SetTimeRemainingText(UIMarkup::GetTimeString(BattleMgr::GetBattleDuration()));
    // CanLaunchMissile needs this as well as a finished scan, so a scan that ends early doesn't
    // allow a launch before the battle.
    m_battleStarted = true;
}

// Red keeps the wording for ending the battle. Green names the place the button leads to: the war
// map in a world war, unless the battle is friendly, and home otherwise.
void BattleWinController::SetEndBattleButtonGreen(bool isGreen) {
    isGreen ? Util::GreenOutButton(endBattleButton) : Util::RedOutButton(endBattleButton);
    const bool leadsToWar = BattleMgr::IsWorldWar() && !Main::IsInFriendlyBattle();
    endBattleLabel->SetText(MiscMessageMgr::GetWithLoc(!isGreen     ? "battle_end_button_label"
                                                       : leadsToWar ? "worldwar_battlewin_war_map"
                                                                    : "battle_end_button_go_home_label"));
}

// The order of the tests matters. Without a battle it closes like an ordinary window, and a replay
// or a visit goes home unasked, before the button is looked at. Only then does a hidden button
// block the way, and what remains gets the question.
void BattleWinController::Close() {
    DBG::AddEventHistory("end_battle_click");
    if (!BattleMgr::HasBattleConfig()) return WindowController::Close();
    if (Main::IsInReplay() || Main::IsVisiting()) return Main::GoHomeFromBattle();
    if (!endBattleButton->Object().IsActiveSelf()) return;  // a guided battle can't be left by the back key either
    const bool isRated =
        BattleMgr::IsBattleRaging() && BattleMgr::GetBattleState() != GamePlayState::Attack_Single_Player;
    // The key also serves as the prefix of the question's own key: "popup_battle_victory" leads to
    // "popup_battle_victory_body". A new title therefore needs both texts.
    const std::string title = !isRated                           ? "popup_battle_end_battle"
                              : BattleMgr::GetVictoryCount() > 0 ? "popup_battle_victory"
                                                                 : "popup_battle_surrender";
    std::string question = MiscMessageMgr::GetWithLoc(title + "_body", BattleUI::SafeName(Main::pm()->GetShownName()));
    // A practice and an ally's challenge cost no troops.
    if (Main::ShouldSaveInBattle() && !BattleMgr::GetDefensiveBonus() && !BattleMgr::GetActiveTroopList().empty())
        question += "\n" + MiscMessageMgr::GetWithLoc("battle_troops_stay");
    BattleUI::FunnelStep(GetEndBattleStep(""));
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc(title), question, &EndBattle,
                           [] { BattleUI::FunnelStep(GetEndBattleStep("_no")); });
}

// There are two ways out. If the player started the attack and it is still raging or has a victory
// screen to show, FinishBattle takes over and nothing below runs. Otherwise the battle is only
// marked as ended, and the player goes home without a result.
void BattleWinController::EndBattle() {
    BattleUI::FunnelStep(GetEndBattleStep("_yes"));
    if (BattleMgr::DidPlayerStartAttack() &&
        (BattleMgr::IsBattleRaging() || BattleMgr::ShouldGoToBattleVictoryScreen()))
        return BattleMgr::FinishBattle(true);  // it frees the defender itself, after his city is saved
    BattleMgr::MarkBattleEnd();
    BattleUI::TrackReturnHome();
    RailsMgr::OnFinishBattle();
    RailsMgr::OnFinishBattleEndRail();
    // Reads the battle's config, so it has to come before going home.
    BattleUI::ReleaseChallenge();
    Main::GoHomeFromBattle();
}

void BattleWinController::OnNextMatch() {
    DBG::AddEventHistory("next_match_click");
    // FindNextMatch sets this flag, so a second click during the search neither charges nor
    // searches again.
    if (GlobalVars::inFindingNextMatch) return;
    const int32_t missing = BattleMatchmaker::GetMissingMatchCost();
    if (missing == 0) return FindNextMatch();
    // The search is handed over as the callback of the purchase, so it may run much later than the
    // click. That is why FindNextMatch checks again whether the battle has begun.
    WinMgr::ShowResourceBuyPopup(missing, GlobalVars::nextMatchCostKey, &FindNextMatch, {"battle", "find_match", 0});
}

void BattleWinController::FindNextMatch() {
    if (BattleMgr::IsBattleRaging()) return;  // it has begun while the player was buying
    // Set before the search starts, so that a click arriving meanwhile already finds it.
    GlobalVars::inFindingNextMatch = true;
    Main::StartTrackingLoadTime("next_match", true, true);
    BattleUI::FunnelStep("next_match");
    BattleMatchmaker::FindNextMatch(false);
}

void BattleWinController::ShowSpeed() {
    speedUpLabel->SetText(TextFormat::Format("{0}[x]", engine::Clock::TimeScale()));
}

void BattleWinController::ToggleSpeed() {
    DBG::AddEventHistory("battle_win_speed_toggle_click");
    if (!GlobalVars::FIGHT_SPEEDUP_ENABLED)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("battle_unsupported_speedup"));
    const float scale = engine::Clock::TimeScale();
    // Doubles the speed until the maximum is reached, then returns to 1. With a maximum of 4 the
    // clicks give 2, 4, 1.
    engine::Clock::SetTimeScale(scale >= GlobalVars::MAX_SPEEDUP_SCALE ? 1 : 2 * scale);
    ShowSpeed();
}

void BattleWinController::PrepMissileReticles() {
    // Cleared ahead of the test, so targets of an earlier battle don't remain when this attacker
    // has no missiles.
    m_missileLocations.clear();
    if (!HasMissilesToLaunch()) return;
    for (const TagEnum missile : {TagEnum::offensive_missile, TagEnum::event_offensive_missile})
        for (const MissileCastInfo& cast : SpellMgr::GetMissileCastLocations(missile))
            m_missileLocations.push_back({IsoTransform::iso2Screen(cast.location).x, cast.reticle});
}

// PrepMissileReticles must have run before, because the scan reveals only the targets in that
// list.
void BattleWinController::StartMissileScan() {
    if (!HasMissilesToLaunch()) return;
    m_showMissileScan = true;
    m_scanProgress = 0;
    missileSiloScanScrollBar->thumb = missileScanLine.Get();
    Util::SetActive(missileSiloAnimContainer, true);
}

void BattleWinController::Update(float seconds) {
    constexpr float FADE_SECONDS = 0.5f;
    if (!m_showMissileScan) return;
    m_scanProgress += seconds * GlobalVars::MissileScanSpeed;
    missileSiloScanScrollBar->SetValue(m_scanProgress);
    // The scan ends on the first step past 1. The progress keeps that value, which is what lets
    // CanLaunchMissile stay true afterwards.
    m_showMissileScan = m_scanProgress <= 1;
    // A reticle is switched on when the line reaches it and dropped in the same pass, so each is
    // revealed once. When the scan ends, all that are left count as reached, even those whose
    // screenX lies beyond 1.
    std::erase_if(m_missileLocations, [this](const Reticle& reticle) {
        const bool isReached = !m_showMissileScan || reticle.screenX <= m_scanProgress;
        if (isReached) Util::EnableGameObject(reticle.object.Get());
        return isReached;
    });
    // Runs once, since the next call returns at the flag.
    if (!m_showMissileScan) Util::FadeOut(*missileSiloAnimContainer, FADE_SECONDS);
}

void BattleWinController::FixedUpdate() {
    constexpr double DANGER_SECONDS = 10;
    if (!m_showQuickVictory) return;
    const double limit = GlobalVars::QUICK_VICTORY_TIME + Util::GetQuickVictoryTimeBonus();
    const double left = limit - BattleMgr::GetTimeElapsedSinceBattleStarted();
    // With a limit of 60 s and 45 s gone, 15 s are left and the bar stands at 0.25. A limit of 0
    // gives an empty bar instead of a division by zero.
    quickVictoryProgressBar->SetValue(limit > 0 ? static_cast<float>(left / limit) : 0);
    // The exchange is reached only when time is short, and it lets the endless pulse start a
    // single time.
    if (left < DANGER_SECONDS && !std::exchange(m_quickVictoryPulse, true))
        engine::Tween::Scale(quickVictoryStarSprite, {1.3f, 1.3f, 1}, 0.3f).Loop(-1, true);
    // The time decides: a star that comes in the step in which nothing is left doesn't count as a
    // quick victory.
    if (left <= 0 || BattleMgr::GetVictoryCount() > 0) EndQuickVictory(left > 0);
}

// Clearing the flag stops FixedUpdate, so this runs once for a battle. The star grows to twice its
// size on a win or shrinks away, over the same time as the container fades.
void BattleWinController::EndQuickVictory(bool isWon) {
    constexpr float SECONDS = 0.8f;
    m_showQuickVictory = false;
    const float size = isWon ? 2 : 0;
    engine::Tween::Scale(quickVictoryStarSprite, {size, size, 1}, SECONDS).With(engine::Ease::QuadOut);
    Util::FadeOut(*quickVictoryContainer, SECONDS);
}

REGISTER_WINDOW(BattleWinController);

}  // namespace game
