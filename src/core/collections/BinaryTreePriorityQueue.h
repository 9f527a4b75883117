#pragma once

#include <memory>

#include "core/collections/APriorityQueue.h"

namespace game {

// The heap of the path searches. Which of several equally heavy entries comes first follows from its exact steps, and
// the course of battles depends on it: A, B, C, D of one weight come out as A, D, C, B.
class BinaryTreePriorityQueue final : public APriorityQueue {
  public:
    static std::unique_ptr<BinaryTreePriorityQueue> GetOne();
    void Init();

    void Add(IWeightedObject* entry) override;
    void UpdateOrAdd(IWeightedObject* entry, int32_t weight) override;
    IWeightedObject* PopBest() override;
    IWeightedObject* PeekBest() const override { return m_nodes[0]; }
    bool Contains(const IWeightedObject* entry) const override { return FindSlot(entry) >= 0; }
    int32_t Count() const override { return m_nextIndex; }
    void Clear() override;

  private:
    static constexpr int32_t CAPACITY = 3601;  // the cells of the 60 by 60 path grid, and one

    // Slot 0 is its own left child: below it the tree is an ordinary heap with its root in slot 1.
    static int32_t GetParent(int32_t slot) { return slot > 0 ? slot / 2 : -1; }
    static int32_t GetLeftChild(int32_t slot) { return 2 * slot; }
    int32_t GetMinChild(int32_t slot) const;
    int32_t FindSlot(const IWeightedObject* entry) const;
    void MoveUp(int32_t slot);
    void MoveDown(int32_t slot);

    int32_t m_nextIndex = 0;
    int32_t m_maxIndex = 0;
    std::unique_ptr<IWeightedObject*[]> m_nodes;  // one more than fit: GetMinChild looks at the slot behind the last
};

}  // namespace game
