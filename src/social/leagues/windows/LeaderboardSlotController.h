#pragma once

#include <functional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "server/PlayerID.h"

namespace game {

struct Clan2;
struct LeaderboardData;

// A player or an alliance on a leaderboard. A tap opens a panel that leads there.
class LeaderboardSlotController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> infoWindow{this, "infoWindow"}, allianceGroup{this, "allianceGroup"};
    engine::Bound<engine::SceneObject> ownMark{this, "ownMark"};
    engine::Bound<engine::Label> countLabel{this, "countLabel"}, nameLabel{this, "nameLabel"};
    engine::Bound<engine::Label> descLabel{this, "descLabel"}, levelLabel{this, "levelLabel"};
    engine::Bound<engine::Label> medalsLabel{this, "medalsLabel"};
    engine::Bound<engine::Label> membersLabel{this, "membersLabel"}, gloryLabel{this, "gloryLabel"};
    engine::Bound<engine::Image> crestSprite{this, "crestSprite"};
    engine::Bound<engine::Button> visitButton{this, "visitButton"}, visitAllianceButton{this, "visitAllianceButton"};

    // Place 0: the player's own entry above the list.
    void ShowPlayer(const LeaderboardData& player, int place);
    void ShowAlliance(const Clan2& alliance, int place);
    // Does nothing for the player's own entry and for cities that a newer version of the game has saved.
    void OpenInfo(bool isOpen) { infoWindow->SetActive(isOpen && m_canOpen); }
    int32_t Id() const { return m_id; }  // of the player or the alliance

  private:
    void ShowEntry(int place, const std::string& name, const std::string& description, bool isOwn);
    void SetVisit(const char* text, std::function<void()> action);

    int32_t m_id = -1;
    bool m_canOpen = false;
};

}  // namespace game
