#pragma once

#include <memory>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

class AttackHistoryData;
struct WorldWarDotData;

// One side of a battle: the template part `warBattleSide`.
class WarBattleSide : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Text nameLabel{this, "sideNameLabel"}, rankLabel{this, "sideRankLabel"};
    engine::Bound<engine::Image> crest{this, "sideCrest"}, rankSprite{this, "sideRankSprite"};
    Part attackWin{this, "sideAttackWin"};  // only the attacker has it
    Text damageLabel{this, "sideDamageLabel"}, timerLabel{this, "sideTimerLabel"}, defenseResult{this, "sideDefense"};
    engine::BoundList<engine::Image> stars{this, "sideStar"};
    Part buffs{this, "sideBuffs"}, buffSlot{this, "sideBuffSlot"};

    void Show(const AttackHistoryData& battle, bool isAttacker, bool isGood);
};

// A battle of the war. The player's side always stands at the left.
class WorldWarReportBattlesSlotController : public engine::Controller {
  public:
    engine::Bound<WarBattleSide> goodGuy{this, "goodGuy"}, badGuy{this, "badGuy"};
    engine::Bound<engine::Label> timeStampLabel{this, "timeStampLabel"};
    engine::Bound<engine::SceneObject> replayButton{this, "replayButton"}, attackArrow{this, "attackArrow"};
    engine::Bound<engine::Button> shareButton{this, "shareButton"};

    void Init(std::shared_ptr<AttackHistoryData> record);
    void HandleChatStatusChange();

  private:
    void Share() const;

    std::shared_ptr<AttackHistoryData> ahd;
};

// All battles of the war. On planning day it counts down to the first.
class WorldWarReportBattlesWinController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> grid{this, "battlesGrid"}, battleSlot{this, "battleSlot"};
    engine::Bound<engine::SceneObject> noBattles{this, "noBattles"};

    void Init();
    void UpdateUI();
    void ReportAttack();
    void HandleChatStatusChange();

  private:
    std::vector<std::shared_ptr<AttackHistoryData>> battleHistoryData;
    InfiniteScrollingGridHelper infScroller;
};

}  // namespace game
