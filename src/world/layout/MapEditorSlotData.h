#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// Like things that wait in the layout editor's inventory: of one kind and level, all ruins, or all gold mines.
struct MapEditorSlotData {
    using Entity = engine::Ref<EntityController>;

    std::string m_name;
    TagEnum m_tag{};
    int m_level = 0;
    std::vector<Entity> m_ecs;  // never empty

    explicit MapEditorSlotData(EntityController& first);
    EntityController* GetFirstEntity() const;
    int GetQuantity() const { return static_cast<int>(m_ecs.size()); }
    std::string GetQuantityString() const;  // empty for a single one
    std::string GetLevelString() const;     // empty for a kind without levels
    bool IsEntityMatch(const EntityController& entity) const;
    // By name, then by level. A kind of the same name that came later stands behind.
    bool IsBehind(const MapEditorSlotData& other) const;
};

// Those slots, in their order.
class MapEditorInventory {
  public:
    const std::vector<MapEditorSlotData>& Slots() const { return m_slots; }
    MapEditorSlotData* GetMatchingLevelTypeSlotData(const EntityController& entity);  // null: none yet
    void Add(EntityController& entity);
    void Remove(const EntityController& entity);
    void Clear() { m_slots.clear(); }

  private:
    std::vector<MapEditorSlotData> m_slots;
};

}  // namespace game
