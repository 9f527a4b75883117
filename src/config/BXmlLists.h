#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/Errors.h"

namespace game {

// Leaves new elements as they are: the lists of a document are written in full right after they are made.
template <class T>
struct UninitializedAllocator : std::allocator<T> {
    template <class U>
    struct rebind {
        using other = UninitializedAllocator<U>;
    };
    using std::allocator<T>::allocator;
    template <class U>
    void construct(U* place) {
        ::new (static_cast<void*>(place)) U;
    }
    template <class U, class... Args>
    void construct(U* place, Args&&... args) {
        ::new (static_cast<void*>(place)) U(std::forward<Args>(args)...);
    }
};

// A growable list whose elements are asked for by an id that may be wrong.
template <class T>
class BXmlList {
  public:
    int32_t Count() const { return static_cast<int32_t>(m_elements.size()); }
    int32_t Capacity() const { return static_cast<int32_t>(m_elements.capacity()); }
    void Reserve(int32_t capacity) { m_elements.reserve(static_cast<size_t>(capacity)); }
    void Resize(int32_t count) { m_elements.resize(static_cast<size_t>(count)); }
    void Clear() { m_elements.clear(); }
    void Add(T value) { m_elements.push_back(value); }

    T At(int32_t id) const { return m_elements[Checked(id)]; }
    T& At(int32_t id) { return m_elements[Checked(id)]; }
    T* Data() { return m_elements.data(); }
    const T* Data() const { return m_elements.data(); }

  private:
    size_t Checked(int32_t id) const {
        if (static_cast<size_t>(id) >= m_elements.size()) [[unlikely]]
            ThrowArgumentOutOfRange("id");
        return static_cast<size_t>(id);
    }
    std::vector<T, UninitializedAllocator<T>> m_elements;
};

}  // namespace game
