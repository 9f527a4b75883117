/*
 * Declares the list of one alliance's participants in the war report and the two kinds of part it
 * is built from. The list feeds a scrolling grid, each row stands for one participant, and each
 * row holds one cell per attack. Rows receive the list by reference, so a tap can go back to it
 * through OnRowTapped, and OpenPlayer tells them whose actions are to be shown.
 */
#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/war/WorldWarDotData.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

class AttackHistoryData;
class WorldWarReportAllianceWinController;

// One attack of a participant: the template part `warAttackCell`.
class WarAttackCell : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    Part usedWin{this, "usedWin"}, notUsedLabel{this, "notUsedLabel"};
    engine::Bound<engine::Label> nameLabel{this, "cellNameLabel"}, rankLabel{this, "cellRankLabel"};
    engine::Bound<engine::Image> rankSprite{this, "cellRankSprite"};
    engine::Bound<engine::Label> damageLabel{this, "cellDamageLabel"}, timerLabel{this, "cellTimerLabel"};
    engine::BoundList<engine::Image> stars{this, "cellStar"};

    void Show(const AttackHistoryData* attack, engine::Color nameColor);  // null: it is still to come
};

// A participant in the war's report, with both attacks. A tap leads to their base.
class WorldWarReportAllianceSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Text slotNumber{this, "slotNumber"}, playerName{this, "playerName"}, ageNationLabel{this, "ageNationLabel"};
    Text level{this, "level"}, defensesCount{this, "defensesCount"};
    engine::Bound<engine::Image> rankSprite{this, "rankSprite"};
    engine::BoundList<WarAttackCell> attacks{this, "attack"};
    Part visitContainer{this, "visitContainer"}, visitButton{this, "visitButton"};
    Part attackContainer{this, "attackContainer"}, scoutButton{this, "scoutButton"}, attackButton{this, "attackButton"};
    Text visitLabel{this, "visitLabel"};

    // The list comes in as a non-const reference because OnRowTapped changes it.
    void Init(const WorldWarDot& participant, int index, WorldWarReportAllianceWinController& list);
};

// All participants of one side.
class WorldWarReportAllianceWinController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> grid{this, "allianceGrid"}, playerSlot{this, "playerSlot"};
    engine::BoundList<engine::Label> attackHeads{this, "attackHead"};

    void Init();
    // One instance serves two tabs of the report, which passes true for ALLIANCE and false for
    // ENEMY.
    void UpdateUI(bool isOwnSide);
    void OnRowTapped(const WorldWarDotData& participant);
    int32_t OpenPlayer() const { return m_openPlayer; }  // whose actions show

  private:
    std::vector<WorldWarDot> players;
    InfiniteScrollingGridHelper infScroller;
    // Holds -1 until a participant is chosen, so OpenPlayer can return -1 and callers must not
    // take it for a real id.
    int32_t m_openPlayer = -1;
};

}  // namespace game
