#pragma once

#include <functional>
#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class DraggablePlacementHelperConfig {};  // a marker

// Places many objects of one kind in lines, as the layout editor does. It belongs to the dragger, an entity made for
// this: its first confirmation sets an anchor; from then on each drag lays a line of ghosts, and each confirmation
// hands them over and goes on from the line's end.
class DraggablePlacementHelper : public EntityHelper {
  public:
    using Entities = std::vector<engine::Ref<EntityController>>;
    using Callback = std::function<void(DraggablePlacementHelper&)>;
    using EntityHelper::EntityHelper;

    void Init(int numDraggables, Callback OnOkClick, Callback OnCancelClick);
    void OnMoving(engine::Vector3 endPosition) override;
    bool IsEnabled() const { return m_enabled; }
    const Entities& GetObjectsToPlace() const { return m_objectsToPlace; }  // positioned where they are to be placed
    int GetNumObjectsLeftToPlace() const { return m_numDraggables - m_totalObjectsPlaced; }
    void ExitDraggablePlacementMode();
    void EndRoadBuffMode() override;  // of the dragger
    void InternalOnConfirmationClick();
    void InternalOnCancelClick();

  private:
    void DrawObjects(const std::vector<engine::Vector3>& points);
    EntityController* TakeGhost(engine::Vector3 position);
    void ReleaseGhost(EntityController& ghost);
    void ReleaseLine();
    void ClearLine();
    void SetLabel(const std::string& text);
    void ShowDragger();

    int m_numDraggables = 0, m_totalObjectsPlaced = 0;
    bool m_enabled = false, m_anchorPositionReady = false;
    Callback m_OnOkClick, m_OnCancelClick;
    Entities m_objectsToPlace, m_objectPool;
    engine::Vector3 m_lastClampedPositon, m_anchorPosition, m_nextAnchorPosition;
};

}  // namespace game
