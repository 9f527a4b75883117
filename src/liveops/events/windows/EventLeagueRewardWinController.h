#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/EventRewardSource.h"
#include "liveops/events/windows/EventLeagueRewardSlotController.h"

namespace game {

// A panel over the event's window with the rewards of a leaderboard's places, or of a stage.
class EventLeagueRewardWinController : public engine::Controller {
  public:
    void Init();
    void Show(EventRewardSource source, int32_t stageId = -1);
    void OnEnable() override;
    void OnDisable() override;

    // "4-10" for the bracket that begins with rank 4 when the next one begins with 11.
    static std::vector<std::string> GetBracketLabels(const std::map<int32_t, std::vector<SaleItem>>& brackets);

  private:
    void NextButtonClick();

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Part m_close{this, "leagueRewardClose"}, m_next{this, "leagueRewardNext"}, m_back{this, "leagueRewardBack"};
    Text m_title{this, "leagueRewardTitle"}, m_board{this, "leagueRewardBoard"};
    engine::Bound<engine::ScrollView> m_scroll{this, "leagueRewardScroll"};
    Part m_list{this, "leagueRewardList"};
    engine::Bound<EventLeagueRewardSlotController> m_slot{this, "leagueRewardSlot"};
    EventRewardSource m_rewardSource = EventRewardSource::NONE;
};

}  // namespace game
