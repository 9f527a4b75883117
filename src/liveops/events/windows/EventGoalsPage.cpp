/*
 * Lays out the event's stages side by side and glides the selected one toward the middle. Open
 * builds a slot for each stage and selects the first. While the list is dragged, Update selects
 * the stage nearest to the middle; a tap selects one through the callback given to its slot.
 * WayToShow measures the distance for both the choice and the glide.
 */
#include "liveops/events/windows/EventGoalsPage.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "app/Main.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventData.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<EventGoalsPage> s_eventGoalsPage("EventGoalsPage");

}  // namespace

void EventGoalsPage::Open() {
    Util::DestroyChildren(*m_grid, true);
    // Goes together with the slots it refers to and before the early return, so without event data
    // Update finds no stages and does nothing.
    m_stages.clear();
    EventData* data = Main::pm()->sm.GetEventData();
    if (!data) return;
    for (const EventStageData& stage : data->StageProgress) {
        auto& slot = Util::AddCopy(*m_slot, *m_grid);
        slot.Object().SetName("stage" + std::to_string(stage.StageId));
        slot.Object().SetActive(true);
        // A tap merely changes the selection; the movement follows in Update.
        slot.Init(stage.StageId, [this](EventStageSlotController& chosen) { m_selected = &chosen; });
        m_stages.emplace_back(&slot);
    }
    m_selected = m_stages.empty() ? nullptr : m_stages.front().Get();
    m_scroll->ResetPosition();
    Refresh();
}

// What is shown here has been seen.
void EventGoalsPage::Refresh() {
    if (EventData* data = Main::pm()->sm.GetEventData()) data->ResetUnseenEarnedGoals();
    for (const auto& stage : m_stages) stage->UpdateUI();
}

// The list's ends never leave the edges: the first stage rests at the left one, the last at the right one.
float EventGoalsPage::WayToShow(const EventStageSlotController& stage) const {
    const engine::Panel& panel = *m_scroll->GetPanel();
    const engine::Rect seen = panel.WorldRect(), place = stage.GetComponent<engine::Widget>()->WorldRect();
    // Converts a distance in the world to the panel's units: 2 in a panel 10 wide in the world and
    // 1000 wide in its own units gives 200.
    const float toMiddle = (seen.Center().x - place.Center().x) * panel.Width() / std::max(seen.width, 0.001f);
    const engine::Rect content = m_scroll->ContentRect(), view = panel.LocalRect();
    // With a view from 0 to 1000 and content from -300 to 2700, the way is kept between -1700 and
    // 300. If the content is narrower than the view, the lower limit exceeds the upper one; the
    // outer min then lets the left edge win, a case that std::clamp doesn't allow.
    return std::min(std::max(toMiddle, view.XMax() - content.XMax()), view.x - content.x);
}

// After a drag the nearest stage glides into the middle, as does one that was tapped.
void EventGoalsPage::Update(float seconds) {
    constexpr float SPEED = 9, ARRIVED = 0.5f;
    if (m_stages.empty()) return;
    const bool isDragged = m_scroll->IsDragging();
    if (isDragged)
        m_selected =
            *std::ranges::min_element(m_stages, {}, [this](const auto& stage) { return std::abs(WayToShow(*stage)); });
    for (const auto& stage : m_stages) stage->SetFaded(!isDragged && stage != m_selected);
    if (isDragged || !m_selected) return;
    const float way = WayToShow(*m_selected);
    if (std::abs(way) < ARRIVED) return;
    // Stops the list's own movement, which would otherwise add to the glide.
    m_scroll->StopMoving();
    // At 60 frames a second a step covers 15% of the remaining way, so the glide slows toward its
    // end. The limit of 1 prevents overshooting when a frame takes longer than a ninth of a
    // second.
    m_scroll->MoveRelative({way * std::min(1.0f, seconds * SPEED), 0, 0});
}

}  // namespace game
