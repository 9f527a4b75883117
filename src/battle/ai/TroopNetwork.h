#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// One player's units of two kinds that strengthen each other. A unit that joins adds its effects to the stacks of the
// members present at that moment, and takes them from those present when it dies.
class TroopNetwork {
  public:
    explicit TroopNetwork(EntityController& owner);

    void TryPopulateWithPossiblePreExistingMembers();
    bool TryAddToGroup(EntityController& entity);
    bool CheckRemoveFromGroup(EntityController& entity);  // true when the network has ended

  private:
    using Group = std::vector<engine::Ref<EntityController>>;

    Group* GroupOfKind(TagEnum kind);
    void AffectGroupStacking(const EntityController& source, bool isAdding);

    TagEnum mTargetTagGroupA, mTargetTagGroupB;  // the founder's kind, and its partner kind
    int64_t mPlayerId;
    Group mEntitiesGroupA, mEntitiesGroupB;
};

// All networks of a battle.
class TroopNetworks {
  public:
    void Add(EntityController& unit);     // it enters the simulation
    void Remove(EntityController& unit);  // it dies
    void Clear() { m_networks.clear(); }

  private:
    std::vector<TroopNetwork> m_networks;
};

}  // namespace game
