/*
 * Reports what loot an entity holds and moves stolen loot from it to the thief. Resource thefts
 * pass through GiveToThief, which shows the loss, credits the thief and returns a whole amount;
 * the caller then takes that same amount from the store, so both sides agree. Trade goods go one
 * unit at a time and bypass that step.
 */
#include "player/PlayerModel.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/HelperCalls.h"
#include "world/entity/HelperForwards.h"
#include "world/grid/UtilWorldQueries.h"

// The loot that an entity offers to attackers.
namespace game {

int EntityController::GetAvailableBattleResources(TagEnum type) const {
    // A caravan carries what its generator made.
    if (const EntityHelper* generator = Find(HelperKind::HarvestHelper)) {
        // A generator without a caravan answers for itself; entities without a generator ask the
        // helpers listed for loot.
        const EntityHelper* caravan = Find(HelperKind::CaravanHelper);
        return (caravan ? caravan : generator)->GetAvailableBattleResources(type);
    }
    return Ask(*this, HelperAnswers::LOOT, &EntityHelper::GetAvailableBattleResources, type);
}

int EntityController::GetInitialBattleResourcesAvailable(TagEnum type) const {
    return Ask(*this, HelperAnswers::INITIAL_LOOT, &EntityHelper::GetInitialBattleResourcesAvailable, type);
}

// Answers what the thief took.
int EntityController::GiveToThief(TagEnum type, float delta, PlayerModel* thief, bool isStorage) {
    // The effect gets the exact delta, while the books use whole units: 2.9 counts as 2. A null
    // thief is allowed, and the amount is still returned so that the store can be reduced.
    PlayResourceStolen(type, delta);
    const int amount = engine::RoundTowardZero(delta);
    if (thief) thief->OnResourceLooted(type, amount, isStorage);
    return amount;
}

void EntityController::StealResource(TagEnum type, float delta, PlayerModel* thief) {
    // Tested first, so that hidden oil causes no effect, no credit and no loss.
    if (type == TagEnum::OIL && !Util::ShouldShowOil(true)) return;
    const int amount = GiveToThief(type, delta, thief, IsResourceContainer());
    if (EntityHelper* store = FirstOf(HelperAnswers::STEAL)) store->StealResource(type, amount);
}

void EntityController::StealRoadResource(TagEnum type, float delta, PlayerModel* thief) {
    const int amount = GiveToThief(type, delta, thief, false);
    TellEach<RoadLootHelper>(*this, [type, amount](auto& roads) { roads.StealResource(type, amount); });
}

void EntityController::StealTradeGood(TagEnum type, PlayerModel* thief) {
    TellEach<TradeGoodContainerHelper>(*this, [&](auto& goods) {
        AddBubbleText(UIMarkup::GetResourceTextIcon(type));
        goods.StealTradeGood(type);
        if (thief) thief->OnResourceLooted(type, 1, false);
    });
}

}  // namespace game
