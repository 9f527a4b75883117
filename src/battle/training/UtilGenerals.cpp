/*
 * Prices generals and moves them between resting, the castle and the defence posts. Each action
 * changes the building first and ends in SaveGeneralsOf, which stores the result and tells the
 * windows. BuyGeneral takes its price from GetGeneralTrainCost, makes room and then queues the
 * general in the castle's factory, while AddOnDefense activates one at a post at once and without
 * payment. Cooldowns are read from the castle alone, so the functions about them start with
 * GetHomeCastle and must cope with null.
 */
#include "battle/training/UtilGenerals.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/defences/GeneralDefenderHelper.h"
#include "battle/training/TroopFactoryHelper.h"
#include "battle/training/UtilTraining.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVars.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/BuyoutCalculator.h"

namespace game::Util {
namespace {

// Call it after the last change to the building, since both the save and the windows should see
// the final state.
void SaveGeneralsOf(EntityController& building) {
    Main::UpdateEntity(building);
    Main::SavePlayerState();
    WinMgr::OnArmyChanged();
}

// Removes at most one general, the first in the list, and does nothing while there is space. The
// list is a local copy, so its front stays valid during the removal. An empty building is left
// alone even if the capacity is 0.
void MakeRoomForGeneral(EntityController& building, int32_t capacity) {
    const std::vector<TagEnum> active = building.GetActiveGenerals();
    if (!active.empty() && std::ssize(active) >= capacity) building.RemoveTroop(active.front());
}

}  // namespace

EntityController* GetHomeCastle() {
    for (const EntityController::Ref& castle : TagQuery::All(TagEnum::castle))
        if (!castle->IsEventBuilding()) return castle.Get();
    return nullptr;
}

bool IsGeneralActiveAt(const EntityController& building, TagEnum general) {
    return std::ranges::count(building.GetActiveGenerals(), general) > 0;
}

// Returns the first post where the general is active, or null when none has it.
EntityController* GetGeneralPost(TagEnum general) {
    for (const EntityController::Ref& post : TagQuery::All(TagEnum::general_defender))
        if (IsGeneralActiveAt(*post, general)) return post.Get();
    return nullptr;
}

// --- prices

Cost<TagEnum> GetGeneralCost(TagEnum general, int32_t place) {
    // Free places carry no resource either, so callers should test the amount before they use the
    // type.
    if (place < 2) return {TagEnum::NULL_TAG, 0};
    const TagEnum resource = GetTroopCostType(general);
    // Only prices in oil are discounted; for other resources the full listed amount stands.
    const int32_t discount =
        resource == TagEnum::OIL ? Main::pm()->GetTotalStat(TagEnum::TECH_GENERAL_OIL_TRAIN_DISCOUNT) : 0;
    // With 1500 listed and a 10 percent discount, the second place costs 1350. Later places
    // multiply that rounded value and drop the fraction, so a multiplier of 1.5 would give 2025. A
    // discount above 100 percent makes the price 0, not negative.
    const auto listed = TroopConfig::GetBuildCostAmount(general, TroopConfig::GetUpgradeLevel(general));
    const float base =
        std::nearbyint(static_cast<float>(std::max(100 - discount, 0)) / 100 * static_cast<float>(listed));
    return {resource, engine::RoundTowardZero(place == 2 ? base : base * GlobalVars::thirdGeneralCostMultiplier)};
}

// In a full castle the newcomer takes over a place instead of opening one, so the place is capped.
// With 3 of 3 active it pays for the third place, and with 1 of 1 active it pays nothing.
Cost<TagEnum> GetGeneralTrainCost(const EntityController& castle, TagEnum general) {
    const auto active = static_cast<int32_t>(castle.GetActiveGenerals().size());
    return GetGeneralCost(general, std::min(active + 1, castle.pm->GetTotalMaxStat(TagEnum::GENERALS)));
}

// Gives 0 when there is no castle or the cooldown has run out.
double GetGeneralBuildTime(TagEnum general) {
    const EntityController* castle = GetHomeCastle();
    return castle ? std::max(castle->GetGeneralCooldownRemainingTime(general), 0.0) : 0;
}

int32_t GetGeneralBuyoutCost(TagEnum general) {
    const int32_t crowns = BuyoutCalculator::ConvertTimeToGems(GetGeneralBuildTime(general), true);
    // The division drops the remainder, but a cooldown worth at least one crown never becomes
    // free: with a divisor of 4, 30 crowns become 7 and 3 crowns become 1.
    return crowns < 1 ? 0 : std::max(1, crowns / GlobalVars::GeneralCooldownCostDivisor());
}

// --- actions

void BuyGeneral(EntityController& castle, TagEnum general) {
    PlayerModel& player = *castle.pm;
    // A free general skips both the payment and the event. The event comes before the subtraction,
    // so that it reports the wallet as it was before paying.
    if (const auto [resource, amount] = GetGeneralTrainCost(castle, general); amount > 0) {
        Analytics::SpendEvent({.action = "buy",
                               .category = "troops",
                               .currency = resource,
                               .cost = amount,
                               .objectName = ToText(general),
                               .objectLevel = TroopConfig::GetUpgradeLevel(general),
                               .wallet_size = player.GetTotalStat(resource),
                               .cap = player.GetTotalMaxStat(resource)});
        player.SimSubtract(resource, amount);
    }
    MakeRoomForGeneral(castle, player.GetTotalMaxStat(TagEnum::GENERALS));
    castle.Get<TroopFactoryHelper>()->EnqueueTroopProduction(general);
    player.TryToRemoveFromRetrainGenerals(general, true);
    SaveGeneralsOf(castle);
    RailsMgr::OnPurchase(general, 1);
}

void DeactivateGenerals(EntityController& castle) {
    // Without active generals nothing is touched or saved. Otherwise the garrison is filled only
    // after the castle has been emptied.
    if (castle.GetActiveGenerals().empty()) return;
    castle.RemoveAllTroops();
    castle.DeactivateGeneral();
    castle.FillGarrisonWithDefenders();
    SaveGeneralsOf(castle);
}

bool FinishCooldown(TagEnum general) {
    EntityController* castle = GetHomeCastle();
    // True also means that there was nothing to finish, so callers can't take it as proof of a
    // payment.
    if (!castle || !castle->IsGeneralOnCooldown(general)) return true;
    // Price and wallet are read once, so the check, the event and the payment agree. A price of 0
    // passes the check and still ends the cooldown.
    const int32_t price = GetGeneralBuyoutCost(general), wallet = castle->pm->GetTotalStat(TagEnum::GEMS);
    if (wallet < price) return false;
    Analytics::SpendEvent({.action = "finish",
                           .category = "general_cooldown",
                           .currency = TagEnum::GEMS,
                           .cost = price,
                           .objectName = ToText(general),
                           .objectLevel = 1,
                           .wallet_size = wallet});
    castle->pm->SimSubtract(TagEnum::GEMS, price);
    castle->FinishGeneralCooldown(general);
    SaveGeneralsOf(*castle);
    return true;
}

void AddOnDefense(EntityController& post, TagEnum general) {
    // The limit comes from the post's own configuration, not from the player's stat that limits
    // the castle.
    MakeRoomForGeneral(post, post.Get<GeneralDefenderHelper>()->Config().maxGenerals);
    post.SetActiveGeneral(general);
    post.pm->TryToRemoveFromRetrainGenerals(general);
    SaveGeneralsOf(post);
}

void DeactivateOnDefense(EntityController& post, TagEnum general) {
    post.RemoveTroop(general);
    SaveGeneralsOf(post);
}

}  // namespace game::Util
