/*
 * Keeps entries in an array as a heap with the lightest in slot 0. Add puts an entry behind the
 * last and moves it up; PopBest fills slot 0 with the last entry and moves that down; UpdateOrAdd
 * picks the direction from the change in weight. Init must run before the queue is used, which
 * GetOne takes care of.
 */
#include "core/collections/BinaryTreePriorityQueue.h"

#include <algorithm>

#include "core/log/Errors.h"

namespace game {

std::unique_ptr<BinaryTreePriorityQueue> BinaryTreePriorityQueue::GetOne() {
    auto queue = std::make_unique<BinaryTreePriorityQueue>();
    queue->Init();
    return queue;
}

void BinaryTreePriorityQueue::Init() {
    // All slots start as null, and those from m_nextIndex on stay so between calls, which
    // GetMinChild and MoveDown rely on.
    m_nodes = std::make_unique<IWeightedObject*[]>(CAPACITY + 1);
    m_nextIndex = m_maxIndex = 0;
}

// Compares addresses one by one, so UpdateOrAdd and Contains take time in proportion to the count.
int32_t BinaryTreePriorityQueue::FindSlot(const IWeightedObject* entry) const {
    IWeightedObject* const* const first = m_nodes.get();
    IWeightedObject* const* const last = first + m_nextIndex;
    IWeightedObject* const* const found = std::find(first, last, entry);
    return found == last ? -1 : static_cast<int32_t>(found - first);
}

void BinaryTreePriorityQueue::Add(IWeightedObject* entry) {
    if (m_nextIndex == CAPACITY) ThrowInvalidOperation("the priority queue is full");
    m_nodes[m_nextIndex] = entry;
    // Adding weights 5, 3 and 4 in turn leaves the slots as 5, then 3 5, then 3 4 5.
    MoveUp(m_nextIndex);
    ++m_nextIndex;
    m_maxIndex = std::max(m_maxIndex, m_nextIndex);
}

void BinaryTreePriorityQueue::UpdateOrAdd(IWeightedObject* entry, int32_t weight) {
    const int32_t slot = FindSlot(entry);
    // Read before SetWeight overwrites it. An unchanged weight goes to MoveUp, which then leaves
    // the entry where it is.
    const int32_t oldWeight = slot < 0 ? 0 : entry->GetWeight();
    entry->SetWeight(weight);
    if (slot < 0)
        Add(entry);
    else if (oldWeight < weight)
        MoveDown(slot);
    else
        MoveUp(slot);
}

IWeightedObject* BinaryTreePriorityQueue::PopBest() {
    if (m_nextIndex == 0) return nullptr;
    IWeightedObject* const best = m_nodes[0];
    --m_nextIndex;
    m_nodes[0] = m_nodes[m_nextIndex];
    // Must be null before MoveDown, whose search may look at this slot.
    m_nodes[m_nextIndex] = nullptr;
    if (m_nextIndex > 0) MoveDown(0);
    return best;
}

void BinaryTreePriorityQueue::Clear() {
    std::fill_n(m_nodes.get(), m_nextIndex, nullptr);
    m_nextIndex = m_maxIndex = 0;
}

// Moves the entry up, past strictly heavier parents only.
void BinaryTreePriorityQueue::MoveUp(int32_t slot) {
    IWeightedObject* const entry = m_nodes[slot];
    const int32_t weight = entry->GetWeight();
    for (int32_t parent = GetParent(slot); parent >= 0; parent = GetParent(slot)) {
        if (weight >= m_nodes[parent]->GetWeight()) break;
        m_nodes[slot] = m_nodes[parent];
        slot = parent;
    }
    m_nodes[slot] = entry;
}

// Returns the lighter child, or the left one if both are equal.
int32_t BinaryTreePriorityQueue::GetMinChild(int32_t slot) const {
    // For slot 0, left is slot 0 itself. If slot 1 isn't lighter, MoveDown therefore compares the
    // entry with itself and stops.
    const int32_t left = GetLeftChild(slot), right = left + 1;
    if (left > m_nextIndex) return -1;
    if (right > m_nextIndex || !m_nodes[right]) return left;
    return m_nodes[right]->GetWeight() >= m_nodes[left]->GetWeight() ? left : right;
}

// Moves the entry down, past strictly lighter children only.
void BinaryTreePriorityQueue::MoveDown(int32_t slot) {
    IWeightedObject* const entry = m_nodes[slot];
    const int32_t weight = entry->GetWeight();
    for (int32_t child = GetMinChild(slot); child >= 0; child = GetMinChild(slot)) {
        // The child may be the null slot right behind the last entry.
        if (!m_nodes[child] || m_nodes[child]->GetWeight() >= weight) break;
        m_nodes[slot] = m_nodes[child];
        slot = child;
    }
    m_nodes[slot] = entry;
}

}  // namespace game
