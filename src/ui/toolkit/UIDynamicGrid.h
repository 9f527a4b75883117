#pragma once

#include "engine/ui/Arrangement.h"

namespace game {

// Children of one size in lines that fill the widget's whole width, or height: they grow or shrink a little for that.
// In templates: `dynamicGrid NAME element=100x120 container=500x400 scale=0.9,1.1 align=top-left`, or with `columns`
// for lines from top to bottom.
class UIDynamicGrid : public engine::Arrangement {
  public:
    enum class LineDirection : uint8_t { Horizontal, Vertical };  // lines are rows, or columns

    LineDirection arrangement = LineDirection::Horizontal;
    engine::Pivot gridPivot = engine::Pivot::TopLeft;  // of the lines together, and of one that isn't full
    engine::Vector2 preferedElementSize{100, 100};
    engine::Vector2 preferedContainerSize{500, 500};  // for which children keep their size
    engine::Vector2 scaleLimit{0.9f, 1.1f};           // scaling allowed before the number of children in a line changes
    bool animateSmoothly = false;                     // children glide to their places
    float realScale = 1;                              // of the last arrangement

    engine::SceneObject* GetChild(int index) const;  // none past the end
    // These only ask for a new arrangement: the caller puts the child below the grid, or takes it away.
    void AddChild(const engine::SceneObject* child);
    void AddChild(const engine::SceneObject* child, int index);
    engine::SceneObject* RemoveChild(int index);         // none past the end
    bool RemoveChild(const engine::SceneObject* child);  // false: it isn't one of the grid's

  protected:
    engine::Rect Arrange(const std::vector<engine::SceneObject*>& children) override;

  private:
    int FitLine(float room);  // sets the scale, answers how many stand in a line
    void Put(engine::SceneObject& child, engine::Vector2 center);
    bool m_isArranged = false;
};

}  // namespace game
