#pragma once

#include "progression/museum/windows/ArtifactPicture.h"
#include "ui/manager/WindowController.h"

namespace game {

class MuseumTestPanelSlotController : public engine::Controller {
  public:
    engine::Bound<ArtifactPicture> picture{this, "picture"};
    engine::Bound<engine::Label> cellLabel{this, "cellLabel"};

    void SetRandom();  // any artifact, in any quality
};

// Shows pictures of artifacts at random, so that somebody can look them over. The terminal's command "artifactpictures"
// opens it, and each press of its button adds some more.
class MuseumTestPanelController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> button{this, "button"}, grid{this, "grid"};
    engine::Bound<MuseumTestPanelSlotController> slot{this, "slot"};

    static void Toggle();
    void Init() override;

  private:
    void AddSlots();
};

}  // namespace game
