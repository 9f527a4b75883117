/*
 * Finds which parts of the picture changed since it was last shown, by keeping one hash for each
 * square tile instead of comparing pixels. Resize sets up the grid and has to come first. Then
 * each picture begins with Clear, Add mixes the hash of each drawn thing into the tiles it
 * touches, and TakeChanged compares the result with the hashes of the last shown picture.
 * Differing tiles are joined into boxes, first along a row and then across rows.
 */
#include "engine/ScreenTiles.h"

#include <algorithm>

namespace engine {

// Without an overlap the width or height comes out zero or negative: x 0 with width 10 against x
// 20 with width 5 gives a width of 10 - 20 = -10.
PixelBox PixelBox::Common(const PixelBox& other) const {
    const int left = std::max(x, other.x), low = std::max(y, other.y);
    return {left, low, std::min(x + width, other.x + other.width) - left,
            std::min(y + height, other.y + other.height) - low};
}

uint64_t MixHash(uint64_t hash, uint64_t value) {
    // Multiplying between two mixes makes their order count, so the same things drawn in another
    // order give another hash.
    hash = (hash ^ value) * 0x9e3779b97f4a7c15;
    return hash ^ (hash >> 32);
}

void ScreenTiles::Resize(int width, int height) {
    m_width = width;
    m_height = height;
    // Rounds up, so a partly filled last column still gets a tile.
    m_columns = (width + SIDE - 1) / SIDE;
    m_rows = (height + SIDE - 1) / SIDE;
    // Drawn and shown start out different, so a TakeChanged directly after this reports the whole
    // surface.
    m_drawn.assign(static_cast<size_t>(m_columns) * m_rows, 1);
    m_shown.assign(m_drawn.size(), 0);
}

void ScreenTiles::Clear(uint64_t hash) {
    std::ranges::fill(m_drawn, hash);
}

// The far edges are limited to the grid but the near ones are not, so x and y must be at least 0.
void ScreenTiles::Add(const PixelBox& area, uint64_t hash) {
    // The last pixel counts, not the one behind it: with tiles of 32, an area from 0 with width 32
    // ends in tile 31 / 32 = 0.
    const int right = std::min((area.x + area.width - 1) / SIDE, m_columns - 1);
    const int top = std::min((area.y + area.height - 1) / SIDE, m_rows - 1);
    for (int row = area.y / SIDE; row <= top; ++row) {
        uint64_t* tiles = &m_drawn[static_cast<size_t>(row) * m_columns];
        for (int column = area.x / SIDE; column <= right; ++column) tiles[column] = MixHash(tiles[column], hash);
    }
}

std::span<const PixelBox> ScreenTiles::TakeChanged() {
    // Too many small boxes become fewer larger ones.
    int gap = 0;
    // The gap grows as 0, 1, 3, 7 and so on. The last one tried is at least a whole row wide,
    // which leaves one box a row at most, so the loop ends even if there are still too many.
    do {
        CollectChanged(gap);
        gap = 2 * gap + 1;
    } while (m_changed.size() > MOST_BOXES && gap < 2 * m_columns);
    m_shown = m_drawn;
    // The result refers to m_changed and holds until the next call.
    return m_changed;
}

// A box goes on over so many unchanged tiles of its row.
void ScreenTiles::CollectChanged(int gap) {
    m_changed.clear();
    for (int row = 0; row < m_rows; ++row) {
        const size_t first = static_cast<size_t>(row) * m_columns;
        // The end is one past the last changed tile, and a start of -1 means that no box is open.
        int start = -1, end = -1;
        const auto finish = [&] {
            // Tiles at the far edges may reach over the picture, so their boxes are cut to its
            // size.
            const int x = start * SIDE, y = row * SIDE;
            if (start >= 0) AddBox({x, y, std::min(end * SIDE, m_width) - x, std::min(SIDE, m_height - y)});
        };
        for (int column = 0; column < m_columns; ++column) {
            if (m_drawn[first + column] == m_shown[first + column]) continue;
            // column - end counts the unchanged tiles between. With changed tiles 2 and 4 the end
            // is 3, so a gap of 1 still joins them.
            if (start < 0 || column - end > gap) {
                finish();
                start = column;
            }
            end = column + 1;
        }
        // The row's last box has no later tile to close it.
        finish();
    }
}

// Rows arrive in rising order, so a box that ends where this one begins, with the same x and
// width, just grows by its height.
void ScreenTiles::AddBox(const PixelBox& box) {
    const auto below = std::ranges::find_if(m_changed, [&](const PixelBox& other) {
        return other.x == box.x && other.width == box.width && other.y + other.height == box.y;
    });
    if (below == m_changed.end())
        m_changed.push_back(box);
    else
        below->height += box.height;
}

}  // namespace engine
