#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace engine {

// Base of the objects that Ref can refer to. Each object has a slot in one table; a reference remembers the slot's
// generation and compares as missing once the object is destroyed or handed back to its pool.
class Referable {
  public:
    Referable();
    Referable(const Referable&) : Referable() {}
    Referable& operator=(const Referable&) { return *this; }
    virtual ~Referable();

    // Makes every reference taken so far compare as missing, while the object itself lives on (return to a pool).
    void InvalidateRefs();

  private:
    template <class T>
    friend class Ref;
    uint32_t m_slot;
    uint32_t m_generation;
};

namespace detail {
struct RefSlot {
    Referable* object = nullptr;
    uint32_t generation = 1;
};
extern constinit const RefSlot* refSlots;  // the whole table

// Inline, because it is the game's most frequent call.
inline Referable* FindReferable(uint32_t slot, uint32_t generation) {
    if (generation == 0) return nullptr;
    const RefSlot& entry = refSlots[slot];
    return entry.generation == generation ? entry.object : nullptr;
}
}  // namespace detail

template <class T>
class Ref {
  public:
    constexpr Ref() = default;
    constexpr Ref(std::nullptr_t) {}
    Ref(T* object) {
        if (object) *this = FromBase(*object);
    }
    // For code in which T is only forward-declared. The object must be a T.
    static Ref FromBase(const Referable& object) {
        Ref ref;
        ref.m_slot = object.m_slot;
        ref.m_generation = object.m_generation;
        return ref;
    }
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : m_slot(other.m_slot), m_generation(other.m_generation) {}

    T* Get() const { return static_cast<T*>(Find()); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Find() != nullptr; }  // this and == don't need the whole T

    friend bool operator==(const Ref& a, const Ref& b) { return a.Find() == b.Find(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Find() == nullptr; }

    // Distinguishes a reference that was never set from one whose object is gone. Also the key in containers.
    constexpr uint64_t Id() const { return uint64_t{m_generation} << 32 | m_slot; }

  private:
    template <class U>
    friend class Ref;
    Referable* Find() const { return detail::FindReferable(m_slot, m_generation); }

    uint32_t m_slot = 0;
    uint32_t m_generation = 0;  // 0 belongs to no object
};

}  // namespace engine
