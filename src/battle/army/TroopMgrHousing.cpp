/*
 * Compares the room that housed troops take with the capacity, for ground and air apart, and picks
 * the mercenaries out of the gathered army. Population and capacity are worked out anew on each
 * call. The mercenary methods differ in their source: GetActiveMercenaries and
 * GetTotalMercenaryPopulation gather the army first, while GetMercenaries and SpendMercs take the
 * entries as they stand.
 */
#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/training/TroopBucket.h"
#include "config/settings/ChecksSettings.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/TagQuery.h"

// The room in the camps, and the mercenaries, who have their own.
namespace game {

int32_t TroopMgr::GetTotalTroopPopulation(TagEnum capStat) {
    // Whatever isn't TROOPS is looked up in the air camps.
    const TagEnum camps = capStat == TagEnum::TROOPS ? TagEnum::troop_camp_ground : TagEnum::troop_camp_air;
    int32_t sum = 0;
    for (const EntityController::Ref& camp : TagQuery::All(camps))
        sum += AskFirst<TroopContainerHelper>(*camp, 0, [](auto& housed) { return housed.GetTroopPopulation(); });
    return sum;
}

int32_t TroopMgr::GetTroopCapacityNoWarning(TagEnum capStat) {
    const PlayerModel& pm = *Main::pm();
    const int32_t room = pm.GetTotalMaxStat(capStat), bonus = pm.GetTotalStat(TagEnum::BONUS_TROOP_PERCENT);
    if (capStat == TagEnum::AIR_TROOPS || bonus < 1) return room;
    // A maximum of 50 with a bonus of 5 percent gives 52.5, which is cut to 52. Air capacity skips
    // the bonus.
    return engine::RoundTowardZero((static_cast<float>(bonus) + 100) / 100 * static_cast<float>(room));
}

int32_t TroopMgr::GetTroopCapacity(TagEnum capStat) {
    const int32_t capacity = GetTroopCapacityNoWarning(capStat);
    if (capacity <= 0 && GlobalVars::TroopPersistenceError)
        DBG::Log("TROOP CAPACITY IS " + std::to_string(capacity), DBG::WARN);
    return capacity;
}

bool TroopMgr::IsAtTroopCapacity(TagEnum capStat) {
    // Equal counts as full, so a capacity of 0 is reached even by empty camps.
    return GetTotalTroopPopulation(capStat) >= GetTroopCapacity(capStat);
}

bool TroopMgr::IsAtTroopCapacityNoWarning(TagEnum capStat) {
    return GetTotalTroopPopulation(capStat) >= GetTroopCapacityNoWarning(capStat);
}

bool TroopMgr::HasRoomFor(const TroopBucket& troopBucket, TagEnum capStat) {
    // With 195 housed and a capacity of 200, a bucket of 5 fits and one of 6 doesn't. The sum is
    // made in 64 bits so that it can't overflow. A general is let in whatever the room.
    return GetTroopCapacity(capStat) >= int64_t{GetTotalTroopPopulation(capStat)} + troopBucket.Population() ||
           TroopConfig::GetType(troopBucket.Type) == TagEnum::general;
}

std::vector<TroopModel> TroopMgr::GetMercenaries() {
    std::vector<TroopModel> mercenaries;
    for (const TroopModel& entry : m_troopModels)
        if (TroopConfig::IsMercenary(entry.troopType)) mercenaries.push_back(entry);
    return mercenaries;
}

TroopMgr::Counts TroopMgr::GetActiveMercenaries() {
    GatherTroops();
    Counts mercenaries;
    for (const auto& [kind, count] : m_troops)
        if (count > 0 && TroopConfig::IsMercenary(kind)) mercenaries.Add(kind, count);
    return mercenaries;
}

int32_t TroopMgr::GetTotalMercenaryPopulation() {
    GatherTroops();
    int32_t sum = 0;
    for (const auto& [kind, count] : m_troops)
        if (count > 0) sum += count * TroopConfig::GetMercenaryCost(kind, TroopConfig::GetUpgradeLevel(kind));
    for (const EntityController::Ref& camp : TagQuery::All(TagEnum::mercenary_camp))
        sum += AskFirst<TradeHelper>(*camp, 0, [](auto& trade) { return trade.GetQueuedMercenaryCount(); });
    return sum;
}

void TroopMgr::SpendMercs() {
    // Gathering here would undo the work, since Enlist sets the spent count back to 0. Enlist is
    // also what gives a listed kind its entry in m_spentTroops.
    for (const TroopModel& entry : GetMercenaries()) m_spentTroops.At(entry.troopType) += entry.numTroops;
}

TroopModel* TroopMgr::RequestMercenary(TagEnum merc) {
    return TakeOne(merc);
}

}  // namespace game
