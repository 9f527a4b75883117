/*
 * Fills in the rules of TrainingQueue for units: which kinds are on offer, what they cost, when
 * they have room and what goes into the save. Room is counted per cap stat for the whole army, and
 * generals are exempt from it. The base class drives the queue and calls back through CanDeliver,
 * OnBought and UpdateClock. A requeued general's time bonus lives beside the queue and is cleared
 * by the next ordinary order.
 */
#include "battle/training/TroopFactoryHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/training/UtilTraining.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

const TroopFactoryHelperConfig& TroopFactoryHelper::Config() const {
    return *ec.c->troopFactoryHelperConfig.Get();
}

void TroopFactoryHelper::Reset() {
    TrainingQueue::Reset();
    m_blessing = {};
    m_generalRequeueBonus = 0;
    m_requeue = false;
}

void TroopFactoryHelper::UpdateClock() {
    ScaleTrainingTime();
    HoldClockWhileBlocked();
}

void TroopFactoryHelper::UpdateProgressBar() {
    // A front unit that has no room gets no bar, since its time has stopped mattering until room
    // is free.
    const bool isTraining = !m_entries.empty() && CanDeliver(m_entries.front().kind);
    if (!isTraining || ec.HasTag(TagEnum::castle) || ec.IsUpgrading()) return HideProgressBar();
    // An overdue unit has a negative time, which counts as 0 here. With the added second the bar
    // gets at least 1: -3 gives 1, and 12 gives 13.
    ShowProgressBar(TagEnum::progress_bar_troop, std::max(RemainingTimeInQueue(), 0.0) + 1);
}

// --- the kinds that it offers

bool TroopFactoryHelper::IsAirstrip() const {
    return ec.HasTag(TagEnum::air_barracks);
}

bool TroopFactoryHelper::IsTroopUnlocked(TagEnum type) const {
    return ec.pm->IsTroopUnlocked(type);
}

int32_t TroopFactoryHelper::GetRequiredLevel(TagEnum type) const {
    return Util::GetTroopFactoryRequirement(ToText(type), ec);
}

bool TroopFactoryHelper::IsTroopAvailableHere(TagEnum type) const {
    return ec.GetLevel() >= GetRequiredLevel(type);
}

bool TroopFactoryHelper::IsTroopAvailable(TagEnum type) const {
    // Only oil barracks and airstrips also check their own level. There, an unlocked unit that
    // requires level 5 stays unavailable at level 3; elsewhere the player's unlock is enough.
    const bool dependsOnLevel = ec.HasTag(TagEnum::oil_barracks) || IsAirstrip();
    return IsTroopUnlocked(type) && (!dependsOnLevel || IsTroopAvailableHere(type));
}

Cost<TagEnum> TroopFactoryHelper::PriceOf(TagEnum kind) const {
    return {Util::GetTroopCostType(kind), Util::GetTroopCostAmount(kind)};
}

std::string TroopFactoryHelper::PictureOf(TagEnum kind) const {
    return Util::GetUnitSpriteName(kind, TroopConfig::GetUpgradeLevel(kind));
}

// --- room

int64_t TroopFactoryHelper::GetHoused() const {
    // The total goes by cap stat and not by building, so factories with the same cap stat see the
    // same free room.
    return TroopMgr::GetTotalTroopPopulation(CapStat());
}

int64_t TroopFactoryHelper::GetCapacity() const {
    return TroopMgr::GetTroopCapacityNoWarning(CapStat());
}

TagEnum TroopFactoryHelper::GetFactoryTag() const {
    return CapStat() == TagEnum::AIR_TROOPS ? TagEnum::air_factory : TagEnum::ground_factory;
}

bool TroopFactoryHelper::NeedsRoom(TagEnum kind) const {
    // Generals take no room, so CanDeliver lets them out even when the army is full.
    return TroopConfig::GetType(kind) != TagEnum::general;
}

bool TroopFactoryHelper::CanHoldTroop(TagEnum type) const {
    // An exact fit counts: with 95 of 100 housed, a unit of 5 fits and a unit of 6 doesn't. Units
    // still in the queue aren't part of this sum.
    return HousingOf(type) <= GetFreeRoom();
}

