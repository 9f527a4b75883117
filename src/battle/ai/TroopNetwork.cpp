/*
 * Keeps the mutual bonuses of paired unit kinds in step with who is on the field. TroopNetworks
 * offers each arriving unit to the existing networks and founds a new one when none accepts it and
 * it names a partner kind. Joining pushes the unit's effects to the receivers as positive amounts,
 * and leaving pushes the same amounts negated. A network ends when its founder's group has no live
 * reference left.
 */
#include "battle/ai/TroopNetwork.h"

#include <algorithm>

#include "battle/combat/TroopHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

// The founder is listed here and again by the population that follows, so it receives every stack twice.
TroopNetwork::TroopNetwork(EntityController& owner)
    : mTargetTagGroupA(owner.entityId),
      mTargetTagGroupB(owner.Get<TroopHelper>()->GetTroopNetworkTargetTagGroupOther()),
      mPlayerId(owner.GetOwnerPlayerId()),
      mEntitiesGroupA{&owner} {}

// Both sides are searched because TryAddToGroup filters by owner anyway. Units join one by one, so
// each hands its effects to those that joined before it.
void TroopNetwork::TryPopulateWithPossiblePreExistingMembers() {
    // A kind need not be one of the tags that the index lists, but every fighting unit is listed under its side.
    for (const TagEnum kind : {mTargetTagGroupA, mTargetTagGroupB})
        for (const TagEnum side : {TagEnum::player_troop, TagEnum::defender})
            for (const EntityController::Ref& unit : TagQuery::AllAlive(side))
                if (unit->entityId == kind) TryAddToGroup(*unit);
}

TroopNetwork::Group* TroopNetwork::GroupOfKind(TagEnum kind) {
    // If both kinds are the same, group A takes every unit and group B stays empty.
    return kind == mTargetTagGroupA ? &mEntitiesGroupA : kind == mTargetTagGroupB ? &mEntitiesGroupB : nullptr;
}

bool TroopNetwork::TryAddToGroup(EntityController& entity) {
    Group* group = GroupOfKind(entity.entityId);
    if (!group || !entity.IsTroop() || entity.GetOwnerPlayerId() != mPlayerId) return false;
    // The newcomer is listed before its effects are spread, so it also receives those that target
    // its own kind.
    group->emplace_back(&entity);
    AffectGroupStacking(entity, true);
    return true;
}

bool TroopNetwork::CheckRemoveFromGroup(EntityController& entity) {
    Group* group = GroupOfKind(entity.entityId);
    // std::erase removes every entry of the unit, so the founder's two go together. With the unit
    // unlisted, the withdrawal below changes the stacks of the remaining members but not its own.
    if (!group || std::erase(*group, &entity) == 0) return false;
    AffectGroupStacking(entity, false);
    return std::ranges::none_of(mEntitiesGroupA, [](const auto& member) { return static_cast<bool>(member); });
}

void TroopNetwork::AffectGroupStacking(const EntityController& source, bool isAdding) {
    for (const TroopNetworkAffectInfo& effect : source.Get<TroopHelper>()->GetTroopNetworkEffectAmmounts()) {
        const Group* receivers = GroupOfKind(effect.targetTagGroup);
        if (!receivers) continue;
        // An effect of 5 adds 5 to each receiver on joining and -5 on leaving, so the source must
        // report the same amounts both times.
        const float amount = isAdding ? effect.amount : -effect.amount;
        for (const EntityController::Ref& receiver : *receivers) {
            // A reference goes missing when its unit has returned to the pool; there is no stack
            // left to change.
            if (!receiver) continue;
            TroopHelper& troop = *receiver->Get<TroopHelper>();
            if (effect.effectType == TagEnum::tne_attack_boost) troop.AddRemoveStackTNEAttackBuff(amount);
            if (effect.effectType == TagEnum::tne_damage_reduce) troop.AddRemoveStackTNEDamageReduction(amount);
        }
    }
}

void TroopNetworks::Add(EntityController& unit) {
    const TroopHelper* troop = unit.Get<TroopHelper>();
    if (!troop) return;
    // The first network that accepts the unit ends the search. A unit without a partner kind can
    // therefore join a network but not found one.
    for (TroopNetwork& network : m_networks)
        if (network.TryAddToGroup(unit)) return;
    if (troop->GetTroopNetworkTargetTagGroupOther() != TagEnum::NULL_TAG)
        m_networks.emplace_back(unit).TryPopulateWithPossiblePreExistingMembers();
}

void TroopNetworks::Remove(EntityController& unit) {
    // Going backwards, erasing entry i shifts just entries that were already visited. The index is
    // signed because an unsigned one would wrap at 0 and never end the loop.
    for (auto i = std::ssize(m_networks) - 1; i >= 0; --i)
        if (m_networks[static_cast<size_t>(i)].CheckRemoveFromGroup(unit)) m_networks.erase(m_networks.begin() + i);
}

}  // namespace game
