/*
 * Declares the upgrade window: its parts, bound by name to objects of the scene, and the steps
 * from a tap to the server's answer. Show has to come before UpdateUI or a tap, since these read
 * the artifact that it stores.
 */
#pragma once

#include <functional>

#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactModifierSlotController.h"
#include "progression/museum/windows/ArtifactPicture.h"
#include "ui/manager/WindowController.h"

namespace game {

// Starts the upgrade of an artifact to its next quality, which it shows already. It takes time, or crowns.
class UpgradeArtifactWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<ArtifactPicture> picture{this, "picture"};
    ArtifactStars stars{this, "star"};
    Text artifactLabel{this, "artifactLabel"}, upgradeUnlocksLabel{this, "upgradeUnlocksLabel"};
    engine::BoundList<ArtifactModifierSlotController> modifierSlots{this, "modifierSlot"};
    Part resourceGrid{this, "resourceGrid"}, resourceSlot{this, "resourceSlot"};
    engine::Bound<engine::Button> upgradeButton{this, "upgradeButton"}, instantButton{this, "instantButton"};
    Text upgradeTimeLabel{this, "upgradeTimeLabel"}, upgradeButtonLabel{this, "upgradeButtonLabel"};
    Text instantTimeLabel{this, "instantTimeLabel"}, instantButtonLabel{this, "instantButtonLabel"};

    void Init() override;
    void Close() override;
    void Show(const ArtifactPtr& artifact, std::function<void()> onComplete);
    // Reads costs, time and balances afresh, so it can be called whenever the player's materials
    // have changed.
    void UpdateUI();

  private:
    int32_t GetInstantPrice() const;
    bool OffersMissingMaterial() const;
    void TryUpgrade();
    void TryInstantUpgrade();
    // Both ways of upgrading meet here; the flag decides in StartUpgrade whether paying follows.
    void TakeOffAndUpgrade(bool instantly);
    void StartUpgrade(bool instantly, ArtifactCategory exhibitCategory);
    void End(bool success);

    // Shared, so the artifact outlives a change of the player's list while the window shows it.
    ArtifactPtr m_artifact;
    // May be empty. Runs after a successful start, once the window has been hidden, and not after
    // a failure.
    std::function<void()> m_onComplete;
};

}  // namespace game
