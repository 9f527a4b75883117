/*
 * Answers as if no selection were ever expanded: questions give false or an empty list, and the
 * commands change nothing. Callers can therefore use the full interface and go on with the single
 * entity.
 */
#pragma once

#include <vector>

#include "engine/Pending.h"
#include "engine/Ref.h"
#include "world/EntityHelper.h"

namespace game {

// Walls and roads that are selected as a run.
class ExpandSelectionHelper : public EntityHelper {
  public:
    using Entities = std::vector<engine::Ref<EntityController>>;
    PENDING("expanded selections");
    using EntityHelper::EntityHelper;
    bool IsSelectionExpanded() const { return false; }
    // Empty, without even the entity itself, so callers must not take a first element for granted.
    Entities GetAllSelected() const { return {}; }
    Entities GetLowestEntitiesInSelection() const { return {}; }
    void ClearSelection() {}
    bool IsInExpandedSelection(const EntityController&) const { return false; }
    void MoveSelection(engine::Vector3 from, engine::Vector3 to) { (void)from, (void)to; }
    void MoveSelectionBack() {}
    bool CanPlaceSelection() const { return false; }
    void UpdateSelectedWorldLocations(engine::Vector3) {}
    void FillSecondaryActionIconDataList(std::vector<ActionIconData>&) {}
    bool IsChild = false;
};

}  // namespace game
