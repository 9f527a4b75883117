/*
 * Declares a side panel that lists one side's participants in a war, and the rows it consists of.
 * The panel keeps its own copy of the list and feeds it to a scrolling grid, which has the row
 * with a given index filled through Init.
 */
#pragma once

#include "engine/ui/Widgets.h"
#include "social/war/WorldWarDotData.h"
#include "social/war/windows/WarSidePanel.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

class WorldWarQuickAllianceSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Text slotNumber{this, "slotNumber"}, playerName{this, "playerName"}, level{this, "level"};
    Text nationAndAge{this, "nationAndAge"}, donationsLabel{this, "donationsLabel"};
    engine::Bound<engine::Image> selectedSprite{this, "selectedSprite"}, rankSprite{this, "rankSprite"};
    Part recommendedAttackSprite{this, "recommendedAttackSprite"};
    Part donationsWin{this, "donationsWin"}, starsWin{this, "starsWin"};
    engine::BoundList<engine::Image> bestAttackStars{this, "bestAttackStar"};

    // The index counts from 0, while the row shows it from 1. Each call has to set all parts that
    // depend on the participant.
    void Init(const WorldWarDot& participant, int index);
};

// The participants of one side beside the war's map. A tap on one leads to their territory.
class WorldWarQuickAllianceWinController final : public WarSidePanel {
  public:
    engine::Bound<engine::SceneObject> grid{this, "quickGrid"}, playerSlot{this, "quickSlot"};
    engine::Bound<engine::Button> goodGuyTab{this, "goodGuyTab"}, badGuyTab{this, "badGuyTab"};
    engine::Bound<engine::Label> goodGuyTabLabel{this, "goodGuyTabLabel"}, badGuyTabLabel{this, "badGuyTabLabel"};
    engine::Bound<engine::Image> goodGuyTabCrest{this, "goodGuyTabCrest"}, badGuyTabCrest{this, "badGuyTabCrest"};
    engine::Bound<engine::Image> background{this, "quickBackground"};

    void Init();
    void Toggle();
    void UpdateUI();

  private:
    // Stores the side in the map window, not here, so it has no effect without one.
    void ShowSide(bool isGood);

    // The list the grid's indexes refer to. It is also compared with the next one to detect a
    // change.
    std::vector<WorldWarDot> currentDots;
    InfiniteScrollingGridHelper infiniteGrid;
};

}  // namespace game
