#include "battle/replay/windows/ReplaysWinController.h"

#include "battle/replay/Replay.h"
#include "battle/session/MainBattle.h"
#include "content/texts/MiscMessageMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilNames.h"

namespace game {

void ReplaysWinController::AddReplay(const std::shared_ptr<Replay>& replay) {
    engine::SceneObject* row = engine::AddChild(*m_grid, *m_slot);
    row->SetActive(true);
    row->GetComponentInChildren<engine::Label>(true)->SetText(MiscMessageMgr::GetWithLoc(
        "replay_title", Util::GetFormattedPlayerName(replay->attacker.name, true),
        Util::GetFormattedPlayerName(replay->defender.name, false), replay->summary.percentDamage));
    Util::SetOnClick(row, engine::Callback<>(this, [this, replay] {
                         Close();
                         Main::StartReplay(replay, nullptr);
                     }));
}

void ReplaysWinController::OnDisable() {
    WindowController::OnDisable();
    Util::DestroyChildren(*m_grid);
}

REGISTER_WINDOW(ReplaysWinController);

}  // namespace game
