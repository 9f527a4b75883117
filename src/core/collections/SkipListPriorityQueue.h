#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "core/collections/APriorityQueue.h"

namespace game {

struct SkipListNode;

// One link of one node at one level.
struct SkipListLinkedListNode {
    SkipListLinkedListNode* next = nullptr;
    SkipListNode* owner = nullptr;
};

struct SkipListNode {
    static constexpr int32_t LEVELS = 5;

    SkipListNode();
    SkipListNode(const SkipListNode&) = delete;
    SkipListNode& operator=(const SkipListNode&) = delete;

    // Free nodes are shared by all queues.
    static std::unique_ptr<SkipListNode> GetOne(IWeightedObject* weightedObj);
    static void PutOneBack(std::unique_ptr<SkipListNode> node);
    static void InitPool(int32_t count);
    void Reset();

    int32_t GetWeight() const { return weightedObj->GetWeight(); }
    void SetWeight(int32_t weight) { weightedObj->SetWeight(weight); }

    IWeightedObject* weightedObj = nullptr;
    std::array<SkipListLinkedListNode, LEVELS> linkedListLevels;
    static int32_t debugCounter;  // nodes made because none was free

  private:
    static std::vector<std::unique_ptr<SkipListNode>> m_nodePool;
};

// Entries of one weight come out newest first. Each entry draws its level from the battle's random stream.
class SkipListPriorityQueue final : public APriorityQueue {
  public:
    static constexpr int32_t MAX_LEVELS = SkipListNode::LEVELS;

    ~SkipListPriorityQueue() override;
    static std::unique_ptr<SkipListPriorityQueue> GetOne();
    static void PutOneBack(std::unique_ptr<SkipListPriorityQueue> queue);

    void Add(IWeightedObject* entry) override;
    void UpdateOrAdd(IWeightedObject* entry, int32_t weight) override;
    IWeightedObject* PopBest() override;
    IWeightedObject* PeekBest() const override;
    bool Contains(const IWeightedObject* entry) const override;
    int32_t Count() const override { return m_count; }
    void Clear() override;
    bool TryRemove(const IWeightedObject* entry);

    std::string DebugInfo() const;  // the weights at each level
    static void ShowDebugCounts() {}

  private:
    std::unique_ptr<SkipListNode> Unlink(const IWeightedObject* entry);

    SkipListNode head;
    int32_t m_count = 0;
    static std::vector<std::unique_ptr<SkipListPriorityQueue>> m_pool;
};

}  // namespace game
