#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/windows/EventPage.h"
#include "liveops/events/windows/EventRewardTrackSlotController.h"

namespace game {

// The event's reward track: evenly spaced positions with what reward points open there, free of charge and with the
// event pass. A paler bar shows how far the points reach that wait for the pass.
class EventTrackPage final : public EventPage {
  public:
    void Init() override;
    void Open() override;
    void Refresh() override;
    void ShowEventPassRPTextBox();

    // Returns the distance between positions at which each of the ascending thresholds gets a position. Returns 0 if
    // that needs too many; the track then has positions only at the thresholds.
    static int32_t GetSpacing(std::span<const int32_t> thresholds);

  private:
    void BuildTrack();
    void AutoScrollReward();
    void ShowPointsForPass();

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    engine::Bound<engine::ScrollView> m_scroll{this, "trackScroll"};
    Part m_grid{this, "trackGrid"};
    engine::Bound<EventRewardTrackSlotController> m_slot{this, "trackSlot"};
    Text m_points{this, "rewardPointsLabel"};
    Part m_trackInfo{this, "trackInfoButton"}, m_passInfo{this, "passTrackInfoButton"};
    Part m_activatePass{this, "activatePassButton"};
    Part m_passMessage{this, "passMessagePanel"};
    Text m_passMessageLabel{this, "passMessageLabel"};
    std::vector<engine::Ref<EventRewardTrackSlotController>> m_rewards;
};

}  // namespace game
