/*
 * Runs the war's HUD through the states of a war. UpdateUI is the entry: when the state differs
 * from the cached one, Prepare switches panels and texts once, and after that Refresh fills in
 * what may change within a state. FixedUpdate polls the timer, the chat count and whether the map
 * is in view, and leaves a new state to the next UpdateUI. Two flags carry windows across
 * refreshes: m_isResultsScreenDue for the results, and m_showReportWin for an interrupted report.
 */
#include "social/war/windows/WorldWarHudController.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "battle/training/TrainingIcons.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/MuseumSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/RVGStringUtil.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarPostScreenController.h"
#include "social/war/windows/WorldWarReportController.h"
#include "ui/hud/HudWinController.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/layout/LayoutEditor.h"

// The states and buttons of the war's HUD. Its figures are in WorldWarHudFigures.cpp, army and coalitions in
// WorldWarHudArmy.cpp.
namespace game {
namespace {

using enum WorldWarState;

std::string WarText(const char* id) {
    return MiscMessageMgr::GetWithLoc(id);
}

// Prepare asks this so that the results do not burst in on a player who is busy with the army.
bool IsArmyWinOpen() {
    return WinMgr::IsActive(WindowId::trainNavWin) || WinMgr::IsActive(WindowId::RetrainArmyWin);
}

}  // namespace

// Each string has one character per state, at the numeric value of WorldWarState: 1 shows the
// part, 0 hides it, and a dash leaves it to the refresh methods, which decide by more than the
// state. For example, "000100" shows a part at value 3 alone. If the enum is reordered, all the
// strings must follow.
const WorldWarHudController::PartRow WorldWarHudController::PARTS[] = {
    {&WorldWarHudController::notInAlliancePanel, "100000"},  {&WorldWarHudController::noWarPanel, "010000"},
    {&WorldWarHudController::searchingPanel, "001000"},      {&WorldWarHudController::allianceListButton, "001000"},
    {&WorldWarHudController::planningDayPanel, "000100"},    {&WorldWarHudController::smokeWin, "111000"},
    {&WorldWarHudController::warReportButton, "000111"},     {&WorldWarHudController::quickAllianceButton, "000111"},
    {&WorldWarHudController::playerInfoContainer, "000111"}, {&WorldWarHudController::allianceInfoContainer, "000011"},
    {&WorldWarHudController::scoreboardWin, "000111"},       {&WorldWarHudController::gloryContainer, "000110"},
    {&WorldWarHudController::allianceXPContainer, "000111"}, {&WorldWarHudController::chatContainer, "000111"},
    {&WorldWarHudController::postWarButton, "000001"},       {&WorldWarHudController::trainButton, "000110"},
    {&WorldWarHudController::retrainButton, "000--0"},       {&WorldWarHudController::finishTrainingButton, "000--0"},
    {&WorldWarHudController::coalitionsButton, "000---"},    {&WorldWarHudController::coalitionsStrip, "000---"},
    {&WorldWarHudController::editButton, "000100"},
};

// --- set-up

void WorldWarHudController::Init() {
    // This slot is the pattern that UpdateBuffs hands to ShowBuffs, so it must not be seen itself.
    activeCoalitionsSlot->SetActive(false);
    combatantsList->Object().SetActive(false);
    warChestHudController->Init();
    attackWin->Init();
    swapWin->Init();
    quickAllianceWin->Init();
    BindButtons();
}

void WorldWarHudController::BindButtons() {
    using WarUI::OnGuardedTap;
    OnGuardedTap(closeButton, "world_war_close_click", [] {
        WinMgr::HideWorldWar();
        WinMgr::HideChatWin();
        // Load::Never asks for the city's HUD without loading it, so the result can be null.
        if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->UpdateWorldWarNotifPanel();
    });
    OnGuardedTap(alliancesButton, "world_war_alliances_click", [this] { GoToGate(); });
    OnGuardedTap(infoButton, "world_war_info_click", [] {
        WinMgr::HideChatWin();
        WinMgr::HideWorldWarChooseParticipants();
        WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::WORLD_WAR, {});
    });
    OnGuardedTap(allianceListButton, "world_war_combatants_click", [this] {
        // The state may have moved on since the last refresh, while the button is still on the
        // screen.
        if (WorldWarMgr::GetState() == SEARCHING) ShowCombatantsList();
    });
    OnGuardedTap(chatButton, "world_war_chat_click", [this] {
        if (WorldWarMgr::GetState() == PLANNING_DAY) {
            // On planning day the donation windows make way for the chat.
            WinMgr::HideWorldWarDonateTroopsWin();
            HideMyDonatedTroopsWin();
        }
        if (LAYPWinController* side = WinMgr::laypWin(Load::Never)) side->HideAndResetUnseenClanChatNotifcation();
        WinMgr::ShowChatWin(false);
    });
    // Both alliance buttons share these steps and differ in the method called at the end. The
    // results screen is closed before the report is shown, and the report is asked for afterwards
    // because its method needs an open window; a null result is passed over.
    const auto openSide = [](void (WorldWarReportController::*open)()) {
        WinMgr::HideWorldWarPostScreen();
        WinMgr::ShowWorldWarReport({});
        if (WorldWarReportController* report = WinMgr::worldWarReport()) (report->*open)();
    };
    OnGuardedTap(goodAllianceButton, "world_war_good_alliance_click",
                 [openSide] { openSide(&WorldWarReportController::SetAllianceActive); });
    OnGuardedTap(badAllianceButton, "world_war_bad_alliance_click",
                 [openSide] { openSide(&WorldWarReportController::SetEnemiesActive); });
    OnGuardedTap(editButton, "world_war_edit_base_click", [] {
        WinMgr::HideWorldWar();
        LayoutEditor::StartMapEditorMode(true, true);
    });
    OnGuardedTap(trainButton, "world_war_train_click", [] { Train(); });
    OnGuardedTap(retrainButton, "world_war_retrain_click", [] {
        WinMgr::HideChatWin();
        WinMgr::ShowRetrainArmyWin(false);
    });
    OnGuardedTap(finishTrainingButton, "world_war_finish_training_click",
                 [] { TrainingIcons::AskToFinishAll("troops_finish_army"); });
    OnGuardedTap(coalitionsButton, "world_war_coalitions_click", [this] {
        HideCoalitionsNotif();
        OpenCoalitionsWin();
    });
    OnGuardedTap(quickAllianceButton, "world_war_quick_alliance_click", [this] { quickAllianceWin->Toggle(); });

