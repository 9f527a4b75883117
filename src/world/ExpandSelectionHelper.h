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
    Entities GetAllSelected() const { return {}; }
    Entities GetLowestEntitiesInSelection() const { return {}; }
    void ClearSelection() {}
    void FillSecondaryActionIconDataList(std::vector<ActionIconData>&) {}
    bool IsChild = false;
};

}  // namespace game
