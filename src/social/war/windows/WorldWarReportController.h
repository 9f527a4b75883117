#pragma once

#include "engine/ui/Widgets.h"
#include "social/war/windows/WorldWarReportAllianceWinController.h"
#include "social/war/windows/WorldWarReportBattlesWinController.h"
#include "social/war/windows/WorldWarReportStatsWinController.h"
#include "ui/manager/WindowController.h"

namespace game {

enum class WorldWarReportState : uint8_t { STATS, BATTLES, ALLIANCE, ENEMY };

// Both alliances at the head of the war's report: the template part `warBanner`.
class WorldWarBannerWinController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;
    Text goodGuyName{this, "goodGuyName"}, badGuyName{this, "badGuyName"};
    Text goodGuyLevelLabel{this, "goodGuyLevelLabel"}, badGuyLevelLabel{this, "badGuyLevelLabel"};
    Text goodGuyStars{this, "goodGuyStars"}, badGuyStars{this, "badGuyStars"};
    Text goodGuyAttacksUsed{this, "goodGuyAttacksUsed"}, badGuyAttacksUsed{this, "badGuyAttacksUsed"};
    Text goodGuyBattlesWon{this, "goodGuyBattlesWon"}, badGuyBattlesWon{this, "badGuyBattlesWon"};
    engine::Bound<engine::Image> goodGuyCrest{this, "goodGuyCrest"}, badGuyCrest{this, "badGuyCrest"};

    void UpdateUI();
};

// The war's report: what both alliances have reached, each battle, and each participant. On planning day there are only
// participants.
class WorldWarReportController final : public WindowController {
  public:
    void Init() override;
    void Close() override;
    void OnEnable() override;
    void FixedUpdate() override;
    void UpdateUI();
    void SetOnClose(std::function<void()> action) { m_onClose = std::move(action); }
    void Reset() { m_onClose = {}; }
    void SetAllianceActive() { OpenTab(WorldWarReportState::ALLIANCE); }
    void SetEnemiesActive() { OpenTab(WorldWarReportState::ENEMY); }
    void ReportAttack();  // the player has attacked
    bool IsOpen() const { return m_isOpen; }
    void HandleChatStatusChange();
    bool IsInUse() const { return m_isOpen; }

    static void OpenOverResults();  // the results come back when it closes, if they were open

  private:
    void OpenTab(WorldWarReportState tab);
    void UpdateTabs();

    engine::Bound<engine::Image> colorSprite{this, "colorSprite"};
    engine::Bound<engine::SceneObject> planningWin{this, "planningWin"};  // until there are battles to tell of
    engine::Bound<engine::Label> planningTimerLabel{this, "planningTimerLabel"};
    engine::Bound<WorldWarBannerWinController> bannerWin{this, "bannerWin"};
    engine::Bound<WorldWarReportStatsWinController> statsWin{this, "statsWin"};
    engine::Bound<WorldWarReportBattlesWinController> battlesWin{this, "battlesWin"};
    engine::Bound<WorldWarReportAllianceWinController> allianceWin{this, "allianceWin"};

    WorldWarReportState m_state = WorldWarReportState::ALLIANCE;
    bool m_isOpen = false;  // also while its war's map is hidden for a replay
    std::function<void()> m_onClose;
};

}  // namespace game