    // These buttons work at any time, also in guided steps.
    Util::OnTap(&searchButton->Object(), "world_war_search_click", [this] { ChooseParticipants(); });
    Util::OnTap(&cancelSearchButton->Object(), "world_war_cancel_search_click", [this] {
        // A second tap does nothing while the first request is under way. UpdateSearching then
        // redraws the button at once from IsCancelInFlight, without waiting for a refresh.
        if (WorldWarMgr::IsCancelInFlight()) return;
        WorldWarMgr::CancelSearchForOpponent();
        UpdateSearching();
    });
    Util::OnTap(warReportButton, "world_war_report_click", [] { WorldWarReportController::OpenOverResults(); });
    Util::OnTap(postWarButton, "world_war_results_click", [] {
        WinMgr::HideChatWin();
        WinMgr::ShowWorldWarPostScreen();
    });
    Util::OnTap(museumButton, "world_war_museum_click", [] {
        // The museum is opened with a callback that brings the war back. Without a museum the tap
        // has no effect.
        if (const auto museum = TagQuery::First(TagEnum::museum))
            WinMgr::ShowMuseumWin(*museum, MuseumWing::WAR, [] { WinMgr::ShowWorldWar(false); });
    });
}

void WorldWarHudController::GoToGate() {
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    if (!gate) return;
    WinMgr::HideWorldWar();
    // A finished gate opens the alliance window, an unfinished one is shown in the city. The war
    // is closed beforehand in both cases.
    gate->IsConstructed() ? WinMgr::ShowAllianceManagerWin() : Util::LookAt(*gate);
}

