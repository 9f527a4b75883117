/*
 * Groups waiting entities into slots of like things and keeps the slots sorted for display.
 * IsEntityMatch decides which slot an entity belongs to, and IsBehind decides where a new slot
 * goes. Add either extends a matching slot or inserts a new one, and Remove drops a slot together
 * with its last entity, so a slot in the list has something to show and to take out.
 */
#include "world/layout/MapEditorSlotData.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/CultureInfo.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

bool IsRuin(TagEnum kind) {
    using enum TagEnum;
    return kind == GoodyRuins || kind == GoodyRuins2 || kind == GoodyRuins3 || kind == GoodyRuins4 ||
           kind == GoodyRuins5 || kind == GoodyRuins6;
}

bool IsMine(TagEnum kind) {
    return kind == TagEnum::GoldMine || kind == TagEnum::GoldMine2;
}

}  // namespace

MapEditorSlotData::MapEditorSlotData(EntityController& first)
    : m_name(first.GetDisplayName()), m_tag(first.entityId), m_level(first.GetLevel()), m_ecs{Entity(&first)} {}

EntityController* MapEditorSlotData::GetFirstEntity() const {
    return m_ecs.empty() ? nullptr : m_ecs.front().Get();
}

std::string MapEditorSlotData::GetQuantityString() const {
    return GetQuantity() >= 2 ? "x" + std::to_string(GetQuantity()) : std::string();
}

std::string MapEditorSlotData::GetLevelString() const {
    const EntityController* first = GetFirstEntity();
    // The entity is needed here because m_level alone doesn't tell whether the kind has levels at
    // all.
    if (!first || first->GetMaxLevel() < 1) return {};
    return MiscMessageMgr::GetWithLoc("map_editor_level", first->GetLevel());
}

bool MapEditorSlotData::IsEntityMatch(const EntityController& entity) const {
    // Ruins match ruins and mines match mines whatever their exact tag and level, so a slot begun
    // by GoodyRuins at level 1 also takes GoodyRuins4 at level 3. Everything else needs the same
    // tag and the same level.
    if ((IsRuin(m_tag) && IsRuin(entity.entityId)) || (IsMine(m_tag) && IsMine(entity.entityId))) return true;
    return m_tag == entity.entityId && m_level == entity.GetLevel();
}

bool MapEditorSlotData::IsBehind(const MapEditorSlotData& other) const {
    const CultureInfo& culture = CultureInfo::Current();
    // Sort keys order the names by the rules of the current culture, not by their bytes.
    if (const int order = culture.SortKey(m_name).compare(culture.SortKey(other.m_name)); order != 0) return order > 0;
    return m_tag == other.m_tag && m_level > other.m_level;
}

MapEditorSlotData* MapEditorInventory::GetMatchingLevelTypeSlotData(const EntityController& entity) {
    const auto found = std::ranges::find_if(m_slots, [&](const auto& slot) { return slot.IsEntityMatch(entity); });
    // The pointer leads into m_slots, so it holds only until a slot is added or removed.
    return found == m_slots.end() ? nullptr : &*found;
}

void MapEditorInventory::Add(EntityController& entity) {
    if (MapEditorSlotData* slot = GetMatchingLevelTypeSlotData(entity)) {
        // Adding the same entity twice must not raise the quantity.
        if (!std::ranges::count(slot->m_ecs, &entity)) slot->m_ecs.emplace_back(&entity);
        return;
    }
    MapEditorSlotData added(entity);
    // The new slot goes before the first one that belongs behind it: with levels 1 and 3 of a kind
    // present, level 2 lands before 3. If none is behind, this is end() and the slot is appended.
    const auto next = std::ranges::find_if(m_slots, [&](const auto& slot) { return slot.IsBehind(added); });
    m_slots.insert(next, std::move(added));
}

void MapEditorInventory::Remove(const EntityController& entity) {
    for (MapEditorSlotData& slot : m_slots) {
        if (std::erase(slot.m_ecs, &entity) == 0) continue;
        // Dropping the emptied slot keeps m_ecs.front() valid for readers of the list. It also
        // shifts the slots that the loop walks over, so the return has to follow directly.
        std::erase_if(m_slots, [](const auto& it) { return it.m_ecs.empty(); });
        return;
    }
    DBG::Log("Trying to remove element that does not exist", DBG::WARN);
}

}  // namespace game
