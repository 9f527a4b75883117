#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/GlobalVarsTagLists.h"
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

// Buildings that an event has brought don't count.
bool HasOwnFactory(TagEnum factories, bool isUpgrading) {
    for (const engine::Ref<EntityController>& factory : TagQuery::All(factories))
        if (factory && !factory->IsEventBuilding() && factory->IsUpgrading() == isUpgrading) return true;
    return false;
}

}  // namespace

int64_t ClientModel::GetRetrainPopulation() const {
    int64_t population = 0;
    for (const auto& [troop, count] : m_retrainArmy) population += count * HousingOfRetrained(troop);
    return population;
}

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

bool ClientModel::CanRetrainTroops() const {
    for (const auto& [troop, count] : m_retrainArmy) {
        if (std::ranges::count(GlobalVars::factoryTroopTypes, troop) > 0 && !GetOilTroopFactory(troop)) return false;
        if (std::ranges::count(GlobalVars::airTroopTypes, troop) > 0 && HasOwnFactory(TagEnum::air_barracks, true))
            return false;
    }
    return HasOwnFactory(TagEnum::barracks, false);
}

EntityController* ClientModel::GetOilTroopFactory(TagEnum troop) {
    EntityController* found = nullptr;
    for (const engine::Ref<EntityController>& factory : TagQuery::All(TagEnum::oil_barracks)) {
        if (!factory || factory->IsUpgrading() || !factory->IsTroopAvailableHere(troop)) continue;
        found = factory.Get();
        if (found->GetTroopCapacity() > found->GetTroopCount()) break;
    }
    return found;
}

void ClientModel::AddToRetrainArmy(const TroopModel& donated) {
    const TagEnum troop = donated.troopType;
    const int64_t population = TroopMgr::GetTotalTroopPopulation(TagEnum::TROOPS) + GetRetrainPopulation();
    if (population + HousingOfRetrained(troop) <= TroopMgr::GetTroopCapacity(TagEnum::TROOPS) &&
        !Util::IsEventTroop(troop))
        ++m_retrainArmy.GetOrAdd(troop);
}

void ClientModel::TryToRemoveFromRetrainArmy(TagEnum troop) {
    const bool isAir = TroopConfig::IsAir(troop);
    const TagEnum capacity = isAir ? TagEnum::AIR_TROOPS : TagEnum::TROOPS;
    const int64_t population = QueuedIn(isAir ? TagEnum::air_factory : TagEnum::ground_factory,
                                        &EntityController::GetEnqueuedTroopPopulation) +
                               TroopMgr::GetTotalTroopPopulation(capacity) + GetRetrainPopulation();
    if (population <= TroopMgr::GetTroopCapacityNoWarning(capacity) || ForgetOne(m_retrainArmy, troop)) return;
    if (isAir)
        InvalidateRetrainAirArmy();
    else
        InvalidateRetrainGroundArmy();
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

void ClientModel::InvalidateRetrainAirArmy() {
    RemoveKeysIf(m_retrainArmy, [](TagEnum troop) { return TroopConfig::IsAir(troop); });
}

void ClientModel::InvalidateRetrainGroundArmy() {
    RemoveKeysIf(m_retrainArmy, [](TagEnum troop) { return !TroopConfig::IsAir(troop); });
}

}  // namespace game
