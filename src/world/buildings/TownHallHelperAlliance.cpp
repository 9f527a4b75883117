/*
 * Offers one way from the town hall to the alliance, chosen by whether the owner is a member with
 * a working chat, and reminds a member at home, when the reminder is due, that troops can be
 * requested.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceTroops.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/chat/ChatMgr.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// The way from the town hall to the alliance, and asking it for troops.
namespace game {

bool TownHallHelper::CanDonate() const {
    return ec.pm && AllianceTroops::CanAsk(*ec.pm);
}

void TownHallHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.pm && ec.pm->IsInAlliance() && ChatMgr::IsChatConnected())
        return list.push_back(AllianceTroops::MakeDonateIcon(ec));
    // A member whose chat is not connected gets here too, so the gate's icon then takes the place
    // of the donation icon. Without a constructed gate no icon is added.
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    if (!gate || !gate->IsConstructed()) return;
    list.push_back(ActionIconData::Make("action_alliance", "alliance_action_icon"));
    list.back().action = [] { WinMgr::ShowAllianceManagerWin(); };
}

void TownHallHelper::SimTick() {
    if (!Main::IsAtPeacefulHome() || !ec.pm || !ec.pm->IsInAlliance() || !ec.pm->CanTroopRequest()) return;
    if (m_reminder.IsDue() && m_reminder.Advance(true))
        BubbleText::Fire(MiscMessageMgr::GetWithLoc("reminder_donate"), ec, Reminder::CYAN);
}

}  // namespace game
