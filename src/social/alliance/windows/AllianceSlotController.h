#pragma once

#include <cstdint>
#include <functional>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "server/RequestLock.h"
#include "social/alliance/AllianceRecord.h"

namespace game {

class AllianceUserEvent;

// An alliance in a list.
class AllianceSlotController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;
    engine::Bound<engine::Image> crestSprite{this, "crestSprite"};
    Text nameLabel{this, "nameLabel"}, levelLabel{this, "levelLabel"}, rankLabel{this, "rankLabel"};
    Text membersLabel{this, "membersLabel"}, medalsLabel{this, "medalsLabel"}, gloryLabel{this, "gloryLabel"};

    void Init(const Clan2& alliance, const std::function<void(int32_t allianceId)>& onTap);
    // Replaces the list's rows with one for each alliance.
    static void Fill(engine::SceneObject& list, const AllianceSlotController& pattern,
                     const std::vector<Clan2>& alliances, const std::function<void(int32_t)>& onTap);
};

// A member of the alliance that is shown. A tap opens what the player may do with that one.
class AllianceMemberSlotController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;
    using Part = engine::Bound<engine::SceneObject>;
    engine::Bound<engine::Image> back{this, "back"};
    Text numberLabel{this, "numberLabel"}, nameLabel{this, "nameLabel"}, rankLabel{this, "rankLabel"};
    Text levelLabel{this, "levelLabel"}, medalsLabel{this, "medalsLabel"}, givenLabel{this, "givenLabel"};
    Text receivedLabel{this, "receivedLabel"}, lifetimeLabel{this, "lifetimeLabel"};
    Text lastOnlineLabel{this, "lastOnlineLabel"};
    Part infoWindow{this, "infoWindow"}, visitButton{this, "visitButton"}, kickButton{this, "kickButton"};
    engine::Bound<engine::Button> promoteButton{this, "promoteButton"}, demoteButton{this, "demoteButton"};

    struct Viewer {
        AllianceRank rank = AllianceRank::ALLY;
        bool isMember = false;
        std::function<void()> onOpen;     // before this row opens its panel
        std::function<void()> onChanged;  // the server has changed somebody's rank, or removed one
    };
    void Init(const ClanMember& member, int number, const Viewer& viewer);
    void HideInfoWin() { infoWindow->SetActive(false); }

  private:
    void ToggleInfoWin();
    void PromotePlayer();
    void KickPlayer();
    void Ask(void (*request)(int32_t, int32_t, std::function<void(bool)>),
             void (AllianceUserEvent::*event)(int32_t, int32_t));

    ClanMember m_member;
    Viewer m_viewer;
    bool m_isHigherRank = false;  // the viewer's rank is higher than this member's
    RequestLock m_request;
};

}  // namespace game
