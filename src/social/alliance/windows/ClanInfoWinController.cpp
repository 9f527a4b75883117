/*
 * Fills a window with one row for each member of the player's alliance, asked for anew at each
 * opening.
 */
#include "social/alliance/windows/ClanInfoWinController.h"

#include "app/Main.h"
#include "core/text/UtilTextFilters.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "social/alliance/AllianceRecord.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

void ClanInfoWinController::OnEnable() {
    WindowController::OnEnable();
    if (!Main::pm()) return;
    Util::DestroyChildren(*memberGrid, true);
    // The answer may come after the window is gone, hence the Ref, or without an alliance, which
    // leaves the list empty.
    ServerHVMREST::GetAllianceMembers(Main::pm()->GetClanId2(), [self = engine::Ref(this)](const Alliance* alliance) {
        if (!self || !alliance) return;
        // Cleared again because two quick openings bring two answers, whose rows would otherwise
        // add up.
        Util::DestroyChildren(*self->memberGrid, true);
        for (const ClanMember& member : alliance->members) {
            engine::Label& row = Util::AddCopy(*self->memberSlot, *self->memberGrid);
            row.Object().SetActive(true);
            row.SetText(Util::Capitalized(member.id.id == Main::pm()->id() ? "you" : member.id.name));
        }
    });
}

REGISTER_WINDOW(ClanInfoWinController);

}  // namespace game
