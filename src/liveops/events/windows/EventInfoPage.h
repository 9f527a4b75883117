#pragma once

#include "engine/graphics/Texture.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/windows/EventLeagueRewardSlotController.h"
#include "liveops/events/windows/EventPage.h"

namespace game {

// What the event is about, and after its end how it went: ranks, points, and what the leaderboards pay.
class EventInfoPage final : public EventPage {
  public:
    void Init() override;
    void Open() override;
    void Refresh() override;
    void SetSplash(engine::TexturePtr texture);  // null: the usual picture
    static void UpdateRewards();                 // whether the leaderboards have some for the player

  private:
    void ShowDescription();
    void ShowSummary();
    bool IsWaitingForRanks();
    void AddSummaryRows();
    void ShowDelivery();

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    engine::Bound<engine::TextureView> splashImage{this, "splashImage"};
    Part defaultSplash{this, "defaultSplash"};
    engine::Bound<engine::ScrollView> descriptionPanel{this, "descriptionPanel"}, summaryPanel{this, "summaryPanel"};
    Text descriptionLabel{this, "descriptionLabel"};
    Part summaryTable{this, "summaryTable"}, summarySpinner{this, "summarySpinner"};
    engine::Bound<EventLeagueRewardSlotController> summarySlot{this, "summarySlot"};
    Part deliveryPanel{this, "deliveryPanel"};
    Text deliveryLabel{this, "deliveryLabel"};
    engine::Bound<engine::Button> claimButton{this, "claimButton"};
    double m_nextRankRequest = 0;
};

}  // namespace game
