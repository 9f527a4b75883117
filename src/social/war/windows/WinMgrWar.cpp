/*
 * Opens, refreshes and closes the war's screens on top of the general window functions. Entering
 * the war closes other windows, swaps the city's HUD for the war's map and HUD, and stops the main
 * camera; HideWorldWar undoes that. The flag m_inWorldWar in the shared window state is set on
 * entry and cleared on leaving. The functions at the end pass news on to windows, and they skip a
 * window that isn't there.
 */
#include "social/war/windows/WinMgrWar.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WorldWarChooseParticipantsWinController.h"
#include "social/war/windows/WorldWarDonateTroopsWinController.h"
#include "social/war/windows/WorldWarHudController.h"
#include "social/war/windows/WorldWarPostScreenController.h"
#include "social/war/windows/WorldWarReportController.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/WinMgrPopups.h"

namespace game::WinMgr {
namespace {

// The result of worldWarWin() is checked because the map can be missing even after Show.
void ShowMapAndHud() {
    Show(WindowId::worldWarWin);
    if (WorldWarWinController* map = worldWarWin()) map->UpdateUI();
}

void ShowUpdatedHud() {
    ShowWorldWarHud();
    if (WorldWarHudController* hud = worldWarHud()) hud->UpdateUI();
}

void HideWarTopic() {
    HideEncyclopediaWin(EncyclopediaConfig::WORLD_WAR);
}

}  // namespace

// --- the map and its HUD

void ShowWorldWar(bool returningFromBattle) {
    // Comes before any window is closed or the flag is set, so during maintenance the player stays
    // where they were and just gets the popup.
    if (WorldWarMgr::InMaintenance())
        return ShowConfirmPopup(MiscMessageMgr::GetWithLoc("error_worldwar_down_title"),
                                MiscMessageMgr::GetWithLoc("error_worldwar_down_body"), {},
                                MiscMessageMgr::GetWithLoc("popup_ok"));
    CloseUIs();
    AudioMgr::Stream(TagEnum::world_war_menu_music);
    HideHudWin();
    WorldWarMgr::AllianceCheck();
    // Set before the map and HUD are shown, so code that runs while they open already finds the
    // player in the war.
    State().m_inWorldWar = true;
    ShowMapAndHud();
    WorldWarWinController* map = worldWarWin();
    // After a battle the map returns to the base that was selected. This follows ShowMapAndHud,
    // which has shown and updated the map by then; without a selection the map is left as it is.
    if (returningFromBattle && map && map->GetSelectedDotController()) {
        map->ZoomToSelectedDot();
        map->UpdateAttackWin();
    }
    ShowUpdatedHud();
    // Looks the report up without loading it. One that is still open is shown again with fresh
    // content and an empty close action.
    const WorldWarReportController* report = worldWarReport(Load::Never);
    if (report && report->IsOpen()) ShowWorldWarReport({});
    Main::SetMainCameraRender(false);
}

// The short way in: unlike ShowWorldWar it has no maintenance check, no AllianceCheck, no zoom to
// a base and no reopening of the report.
void ShowWorldWarInstant() {
    CloseUIs();
    AudioMgr::Stream(TagEnum::world_war_menu_music);
    HideHudWin();
    State().m_inWorldWar = true;
    ShowMapAndHud();
    ShowUpdatedHud();
    Main::SetMainCameraRender(false);
}

void HideWorldWar() {
    // Either sign is enough to go on, so a flag that is still set without an active map gets
    // cleared too. With neither, the city's HUD and camera aren't touched.
    if (!IsWorldWarActive() && !State().m_inWorldWar) return;
    State().m_inWorldWar = false;
    // Hides the windows by their ids. The report isn't reset on this way, as it is in
    // HideWorldWarReport.
    for (const WindowId id : {WindowId::worldWarWin, WindowId::worldWarHud, WindowId::worldWarReport,
                              WindowId::worldWarPostScreen, WindowId::worldWarDonateTroopsWin})
        Hide(id);
    HideWarTopic();
    HideWorldWarChooseParticipants();
    Main::SetMainCameraRender(true);
    ShowHudWin();
}

void HideWorldWarWins() {
    HideWarTopic();
    HideChatWin();
    HideWorldWarReport();
    HideWorldWarPostScreen();
    HideWorldWarDonateTroopsWin();
    HideBattlePrepWin();
    HideTrainNavWin();
    HideTrainTroops();
    HideRetrainArmyWin();
    HideTrainTroopSpells();
    HidePopups();
}

void HandleReturnToWorldWarMapView() {
    WorldWarHudController* hud = worldWarHud();
    if (!hud) return;
    hud->UpdateUI();
    hud->RunMuseumButtonFtue();
}

void ShowWorldWarHud() {
    Show(WindowId::worldWarHud);
}
void HideWorldWarHud() {
    Hide(WindowId::worldWarHud);
}

void UpdateWorldWarHudRetrainButton() {
    // The check for an active window comes first because the HUD is used without a null check.
    if (IsActive(WindowId::worldWarHud)) worldWarHud()->UpdateRetrainButton();
}

// --- the windows over them

void ShowWorldWarReport(Action onClose) {
    // Show can fail, and the calls below use the window without a check. The close action is
    // handed over before the content is updated.
    if (!Show(WindowId::worldWarReport)) return;
    worldWarReport()->SetOnClose(std::move(onClose));
    worldWarReport()->UpdateUI();
}

void HideWorldWarReport() {
    // Load::Never keeps a mere hide from loading the report. Its state is reset before the window
    // goes.
    WorldWarReportController* report = worldWarReport(Load::Never);
    if (!report) return;
    report->Reset();
    Hide(WindowId::worldWarReport);
}

void ShowWorldWarPostScreen() {
    // Show stands last in the condition, so the window doesn't open while an alliance is missing.
    if (!WorldWarMgr::GetGoodAlliance() || !WorldWarMgr::GetBadAlliance() || !Show(WindowId::worldWarPostScreen))
        return;
    worldWarPostScreen()->UpdateUI();
    Main::pm()->DoGloryFtue("glory_ww_results");
}

void ShowWorldWarChooseParticipants() {
    if (Show(WindowId::worldWarChooseParticipants)) worldWarChooseParticipants()->Show();
}
void HideWorldWarChooseParticipants() {
    Hide(WindowId::worldWarChooseParticipants);
}

void ShowWorldWarDonateTroopsWin(const std::string& territoryName) {
    if (Show(WindowId::worldWarDonateTroopsWin)) worldWarDonateTroopsWin()->Open(territoryName);
}

// --- what WorldWarMgr tells them

void RefreshWorldWarMap() {
    // Needs an active map, whereas the three functions below also reach a window that is loaded
    // but hidden.
    if (IsWorldWarActive()) worldWarWin()->UpdateUI();
}
void RebuildWorldWarMap() {
    if (WorldWarWinController* map = worldWarWin(Load::Never)) map->RebuildMap();
}
void RefreshWorldWarHud() {
    if (WorldWarHudController* hud = worldWarHud(Load::Never)) hud->UpdateUI();
}
void RefreshWorldWarReport() {
    if (WorldWarReportController* report = worldWarReport(Load::Never)) report->ReportAttack();
}

}  // namespace game::WinMgr
