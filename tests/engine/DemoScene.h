#pragma once

#include "engine/audio/Audio.h"
#include "engine/ui/Bound.h"
#include "engine/ui/InputField.h"

namespace engine {

class AnimatedSprite;

// Something of everything that the engine layer has: a meadow with animated sprites, a frame of counters and buttons
// around it, and a window with a long list, fields and things that react.
class DemoScene : public Controller {
  public:
    static constexpr int ROWS = 1000, SPRITES = 120;

    static DemoScene* Create();
    void ShowWindow(bool shown);

    Bound<Grid> rows{this, "rows"};
    Bound<SceneObject> row{this, "row"};
    Bound<ScrollView> list{this, "list"};
    Bound<InputField> nameInput{this, "nameInput"};
    Bound<Label> infoLabel{this, "infoLabel"};
    Bound<ProgressBar> buildProgress{this, "buildProgress"};
    Bound<Button> buildButton{this, "buildButton"};
    Bound<Button> buyButton{this, "buyButton"};
    Bound<Button> closeButton{this, "closeButton"};

    AudioSource sound;
    int built = 0;

    void Awake() override;

  private:
    void FillList();
    void OnBuild();
    void OnName(InputField* field);
};

}  // namespace engine
