#pragma once

#include <string>

#include "battle/replay/SpyData.h"
#include "config/tags/TagEnum.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

// One building in a spy report: the template part `spyPanel`.
class SpyWinSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> levelAmountLabel{this, "levelAmountLabel"};
    engine::Bound<engine::Label> completionAmountLabel{this, "completionAmountLabel"};
    engine::Bound<engine::ProgressBar> progressBar{this, "progressBar"};
    engine::Bound<engine::Button> fullReportButton{this, "fullReportButton"};
    engine::Bound<engine::SceneObject> redactedContainer{this, "redactedContainer"};

    void UpdateUI(int32_t level, int32_t done, int32_t total, bool isUncovered);
    bool IsFullReportAvailable() const { return !redactedContainer->IsActiveSelf(); }
};

// A spy's report on an enemy's library, university and museum. Its spy level decides how many of them it shows.
class SpyWinController : public WindowController {
  public:
    engine::Bound<engine::Label> playerLabel{this, "playerLabel"};
    engine::Bound<SpyWinSlotController> librarySlot{this, "librarySlot"}, universitySlot{this, "universitySlot"};
    engine::Bound<SpyWinSlotController> museumSlot{this, "museumSlot"};
    engine::Bound<engine::SceneObject> artifactGrid{this, "artifactGrid"}, artifactSlot{this, "artifactSlot"};
    engine::Bound<engine::SceneObject> noArtifactsLabel{this, "noArtifactsLabel"};

    void Init() override;
    void Close() override;
    void UpdateUI(const SpyData& report, const std::string& playerName);

  private:
    void ShowLegendaries(const SpyData::Artifacts& artifacts);
    void OnFullReportClicked(const SpyWinSlotController& panel, TagEnum source) const;

    SpyData m_report;  // a copy, since the war's data is replaced whenever it is reloaded
    std::string m_playerName;
};

}  // namespace game
