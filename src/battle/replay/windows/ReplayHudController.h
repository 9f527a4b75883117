#pragma once

#include <string_view>

#include "battle/session/windows/BattleUI.h"
#include "battle/session/windows/DamagePercentWinController.h"
#include "battle/session/windows/DefenderWinController.h"
#include "ui/manager/WindowController.h"

namespace game {

struct BattleConfig;

// The HUD of a replay: both players, the loot, and the viewer's controls. It changes nothing in the
// battle but the time scale.
class ReplayHudController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    engine::Bound<PlayerCard> attackerCard{this, "attackerCard"}, defenderCard{this, "defenderCard"};
    engine::BoundList<LootRow> stolenLoot{this, "stolen"}, availableLoot{this, "available"};
    engine::Bound<TradeGoodsPanel> tradeGoods{this, "tradeGoods"};
    Part defensiveBuffs{this, "defensiveBuffs"}, offensiveBuffs{this, "offensiveBuffs"}, buffSlot{this, "buffSlot"};
    engine::Bound<DamagePercentWinController> damagePercentWin{this, "damagePercentWin"};
    Part endBattleButton{this, "endBattleButton"}, playspeedButton{this, "playspeedButton"};
    Part pauseButton{this, "pauseButton"}, pausesprite{this, "pausesprite"}, playsprite{this, "playsprite"};
    Part betaLabel{this, "betaLabel"}, stolenPart{this, "stolenPart"}, availablePart{this, "availablePart"};
    engine::Bound<engine::Label> speedUpLabel{this, "speedUpLabel"};
    engine::Bound<engine::Label> battleTimeRemainingLabel{this, "battleTimeRemainingLabel"};

    void Init() override;
    void Close() override;  // leaves the replay at once
    void OnEnable() override;

    void Show(const BattleConfig& config);
    void OnStep() { m_hasStepped = true; }
    void Update(float seconds) override;  // a fast replay has many steps in each frame
    void UpdateTradeGoodWin();
    void UpdateReplaySpeed(float speed, bool force);  // unless forced, a speed that the viewer chose stays
    void SetTimeRemainingText(std::string_view text) { battleTimeRemainingLabel->SetText(text); }

  private:
    void UpdateUI();
    void ShowBuffs(const PlayerModel& attacker, const PlayerModel& defender);
    void ToggleSpeedButtonCallback();
    void TogglePauseButtonCallback();
    void SetPaused(bool isPaused);

    bool m_userManipulated = false, m_hasStepped = false;
    float m_timeScale = 1;  // restored after a pause
};

}  // namespace game
