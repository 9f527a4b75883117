#pragma once

#include <functional>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "progression/museum/Artifact.h"

namespace game {

// One modifier of an artifact: what it adds, its level, and the buttons that improve it or roll it anew. Windows that
// only show it leave the buttons out.
class ArtifactModifierSlotController : public engine::Controller {
  public:
    static constexpr auto OPTIONAL = engine::Need::Optional;

    engine::Bound<engine::Label> titleLabel{this, "titleLabel"}, curStatLabel{this, "curStatLabel"};
    engine::Bound<engine::Label> levelLabel{this, "levelLabel"};
    engine::Bound<engine::SceneObject> lockSprite{this, "lockSprite"};
    engine::Bound<engine::ProgressBar> levelBar{this, "levelBar"};
    engine::Bound<engine::Button> levelButton{this, "levelButton", OPTIONAL};
    engine::Bound<engine::Button> rerollButton{this, "rerollButton", OPTIONAL};

    struct Options {
        bool showNextQuality = false;  // as it will be after the upgrade
        bool canLevelUp = false;
        bool canReroll = false;  // the artifact is the player's own
    };
    void Init(const ArtifactPtr& artifact, int32_t order, Options options, std::function<void()> onReroll = {});
    void UpdateUI();
    bool CanReroll() const;

  private:
    void OnLevelClick();
    void OnRerollClick();
    void Reroll();

    ArtifactPtr m_artifact;
    int32_t m_order = 0;
    Options m_options;
    std::function<void()> m_onReroll;
};

}  // namespace game