void WorldWarHudController::ChooseParticipants() {
    // While a search request is under way, neither the guided step nor the choice may begin again.
    if (WorldWarMgr::IsSearchInFlight()) return;
    RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_WORLD_WAR_MEMBER_SELECT, "world_war_member_select");
    WinMgr::ShowWorldWarChooseParticipants();
}

void WorldWarHudController::ShowCombatantsList() {
    // The list is shown at once with what it holds and is filled again when the server answers.
    // The weak reference is needed because the list may be gone by then.
    combatantsList->Object().SetActive(true);
    combatantsList->ShowPanel();
    // A leader may have begun another search meanwhile.
    WorldWarMgr::ServerLoadData([list = engine::Ref(combatantsList.Get())] {
        if (list) list->Init();
    });
}

// --- refreshing

void WorldWarHudController::UpdateUI() {
    const WorldWarState state = WorldWarMgr::GetState();
    // The work for a new state is done once. An interrupted report belongs to the old state and is
    // forgotten. Prepare has to run before Refresh, which adjusts the parts it has switched and
    // reads the m_isResultsScreenDue it has set.
    if (m_cachedWorldState != state) {
        WinMgr::HideEncyclopediaWin(EncyclopediaConfig::WORLD_WAR);
        m_showReportWin = false;
        m_cachedWorldState = state;
        Prepare(state);
    }
    Refresh(state);
    UpdateMapParts();
    quickAllianceWin->UpdateUI();
}

void WorldWarHudController::Prepare(WorldWarState state) {
    const auto column = static_cast<size_t>(state);
    for (const PartRow& row : PARTS)
        if (column < row.states.size() && row.states[column] != '-')
            (this->*row.part)->SetActive(row.states[column] == '1');
    combatantsList->Object().SetActive(false);
    const bool isUnderWay = state == PLANNING_DAY || state == BATTLE_DAY || state == RESULTS;
    // The panels of a selected base make sense only while there is a war to look at, so they are
    // closed before and after it.
    if (!isUnderWay) {
        attackWin->Object().SetActive(false);
        quickAllianceWin->ClosePanel();
    }
    if (state != PLANNING_DAY) HideSwapWin();
    PrepareTexts(state);
    if (state == SEARCHING) combatantsList->Init();
    if (state == PLANNING_DAY && ShowCoalitionsButton()) ShowCoalitionsNotif();
    // Giving troops ends with planning day, so its windows are closed when the battle begins.
    if (state == BATTLE_DAY) {
        WinMgr::HideWorldWarDonateTroopsWin();
        HideMyDonatedTroopsWin();
    }
    // Set on entering the state; UpdateResultsDay decides when the screen is really shown.
    m_isResultsScreenDue = state == RESULTS && !IsArmyWinOpen();
}

// The title above the timer depends on which day is running out. Outside the three states of a war
// the description is emptied, so no old title remains.
void WorldWarHudController::PrepareTexts(WorldWarState state) {
    const bool hasTimer = state == PLANNING_DAY || state == BATTLE_DAY;
    Util::SetActive(timeRemainingTitle, hasTimer);
    Util::SetActive(timeRemainingLabel, hasTimer);
    if (hasTimer)
        timeRemainingTitle->SetText(WarText(state == PLANNING_DAY ? "world_war_begins_in" : "world_war_ends_in"));
    descriptionLabel->SetText(state == PLANNING_DAY ? WarText("world_war_planning_title")
                              : state == BATTLE_DAY ? WarText("world_war_battle_title")
                              : state == RESULTS    ? WarText("world_war_results_title")
                                                    : std::string());
}

