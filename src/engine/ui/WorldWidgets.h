#pragma once

#include <vector>

#include "engine/graphics/Drawable.h"
#include "engine/ui/Touches.h"

namespace engine {

class Widget;

// Shows the widgets below its object in the world, among what cameras draw: they move, scale and hide with it. Touches
// reach them behind everything on the canvases.
class WorldWidgets final : public Drawable {
  public:
    WorldWidgets() = default;
    WorldWidgets(const WorldWidgets& other)
        : Drawable(other), reach(other.reach), zooms(other.zooms) {}  // a copy builds its own lists

    float reach = 450;   // from its object to the end of anything below it, at the object's scale
    bool zooms = false;  // its texts change their size all the time: see StretchedText

    void Draw() override;
    Rect WorldArea() const override;
    void OnEnable() override;
    void OnDisable() override;

    static const std::vector<WorldWidgets*>& All();  // that are active
    // Returns the world widgets under a point of the canvas, nearest first.
    static void AddHits(Vector2 point, std::vector<Touches::Hit>& hits);

  private:
    void Refresh() const;

    mutable std::vector<Widget*> m_widgets;
    mutable std::vector<TouchArea*> m_areas;  // from back to front
    mutable uint64_t m_listed = 0;            // the Structure() from which the lists were built
};

}  // namespace engine
