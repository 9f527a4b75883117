#include "engine/Ref.h"

#include <vector>

namespace engine {
namespace {

struct RefSlot {
    Referable* object = nullptr;
    uint32_t generation = 1;
};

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
    if (++slot.generation == 0) slot.generation = 1;
}

}  // namespace

Referable::Referable() {
    RefTable& table = Refs();
    if (table.free.empty()) {
        table.free.push_back(static_cast<uint32_t>(table.slots.size()));
        table.slots.emplace_back();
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
    m_generation = table.slots[m_slot].generation;
}

Referable* detail::FindReferable(uint32_t slot, uint32_t generation) {
    if (generation == 0) return nullptr;
    const RefTable& table = Refs();
    const RefSlot& entry = table.slots[slot];
    return entry.generation == generation ? entry.object : nullptr;
}

}  // namespace engine
