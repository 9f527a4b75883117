/*
 * Lays out the result screen of an attack: widgets bound by name to parts of the template, and the
 * private steps that fill them. The star count is handed to the rating, loot and bonus steps as a
 * parameter, while the bonus counters are fields because they have to outlive a single call. Close
 * is the same as ReturnHome without a callback, so leaving by either way follows one path.
 */
#pragma once

#include <functional>
#include <string>

#include "battle/session/windows/BattleUI.h"
#include "battle/session/windows/ResultVictoryStarsController.h"
#include "ui/manager/WindowController.h"

namespace game {

// The units and tactics that the battle which has ended took: the template part `armyUsedPanel`.
class ArmyUsedPanel : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> troopsLostGrid{this, "troopsLostGrid"}, troopsLostSlot{this, "troopsLostSlot"};
    // The part is looked up as "troopsScrollView", not under the member's name, so search for the
    // string when tracing it in the template.
    engine::Bound<engine::ScrollView> scrollView{this, "troopsScrollView"};
    engine::Bound<engine::SceneObject> noLossesLabel{this, "noLossesLabel"};

    void Fill();
};

// Closes an attack on a player or a campaign map. It reads the battle each time it is shown.
// BattleResultWinBonuses.cpp has the bonuses and their two bars.
class BattleResultWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    using Bar = engine::Bound<engine::ProgressBar>;
    static constexpr int32_t REWARDS_ANIM_TIME_SECS = 2;

    Text victoryLabel{this, "victoryLabel"}, lootTitleLabel{this, "lootTitleLabel"}, damageLabel{this, "damageLabel"};
    Text defendersKilledLabel{this, "defendersKilledLabel"};
    engine::Bound<engine::Image> ribbon{this, "ribbon"};
    engine::Bound<ResultVictoryStarsController> resultVictoryStars{this, "resultVictoryStars"};
    // LOOT_RESOURCES holds gold, food and oil, so row 0 is gold and the template's rows must keep
    // that order.
    engine::BoundList<LootRow> loot{this, "loot"};  // in the order of BattleUI::LOOT_RESOURCES
    engine::Bound<LootRow> rubyRow{this, "rubyRow"}, fragmentRow{this, "fragmentRow"};
    Part trophiesWin{this, "trophiesWin"}, leagueRewardWin{this, "leagueRewardWin"};
    Text trophiesLabel{this, "trophiesLabel"}, leagueRewardTitle{this, "leagueRewardTitle"};
    Text leagueRewards{this, "leagueRewards"};
    engine::Bound<ArmyUsedPanel> armyPanel{this, "armyPanel"};
    Part tradeGoodPanel{this, "tradeGoodPanel"}, rareItemsGrid{this, "rareItemsGrid"};
    Part rareItemsSlot{this, "rareItemsSlot"};
    engine::Bound<engine::Button> homeButton{this, "homeButton"}, shareButton{this, "shareButton"};
    Text homeButtonLabel{this, "homeButtonLabel"};

    Part bonusRows{this, "bonusRows"}, bonusRow{this, "bonusRow"};
    Part victoryStarContainer{this, "victoryStarContainer"}, progressBarCompleteAnim{this, "progressBarCompleteAnim"};
    Text victoryStarProgress{this, "victoryStarProgress"};
    Bar newStarsProgressBar{this, "newStarsProgressBar"}, oldStarsProgressBar{this, "oldStarsProgressBar"};
    Bar ostBonusProgressBar{this, "ostBonusProgressBar"};

    void Awake() override;
    void Init() override;
    void Close() override { ReturnHome(); }
    void OnEnable() override;
    void Update(float seconds) override;

    void OnClickContinue();
    // The default is an empty std::function, which throws when called, so code that receives it
    // has to test it first.
    void ReturnHome(std::function<void()> onComplete = {});
    // Static, so it can be asked without an instance of the window.
    static bool HasBonuses();

  private:
    void ShowRating(int32_t stars);
    void ShowLeagueReward(bool isWon);
    void ShowTradeGoods();
    void CreateTradeGoodSlot(TagEnum good, int32_t amount);
    void ShowLoot(int32_t stars);
    static void Share();

    void ShowBonuses(int32_t stars);
    engine::Label& AddBonusRow(std::string_view titleId, const std::string& reward);  // returns the reward's
    void OnStarPopped(int32_t stars);
    void UpdateBonusStarProgressBar();
    void UpdateOstBonusProgressBar();

    double m_onEnableTimestamp = 0;
    int32_t m_chestStarsBefore = 0;
    // Both must start from 0 at each opening: a 3 left from an earlier one would put the bars
    // three stars ahead.
    int32_t bonusStars = 0, ostBonusStars = 0;  // added to each bar since the window opened
};

}  // namespace game
