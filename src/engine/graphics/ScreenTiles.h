#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/graphics/PictureScroll.h"

namespace engine {

// In pixels of the target, from its lower left corner.
struct PixelBox {
    int x = 0, y = 0, width = 0, height = 0;
    bool IsEmpty() const { return width <= 0 || height <= 0; }
    PixelBox Common(const PixelBox& other) const;
    friend bool operator==(const PixelBox&, const PixelBox&) = default;
};

uint64_t MixHash(uint64_t hash, uint64_t value);

// Finds the parts of the screen that differ from the last picture. Each tile has a hash of all that was drawn over it,
// in order. A tile with the same hash shows the same pixels and needn't be drawn again.
class ScreenTiles {
  public:
    static constexpr int SIDE = 16;
    static constexpr size_t MOST_BOXES = 400;

    void Resize(int width, int height);  // also forgets what the screen shows
    void Scroll(PixelShift shift);       // what it shows has moved, and the tiles with it; the rest of it is forgotten
    void Clear(uint64_t hash);           // nothing drawn before can be seen any more
    void Add(const PixelBox& area, uint64_t hash);
    // Returns the areas to draw again, and takes them as drawn.
    std::span<const PixelBox> TakeChanged();

  private:
    size_t PlaceOf(int column, int row) const { return static_cast<size_t>(row) * m_columns + column; }
    PixelBox SeenPart(int column, int row, int columns = 1) const;
    void CollectChanged(int gap);
    void AddBox(const PixelBox& box);

    PixelBox m_screen;
    int m_left = 0, m_low = 0;  // where the first tile begins: 0, or up to a tile's side before the screen
    int m_columns = 0, m_rows = 0;
    std::vector<uint64_t> m_drawn, m_shown;
    std::vector<PixelBox> m_changed;
};

}  // namespace engine
