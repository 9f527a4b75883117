#pragma once

#include <string>

#include "ui/manager/WinMgr.h"

// The war's screens: its map and HUD, which take the place of the city, and the windows over them. Hiding most of them
// is in WinMgrHiding.h; IsWorldWarActive and IsInWorldWar are in WinMgrModes.h.
namespace game::WinMgr {

void ShowWorldWar(bool returningFromBattle);
void ShowWorldWarInstant();  // after the layout editor
void HideWorldWarWins();     // all but the map and its HUD, for a guided step
void HandleReturnToWorldWarMapView();

void ShowWorldWarHud();
void HideWorldWarHud();
void UpdateWorldWarHudRetrainButton();

void ShowWorldWarReport(Action onClose);
void ShowWorldWarPostScreen();  // does nothing until both alliances are known
void ShowWorldWarChooseParticipants();
void HideWorldWarChooseParticipants();
void ShowWorldWarDonateTroopsWin(const std::string& territoryName);

inline bool IsWorldWarLoaded() {
    return IsLoaded(WindowId::worldWarWin);
}
inline bool IsWorldWarHudLoaded() {
    return IsLoaded(WindowId::worldWarHud);
}
inline bool IsWorldWarReportScreenActive() {
    return IsActive(WindowId::worldWarReport);
}
inline bool IsWorldWarReportScreenLoaded() {
    return IsLoaded(WindowId::worldWarReport);
}
inline bool IsWorldWarPostScreenActive() {
    return IsActive(WindowId::worldWarPostScreen);
}
inline bool IsWorldWarDonateTroopsWinActive() {
    return IsActive(WindowId::worldWarDonateTroopsWin);
}

// --- what WorldWarMgr tells them. Nothing is loaded for it.
void RefreshWorldWarMap();     // while it shows: anything may have changed
void RebuildWorldWarMap();     // once loaded: another war, with other participants
void RefreshWorldWarHud();     // once loaded
void RefreshWorldWarReport();  // once loaded: the player has attacked

}  // namespace game::WinMgr
