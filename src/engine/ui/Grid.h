#pragma once

#include "engine/ui/Arrangement.h"

namespace engine {

// Children in equal cells, line after line. With a widget on its object the lines start at the rectangle's upper left
// and the rectangle grows with them; without one the first cell's centre is the object's place.
class Grid : public Arrangement {
  public:
    enum class Direction : uint8_t { Horizontal, Vertical };  // lines are rows, or columns

    Direction direction = Direction::Horizontal;
    float cellWidth = 200, cellHeight = 200;
    int maxPerLine = 0;  // 0: one endless line; -1: as many as the rectangle has room for
    bool fitsContent = true;
    Pivot align = Pivot::TopLeft;  // of the cells within a bigger rectangle, and of a line that isn't full

    std::pair<int, int> ChildrenIn(const Rect& local) const override;
    bool CanSkipChildren() const override { return m_plain; }

  protected:
    Rect Arrange(const std::vector<SceneObject*>& children) override;

  private:
    int PerLine(int count) const;

    int m_perLine = 1;
    Vector2 m_firstCorner;  // upper left of the first cell
    bool m_plain = false;   // the children stand in cells in their own order
};

// Children of any size in columns that are as wide as their widest cell, in rows as high as their highest.
class Table : public Arrangement {
  public:
    enum class Direction : uint8_t { Down, Up };

    int columns = 0;  // 0: all in one row
    Direction direction = Direction::Down;
    Vector2 padding;  // around each cell
    bool keepWithinPanel = false;
    bool fitsContent = true;
    bool growsLeft = false;  // rows begin at the right

    void ReadLayout(const TemplateAttributes& attributes);  // all that a template says of a table

  protected:
    Rect Arrange(const std::vector<SceneObject*>& children) override;
};

// Children one after the other, or on top of each other. `grow` of a child takes a share of the free room.
class Flow : public Arrangement {
  public:
    enum class Axis : uint8_t { Row, Column, Stack };
    enum class Align : uint8_t { Start, Center, End, Stretch };

    explicit Flow(Axis axis = Axis::Row) : axis(axis) {}

    Axis axis;
    float spacing = 0;
    float paddingLeft = 0, paddingTop = 0, paddingRight = 0, paddingBottom = 0;
    Align align = Align::Center;                 // across the axis; for a stack both ways
    Align justify = Align::Start;                // along the axis, when nothing grows
    bool fitsWidth = false, fitsHeight = false;  // its own rectangle follows the content

  protected:
    Rect Arrange(const std::vector<SceneObject*>& children) override;

  private:
    Rect ArrangeStack(const std::vector<SceneObject*>& children, const Rect& inner);
};

}  // namespace engine
