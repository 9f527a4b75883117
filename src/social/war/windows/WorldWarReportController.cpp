/*
 * Runs the war report window: a banner comparing both alliances and four tabs below it. m_state
 * names the open tab, and UpdateUI derives from it and from the state of the war which panel is
 * visible, then refreshes just that panel. The STATS and BATTLES tabs need battles; without them a
 * planning panel with a countdown takes their place. ALLIANCE and ENEMY share one panel, told
 * apart by a flag and a background colour. News of attacks and of the chat's status is handed on
 * to the battles tab.
 */
#include "social/war/windows/WorldWarReportController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarHudController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarBannerWinController> s_warBanner("WorldWarBannerWinController");

using enum WorldWarReportState;

// Ties a tab to the name of its button in the template; the name also serves as the tap's event
// name. Each name must match a descendant that has a Button, because UpdateTabs uses the result
// unchecked.
struct ReportTab {
    WorldWarReportState state;
    const char* button;
    bool needsBattles;
};
constexpr ReportTab REPORT_TABS[] = {{STATS, "statsTab", true},
                                     {BATTLES, "battlesTab", true},
                                     {ALLIANCE, "allianceTab", false},
                                     {ENEMY, "enemyTab", false}};

// Asked afresh on each call, so a tap is judged by the state of the war at that moment and not by
// the state when the window was set up.
bool HasBattles() {
    const WorldWarState state = WorldWarMgr::GetState();
    return state == WorldWarState::BATTLE_DAY || state == WorldWarState::RESULTS;
}

}  // namespace

// The first placeholder of the texts is the colour of the number.
void WorldWarBannerWinController::UpdateUI() {
    // Fills one half of the banner, so both sides go through the same code. Without an alliance
    // record the name, level and crest are left as they are, while the counts are still written.
    const auto show = [](bool isGood, engine::Label& name, engine::Label& level, engine::Image& crest,
                         engine::Label& stars, engine::Label& attacks, engine::Label& won) {
        const char* color = isGood ? "[59A7FF]" : "[FF7C7C]";
        if (const Alliance* alliance = isGood ? WorldWarMgr::GetGoodAlliance() : WorldWarMgr::GetBadAlliance()) {
            name.SetText(UIMarkup::Escape(alliance->info.clanName));
            level.SetText(std::to_string(alliance->info.level));
            WarUI::ShowCrest(&crest, alliance);
        }
        stars.SetText(std::to_string(isGood ? WorldWarMgr::GetGoodStars() : WorldWarMgr::GetBadStars()));
        attacks.SetText(MiscMessageMgr::GetWithLoc("attacks_used", color, WorldWarMgr::GetAttacksUsed(isGood)));
        won.SetText(MiscMessageMgr::GetWithLoc("battles_won", color, WorldWarMgr::GetAttacksWon(isGood)));
    };
    show(true, *goodGuyName, *goodGuyLevelLabel, *goodGuyCrest, *goodGuyStars, *goodGuyAttacksUsed, *goodGuyBattlesWon);
    show(false, *badGuyName, *badGuyLevelLabel, *badGuyCrest, *badGuyStars, *badGuyAttacksUsed, *badGuyBattlesWon);
}

void WorldWarReportController::Init() {
    WindowController::Init();
    // On planning day the statistics have nothing to show, so the window starts with the player's
    // own participants.
    m_state = WorldWarMgr::GetState() == WorldWarState::PLANNING_DAY ? ALLIANCE : STATS;
    for (const ReportTab& tab : REPORT_TABS)
        Util::OnTap(Object().FindDescendant(tab.button), tab.button, [this, &tab] {
            // A tap on the open tab does nothing. The handler may keep a reference to tab because
            // REPORT_TABS has static storage.
            if (tab.state != m_state && (!tab.needsBattles || HasBattles())) OpenTab(tab.state);
        });
    battlesWin->Init();
    allianceWin->Init();
    statsWin->Init();
}

void WorldWarReportController::OnEnable() {
    WindowController::OnEnable();
    // Only Close clears this flag; merely disabling the window leaves it set.
    m_isOpen = true;
}

void WorldWarReportController::Close() {
    m_isOpen = false;
    // Load::Never asks for the HUD only if it already exists, hence the null check.
    if (WorldWarHudController* hud = WinMgr::worldWarHud(Load::Never)) hud->HideReportsScreen();
    // Copied to a local first, so that the action survives even if hiding the window resets or
    // destroys this object's member.
    const auto onClose = m_onClose;
    WinMgr::HideWorldWarReport();
    if (onClose) onClose();  // may open the results, which cover the map
    WinMgr::HandleReturnToWorldWarMapView();
}

void WorldWarReportController::OpenOverResults() {
    // Must be read before the next line hides the results, or it would be false each time and they
    // would not come back.
    const bool wasShown = WinMgr::IsWorldWarPostScreenActive();
    WinMgr::HideWorldWarPostScreen();
    WinMgr::ShowWorldWarReport([wasShown] {
        if (wasShown) WinMgr::ShowWorldWarPostScreen();
    });
}

void WorldWarReportController::OpenTab(WorldWarReportState tab) {
    m_state = tab;
    UpdateUI();
}

void WorldWarReportController::UpdateUI() {
    UpdateTabs();
    const bool isSide = m_state == ALLIANCE || m_state == ENEMY;
    // Example: STATS on planning day is no side tab and has no battles, so the planning panel
    // shows and every other panel is off. On battle day the same tab shows statsWin instead.
    planningWin->SetActive(!isSide && !HasBattles());
    Util::SetActive(statsWin, m_state == STATS && HasBattles());
    Util::SetActive(battlesWin, m_state == BATTLES && HasBattles());
    Util::SetActive(allianceWin, isSide);
    Util::SetActive(colorSprite, isSide);
    bannerWin->UpdateUI();
    // Fills the countdown at once instead of leaving old text until the next tick. Past the three
    // returns only ALLIANCE and ENEMY remain.
    if (planningWin->IsActiveSelf()) return FixedUpdate();
    if (m_state == STATS) return statsWin->UpdateUI();
    if (m_state == BATTLES) return battlesWin->UpdateUI();
    colorSprite->SetColor(m_state == ALLIANCE ? engine::Color{0.07f, 0.19f, 0.37f}
                                              : engine::Color{0.37f, 0.07f, 0.07f});
    allianceWin->UpdateUI(m_state == ALLIANCE);
}

void WorldWarReportController::FixedUpdate() {
    // Runs on every tick, so it does nothing unless the countdown is visible.
    if (planningWin->IsActiveSelf()) planningTimerLabel->SetText(WorldWarMgr::GetPlanDayTimeRemainingText());
}

void WorldWarReportController::UpdateTabs() {
    for (const ReportTab& tab : REPORT_TABS) {
        auto* button = Object().FindDescendant(tab.button)->GetComponent<engine::Button>();
        button->SetInteractable(!tab.needsBattles || HasBattles());
        button->SetNormalSprite(tab.state == m_state ? "tab_active" : "tab");
    }
}

void WorldWarReportController::ReportAttack() {
    // Passed on whichever tab is open; the battles tab ignores it while hidden.
    battlesWin->ReportAttack();
}

void WorldWarReportController::HandleChatStatusChange() {
    battlesWin->HandleChatStatusChange();
}

REGISTER_WINDOW(WorldWarReportController);

}  // namespace game
