/*
 * Handles payment, replay checks and display states for buildings with a paid charge. The
 * functions keep no state of their own; payment either completes at once or is handed to a
 * purchase popup that calls back.
 */
#include "world/boosts/UtilBuildingPowers.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "engine/Ref.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "presentation/display/Display.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {

bool Util::PayForBuildingPower(EntityController& building, std::string_view action, TagEnum resource, int32_t cost,
                               void (EntityController::*retry)()) {
    // With a price of 100 and 70 in stock, 30 are offered for purchase. An exact match leaves 0
    // missing and is paid at once.
    if (const int32_t missing = cost - building.OwnerTotal(resource); missing > 0) {
        const auto onBought = [self = engine::Ref(&building), retry] {
            if (self) (*self.*retry)();
        };
        WinMgr::ShowResourceBuyPopup(missing, resource, onBought,
                                     {"building", ToText(building.entityId), building.GetLevel()});
        return false;
    }
    Analytics::SpendEvent(
        Analytics::SpendOf(building, {.action = action, .category = "building", .currency = resource, .cost = cost}));
    // Needs a building with a player model; callers check that first, as DoBoost does.
    building.pm->SimSubtract(resource, cost);
    return true;
}

bool Util::IsReplayOfRealAttack() {
    return Main::IsInReplay() && !Main::IsInFriendlyChallengeReplay();
}

void Util::ShowSecondaryState(EntityController& building, const std::string& state) {
    if (building.IsUpgrading() || !building.display) return;
    // A state that the display lacks leads to removal, so that the previous one doesn't linger.
    if (!state.empty() && building.display->HasSecondaryState(state))
        building.display->ChangeSecondaryState(state);
    else
        building.display->RemoveCurrentState("secondary");
}

const char* Util::GetFillSuffix(float share) {
    // Tested from the top down: 0.8 is already full and 0.4 half, but exactly 0.1 still counts as
    // empty.
    return share >= 0.8f ? "_full" : share >= 0.4f ? "_half" : share > 0.1f ? "_low" : nullptr;
}

std::string Util::GetLevelStateName(const EntityController& building) {
    return NationConfig::GetStateName(building, "level_" + std::to_string(building.GetLevel()));
}

}  // namespace game
