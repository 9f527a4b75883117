#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/laws/AllianceResearchModel.h"

namespace game {

struct BranchConfig;
class CityHallLawPathController;

// A branch of laws on the parliament's map, with the path that leads to it from the middle.
class CityHallBranchSlotController final : public engine::Controller {
  public:
    AllianceBranch BranchId = AllianceBranch::NONE;  // none: one that is still to come

    void Init(AllianceBranch branch, CityHallLawPathController* path, std::function<void()> onClick);
    bool IsPreview() const;
    void OnEnable() override;
    void OnDisable() override;
    void Update(float seconds) override;

  private:
    void ShowProgress();
    void ShowHighlight();
    void OnLawLevelUpdated(const LawProgressEventArgs& change);

    engine::Bound<engine::Label> lawNameLabel{this, "lawNameLabel"}, lawProgressLabel{this, "lawProgressLabel"};
    engine::Bound<engine::ProgressBar> donationMeter{this, "donationMeter"};
    engine::Bound<engine::Image> lawIconSprite{this, "lawIconSprite"};
    engine::Bound<engine::SceneObject> detailsButton{this, "detailsButton"};

    engine::Ref<CityHallLawPathController> m_path;
    std::function<void()> m_onClick;
    int32_t m_researchedLevels = 0, m_totalLevels = 0, m_shownLevels = 0;
    float m_playTime = 0;  // of a level that is being celebrated; others wait
    bool m_initialized = false;
};

}  // namespace game
