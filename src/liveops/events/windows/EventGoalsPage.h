#pragma once

#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/windows/EventPage.h"
#include "liveops/events/windows/EventStageSlotController.h"

namespace game {

// The event's stages side by side. The one in the middle is bright.
class EventGoalsPage final : public EventPage {
  public:
    void Open() override;
    void Refresh() override;
    void Update(float seconds) override;

  private:
    float WayToShow(const EventStageSlotController& stage) const;  // in the list's units

    engine::Bound<engine::ScrollView> m_scroll{this, "stagesScroll"};
    engine::Bound<engine::SceneObject> m_grid{this, "stagesGrid"};
    engine::Bound<EventStageSlotController> m_slot{this, "stageSlot"};
    std::vector<engine::Ref<EventStageSlotController>> m_stages;
    engine::Ref<EventStageSlotController> m_selected;
};

}  // namespace game
