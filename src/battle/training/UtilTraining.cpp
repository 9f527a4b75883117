/*
 * Answers training questions for the player as a whole, where a single factory would look at its
 * own building. Times start from the lasting stats, add the blessings of all boosts, and are cut
 * off at a minimum share. The functions that finish training share ForEachFinishableQueue, so the
 * price shown and the queues bought follow the same walk and the same limits on room. Dismissing
 * picks the place where a unit is kept, removes it there and then tells the windows.
 */
#include "battle/training/UtilTraining.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/army/TroopSpellContainerHelper.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/training/TrainingQueue.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/ArmySettings.h"
#include "engine/Math.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game::Util {
namespace {

// Percent, of one blessing.
int64_t GetTrainingBlessing(const EntityController& boost, TagEnum type) {
    // Air units take these three amounts and never the general one below. They are summed as they
    // are, while a negative general amount counts as 0.
    if (TroopConfig::IsAir(type))
        return int64_t{boost.GetBoostAmount(TagEnum::boost_air_unit_training_time)} +
               boost.GetBoostAmount(TagEnum::boost_airstrip_training_time_bonus) +
               boost.GetBoostAmount(TagEnum::boost_time_limited_air_training_time);
    if (!KindHasTag(type, TagEnum::barracks_troop) && !KindHasTag(type, TagEnum::oil_barracks_troop)) return 0;
    return std::max(boost.GetBoostAmount(TagEnum::boost_unit_training_time), 0);
}

// Adds up percentages that can overlap: the conditions are separate tests on the type, not
// alternatives. The sum may exceed 100, which GetBuildTime deals with.
int64_t GetTrainingDiscount(TagEnum type) {
    const auto total = [](TagEnum stat) { return int64_t{Main::pm()->GetTotalStat(stat)}; };
    const auto vip = [](TagEnum stat) { return engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(stat)); };
    int64_t percent = total(TagEnum::TRAINING_TIME_REDUCTION) + GetTrainingTimeBlessingAmount(type);
    if (TroopConfig::IsAir(type))
        percent += total(TagEnum::TECH_AIR_TRAINING_TIME_DISCOUNT) +
                   total(TagEnum::boost_airstrip_training_time_bonus) + vip(TagEnum::AIRSTRIP_TIME_REDUCTION);
    if (TroopConfig::IsFactoryUnit(type))
        percent += total(TagEnum::TECH_OIL_BARRACKS_TRAINING_TIME_DISCOUNT) + vip(TagEnum::FACTORY_TIME_REDUCTION);
    if (KindHasTag(type, TagEnum::barracks_troop)) percent += vip(TagEnum::BARRACK_TIME_REDUCTION);
    return percent;
}

// Calls `visit` with each queue that crowns can finish, and with the room that the queues before it have left.
template <class Visit>
void ForEachFinishableQueue(const Visit& visit) {
    // Room is shared per capacity, so `taken` starts again at 0 for each one. Ground and air
    // queues both sit in troop factories and are told apart by CapStat.
    for (const TagEnum capStat : {TagEnum::TROOPS, TagEnum::AIR_TROOPS, TagEnum::SPELLS}) {
        int64_t taken = 0;
        const TagEnum buildings = capStat == TagEnum::SPELLS ? TagEnum::spell_factory : TagEnum::troop_factory;
        for (const EntityController::Ref& building : TagQuery::All(buildings)) {
            TrainingQueue* queue = TrainingQueue::Of(building.Get());
            if (!queue || queue->GetEntries().empty() || queue->CapStat() != capStat || building->IsUpgrading())
                continue;
            // Earlier queues claim their room first: with 20 free and a first quote that houses
            // 15, the next queue is quoted for 5. Changing the order of the buildings can
            // therefore change what fits.
            const TrainingQueue::FinishQuote quote = queue->QuoteFinish(queue->GetFreeRoom() - taken);
            taken += quote.housing;
            visit(*queue, quote);
        }
    }
}

// Compares everything housed or queued with the capacity, while the quotes above cover only what
// fits. It asks just the first building with the tag.
bool DoQueuedTroopsFit(TagEnum factoryTag) {
    const TrainingQueue* queue = TrainingQueue::Of(TagQuery::First(factoryTag).Get());
    const TrainingQueue::Housing housing = queue ? queue->GetHousing() : TrainingQueue::Housing();
    return housing.Used() <= housing.capacity;
}

// Takes one unit from the first camp that has the kind, and updates only that camp. If no camp has
// it, nothing happens.
void DismissTroop(TagEnum kind) {
    for (const EntityController::Ref& camp : TagQuery::All(TagEnum::troop_camp)) {
        if (camp->GetTroopCount(kind) < 1) continue;
        camp->RemoveTroop(kind);
        return Main::UpdateEntity(*camp);
    }
}

}  // namespace