// Each state before the war has its own method and ends there. The results need the figures of
// both sides but no army buttons, so they leave before those are updated. What follows serves
// planning and battle day, and the last two steps battle day alone.
void WorldWarHudController::Refresh(WorldWarState state) {
    if (state == NOT_IN_ALLIANCE) return UpdateNotInAlliance();
    if (state == IDLE) return UpdateNoWar();
    if (state == SEARCHING) return UpdateSearching();
    if (state == NONE) return;
    UpdatePlayerInfo();
    UpdateAllianceInfo();
    if (state == RESULTS) return UpdateResultsDay();
    UpdateRetrainButton();
    UpdateBuffs();
    coalitionsButton->SetActive(ShowCoalitionsButton());
    if (state != BATTLE_DAY) return;
    if (WorldWarMgr::InGracePeriod()) descriptionLabel->SetText(WarText("world_war_battle_grace_period"));
    // The exchange clears the flag as it reads it, so the report is opened once and not again with
    // the next refresh.
    if (std::exchange(m_showReportWin, false)) WinMgr::ShowWorldWarReport({});
}

void WorldWarHudController::UpdateNotInAlliance() {
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    // Both texts follow this one test, as GoToGate does: with a finished gate the button speaks of
    // alliances, otherwise it offers to show the gate.
    const bool hasGate = gate && gate->IsConstructed();
    reqLabel->SetText(WarText(hasGate ? "world_war_req" : "world_war_req_no_gate"));
    alliancesLabel->SetText(WarText(hasGate ? "leaderboard_alliances_tab" : "show_me"));
}

void WorldWarHudController::UpdateNoWar() {
    const bool isLeader = Main::pm()->AllianceRankAtLeast(AllianceRank::COLEADER);
    const bool hasPost = static_cast<bool>(TagQuery::First(TagEnum::command_post));
    // A missing rank is reported before a missing command post, since a member of lower rank could
    // not search even with one. The search button needs both.
    noWarLeaderInstructions->SetText(WarText(!isLeader  ? "world_war_not_leader_instructions"
                                             : !hasPost ? "world_war_no_war_build_command_post"
                                                        : "world_war_no_war_desc"));
    Util::SetActive(searchButton, isLeader && hasPost);
    // While the request runs the button stays in view but grey, and ChooseParticipants ignores its
    // taps.
    WorldWarMgr::IsSearchInFlight() ? Util::GrayOutButton(searchButton) : Util::GreenOutButton(searchButton);
    WinMgr::HideWorldWarPostScreen();
}

void WorldWarHudController::UpdateSearching() {
    Util::SetActive(cancelSearchButton, Main::pm()->AllianceRankAtLeast(AllianceRank::COLEADER));
    WorldWarMgr::IsCancelInFlight() ? Util::GrayOutButton(cancelSearchButton)
                                    : Util::GreenOutButton(cancelSearchButton);
    WinMgr::HideWorldWarPostScreen();
}

void WorldWarHudController::ShowResults() {
    // If either alliance is not known yet, the flag stays set and the next refresh tries again.
    if (!WorldWarMgr::GetGoodAlliance() || !WorldWarMgr::GetBadAlliance()) return;
    m_isResultsScreenDue = false;
    WinMgr::HideChatWin();
    WinMgr::ShowWorldWarPostScreen();
}

// The map's first refresh finds the HUD still hidden: whoever opens it sees the results first, or the report that a
// replay has interrupted.
void WorldWarHudController::UpdateResultsDay() {
    // While the HUD is hidden this sets the flag anew on each refresh, overriding what Prepare
    // chose: the results are due unless the report is already open.
    if (!Object().IsActiveSelf()) m_isResultsScreenDue = !WinMgr::IsWorldWarReportScreenActive();
    // The interrupted report wins over the results, so the flag for them is dropped before the
    // report opens.
    if (std::exchange(m_showReportWin, false)) {
        m_isResultsScreenDue = false;
        WinMgr::HideWorldWarPostScreen();
        WinMgr::ShowWorldWarReport({});
    }
    // A hidden HUD keeps the flag for the refresh that finds it visible.
    if (m_isResultsScreenDue && Object().IsActiveSelf()) ShowResults();
    if (!WinMgr::IsWorldWarPostScreenActive()) return;
    // The two screens do not stay open together: the results give way to the report. Otherwise the
    // results are refreshed with the new figures.
    if (WinMgr::IsWorldWarReportScreenActive()) return WinMgr::HideWorldWarPostScreen();
    WinMgr::worldWarPostScreen()->UpdateUI();
}

