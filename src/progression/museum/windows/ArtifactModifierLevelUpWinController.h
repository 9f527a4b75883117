/*
 * Keeps what one leveling step needs between opening the window and the server's answer: the
 * artifact, the index of its modifier and the row to renew. Prices aren't stored, since they
 * depend on the current level and are worked out on demand.
 */
#pragma once

#include "engine/Ref.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactPicture.h"
#include "ui/manager/WindowController.h"

namespace game {

class ArtifactModifierSlotController;

// A modifier at this level and at the next, with what the step costs. It sells what is missing.
class ArtifactModifierLevelUpWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<ArtifactPicture> picture{this, "picture"};
    ArtifactStars stars{this, "star"};
    Text artifactLabel{this, "artifactLabel"}, artifactLevelLabel{this, "artifactLevelLabel"};
    Text modifierLabel{this, "modifierLabel"};
    Text thisLevelTitle{this, "thisLevelTitle"}, thisLevelLabel{this, "thisLevelLabel"};
    Text nextLevelTitle{this, "nextLevelTitle"}, nextLevelLabel{this, "nextLevelLabel"};
    Part resourceGrid{this, "resourceGrid"}, resourceSlot{this, "resourceSlot"};
    engine::Bound<engine::Button> levelUpButton{this, "levelUpButton"};
    Text timeLabel{this, "timeLabel"}, levelUpLabel{this, "levelUpLabel"};

    void Init() override;
    void OnDisable() override;
    void Show(const ArtifactPtr& artifact, int32_t index, ArtifactModifierSlotController* slot);
    void UpdateUI();
    void TryLevelUp();
    void DoLevelUp();

  private:
    // The resource differs by artifact; the blueprints are always ARTIFACT_LEVELUP1.
    struct Cost {
        TagEnum resource;
        int32_t amount, blueprints;
    };
    // Needs an artifact, so Show has to come first.
    Cost GetCost() const;
    void BuyResource(const Cost& cost, int32_t missing);

    ArtifactPtr m_artifact;
    int32_t m_index = 0;
    // Checked before use, since the row may be gone when the answer arrives.
    engine::Ref<ArtifactModifierSlotController> m_slotController;
    // Reset by Show and once the store has been opened.
    int m_numPushes = 0;  // offers of the resource in a row
};

}  // namespace game
