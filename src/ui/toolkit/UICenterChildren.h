#pragma once

#include <cstdint>

#include "engine/Component.h"
#include "engine/ui/TemplateSettings.h"

namespace game {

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
