/*
 * Finds places for rectangles on one atlas page while wasting little area. PackRectangles tries
 * many page widths; for each, PlaceGroup sets the rectangles, tallest first, onto a fresh Skyline,
 * which remembers only how high each part of the width is filled. A failed try is thrown away, so
 * the caller's places change only when a better page is found.
 */
#include <algorithm>
#include <climits>
#include <numeric>

#include "art/Atlas.h"

namespace databuilder {
namespace {

// The free area of a page: its skyline, as steps from left to right.
class Skyline {
  public:
    Skyline(int width, int highest) : m_width(width), m_highest(highest), m_steps{{0, 0, width}} {}

    // The lowest free line across the whole page, which is the height the page needs.
    int Height() const { return std::ranges::max(m_steps, {}, &Step::y).y; }

    // Chooses the step where the rectangle's far edge ends up least deep; on a tie the leftmost
    // wins. If nothing fits, x and y stay as they were.
    bool Place(int width, int height, int& x, int& y) {
        int best = INT_MAX;
        size_t bestStep = 0;
        for (size_t i = 0; i < m_steps.size(); i++) {
            const int level = LevelAt(i, width);
            if (level < 0 || level + height > m_highest || level + height >= best) continue;
            best = level + height;
            bestStep = i;
        }
        if (best == INT_MAX) return false;
        x = m_steps[bestStep].x;
        y = best - height;
        Raise(bestStep, width, best);
        return true;
    }

  private:
    struct Step {
        int x, y, width;
    };

    // A rectangle rests on the highest step beneath it. The steps fill the page's width without
    // gaps, so after the first check the loop can't run past the last one.
    int LevelAt(size_t step, int width) const {
        if (m_steps[step].x + width > m_width) return -1;
        int level = 0;
        for (int left = width; left > 0; step++) {
            level = std::max(level, m_steps[step].y);
            left -= m_steps[step].width;
        }
        return level;
    }

    // Adds the new step, then shortens or removes those it covers. On an empty page 100 wide, a
    // rectangle of 40 × 30 leaves the steps {0, 30, 40} and {40, 0, 60}. Space enclosed below the
    // new step is lost.
    void Raise(size_t step, int width, int level) {
        m_steps.insert(m_steps.begin() + long(step), {m_steps[step].x, level, width});
        const int end = m_steps[step].x + width;
        for (size_t i = step + 1; i < m_steps.size() && m_steps[i].x < end;) {
            const int covered = std::min(end - m_steps[i].x, m_steps[i].width);
            m_steps[i].x += covered;
            m_steps[i].width -= covered;
            if (m_steps[i].width > 0) break;
            m_steps.erase(m_steps.begin() + long(i));
        }
    }

    int m_width, m_highest;
    std::vector<Step> m_steps;
};

// Tall ones first leave the fewest gaps.
bool PlaceGroup(Skyline& page, const std::vector<std::pair<int, int>>& sizes, std::vector<Place>& places) {
    std::vector<size_t> order(sizes.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) { return sizes[a].second > sizes[b].second; });
    // Places keep the order of sizes, whatever the order of placing.
    places.assign(sizes.size(), {});
    for (const size_t i : order) {
        const auto [width, height] = sizes[i];
        if (!page.Place(width + 2 * ATLAS_PADDING, height + 2 * ATLAS_PADDING, places[i].x, places[i].y)) return false;
        places[i].x += ATLAS_PADDING;
        places[i].y += ATLAS_PADDING;
    }
    return true;
}

}  // namespace

bool PackRectangles(const std::vector<std::pair<int, int>>& sizes, std::vector<Place>& places) {
    constexpr int WIDTH_STEP = 32;
    // INT_MAX means that no width has worked yet. The higher pages are tried only then, and on
    // equal areas the wider page stays.
    int leastArea = INT_MAX;
    for (const int highest : {ATLAS_SIZE, HIGHEST_ATLAS}) {
        for (int width = ATLAS_SIZE; width > 0; width -= WIDTH_STEP) {
            Skyline page(width, highest);
            std::vector<Place> attempt;
            if (!PlaceGroup(page, sizes, attempt) || width * page.Height() >= leastArea) continue;
            leastArea = width * page.Height();
            places = std::move(attempt);
        }
        if (leastArea < INT_MAX) return true;
    }
    return false;
}

}  // namespace databuilder
