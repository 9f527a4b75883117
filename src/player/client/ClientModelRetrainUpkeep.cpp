/*
 * Keeps the remembered losses within the room that is left as the city's army changes. The
 * Validate methods drop kinds that can no longer be made, and for tactics also those that no
 * longer fit. The TryToRemove methods answer the arrival of a new troop or tactic: they work out
 * the free room from the capacity less what is held and queued, and MakeRoomFor does the
 * forgetting. AddToRetrainArmy goes the other way and remembers one more troop if it fits.
 */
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

// The getter is passed as a member pointer, so one loop serves queued troops and queued tactics.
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
    // The last one takes its key along, so no kind stays behind with a count of 0.
    if (*count > 1)
        --*count;
    else
        remembered.Remove(kind);
    return true;
}

// Aircraft have their own room.
auto HousingIn(bool isAir) {
    // A kind from the other room yields 0, so MakeRoomFor neither sums it nor picks it to be
    // forgotten.
    return [isAir](TagEnum troop) { return TroopConfig::IsAir(troop) == isAir ? HousingOfRetrained(troop) : 0; };
}

// The silo's missile takes no room.
int64_t HousingOfTactic(TagEnum tactic) {
    const SpellConfig* config = tactic == TagEnum::offensive_missile ? nullptr : SpellConfig::Get(tactic);
    return config ? config->popValue : 0;
}

template <class Housing>
int64_t HousingOfAll(const TagCounts& remembered, const Housing& housingOf) {
    int64_t sum = 0;
    for (const auto& [kind, count] : remembered) sum += count * housingOf(kind);
    return sum;
}

// A new one replaces a lost one of its kind. If there is none, as many as no longer fit are forgotten, from the end of
// the list.
template <class Housing>
void MakeRoomFor(TagEnum newcomer, TagCounts& remembered, int64_t room, const Housing& housingOf) {
    // A negative room is treated as 0, which the sum reaches once no kind with housing is left.
    // Against a negative number it could never fit, and the loop below wouldn't end.
    const auto fits = [&] { return HousingOfAll(remembered, housingOf) <= std::max<int64_t>(0, room); };
    // Forgetting one of the newcomer's own kind ends the call, even if the rest is still too
    // large.
    if (fits() || ForgetOne(remembered, newcomer)) return;
    while (!fits()) {
        TagEnum last{};
        // Kinds without housing are passed over, since forgetting them frees nothing. With room 5,
        // two A of housing 3 and then one B of 4 make 10: B goes first, leaving 6, then one A,
        // leaving 3.
        for (const auto& [kind, count] : remembered)
            if (housingOf(kind) > 0) last = kind;
        ForgetOne(remembered, last);
    }
}

}  // namespace

void ClientModel::ValidateRetrainArmy() {
    RemoveKeysIf(m_retrainArmy, [this](TagEnum troop) { return !IsTroopUnlocked(troop); });
}

void ClientModel::ValidateRetrainSpells() {
    const auto factory = TagQuery::First(TagEnum::spell_factory);
    int64_t room = GetSpellCap() - GetTotalSpellCount() - (factory ? factory->GetEnqueuedSpellCount() : 0);
    // The answer for a kind depends on the room used by those kept before it, so each key must be
    // asked about once. A kind stays or goes as a whole: with room 5, three tactics of 2 need 6
    // and are dropped, and the 5 remain for the next kind. Without a factory only the missile
    // stays.
    RemoveKeysIf(m_retrainSpells, [&](TagEnum tactic) {
        const bool isMissile = tactic == TagEnum::offensive_missile;  // the silo's: needs neither factory nor room
        if (!isMissile && !(factory && factory->IsSpellUnlocked(tactic))) return true;
        const SpellConfig* config = SpellConfig::Get(tactic);
        // A tactic without a config is kept and takes no room.
        if (!config) return false;
        const int64_t need = isMissile ? 0 : int64_t{m_retrainSpells.At(tactic)} * config->popValue;
        if (need > room) return true;
        room -= need;
        return false;
    });
}

// Only reports whether the mercenaries fit under the cap; nothing is forgotten here.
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
    // Troops remembered earlier count as if they were present, so that the whole list could still
    // be trained. With 40 held, 8 remembered and a capacity of 50, a troop of housing 2 is added
    // and one of 3 isn't.
    const int64_t population =
        TroopMgr::GetTotalTroopPopulation(capacity) + HousingOfAll(m_retrainArmy, HousingIn(isAir));
    if (population + HousingOfRetrained(troop) <= TroopMgr::GetTroopCapacity(capacity) && !Util::IsEventTroop(troop))
        ++m_retrainArmy.GetOrAdd(troop);
}

void ClientModel::TryToRemoveFromRetrainArmy(TagEnum troop) {
    const bool isAir = TroopConfig::IsAir(troop);
    const TagEnum capacity = isAir ? TagEnum::AIR_TROOPS : TagEnum::TROOPS;
    // Queued troops count as taken, because they will need their room once they are trained.
    const int64_t taken =
        TroopMgr::GetTotalTroopPopulation(capacity) +
        QueuedIn(isAir ? TagEnum::air_factory : TagEnum::ground_factory, &EntityController::GetEnqueuedTroopPopulation);
    MakeRoomFor(troop, m_retrainArmy, TroopMgr::GetTroopCapacityNoWarning(capacity) - taken, HousingIn(isAir));
}

void ClientModel::TryToRemoveFromRetrainSpells(TagEnum tactic) {
    const int64_t taken =
        QueuedIn(TagEnum::spell_factory, &EntityController::GetEnqueuedSpellCount) + GetTotalSpellCount();
    MakeRoomFor(tactic, m_retrainSpells, GetSpellCap() - taken, HousingOfTactic);
}

void ClientModel::TryToRemoveFromRetrainGenerals(TagEnum general, bool invalidateOnAbsence) {
    // Each entry equal to the general is erased. If there was none, the flag decides whether the
    // whole list is given up as outdated.
    if (std::erase(m_retrainGenerals, general) == 0 && invalidateOnAbsence) InvalidateRetrainGenerals();
}

// Takes the order from the argument and keeps only generals that are remembered too: A, B, C
// reordered by C, X, A becomes C, A. Event troops are left out. With fewer than two entries on
// either side the list stays as it is.
void ClientModel::ReorderTrainGenerals(const std::vector<TagEnum>& generals) {
    if (m_retrainGenerals.size() < 2 || generals.size() < 2) return;
    std::vector<TagEnum> ordered = generals;
    std::erase_if(ordered, [this](TagEnum general) {
        return std::ranges::count(m_retrainGenerals, general) == 0 || Util::IsEventTroop(general);
    });
    m_retrainGenerals = std::move(ordered);
}

}  // namespace game
