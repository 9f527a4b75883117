/*
 * Declares the results screen of a war and the chest part inside it. The screen owns the order of
 * calls: its Init also runs the chest's Init, and its UpdateUI passes the chest the values it
 * needs. The chest keeps one piece of state, the last reward, while the screen itself stores no
 * results and reads them anew at each update.
 */
#pragma once

#include "engine/ui/Widgets.h"
#include "social/war/windows/WarXpRows.h"
#include "ui/manager/WindowController.h"

namespace game {

// The chest that the player has earned in a war: the template part `warEarnedChest`.
class WorldWarPostScreenWarChest : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Text chestTitle{this, "chestTitle"}, improvementText{this, "improvementText"};
    Part chestButton{this, "chestButton"}, chestContainer{this, "chestContainer"}, emptyChest{this, "emptyChest"};
    Part featureDisabledText{this, "featureDisabledText"};
    engine::Bound<engine::Image> chestSprite{this, "chestSprite"};

    void Init();
    // May be called repeatedly: the title is kept while the same reward, other than an empty one,
    // comes up again.
    void UpdateUI(int32_t totalStarsEarned, int32_t attackCount, bool wonWar);

  private:
    // Takes the chest's id, not its loot table, and returns before the answer is there.
    void AskForChest(const std::string& chest);

    // Holds the loot table, not the chest's id, and is empty if nothing was earned. Answers for a
    // different value are ignored.
    std::string m_currentRewardChestId;  // whose name was asked for
};

// The end of a war: who has won and by what, and what it brings.
class WorldWarPostScreenController final : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<WorldWarPostScreenWarChest> warChest{this, "warChest"};
    engine::Bound<engine::Image> goodGuyCrest{this, "goodGuyCrest"}, badGuyCrest{this, "badGuyCrest"};
    Text goodGuyName{this, "goodGuyName"}, badGuyName{this, "badGuyName"};
    Text goodGuyLevelLabel{this, "goodGuyLevelLabel"}, badGuyLevelLabel{this, "badGuyLevelLabel"};
    Part goodVictorySprite{this, "goodVictorySprite"}, badVictorySprite{this, "badVictorySprite"};
    Text resultLabel{this, "resultLabel"}, goodStarsLabel{this, "goodStarsLabel"}, badStarsLabel{this, "badStarsLabel"};
    Text goodDestructionLabel{this, "goodDestructionLabel"}, badDestructionLabel{this, "badDestructionLabel"};
    Text goodBattleTimerLabel{this, "goodBattleTimerLabel"}, badBattleTimerLabel{this, "badBattleTimerLabel"};
    Part warBonusDefaultWin{this, "warBonusDefaultWin"};
    Text warBonusFoodLabel{this, "warBonusFoodLabel"}, warBonusGoldLabel{this, "warBonusGoldLabel"};
    Text warBonusOilLabel{this, "warBonusOilLabel"}, warBonusRubyLabel{this, "warBonusRubyLabel"};
    engine::Bound<WarXpRows> xpRows{this, "xpRows"};
    Text gloryDelta{this, "gloryDelta"};
    Part viewMapButton{this, "viewMapButton"}, reportsButton{this, "reportsButton"};
    engine::Bound<engine::Button> startWarButton{this, "startWarButton"};

    void Init() override;
    void Close() override;  // back to the map
    // Init fills in no results, so this has to run before the screen shows any, and again when
    // they change.
    void UpdateUI();

  private:
    void ShowAlliances();
    void ShowOutcome();
    void ShowScores();
    void ShowBonus();
    void ShowGlory();
};

}  // namespace game
