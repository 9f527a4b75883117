#pragma once

#include <cstdint>

namespace game {

class IWeightedObject {
  public:
    virtual ~IWeightedObject() = default;
    virtual int32_t GetWeight() const = 0;
    virtual void SetWeight(int32_t weight) = 0;
};

// Entries by weight, the smallest first. A queue refers to its entries and doesn't own them; while an entry is in, its
// weight changes through UpdateOrAdd only.
class APriorityQueue {
  public:
    virtual ~APriorityQueue() = default;
    virtual void Add(IWeightedObject* entry) = 0;
    virtual void UpdateOrAdd(IWeightedObject* entry, int32_t weight) = 0;
    virtual IWeightedObject* PopBest() = 0;  // null when the queue is empty
    virtual IWeightedObject* PeekBest() const = 0;
    virtual bool Contains(const IWeightedObject* entry) const = 0;
    virtual int32_t Count() const = 0;
    virtual void Clear() = 0;
};

}  // namespace game