// --- the panels of the selected base

void WorldWarHudController::UpdateAttackWin(WorldWarDotController* dot) {
    attackWin->UpdateAttackWin(dot);
    quickAllianceWin->UpdateUI();
}

void WorldWarHudController::UpdateSwapWin(WorldWarDotController* dot) {
    swapWin->UpdateSwapWin(dot);
    quickAllianceWin->UpdateUI();
}

// --- the museum's war wing

bool WorldWarHudController::IsInWorldWarMap() {
    const WorldWarState state = WorldWarMgr::GetState();
    if (WinMgr::IsLoadingWinActive()) return false;
    if (state == PLANNING_DAY || state == BATTLE_DAY) return true;
    return state == RESULTS && !WinMgr::IsWorldWarReportScreenActive() && !WinMgr::IsWorldWarPostScreenActive() &&
           !WinMgr::IsBattlePrepWinActive();
}

void WorldWarHudController::UpdateMapParts() {
    // The value is kept so that FixedUpdate can notice a change between two refreshes.
    m_wasInMap = IsInWorldWarMap();
    museumButton->SetActive(ShouldShowMuseumButton());
    UpdateChest();
}

bool WorldWarHudController::ShouldShowMuseumButton() {
    // The wing must be enabled, the map in view, and the player must have a count above zero for
    // the museum step.
    return GlobalVars::EnableMuseumWarWing && IsInWorldWarMap() &&
           Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_MUSEUM_UPGRADE) > 0;
}

void WorldWarHudController::RunMuseumButtonFtue() {
    // The hint waits while the results are still due, since their screen would cover the button it
    // points to.
    if (!m_isResultsScreenDue && ShouldShowMuseumButton())
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_WW_SHORTCUT_ATTENTION, "WW_Shortcut_Attention");
}

// --- over time

void WorldWarHudController::Update(float seconds) {
    warChestHudController->UpdateUI(seconds);
}

void WorldWarHudController::FixedUpdate() {
    UpdateChatNotif();
    if (m_wasInMap != IsInWorldWarMap()) UpdateMapParts();  // after a battle the HUD opens while the map still loads
    const WorldWarState state = WorldWarMgr::GetState();
    // Until UpdateUI has prepared a new state, the old panels are still up, and a timer text of
    // the new state would not fit them. States without a timer end here as well.
    if (m_cachedWorldState != state || (state != BATTLE_DAY && state != PLANNING_DAY)) return;
    timeRemainingLabel->SetText(state == BATTLE_DAY ? WorldWarMgr::GetWarDayTimeRemainingText()
                                                    : WorldWarMgr::GetPlanDayTimeRemainingText());
    // Training goes on between refreshes, so this button is checked at each fixed step; it relies
    // on the retrain button as last set by Refresh.
    UpdateFinishButton();
}

void WorldWarHudController::OnDisable() {
    warChestHudController->Finish();
}

void WorldWarHudController::UpdateChatNotif() {
    constexpr int32_t MOST_SHOWN = 99;
    // The side window is not loaded just for its count; without it there is nothing unseen and the
    // sign is hidden. The number stops at 99, so 150 messages show as 99.
    const LAYPWinController* side = WinMgr::laypWin(Load::Never);
    const int32_t unseen = side ? side->UnseenClanMessageCount() : 0;
    chatNotifSprite->SetActive(unseen >= 1);
    if (unseen >= 1) chatNotifLabel->SetText(RVGStringUtil::ToStringCached(std::min(unseen, MOST_SHOWN)));
}

REGISTER_WINDOW(WorldWarHudController);

}  // namespace game
