#pragma once

#include <memory>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/windows/WarXpRows.h"

namespace game {

class AttackHistoryData;

// One figure of both alliances side by side: the template part `warStatSlot`.
class WorldWarReportStatsSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> leftColumn{this, "leftColumn"}, centerColumn{this, "centerColumn"};
    engine::Bound<engine::Label> rightColumn{this, "rightColumn"};
    engine::Bound<engine::SceneObject> leftReplayButton{this, "leftReplayButton"};
    engine::Bound<engine::SceneObject> rightReplayButton{this, "rightReplayButton"};

    void Init(const WorldWarStatColumnConfig& config);
    void UpdateUI();

  private:
    void ShowBestBattle(bool isGood, bool isAttack);

    WorldWarStatColumnConfig m_config;
    std::shared_ptr<AttackHistoryData> leftReplay, rightReplay;
};

// The figures of the war's report, in the groups of the configuration, and what earned experience.
class WorldWarReportStatsWinController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    engine::Bound<engine::ScrollView> statsContainer{this, "statsContainer"};
    engine::BoundList<engine::SceneObject> groups{this, "statGroup"};  // by their ids in the configuration
    engine::Bound<WorldWarReportStatsSlotController> statSlot{this, "statSlot"};
    engine::Bound<WarXpRows> xpRows{this, "xpRows"};

    void Init();
    void UpdateUI();

  private:
    std::vector<engine::Ref<WorldWarReportStatsSlotController>> statSlots;
};

}  // namespace game
