#include "social/war/windows/WinMgrWar.h"

#include "engine/Pending.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrState.h"

namespace game::WinMgr {

PENDING("alliance war: its windows, map and HUD");

void ShowWorldWar(bool /*returningFromBattle*/) {}
void ShowWorldWarInstant() {}
void HideWorldWarWins() {}
void HandleReturnToWorldWarMapView() {}

void HideWorldWar() {
    State().m_inWorldWar = false;
    Hide(WindowId::worldWarWin);
}

void ShowWorldWarHud() {
    Show(WindowId::worldWarHud);
}
void HideWorldWarHud() {
    Hide(WindowId::worldWarHud);
}
void UpdateWorldWarHudRetrainButton() {}

void ShowWorldWarReport(Action /*onClose*/) {}
void ShowWorldWarPostScreen() {}
void ShowWorldWarChooseParticipants() {}
void HideWorldWarChooseParticipants() {
    Hide(WindowId::worldWarChooseParticipants);
}
void ShowWorldWarDonateTroopsWin(const std::string& /*territoryName*/) {}

void RefreshWorldWarMap() {}
void RebuildWorldWarMap() {}
void RefreshWorldWarHud() {}
void RefreshWorldWarReport() {}

}  // namespace game::WinMgr
