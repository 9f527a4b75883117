/*
 * Hands each Referable a slot in one table and takes it back on destruction. References go stale
 * because the slot's generation moves on, so freed slots can be reused at once.
 */
#include "engine/Ref.h"

#include <vector>

namespace engine {
namespace {

using detail::RefSlot;

// Used on the main thread only, like everything that it lists.
struct RefTable {
    std::vector<RefSlot> slots;
    std::vector<uint32_t> free;
};

RefTable& Refs() {
    static auto* table = new RefTable;  // outlives every static object that is referable
    return *table;
}

void NextGeneration(RefSlot& slot) {
    // After an overflow 0 is skipped, because it marks the empty reference.
    if (++slot.generation == 0) slot.generation = 1;
}

}  // namespace

Referable::Referable() {
    RefTable& table = Refs();
    if (table.free.empty()) {
        table.free.push_back(static_cast<uint32_t>(table.slots.size()));
        table.slots.emplace_back();
        // Growing may move the slots, so the pointer that FindReferable reads must follow.
        detail::refSlots = table.slots.data();
    }
    m_slot = table.free.back();
    table.free.pop_back();
    table.slots[m_slot].object = this;
    m_generation = table.slots[m_slot].generation;
}

Referable::~Referable() {
    RefTable& table = Refs();
    table.slots[m_slot].object = nullptr;
    NextGeneration(table.slots[m_slot]);
    table.free.push_back(m_slot);
}

void Referable::InvalidateRefs() {
    RefTable& table = Refs();
    NextGeneration(table.slots[m_slot]);
    // The object takes the new generation too, so references made from now on find it.
    m_generation = table.slots[m_slot].generation;
}

constinit const RefSlot* detail::refSlots = nullptr;

}  // namespace engine
