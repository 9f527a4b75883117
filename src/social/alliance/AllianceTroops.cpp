/*
 * Decides whether troops can be requested, and sends, rushes or refuses the request. The icon on a
 * building uses the same two functions, CanAsk to enable itself and Ask when tapped.
 */
#include "social/alliance/AllianceTroops.h"

#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilCosts.h"

namespace game {

bool AllianceTroops::CanAsk(const PlayerModel& player) {
    return player.IsInAlliance() && player.CanTroopRequestBump();
}

void AllianceTroops::Ask(const PlayerModel& player) {
    const auto refuse = [](const char* message) { GlobalMessage::Add(MiscMessageMgr::GetWithLoc(message)); };
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    // Having no gate at all is no obstacle; a gate at level 0 or below is. This comes first, so
    // its message wins over the one about joining an alliance.
    if (gate && gate->GetLevel() <= 0) return refuse("alliance_donate_repair_gate_error");
    if (!player.IsInAlliance()) return refuse("alliance_join_error");
    // The plain request is tried before the rushed one, so a player who can ask normally isn't led
    // to the rush.
    if (player.CanTroopRequest()) return WinMgr::SendTroopRequest();
    if (player.CanTroopRequestBump()) return WinMgr::RushTroopRequest();
    refuse("chat_request_troops_full");
}

ActionIconData AllianceTroops::MakeDonateIcon(EntityController& building) {
    ActionIconData icon = ActionIconData::Make("action_donate", building.pm->GetAllianceCrestSprite());
    const engine::Ref entity(&building);
    // The callbacks run after this function has returned, so they hold a Ref and check the
    // building and its player again each time. Here the player must already be set.
    icon.canDo = [entity] { return entity && entity->pm && CanAsk(*entity->pm); };
    icon.action = [entity] {
        if (entity && entity->pm) Ask(*entity->pm);
    };
    // The price is worked out once, from the time left when the icon is made. With no time left
    // the icon keeps its default cost.
    if (const double timeLeft = building.pm->GetTroopRequestTimeRemaining(); timeLeft > 0) {
        const auto [resource, amount] = Util::GetTroopRequestBumpCost(timeLeft);
        icon.costType = resource;
        icon.cost = static_cast<float>(amount);
    }
    return icon;
}

}  // namespace game
