/*
 * Lists the player's recorded battles and starts the replay of the one that is clicked. The rows
 * live as long as the window is enabled: OnEnable requests the history, the answer adds a row for
 * each playable battle, and OnDisable removes them.
 */
#include "battle/replay/windows/ReplaysWinController.h"

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Replay.h"
#include "battle/session/MainBattle.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAttacks.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilNames.h"

namespace game {

void ReplaysWinController::OnEnable() {
    WindowController::OnEnable();
    if (!Main::pm()) return;
    // The answer comes later, when the window may be destroyed or disabled. The callback therefore
    // checks its reference first, and a null list adds nothing either.
    ServerHVMREST::LoadFullAttackHistory(Main::pm()->id(), [self = engine::Ref(this)](const JsonValue& list) {
        if (!self || !self->IsActiveAndEnabled() || list.IsNull()) return;
        for (const JsonValue& item : list.Items()) {
            const auto battle = AttackHistoryData::FromServer(item);
            // A battle without a replay URL, or one that fails the check against the current
            // config, gets no row.
            if (battle && battle->replayUrl && battle->ReplayValidForCurrentConfig()) self->AddReplay(battle);
        }
    });
}

void ReplaysWinController::OnDisable() {
    WindowController::OnDisable();
    // The next OnEnable loads the whole list again, so rows left here would appear twice.
    Util::DestroyChildren(*m_grid);
}

void ReplaysWinController::AddReplay(const std::shared_ptr<AttackHistoryData>& battle) {
    engine::SceneObject* row = engine::AddChild(*m_grid, *m_slot);
    row->SetActive(true);
    row->GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc("replay_title", Util::GetFormattedPlayerName(battle->attacker.name, true),
                                   Util::GetFormattedPlayerName(battle->attackee.name, false), battle->damage));
    // The callback shares ownership of the record, which thus outlives the server's answer that it
    // was read from.
    Util::SetOnClick(row, engine::Callback<>(this, [this, battle] {
                         Close();
                         Main::StartReplay(ServerHVMREST::GetReplay(*battle), battle);
                     }));
}

REGISTER_WINDOW(ReplaysWinController);

}  // namespace game
