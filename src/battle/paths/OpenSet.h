#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "battle/paths/FloodGrid.h"

namespace game {

// A min-heap of cell indexes. It breaks ties exactly as BinaryTreePriorityQueue does (slot 0 sits above an ordinary
// heap with its root in slot 1), but stores the weights inline and knows each cell's slot, so nothing is scanned.
class OpenSet {
  public:
    OpenSet() { m_slotOf.fill(ABSENT); }

    bool IsEmpty() const { return m_count == 0; }

    void Clear() {
        while (m_count > 0) m_slotOf[m_entries[--m_count].cell] = ABSENT;
    }

    void UpdateOrAdd(int32_t cell, int32_t weight) {
        const int32_t slot = m_slotOf[cell];
        if (slot == ABSENT)
            MoveUp(m_count++, {weight, cell});
        else if (m_entries[slot].weight < weight)
            MoveDown(slot, {weight, cell});
        else
            MoveUp(slot, {weight, cell});
    }

    int32_t PopBest() {
        const int32_t best = m_entries[0].cell;
        m_slotOf[best] = ABSENT;
        if (--m_count > 0) MoveDown(0, m_entries[m_count]);
        return best;
    }

  private:
    static constexpr int16_t ABSENT = -1;
    struct Entry {
        int32_t weight, cell;
    };

    void Put(size_t slot, Entry entry) {
        m_entries[slot] = entry;
        m_slotOf[entry.cell] = static_cast<int16_t>(slot);
    }

    void MoveUp(size_t slot, Entry entry) {
        for (; slot > 0 && entry.weight < m_entries[slot / 2].weight; slot /= 2) Put(slot, m_entries[slot / 2]);
        Put(slot, entry);
    }

    void MoveDown(size_t slot, Entry entry) {
        const size_t count = m_count;
        m_entries[count].weight = FloodNode::UNREACHED;  // stands in for a missing right child
        for (size_t child = std::max<size_t>(2 * slot, 1); child < count; child = 2 * slot) {
            if (slot > 0) child += m_entries[child + 1].weight < m_entries[child].weight;
            if (m_entries[child].weight >= entry.weight) break;
            Put(slot, m_entries[child]);
            slot = child;
        }
        Put(slot, entry);
    }

    size_t m_count = 0;
    std::array<Entry, FloodGrid::COUNT> m_entries{};
    std::array<int16_t, FloodGrid::COUNT> m_slotOf;
};

}  // namespace game
