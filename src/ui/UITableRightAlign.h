#pragma once

#include "engine/ui/Arrangement.h"
#include "engine/ui/TemplateSettings.h"

namespace game {

// A table whose rows begin at the right and grow to the left. In templates: `rightTable NAME columns=3 padding=4,2`.
class UITableRightAlign : public engine::Arrangement {
  public:
    enum class Direction : uint8_t { Down, Up };

    int columns = 0;  // 0: all in one row
    Direction direction = Direction::Down;
    engine::Vector2 padding;  // around each cell

  protected:
    engine::Rect Arrange(const std::vector<engine::SceneObject*>& children) override;
};

// Moves its object's children so that together they stand around the object's place.
class UICenterChildren : public engine::Component, public engine::TemplateSettings {
  public:
    enum class Direction : uint8_t { None, Horizontal, Vertical, Both };

    Direction direction = Direction::Both;
    bool everyFrame = true;
    bool repositionNow = false;  // once, in the next frame

    void Recenter();
    void ReadSettings(const engine::TemplateAttributes& attributes) override;
    void Start() override { Recenter(); }
    void Update(float seconds) override;
};

}  // namespace game
