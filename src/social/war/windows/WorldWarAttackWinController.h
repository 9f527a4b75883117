#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/war/windows/WarBasePanel.h"

namespace game {

// What an attack has brought: the template part `warAttackRow`.
class WarAttackRow : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "attackRowTitle"}, damageLabel{this, "attackRowDamage"};
    engine::Bound<engine::Label> timerLabel{this, "attackRowTimer"};
    engine::Bound<engine::Label> counterLabel{this, "attackRowCounter"};  // which attack of the same player it was
    engine::BoundList<engine::Image> stars{this, "attackRowStar"};

    void Show(const std::string& title, int32_t damage, double seconds, int32_t starsWon,
              const std::string& counter = {});
};

// The selected base on battle day and when the war is over: its loot, who has attacked it best, and the ways there. Of
// an ally it shows the attacks that they have made.
class WorldWarAttackWinController : public WarBasePanel {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Part attackButton{this, "attackButton"}, replayButton{this, "replayButton"};
    Text recommendedLabel{this, "recommendedLabel"}, attacksRemainingLabel{this, "attacksRemainingLabel"};
    Part rewardsContainer{this, "rewardsContainer"};
    Text rewardsLabel{this, "rewardsLabel"};
    Part bestAttackNoAttacks{this, "bestAttackNoAttacks"}, bestAttackContainer{this, "bestAttackContainer"};
    Text bestAttackRankLabel{this, "bestAttackRankLabel"};
    engine::Bound<engine::Image> bestAttackRankSprite{this, "bestAttackRankSprite"};
    engine::Bound<WarAttackRow> bestAttack{this, "bestAttack"};
    Part goodGuyAttackContainer{this, "goodGuyAttackContainer"}, goodGuyNoAttacks{this, "goodGuyNoAttacks"};
    engine::BoundList<WarAttackRow> goodGuyAttacks{this, "goodGuyAttack"};

    void Init();
    void UpdateAttackWin(WorldWarDotController* dot);

  private:
    void UpdateGoodGuyAttacks(const WorldWarDotData& dot);
    void UpdateEnemy(const WorldWarDotController& dot);
    void UpdateRewards(const WorldWarDotData& dot);
    void UpdateBestAttack(const WorldWarDotData& dot);
};

}  // namespace game
