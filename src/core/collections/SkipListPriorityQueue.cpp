/*
 * Keeps entries sorted by ascending weight in linked lists at five levels: level 0 links every
 * node, and each higher level links a subset of the one below. Searches start at the top level and
 * go down, passing over lighter nodes. Weights are read from the entries themselves, so a queued
 * entry's weight must change only through UpdateOrAdd, or the order breaks. The queue owns its
 * nodes through plain pointers but not the entries; nodes and whole queues are reused through
 * static pools that take no lock.
 */
#include "core/collections/SkipListPriorityQueue.h"

#include <utility>

#include "core/random/UtilRandom.h"

namespace game {

int32_t SkipListNode::debugCounter = 0;
std::vector<std::unique_ptr<SkipListNode>> SkipListNode::m_nodePool;
std::vector<std::unique_ptr<SkipListPriorityQueue>> SkipListPriorityQueue::m_pool;

SkipListNode::SkipListNode() {
    for (SkipListLinkedListNode& link : linkedListLevels) link.owner = this;
}

std::unique_ptr<SkipListNode> SkipListNode::GetOne(IWeightedObject* weightedObj) {
    std::unique_ptr<SkipListNode> node;
    if (m_nodePool.empty()) {
        ++debugCounter;
        node = std::make_unique<SkipListNode>();
    } else {
        node = std::move(m_nodePool.back());
        m_nodePool.pop_back();
        node->Reset();
    }
    node->weightedObj = weightedObj;
    return node;
}

void SkipListNode::PutOneBack(std::unique_ptr<SkipListNode> node) {
    m_nodePool.push_back(std::move(node));
}

void SkipListNode::InitPool(int32_t count) {
    for (int32_t i = 0; i < count; ++i) PutOneBack(std::make_unique<SkipListNode>());
}

// Leaves owner alone, since it points to the node itself for the node's whole life.
void SkipListNode::Reset() {
    for (SkipListLinkedListNode& link : linkedListLevels) link.next = nullptr;
}

SkipListPriorityQueue::~SkipListPriorityQueue() {
    // Level 0 reaches each node once, and exchange reads the next link before the node is deleted.
    for (SkipListLinkedListNode* link = head.linkedListLevels[0].next; link;)
        delete std::exchange(link, link->next)->owner;
}

std::unique_ptr<SkipListPriorityQueue> SkipListPriorityQueue::GetOne() {
    if (m_pool.empty()) return std::make_unique<SkipListPriorityQueue>();
    std::unique_ptr<SkipListPriorityQueue> queue = std::move(m_pool.back());
    m_pool.pop_back();
    queue->Clear();
    return queue;
}

// The queue goes in with its entries; GetOne clears it when it is taken out again.
void SkipListPriorityQueue::PutOneBack(std::unique_ptr<SkipListPriorityQueue> queue) {
    m_pool.push_back(std::move(queue));
}

void SkipListPriorityQueue::Add(IWeightedObject* entry) {
    ++m_count;
    SkipListNode* const node = SkipListNode::GetOne(entry).release();
    // Each 1 drawn lifts the node one level: 1, 1, 0 gives topLevel 2 and links at levels 0 to 2,
    // and four 1s stop at level 4 without a fifth draw.
    int32_t topLevel = 0;
    while (topLevel < MAX_LEVELS - 1 && Util::RandomRangeInclusiveForBattle(0, 1) == 1) ++topLevel;

    const int32_t weight = entry->GetWeight();
    SkipListNode* current = &head;
    for (int32_t level = MAX_LEVELS - 1; level >= 0; --level) {
        while (const SkipListLinkedListNode* next = current->linkedListLevels[level].next) {
            // Stopping at an equal weight puts the new node ahead of its equals: with 3, 5, 5 a
            // new 5 goes right after the 3.
            if (next->owner->GetWeight() >= weight) break;
            current = next->owner;
        }
        // Levels above the node's own are walked only to bring current closer.
        if (level > topLevel) continue;
        node->linkedListLevels[level].next = current->linkedListLevels[level].next;
        current->linkedListLevels[level].next = &node->linkedListLevels[level];
    }
}

// Takes the entry's node out of every level. Among equal weights the node is found by the entry it holds.
std::unique_ptr<SkipListNode> SkipListPriorityQueue::Unlink(const IWeightedObject* entry) {
    const int32_t weight = entry->GetWeight();
    SkipListNode* found = nullptr;
    SkipListNode* lighter = &head;
    for (int32_t level = MAX_LEVELS - 1; level >= 0; --level) {
        while (const SkipListLinkedListNode* next = lighter->linkedListLevels[level].next) {
            if (next->owner->GetWeight() >= weight) break;
            lighter = next->owner;
        }
        // Equal weights are scanned with a separate pointer, because lighter must stay before them
        // all: a step past the sought node would miss it on the levels below.
        SkipListLinkedListNode* previous = &lighter->linkedListLevels[level];
        while (previous->next && previous->next->owner->weightedObj != entry &&
               previous->next->owner->GetWeight() == weight)
            previous = previous->next;
        if (!previous->next || previous->next->owner->weightedObj != entry) continue;
        found = previous->next->owner;
        previous->next = previous->next->next;
    }
    // Null when the entry was found at no level. The caller gets the node and must lower m_count.
    return std::unique_ptr<SkipListNode>(found);
}

bool SkipListPriorityQueue::Contains(const IWeightedObject* entry) const {
    const int32_t weight = entry->GetWeight();
    const SkipListNode* lighter = &head;
    for (int32_t level = MAX_LEVELS - 1; level >= 0; --level) {
        const SkipListLinkedListNode* next = lighter->linkedListLevels[level].next;
        for (; next && next->owner->GetWeight() < weight; next = next->next) lighter = next->owner;
        for (; next && next->owner->GetWeight() == weight; next = next->next)
            if (next->owner->weightedObj == entry) return true;
    }
    return false;
}

bool SkipListPriorityQueue::TryRemove(const IWeightedObject* entry) {
    std::unique_ptr<SkipListNode> node = Unlink(entry);
    if (!node) return false;
    SkipListNode::PutOneBack(std::move(node));
    --m_count;
    return true;
}

void SkipListPriorityQueue::UpdateOrAdd(IWeightedObject* entry, int32_t weight) {
    // The entry is found by its old weight, so it must come out before SetWeight; Add then places
    // it by the new one.
    if (Unlink(entry)) --m_count;
    entry->SetWeight(weight);
    Add(entry);
}

IWeightedObject* SkipListPriorityQueue::PeekBest() const {
    const SkipListLinkedListNode* const first = head.linkedListLevels[0].next;
    return first ? first->owner->weightedObj : nullptr;
}

IWeightedObject* SkipListPriorityQueue::PopBest() {
    IWeightedObject* const best = PeekBest();
    if (best) TryRemove(best);
    return best;
}

void SkipListPriorityQueue::Clear() {
    m_count = 0;
    for (SkipListLinkedListNode* link = head.linkedListLevels[0].next; link;)
        SkipListNode::PutOneBack(std::unique_ptr<SkipListNode>(std::exchange(link, link->next)->owner));
    // The pooled nodes keep their old links until GetOne resets them, but head must drop its own
    // here, or it would lead into nodes that other queues may take.
    head.Reset();
}

std::string SkipListPriorityQueue::DebugInfo() const {
    std::string text;
    for (int32_t level = 0; level < MAX_LEVELS; ++level) {
        text += std::to_string(level) + ": ";
        for (const auto* link = head.linkedListLevels[level].next; link; link = link->next)
            text += std::to_string(link->owner->GetWeight()) + ",";
        text += "\n";
    }
    return text;
}

}  // namespace game
