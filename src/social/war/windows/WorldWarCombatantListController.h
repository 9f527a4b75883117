/*
 * Declares the side panel that lists an alliance's fighters and the row that shows one of them;
 * the panel owns the list, and its recycled rows are filled from it.
 */
#pragma once

#include <vector>

#include "engine/ui/Widgets.h"
#include "social/alliance/AllianceRecord.h"
#include "social/war/windows/WarSidePanel.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

class WorldWarCombatantListSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> playerName{this, "playerName"}, nationAndAge{this, "nationAndAge"};

    void Init(const ClanMember& member);
};

// While the alliance looks for an opponent: who will fight.
class WorldWarCombatantListController final : public WarSidePanel {
  public:
    engine::Bound<engine::SceneObject> grid{this, "combatantsGrid"}, playerSlot{this, "combatantSlot"};
    engine::Bound<engine::Label> goodGuyTabLabel{this, "combatantsAllianceLabel"};
    engine::Bound<engine::Image> goodGuyTabCrest{this, "combatantsCrest"};

    void Init();  // for each search anew
    void ShowPanel();

  private:
    void PopulateAlliance();
    void OnLoaded(const Alliance* alliance);

    // Already filtered and sorted. The grid looks rows up here by index, so any change needs a new
    // cell count.
    std::vector<ClanMember> clanMembers;
    InfiniteScrollingGridHelper infiniteGrid;
    // Number of the newest request; answers to older ones are ignored.
    int m_request = 0;
};

}  // namespace game
