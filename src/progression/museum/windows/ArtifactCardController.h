#pragma once

#include <functional>
#include <string>

#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactPicture.h"

namespace game {

// One artifact in a list: its picture, name, level and stars, and the upgrade that it waits for. The collection, the
// choices for an exhibit and the exhibits themselves all show artifacts this way. The template part `artifactCard`.
class ArtifactCardController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<ArtifactPicture> picture{this, "picture"};
    Text nameLabel{this, "nameLabel"}, levelLabel{this, "levelLabel"};
    ArtifactStars stars{this, "star"};
    engine::Bound<engine::Image> backSprite{this, "backSprite"};
    Part newBadge{this, "newBadge"}, equippedBadge{this, "equippedBadge"};
    Part selectedMark{this, "selectedMark"}, busySign{this, "busySign"}, infoButton{this, "infoButton"};
    Text payoutLabel{this, "payoutLabel"};
    Part upgradePanel{this, "upgradePanel"};
    Text upgradeTimeLabel{this, "upgradeTimeLabel"}, finishLabel{this, "finishLabel"};
    engine::Bound<engine::Button> finishButton{this, "finishButton"};

    void Show(const ArtifactPtr& artifact, std::function<void()> onTap);  // without an artifact the card hides
    void ShowAsRemoval(std::function<void()> onTap);                      // the entry that empties an exhibit
    void UpdateUI();
    void SetSelected(bool selected) { selectedMark->SetActive(selected); }
    void SetPayout(const std::string& payout);  // what it would break down into; empty: not shown
    void SetDimmed(bool dimmed);
    void SetInfo(std::function<void()> onInfo);  // a button of its own, where a tap chooses
    void HideUpgrade();                          // where a running upgrade can't be finished
    const ArtifactPtr& GetArtifact() const { return m_artifact; }

    void FixedUpdate() override;

  private:
    void UpdateUpgrade();

    ArtifactPtr m_artifact;
    bool m_hidesUpgrade = false;
};

}  // namespace game
