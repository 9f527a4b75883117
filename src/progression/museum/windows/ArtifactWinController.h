/*
 * Declares a window driven by two inputs, the artifact and the context it was opened from.
 * SetContext comes first, then SetArtifact, which draws everything; UpdateUI redraws later and
 * does nothing without an artifact.
 */
#pragma once

#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactModifierSlotController.h"
#include "progression/museum/windows/ArtifactPicture.h"
#include "ui/manager/WindowController.h"

namespace game {

// One artifact with all that can be done with it, from where the window was opened.
class ArtifactWinController : public WindowController {
  public:
    // What the window was opened for: a piece of the collection, an exhibit, a preview, a spied player's exhibit.
    static constexpr int CONTEXT_INFO = 0, CONTEXT_MUSEUM = 1, CONTEXT_INFO_ONLY = 2, CONTEXT_SPY_VIEW = 3;

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<ArtifactPicture> picture{this, "picture"};
    engine::Bound<engine::Image> backSprite{this, "backSprite"}, categorySprite{this, "categorySprite"};
    Text categoryLabel{this, "categoryLabel"}, levelLabel{this, "levelLabel"}, flavorLabel{this, "flavorLabel"};
    ArtifactStars stars{this, "star"};
    engine::BoundList<ArtifactModifierSlotController> modifierSlots{this, "modifierSlot"};
    Part ownerButtons{this, "ownerButtons"}, finishUpgradePanel{this, "finishUpgradePanel"};
    Part fullyUpgradedLabel{this, "fullyUpgradedLabel"}, busySign{this, "busySign"};
    engine::Bound<engine::Button> upgradeButton{this, "upgradeButton"}, breakButton{this, "breakButton"};
    // One button for assigning, swapping, removing and viewing in the museum. UpdateContextButton
    // labels it and OnContext acts, so their conditions have to match.
    engine::Bound<engine::Button> contextButton{this, "contextButton"};
    Part cancelButton{this, "cancelButton"}, finishButton{this, "finishButton"};
    Text upgradingLabel{this, "upgradingLabel"}, finishCostLabel{this, "finishCostLabel"};
    Text breakLabel{this, "breakLabel"}, contextLabel{this, "contextLabel"}, requirementLabel{this, "requirementLabel"};

    void Init() override;
    void Close() override;
    void OnDisable() override;
    void FixedUpdate() override;

    // Stores the value without redrawing.
    void SetContext(int context) { m_context = context; }
    void SetArtifact(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory);
    void UpdateUI();

  private:
    // False for previews and spied exhibits, which hides the owner's buttons and keeps FixedUpdate
    // from finishing the upgrade.
    bool IsOwn() const { return m_context == CONTEXT_INFO || m_context == CONTEXT_MUSEUM; }
    void UpdateUpgrade();
    void UpdateContextButton();
    void OnUpgrade();
    void OnCancelUpgrade();
    void OnContext();
    void Assign(ArtifactCategory exhibitCategory);
    void Unassign();

    // Null after OnDisable, until the next SetArtifact.
    ArtifactPtr m_artifact;
    // Used for an artifact already on display, to find candidates for its place and to unassign
    // it. A new placement looks for an open exhibit instead.
    ArtifactCategory m_exhibitCategory = ArtifactCategory::ALL;
    int m_context = CONTEXT_INFO;
};

}  // namespace game
