#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>

#include "core/log/Errors.h"

namespace game {

// A growable list of ids, each in as few bytes as the greatest of them needs: a configuration has millions, and less
// memory takes less time. An index outside the list is an error.
class BXmlIDList {
  public:
    int32_t Count() const { return m_count; }
    int32_t Capacity() const { return m_capacity; }
    void Reserve(int32_t capacity);
    void Clear() { *this = BXmlIDList(); }

    int32_t At(int32_t place) const { return static_cast<int32_t>(Load(PlaceOf(place)) & m_mask); }
    void Set(int32_t place, int32_t id) {
        Fit(static_cast<uint32_t>(id));
        Store(PlaceOf(place), static_cast<uint32_t>(id));
    }
    void Add(int32_t id) {
        Extend(1);
        Set(m_count - 1, id);
    }
    void Append(const uint8_t* ids, int32_t count);
    void Append(const uint32_t* ids, int32_t count);
    void AppendZeros(int32_t count);

  private:
    static constexpr size_t PADDING = 4;  // so that any id may be read as a whole word

    // Makes room for more ids and gives their place.
    uint8_t* Extend(int32_t count) {
        if (count > m_capacity - m_count) Grow(count);
        m_count += count;
        return m_bytes.get() + static_cast<size_t>(m_count - count) * m_width;
    }
    void Grow(int32_t count);
    size_t PlaceOf(int32_t place) const {
        if (static_cast<uint32_t>(place) >= static_cast<uint32_t>(m_count)) [[unlikely]]
            ThrowArgumentOutOfRange("id");
        return static_cast<size_t>(place) * m_width;
    }
    uint32_t Load(size_t offset) const {
        uint32_t word;
        std::memcpy(&word, m_bytes.get() + offset, sizeof word);
        return word;
    }
    void Store(size_t offset, uint32_t id) {
        const uint32_t word = (Load(offset) & ~m_mask) | id;
        std::memcpy(m_bytes.get() + offset, &word, sizeof word);
    }
    void Fit(uint32_t id) {
        if (id > m_mask) [[unlikely]]
            Widen(id);
    }
    void Widen(uint32_t widest);
    template <class T>
    void AppendAll(const T* ids, int32_t count);

    std::unique_ptr<uint8_t[]> m_bytes;
    int32_t m_count = 0;
    int32_t m_capacity = 0;
    uint32_t m_width = 1;  // 1, 2 or 4 bytes
    uint32_t m_mask = 0xFF;
};

// Links from each place of a list to a later one, or none (0). Kept as distances, which are small.
class BXmlLinkList {
  public:
    int32_t At(int32_t place) const {
        const int32_t distance = m_distances.At(place);
        return distance ? place + distance : 0;
    }
    void Set(int32_t place, int32_t target) { m_distances.Set(place, target ? target - place : 0); }
    void Add() { m_distances.Add(0); }
    BXmlIDList& Distances() { return m_distances; }
    const BXmlIDList& Distances() const { return m_distances; }

  private:
    BXmlIDList m_distances;
};

}  // namespace game
