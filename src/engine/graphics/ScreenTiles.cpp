/*
 * Finds out which parts of the screen changed by comparing one hash per tile instead of pixels.
 * Clear gives all tiles the same hash, Add mixes each drawing into the tiles it touches, and
 * TakeChanged returns boxes around the tiles that differ from the last picture. Scroll moves the
 * grid that Add counts from, so it has to come before the Adds of a picture.
 */
#include "engine/graphics/ScreenTiles.h"

#include <algorithm>
#include <utility>

namespace engine {

// Boxes that don't overlap give a width or height of zero or less.
PixelBox PixelBox::Common(const PixelBox& other) const {
    const int left = std::max(x, other.x), low = std::max(y, other.y);
    return {left, low, std::min(x + width, other.x + other.width) - left,
            std::min(y + height, other.y + other.height) - low};
}

// The order counts: the same drawings in another sequence give another hash, as they may look
// different.
uint64_t MixHash(uint64_t hash, uint64_t value) {
    hash = (hash ^ value) * 0x9e3779b97f4a7c15;
    return hash ^ (hash >> 32);
}

void ScreenTiles::Resize(int width, int height) {
    m_screen = {0, 0, width, height};
    m_left = m_low = 0;
    m_columns = (width + SIDE - 1) / SIDE + 1;  // one more than fit: after a scroll, those at both ends are cut off
    m_rows = (height + SIDE - 1) / SIDE + 1;
    m_drawn.assign(static_cast<size_t>(m_columns) * m_rows, 1);
    m_shown.assign(m_drawn.size(), 0);
}

PixelBox ScreenTiles::SeenPart(int column, int row, int columns) const {
    return PixelBox{m_left + column * SIDE, m_low + row * SIDE, columns * SIDE, SIDE}.Common(m_screen);
}

void ScreenTiles::Scroll(PixelShift shift) {
    const int left = m_left + shift.right, low = m_low + shift.up;
    // Keeps the grid's origin between 1 - SIDE and 0. If SIDE were 32, a left of 5 would become
    // -27 and columnsMoved -1, so column 1 takes over the hash of the old column 0.
    m_left = -((SIDE - left % SIDE) % SIDE);
    m_low = -((SIDE - low % SIDE) % SIDE);
    const int columnsMoved = (m_left - left) / SIDE, rowsMoved = (m_low - low) / SIDE;
    const std::vector<uint64_t> before = std::exchange(m_shown, std::vector<uint64_t>(m_shown.size(), 0));
    for (int row = 0; row < m_rows; ++row) {
        for (int column = 0; column < m_columns; ++column) {
            PixelBox seenBefore = SeenPart(column, row);
            seenBefore.x -= shift.right;
            seenBefore.y -= shift.up;
            // A tile that was partly off the screen has no complete old pixels, so it keeps 0.
            // This also keeps the index into `before` in range.
            if (seenBefore.IsEmpty() || seenBefore.Common(m_screen) != seenBefore) continue;
            m_shown[PlaceOf(column, row)] = before[PlaceOf(column + columnsMoved, row + rowsMoved)];
        }
    }
}

void ScreenTiles::Clear(uint64_t hash) {
    std::ranges::fill(m_drawn, hash);
}

// The area must not be empty and must lie on the screen, since the tile indices aren't checked.
void ScreenTiles::Add(const PixelBox& area, uint64_t hash) {
    const int left = area.x - m_left, low = area.y - m_low;
    for (int row = low / SIDE; row <= (low + area.height - 1) / SIDE; ++row) {
        uint64_t* tiles = &m_drawn[PlaceOf(0, row)];
        for (int column = left / SIDE; column <= (left + area.width - 1) / SIDE; ++column)
            tiles[column] = MixHash(tiles[column], hash);
    }
}

std::span<const PixelBox> ScreenTiles::TakeChanged() {
    // Too many small boxes become fewer larger ones.
    int gap = 0;
    // The gap grows as 0, 1, 3, 7 until the boxes are few enough or it spans a whole row, which
    // leaves at most one box per row.
    do {
        CollectChanged(gap);
        gap = 2 * gap + 1;
    } while (m_changed.size() > MOST_BOXES && gap < 2 * m_columns);
    m_shown = m_drawn;
    return m_changed;
}

// Collects the changed tiles of each row in boxes, which may span up to `gap` unchanged tiles between them.
void ScreenTiles::CollectChanged(int gap) {
    m_changed.clear();
    for (int row = 0; row < m_rows; ++row) {
        int start = -1, end = -1;
        const auto finish = [&] {
            if (start >= 0) AddBox(SeenPart(start, row, end - start));
        };
        for (int column = 0; column < m_columns; ++column) {
            if (m_drawn[PlaceOf(column, row)] == m_shown[PlaceOf(column, row)]) continue;
            // `end` is one past the last changed tile: with tiles 2 and 5 changed, 5 - 3 = 2
            // unchanged ones lie between.
            if (start < 0 || column - end > gap) {
                finish();
                start = column;
            }
            end = column + 1;
        }
        finish();
    }
}

void ScreenTiles::AddBox(const PixelBox& box) {
    if (box.IsEmpty()) return;  // only tiles outside the screen
    // Rows come from low to high, so a box of equal x and width that ends here can simply grow
    // upwards.
    const auto below = std::ranges::find_if(m_changed, [&](const PixelBox& other) {
        return other.x == box.x && other.width == box.width && other.y + other.height == box.y;
    });
    if (below == m_changed.end())
        m_changed.push_back(box);
    else
        below->height += box.height;
}

}  // namespace engine