bool TroopFactoryHelper::CanDeliver(TagEnum kind) const {
    return !NeedsRoom(kind) || CanHoldTroop(kind);
}

// --- the queue

void TroopFactoryHelper::EnqueueTroopProduction(TagEnum troopType) {
    // The bonus belongs to a requeued general, so an ordinary order must not inherit it.
    m_generalRequeueBonus = 0;
    Enqueue(troopType);
}

void TroopFactoryHelper::RequeueGeneral(TagEnum troopType, int32_t healthPercent) {
    // The flag tells LoadObject that the bonus in memory takes precedence over the one in the
    // save.
    m_requeue = true;
    m_generalRequeueBonus = healthPercent;
    Enqueue(troopType);
}

void TroopFactoryHelper::OnBought(TagEnum kind) {
    m_generalRequeueBonus = 0;
    ec.pm->TryToRemoveFromRetrainArmy(kind);
}

int32_t TroopFactoryHelper::GetQueueCapacity() const {
    return ec.GetMaxStats().Get(Tag::FindByParts({"QUEUE"}));
}

std::vector<TroopBucket> TroopFactoryHelper::GetTroopBuckets() const {
    std::vector<TroopBucket> buckets;
    for (const auto& [kind, count] : m_entries) buckets.push_back({{kind, count}});
    return buckets;
}

bool TroopFactoryHelper::IsGeneralQueued() const {
    // Generals are the one type that needs no room, so NeedsRoom serves to recognise them.
    return std::ranges::any_of(m_entries, [this](const Entry& entry) { return !NeedsRoom(entry.kind); });
}

// --- saving

JsonValue TroopFactoryHelper::GetSaveObject() {
    // This has to run before the save is built, so that the timestamp written below is the one it
    // leaves behind.
    if (Main::IsAtPeacefulHome() && ec.InSimulation) HoldClockWhileBlocked();
    JsonValue save = JsonValue::MakeMap({{"m_troopBuckets", TroopBucket::GetSaveObject(GetTroopBuckets())},
                                         {"m_lastProcessedTimestamp", JsonValue(Clock()).ToText()},
                                         {"m_generalRequeueBonus", std::to_string(m_generalRequeueBonus)},
                                         {"m_trainingTimeBlessingAmount", m_blessing.percent},
                                         {"m_trainingTimeBlessingEnd", JsonValue(m_blessing.end).ToText()}});
    SavePaid(save);
    return save;
}

void TroopFactoryHelper::LoadObject(const JsonValue& save) {
    if (!save.IsMap()) return;
    std::vector<TroopBucket> buckets;
    TroopBucket::LoadObject(buckets, save["m_troopBuckets"]);
    m_entries.clear();
    // Kinds that fail validation are dropped here, before the paid amounts and the clock are
    // loaded for the queue that remains.
    for (const TroopBucket& bucket : buckets)
        if (TroopConfig::ValidateType(bucket.Type)) Append(bucket.Type, bucket.Count);
    LoadPaid(save);
    LoadClock(save);
    // The percentage is held to 0 to 100, so a saved 130 reads as 100. GetSaveObject writes no
    // m_scaleTrainingTime; a save that has it marks a blessing of unknown size.
    m_blessing = {std::clamp(save["m_trainingTimeBlessingAmount"].ToInt(), 0, 100),
                  save["m_trainingTimeBlessingEnd"].ToDouble(), save["m_scaleTrainingTime"].ToBool()};
    // After RequeueGeneral the bonus in memory stays, until Reset clears the flag.
    if (!m_requeue) m_generalRequeueBonus = std::clamp(save["m_generalRequeueBonus"].ToInt(), 0, 100);
}

// C++ wants a specialization declared before any use that would instantiate the general template,
// so keep this above REGISTER_HELPER.
template <>
inline constexpr bool TICKS_AT_HOME_ONLY<TroopFactoryHelper> = true;
REGISTER_HELPER(TroopFactoryHelper, TroopFactoryHelperConfig);

}  // namespace game
