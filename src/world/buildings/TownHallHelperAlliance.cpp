#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "social/chat/ChatMgr.h"
#include "ui/manager/WinMgrPending.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/popups/GlobalMessage.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilCosts.h"

// The way from the town hall to the alliance, and asking it for troops.
namespace game {

namespace {

void AskAllianceForTroops(const PlayerModel& owner) {
    const auto refuse = [](const char* message) { GlobalMessage::Add(MiscMessageMgr::GetWithLoc(message)); };
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    if (gate && gate->GetLevel() <= 0) return refuse("alliance_donate_repair_gate_error");
    if (!owner.IsInAlliance()) return refuse("alliance_join_error");
    if (owner.CanTroopRequest()) return WinMgr::SendTroopRequest();
    if (owner.CanTroopRequestBump()) return WinMgr::RushTroopRequest();
    refuse("chat_request_troops_full");
}

}  // namespace

bool TownHallHelper::CanDonate() const {
    return ec.pm && ec.pm->IsInAlliance() && ec.pm->CanTroopRequestBump();
}

void TownHallHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.pm && ec.pm->IsInAlliance() && ChatMgr::IsChatConnected()) return list.push_back(MakeDonateIcon());
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    if (!gate || !gate->IsConstructed()) return;
    list.push_back(ActionIconData::Make("action_alliance", "alliance_action_icon"));
    list.back().action = [] { WinMgr::ShowAllianceManagerWin(); };
}

ActionIconData TownHallHelper::MakeDonateIcon() const {
    ActionIconData icon = ActionIconData::Make("action_donate", ec.pm->GetAllianceCrestSprite());
    const engine::Ref hall(&ec);
    icon.canDo = [hall] { return hall && hall->Get<TownHallHelper>()->CanDonate(); };
    icon.action = [hall] {
        if (hall && hall->pm) AskAllianceForTroops(*hall->pm);
    };
    if (const double timeLeft = ec.pm->GetTroopRequestTimeRemaining(); timeLeft > 0) {
        const auto [resource, amount] = Util::GetTroopRequestBumpCost(timeLeft);
        icon.costType = resource;
        icon.cost = static_cast<float>(amount);
    }
    return icon;
}

void TownHallHelper::SimTick() {
    if (!Main::IsAtPeacefulHome() || !ec.pm || !ec.pm->IsInAlliance() || !ec.pm->CanTroopRequest()) return;
    if (m_reminder.IsDue() && m_reminder.Advance(true))
        BubbleText::Fire(MiscMessageMgr::GetWithLoc("reminder_donate"), ec, Reminder::CYAN);
}

}  // namespace game
