/*
 * Declares the HUD window together with the state that its phases share. Prepare comes first for
 * each battle or visit, then SignalBattleStart when the fighting begins; for missiles,
 * PrepMissileReticles has to precede StartMissileScan. The flags at the end of the class connect
 * these calls to Update and FixedUpdate: a phase sets one, the per-frame method works while it is
 * set, and Reset clears them all.
 */
#pragma once

#include <string_view>
#include <vector>

#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

// Declaring the names is enough, because this header only returns references to them. Code that
// uses a panel has to include its own header.
class AttackerWinController;
class DamagePercentWinController;
class DefenderWinController;
class DeployTroopsWinController;

// The HUD of an attack or a visit: timers, buttons, the tray and the panels of both sides.
// BattleWinWar.cpp has what a war between alliances adds.
class BattleWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    // Its visibility doubles as the permission to leave an attack, because Close ignores the
    // request while it is hidden.
    engine::Bound<engine::Button> endBattleButton{this, "endBattleButton"};
    Part returnHomeButton{this, "returnHomeButton"}, nextMatchButton{this, "nextMatchButton"};
    Part speedToggleButton{this, "speedToggleButton"}, botGradient{this, "botGradient"};
    Text endBattleLabel{this, "endBattleLabel"}, returnHomeLabel{this, "returnHomeLabel"};
    Text nextMatchCostLabel{this, "nextMatchCostLabel"}, speedUpLabel{this, "speedUpLabel"};
    Part battleStartTimerWin{this, "battleStartTimerWin"}, battleTimeRemainingWin{this, "battleTimeRemainingWin"};
    Text timerLabel{this, "timerLabel"}, battleTimeRemainingLabel{this, "battleTimeRemainingLabel"};
    Text conquorValueLabel{this, "conquorValueLabel"}, defeatValueLabel{this, "defeatValueLabel"};
    engine::Bound<engine::Widget> quickVictoryContainer{this, "quickVictoryContainer"};
    engine::Bound<engine::ProgressBar> quickVictoryProgressBar{this, "quickVictoryProgressBar"};
    Part quickVictoryStarSprite{this, "quickVictoryStarSprite"};
    engine::Bound<engine::Widget> missileSiloAnimContainer{this, "missileSiloAnimContainer"};
    engine::Bound<engine::ProgressBar> missileSiloScanScrollBar{this, "missileSiloScanScrollBar"};
    engine::Bound<engine::Image> missileScanLine{this, "missileScanLine"};  // moves with the bar's end
    Part deployTroopsWin{this, "deployTroopsWin"}, damagePercentWin{this, "damagePercentWin"};
    // Reset doesn't touch defenderLootWin. PrepAttack sets it on or off each time, off for a
    // friendly battle.
    Part attackerWin{this, "attackerWin"}, defenderWin{this, "defenderWin"}, defenderLootWin{this, "defenderLootWin"};
    Part defensiveBuffs{this, "defensiveBuffs"}, defensiveBuffSlot{this, "defensiveBuffSlot"};

    Part coalitionAnimationWin{this, "coalitionAnimationWin"};
    Part goodGuyBanner{this, "goodGuyBanner"}, badGuyBanner{this, "badGuyBanner"};
    Part playerCarousel{this, "playerCarousel"};
    Text playerCarouselTitle{this, "playerCarouselTitle"}, rankLabel{this, "rankLabel"};
    engine::Bound<engine::Image> rankSprite{this, "rankSprite"};
    engine::Bound<engine::Image> playerCarouselGradientSprite{this, "playerCarouselGradientSprite"};
    engine::Bound<engine::Image> playerCarouselNext{this, "playerCarouselNext"};
    engine::Bound<engine::Image> playerCarouselBack{this, "playerCarouselBack"};
    Part playerCarouselOffensiveBuffs{this, "playerCarouselOffensiveBuffs"};
    Part playerCarouselDefensiveBuffs{this, "playerCarouselDefensiveBuffs"};
    Part playerCarouselBuffSlot{this, "playerCarouselBuffSlot"};

    void Init() override;
    void Close() override;  // asks whether to end the battle
    void OnEnable() override;
    void Update(float seconds) override;
    void FixedUpdate() override;

    DeployTroopsWinController& Tray() const;
    DamagePercentWinController& DamagePanel() const;

    // --- before the fighting
    void Prepare();  // for the battle or visit that the session has now
    void Reset();
    void PrepVisit();
    void GatherStartingInfo();
    // This and SetTimeRemainingText change only the text. Whether the timer can be seen is up to
    // Prepare and SignalBattleStart.
    void SetTimerLabelText(std::string_view text) { timerLabel->SetText(text); }

    // --- during it
    void SignalBattleStart();
    void SetTimeRemainingText(std::string_view text) { battleTimeRemainingLabel->SetText(text); }
    void SetEndBattleButtonGreen(bool isGreen);

    // --- missiles: a scan reveals their targets, and only then may they be launched
    void PrepMissileReticles();
    void StartMissileScan();
    // The progress stays above 1 once the scan is done, so this holds until Reset or another scan
    // puts it back to 0. The second condition is needed because a scan may end before the battle
    // starts.
    bool CanLaunchMissile() const { return m_scanProgress >= 1 && m_battleStarted; }

  private:
    AttackerWinController& AttackerPanel() const;
    DefenderWinController& DefenderPanel() const;
    void PrepAttack(bool isAgainstPlayer);
    void ShowTrophies();
    void ShowSpeed();
    void ToggleSpeed();
    // Static, so the popup gets a plain function and holds no pointer to the window while the
    // question is open.
    static void EndBattle();
    static void OnNextMatch();
    // Serves both as a direct call and as the callback after a purchase, so it can't assume that
    // the battle is still waiting to begin.
    static void FindNextMatch();
    void EndQuickVictory(bool isWon);

    void InitCarousel();
    void ShowBuffs();
    void ShowCoalitionBanners();
    void ShowCarousel();
    void StepCarousel(bool isForward);

    // screenX is compared directly with m_scanProgress, so both must use the same scale, on which
    // the scan runs from 0 to 1.
    struct Reticle {
        float screenX;
        engine::Ref<engine::SceneObject> object;
    };
    // Reset leaves this list alone; PrepMissileReticles empties and refills it.
    std::vector<Reticle> m_missileLocations;  // that the scan hasn't reached
    float m_scanProgress = 0;
    // m_quickVictoryPulse only remembers that the star's pulse has begun, so that FixedUpdate
    // doesn't start another at each step.
    bool m_battleStarted = false, m_showMissileScan = false, m_showQuickVictory = false, m_quickVictoryPulse = false;
};

}  // namespace game
