#pragma once

#include <functional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// A number that the player changes step by step. Beyond either end it goes on at the other.
class Stepper : public engine::Controller {
  public:
    engine::Bound<engine::Label> valueLabel{this, "valueLabel"};
    engine::Bound<engine::SceneObject> lessButton{this, "lessButton"}, moreButton{this, "moreButton"};

    struct Range {
        int least = 0, most = 0, step = 1;
    };
    void Init(Range range, std::function<std::string(int value)> textOf);
    int Value() const { return m_value; }
    void SetValue(int value);
    static int Next(int value, const Range& range, bool isUp);

  private:
    Range m_range;
    std::function<std::string(int)> m_textOf;
    int m_value = 0;
};

}  // namespace game
