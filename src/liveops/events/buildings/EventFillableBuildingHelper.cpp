/*
 * Keeps one flag and turns it into a display state, "harvest" or "default"; both setters change
 * the flag before they call UpdateDisplay, which reads it.
 */
#include "liveops/events/buildings/EventFillableBuildingHelper.h"

#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

void EventFillableBuildingHelper::SetRegenerating() {
    m_isFull = false;
    UpdateDisplay(false);
}

void EventFillableBuildingHelper::FinishRegenerating() {
    m_isFull = true;
    UpdateDisplay(false);
}

void EventFillableBuildingHelper::UpdateDisplay(bool) {
    ec.ShowDisplayState(m_isFull ? "harvest" : "default");
}

REGISTER_HELPER(EventFillableBuildingHelper, EventFillableBuildingHelperConfig);

}  // namespace game
