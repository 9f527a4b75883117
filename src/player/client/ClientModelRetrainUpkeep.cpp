#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "core/collections/RemoveKeysIf.h"
#include "player/client/ClientModel.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"

// The lost army is remembered only as far as the city can still take it.
namespace game {

namespace {

int64_t HousingOfRetrained(TagEnum troop) {
    return TroopConfig::GetQueueCost(troop, TroopConfig::GetUpgradeLevel(troop));
}

int64_t QueuedIn(TagEnum factories, int (EntityController::*queued)() const) {
    int64_t sum = 0;
    for (const engine::Ref<EntityController>& factory : TagQuery::All(factories))
        if (factory) sum += ((*factory).*queued)();
    return sum;
}

// False when there is none of the kind.
bool ForgetOne(TagCounts& remembered, TagEnum kind) {
    int32_t* count = remembered.Find(kind);
    if (!count) return false;
    if (*count > 1)
        --*count;
    else
        remembered.Remove(kind);
    return true;
}

// Aircraft have their own room.
int64_t HousingOfAll(const TagCounts& remembered, bool isAir) {
    int64_t housing = 0;
    for (const auto& [troop, count] : remembered)
        if (TroopConfig::IsAir(troop) == isAir) housing += count * HousingOfRetrained(troop);
    return housing;
}

}  // namespace

void ClientModel::ValidateRetrainArmy() {
    RemoveKeysIf(m_retrainArmy, [this](TagEnum troop) { return !IsTroopUnlocked(troop); });
}

void ClientModel::ValidateRetrainSpells() {
    const auto factory = TagQuery::First(TagEnum::spell_factory);
    int64_t room = GetSpellCap() - GetTotalSpellCount() - (factory ? factory->GetEnqueuedSpellCount() : 0);
    RemoveKeysIf(m_retrainSpells, [&](TagEnum tactic) {
        const bool isMissile = tactic == TagEnum::offensive_missile;  // the silo's: needs neither factory nor room
        if (!isMissile && !(factory && factory->IsSpellUnlocked(tactic))) return true;
        const SpellConfig* config = SpellConfig::Get(tactic);
        if (!config) return false;
        const int64_t need = isMissile ? 0 : int64_t{m_retrainSpells.At(tactic)} * config->popValue;
        if (need > room) return true;
        room -= need;
        return false;
    });
}

bool ClientModel::CheckRetrainMercArmySize() const {
    int64_t size = 0;
    for (const auto& [troop, count] : m_retrainMercenaries)
        size += int64_t{count} * TroopConfig::GetMercenaryCost(troop, 1);
    return size <= GetMercenaryCap();
}

void ClientModel::AddToRetrainArmy(const TroopModel& donated) {
    const TagEnum troop = donated.troopType;
    const bool isAir = TroopConfig::IsAir(troop);
    const TagEnum capacity = isAir ? TagEnum::AIR_TROOPS : TagEnum::TROOPS;
    const int64_t population = TroopMgr::GetTotalTroopPopulation(capacity) + HousingOfAll(m_retrainArmy, isAir);
    if (population + HousingOfRetrained(troop) <= TroopMgr::GetTroopCapacity(capacity) && !Util::IsEventTroop(troop))
        ++m_retrainArmy.GetOrAdd(troop);
}

// It replaces a lost one of its kind. If there is none, as many as no longer fit are forgotten, from the end of the
// list.
void ClientModel::TryToRemoveFromRetrainArmy(TagEnum troop) {
    const bool isAir = TroopConfig::IsAir(troop);
    const TagEnum capacity = isAir ? TagEnum::AIR_TROOPS : TagEnum::TROOPS;
    const int64_t taken =
        TroopMgr::GetTotalTroopPopulation(capacity) +
        QueuedIn(isAir ? TagEnum::air_factory : TagEnum::ground_factory, &EntityController::GetEnqueuedTroopPopulation);
    const int64_t room = std::max<int64_t>(0, TroopMgr::GetTroopCapacityNoWarning(capacity) - taken);
    if (HousingOfAll(m_retrainArmy, isAir) <= room || ForgetOne(m_retrainArmy, troop)) return;
    while (HousingOfAll(m_retrainArmy, isAir) > room) {
        TagEnum last{};
        for (const auto& [remembered, count] : m_retrainArmy)
            if (TroopConfig::IsAir(remembered) == isAir && HousingOfRetrained(remembered) > 0) last = remembered;
        ForgetOne(m_retrainArmy, last);
    }
}

void ClientModel::TryToRemoveFromRetrainSpells(TagEnum tactic) {
    int64_t housing = QueuedIn(TagEnum::spell_factory, &EntityController::GetEnqueuedSpellCount) + GetTotalSpellCount();
    for (const auto& [remembered, count] : m_retrainSpells)
        if (const SpellConfig* config = SpellConfig::Get(remembered)) housing += int64_t{count} * config->popValue;
    if (housing >= GetSpellCap() && !ForgetOne(m_retrainSpells, tactic)) InvalidateRetrainSpells();
}

void ClientModel::TryToRemoveFromRetrainGenerals(TagEnum general, bool invalidateOnAbsence) {
    if (std::erase(m_retrainGenerals, general) == 0 && invalidateOnAbsence) InvalidateRetrainGenerals();
}

void ClientModel::ReorderTrainGenerals(const std::vector<TagEnum>& generals) {
    if (m_retrainGenerals.size() < 2 || generals.size() < 2) return;
    std::vector<TagEnum> ordered = generals;
    std::erase_if(ordered, [this](TagEnum general) {
        return std::ranges::count(m_retrainGenerals, general) == 0 || Util::IsEventTroop(general);
    });
    m_retrainGenerals = std::move(ordered);
}

}  // namespace game
