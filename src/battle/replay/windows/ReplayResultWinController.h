/*
 * Holds the widgets and entry points of the window that closes a replay or friendly battle. Show
 * is the single way to fill it. GetTitleId is static and takes the viewer as an argument, so the
 * choice of headline needs no open window.
 */
#pragma once

#include "battle/session/windows/BattleResultWinController.h"

namespace game {

struct BattleConfig;

// The result of a watched replay or a friendly battle, told from the viewer's side.
class ReplayResultWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Text victoryLabel{this, "victoryLabel"}, totalDamageLabel{this, "totalDamageLabel"};
    engine::Bound<PlayerCard> attackerCard{this, "attackerCard"}, defenderCard{this, "defenderCard"};
    Part attackerOutcome{this, "attackerOutcome"}, defenderOutcome{this, "defenderOutcome"};
    // Hidden together in friendly battles and friendly challenge replays.
    Part takenPart{this, "takenPart"}, availablePart{this, "availablePart"};
    // Rows follow the order of BattleUI::LOOT_RESOURCES, with oil at index 2. One loop fills both
    // lists, so they must be equally long.
    engine::BoundList<LootRow> stolenLoot{this, "stolen"}, availableLoot{this, "available"};
    Text availableResources{this, "availableResources"}, stolenResources{this, "stolenResources"};
    // Each title is hidden while its line of goods is empty.
    Text stolenGoodsTitle{this, "stolenGoodsTitle"}, availableGoodsTitle{this, "availableGoodsTitle"};
    engine::Bound<ResultVictoryStarsController> resultVictoryStars{this, "resultVictoryStars"};
    engine::Bound<ArmyUsedPanel> armyPanel{this, "armyPanel"};
    Part friendlyBattleInfoLabel{this, "friendlyBattleInfoLabel"}, goHomeButton{this, "goHomeButton"};

    void Show(const BattleConfig& config);
    void Close() override;  // goes home

    // Null for a count of stars that can't be won.
    static const char* GetTitleId(const PlayerModel& viewer, const PlayerModel& attacker, const PlayerModel& defender,
                                  int32_t stars);

  private:
    void ShowLoot(const PlayerModel& attacker);
    void ShowGoods(const PlayerModel& attacker);
};

}  // namespace game
