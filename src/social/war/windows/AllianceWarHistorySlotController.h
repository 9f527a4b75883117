#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

struct WorldWarHistoryData;

// One side of a war that is over: the template part `pastWarSide`.
class PastWarSide : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::Image> crest{this, "pastCrest"};
    Text title{this, "pastTitle"}, level{this, "pastLevel"}, stars{this, "pastStars"};
    Text memberCount{this, "pastMemberCount"}, gloryDelta{this, "pastGloryDelta"};

    void Show(const std::string& name, int32_t crestId, int32_t allianceLevel, int32_t starsWon, int32_t members);
};

// A war that is over, with the player's alliance at the left.
class AllianceWarHistorySlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> timeSinceBattle{this, "timeSinceBattle"}, allianceXPLabel{this, "allianceXPLabel"};
    engine::Bound<PastWarSide> goodAlliance{this, "goodAlliance"}, badAlliance{this, "badAlliance"};

    void Init(const WorldWarHistoryData& war);

  private:
    void ShowGlory(const WorldWarHistoryData& war);
};

// All wars of the player's alliance, over the list of its members.
class PastWarsPanel : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> backButton{this, "warHistoryBackButton"}, list{this, "warHistoryList"};
    engine::Bound<engine::SceneObject> leaderboardsButton{this, "warLeaderboardsButton"};
    engine::Bound<AllianceWarHistorySlotController> slot{this, "warHistorySlot"};
    engine::Bound<engine::Label> noWarsLabel{this, "noWarsLabel"};

    void Open();
    void Close() { Object().SetActive(false); }

  private:
    int m_request = 0;  // number of the last request; answers to earlier ones are ignored
};

}  // namespace game
