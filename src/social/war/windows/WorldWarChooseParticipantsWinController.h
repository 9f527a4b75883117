#pragma once

#include <set>
#include <vector>

#include "engine/ui/Widgets.h"
#include "social/alliance/AllianceRecord.h"
#include "ui/manager/WindowController.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

class WorldWarChooseParticipantsWinController;

// A member of the alliance whom a leader can send to war.
class WorldWarChooseParticipantsSlotController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;

    Text slotNumber{this, "slotNumber"}, level{this, "level"}, playerName{this, "playerName"};
    Text allianceRank{this, "allianceRank"}, ageNationLabel{this, "ageNationLabel"};
    Text lastLoginLabel{this, "lastLoginLabel"}, activateLabel{this, "activateLabel"};
    engine::Bound<engine::Image> leagueBadge{this, "leagueBadge"};
    engine::Bound<engine::Button> activateButton{this, "activateButton"};
    engine::Bound<engine::SceneObject> inactiveSprite{this, "inactiveSprite"};

    void Init(const ClanMember& member, int index, WorldWarChooseParticipantsWinController& window);
};

// Who fights in the next war. Only some numbers of participants make one.
class WorldWarChooseParticipantsWinController final : public WindowController {
  public:
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::SceneObject> grid{this, "grid"}, playerSlot{this, "playerSlot"};
    engine::Bound<engine::Image> allianceCrest{this, "allianceCrest"};
    Text totalLabel{this, "totalLabel"}, instructionLabel{this, "instructionLabel"};
    engine::Bound<engine::Button> startWarButton{this, "startWarButton"};

    void Init() override;
    void Show();
    void UpdateUI(bool resetToOrigin);
    void Toggle(int32_t playerId);  // in or out

    // The sizes of war below and above a number of chosen members; the smallest and the largest at the ends.
    static int32_t GetLowerCombatantThreshold(const std::vector<int32_t>& sizes, int32_t count);
    static int32_t GetUpperCombatantThreshold(const std::vector<int32_t>& sizes, int32_t count);
    static bool IsReady(const std::vector<int32_t>& sizes, int32_t count);

  private:
    void OnLoaded(const Alliance* alliance);
    void OnStart();
    void BeginSearchForOpponent();
    int32_t CountChosen() const { return static_cast<int32_t>(m_participants.size()); }

    std::set<int32_t> m_participants;
    std::vector<ClanMember> m_allianceMembers;
    InfiniteScrollingGridHelper m_scroller;
    int m_request = 0;  // answers to earlier ones are late
};

}  // namespace game