TagEnum GetTroopCostType(TagEnum type) {
    return TroopConfig::GetBuildCostType(type, TroopConfig::GetUpgradeLevel(type));
}

int32_t GetTroopCostAmount(TagEnum type) {
    const int32_t amount = TroopConfig::GetBuildCostAmount(type, TroopConfig::GetUpgradeLevel(type));
    if (!TroopConfig::IsSiege(type)) return amount;
    // Only siege units get this discount. At 25 percent, an amount of 1001 becomes 750.75 and is
    // cut to 750; at 100 percent or more the unit is free.
    const auto discount = static_cast<float>(Main::pm()->GetTotalStat(TagEnum::SIEGE_COST_DISCOUNT));
    return engine::RoundTowardZero(std::max(100 - discount, 0.0f) / 100 * static_cast<float>(amount));
}

int32_t GetTrainingTimeBlessingAmount(TagEnum type) {
    int64_t percent = 0;
    for (const EntityController::Ref& boost : TagQuery::All(TagEnum::boost))
        percent += GetTrainingBlessing(*boost, type);
    // Summed in 64 bits and clamped, so that many large boosts can't wrap around in the narrower
    // result.
    return static_cast<int32_t>(std::clamp<int64_t>(percent, INT32_MIN, INT32_MAX));
}

double GetBuildTime(TagEnum type, int troopLevel) {
    const int32_t level = troopLevel == -1 ? TroopConfig::GetUpgradeLevel(type) : troopLevel;
    // A total discount of 40 leaves 60 percent, so 300 seconds become 180, as long as the minimum
    // share is not higher.
    const int64_t percent =
        std::max<int64_t>(GlobalVars::MIN_TRAINING_TIME_BONUS_PERCENT, 100 - GetTrainingDiscount(type));
    return TroopConfig::GetBuildTime(type, level) * static_cast<double>(percent) / 100;
}

int32_t GetOwnedCount(TagEnum kind) {
    return IsSpell(kind) ? Main::pm()->GetSpellCount(kind) : TroopMgr::GetUpdatedTroopCount(kind);
}

// Buildings without a queue add nothing. Those being upgraded are counted here, unlike in the
// functions that finish training.
int32_t GetQueuedCount(TagEnum kind) {
    int32_t sum = 0;
    for (const auto& building : TagQuery::All(IsSpell(kind) ? TagEnum::spell_factory : TagEnum::troop_factory))
        if (const TrainingQueue* queue = TrainingQueue::Of(building.Get())) sum += queue->CountOf(kind);
    return sum;
}

// --- all queues at once

int32_t GetFinishAllTrainingCost() {
    int32_t crowns = 0;
    ForEachFinishableQueue([&crowns](TrainingQueue&, const auto& quote) { crowns += quote.crowns; });
    return crowns;
}

// A price alone isn't enough: when only part of a queue fits, GetFinishAllTrainingCost may be
// above 0 while this returns false. FinishAllTraining checks just the crowns, so ask here first if
// everything has to fit.
bool CanFinishTraining() {
    return GetFinishAllTrainingCost() >= 1 && DoQueuedTroopsFit(TagEnum::ground_factory) &&
           DoQueuedTroopsFit(TagEnum::air_factory);
}

bool FinishAllTraining(std::string_view classification) {
    if (Main::pm()->GetTotalStat(TagEnum::GEMS) < GetFinishAllTrainingCost()) return false;
    // The queues are collected before any is bought, so that none changes while the walk is still
    // working out the room for later ones.
    std::vector<TrainingQueue*> queues;
    ForEachFinishableQueue([&queues](TrainingQueue& queue, const auto&) { queues.push_back(&queue); });
    for (TrainingQueue* queue : queues) queue->DoBuyThrough(classification);
    return true;
}

// --- dismissing

void DismissOne(TagEnum kind) {
    // This test comes first, because a stronghold tactic that also passes IsSpell would otherwise
    // be taken from the player's own tactics. If there is no stronghold, nothing is removed.
    if (IsStrongholdSpell(kind) || IsStrongholdAirMerc(kind)) {
        if (const EntityController::Ref stronghold = TagQuery::First(TagEnum::stronghold))
            stronghold->Get<TroopSpellContainerHelper>()->DeactivateTroopSpell(kind);
    } else if (IsSpell(kind)) {
        Main::pm()->RemoveSpell(kind);
        Main::SavePlayerModel();
    } else {
        DismissTroop(kind);
    }
    WinMgr::OnArmyChanged();
}

// Empties every living mercenary camp and tells the windows once, after the last of them.
void DismissMercenaries() {
    for (const EntityController::Ref& camp : TagQuery::AllAlive(TagEnum::mercenary_camp)) {
        camp->RemoveAllTroops();
        Main::UpdateEntity(*camp);
    }
    WinMgr::OnArmyChanged();
}

}  // namespace game::Util
