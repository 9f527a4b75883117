/*
 * Stores small sets of flags in single integers. Setting, clearing and testing go through Bits,
 * which widens the data to 64 bits, and Mask, which picks the bit; a changed value is then cut
 * back to the storage width. BitVectorInt adds building from indices, union and difference, and a
 * walk over its 32 flags.
 */
#pragma once

#include <cstdint>
#include <initializer_list>
#include <limits>
#include <span>
#include <type_traits>

namespace game {

// Flags in one integer, by the index of their bit. An index counts modulo 32, or 64 for the widest; one beyond the
// width of a narrower vector sets nothing.
template <class Storage>
struct BitVector {
    Storage Data = 0;

    constexpr BitVector() = default;
    constexpr explicit BitVector(Storage data) : Data(data) {}

    constexpr void SetBits(int32_t index) { Data = static_cast<Storage>(Bits() | Mask(index)); }
    constexpr void UnSetBits(int32_t index) { Data = static_cast<Storage>(Bits() & ~Mask(index)); }
    constexpr bool operator[](int32_t index) const { return (Bits() & Mask(index)) != 0; }
    constexpr void Set(int32_t index, bool value) { value ? SetBits(index) : UnSetBits(index); }
    friend constexpr bool operator==(BitVector, BitVector) = default;

  protected:
    // The unsigned step prevents sign extension: a short with only bit 15 set widens to 0x8000.
    // Otherwise its index 20 would read as set.
    constexpr uint64_t Bits() const { return static_cast<std::make_unsigned_t<Storage>>(Data); }
    // In 32 bits, index 33 means bit 1 and -1 means bit 31. In a byte, index 9 gives 512, which
    // the cast in SetBits drops.
    static constexpr uint64_t Mask(int32_t index) { return uint64_t{1} << (index & (sizeof(Storage) == 8 ? 63 : 31)); }
};

using BitVectorByte = BitVector<uint8_t>;
using BitVectorShort = BitVector<int16_t>;
using BitVectorLong = BitVector<int64_t>;

struct BitVectorInt : BitVector<int32_t> {
    static constexpr int32_t BIT_VECTOR_INT_SIZE = 32;

    using BitVector::BitVector;
    // Takes indices, not data: 1 and 3 give the value 10. Braces choose the list of indices, so
    // BitVectorInt{4} sets bit 4, while BitVectorInt(4) sets bit 2.
    constexpr explicit BitVectorInt(std::span<const int32_t> indices) {
        for (const int32_t index : indices) SetBits(index);
    }
    constexpr BitVectorInt(std::initializer_list<int32_t> indices)
        : BitVectorInt(std::span<const int32_t>(indices.begin(), indices.size())) {}

    static constexpr int32_t Length() { return BIT_VECTOR_INT_SIZE; }
    friend constexpr BitVectorInt operator+(BitVectorInt a, BitVectorInt b) { return BitVectorInt(a.Data | b.Data); }
    // Flags that only b has make no difference: 6 minus 3 gives 4.
    friend constexpr BitVectorInt operator-(BitVectorInt a, BitVectorInt b) { return BitVectorInt(a.Data & ~b.Data); }

    // Walks the flags, bit 0 first, as they were when the walk began.
    class Iterator {
      public:
        constexpr Iterator(const BitVectorInt& vector, int32_t index) : m_data(vector.Data), m_index(index) {}
        constexpr bool operator*() const { return BitVectorInt(m_data)[m_index]; }
        constexpr Iterator& operator++() {
            ++m_index;
            return *this;
        }
        // Compares positions only, which is enough to end a walk.
        friend constexpr bool operator==(const Iterator& a, const Iterator& b) { return a.m_index == b.m_index; }

      private:
        int32_t m_data;
        int32_t m_index;
    };
    constexpr Iterator begin() const { return {*this, 0}; }
    constexpr Iterator end() const { return {*this, BIT_VECTOR_INT_SIZE}; }
};

}  // namespace game
