/*
 * Declares a table whose public operations are virtual, so that a derived class can wrap them,
 * while storage and probing stay private. Reads go through Find and writes through PutImpl, which
 * Add and Set call with a different `overwrite`. GetHash and KeyEquals are the points where key
 * comparison can be changed. Views and enumerators hold a plain pointer to the table, so it must
 * outlive them.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "core/Object.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

// A hash table from values of any type to values of any type, with open addressing and double hashing.
class SmallerHashtable {
  public:
    using HashCodeProvider = std::function<uint32_t(const Object&)>;
    using OrderComparer = std::function<int32_t(const Object&, const Object&)>;  // 0: equal
    // The two functions must agree: keys that are equal need the same hash. Find compares hashes
    // first and calls `Equals` only when their low 31 bits match.
    struct EqualityComparer {
        HashCodeProvider GetHashCode;
        std::function<bool(const Object&, const Object&)> Equals;
    };
    // Both the slot of the table and the form in which entries are passed in. Inside the table, an
    // empty Key means an empty slot.
    struct Entry {
        Object Key, Value;
    };
    using Snapshot = SmallerDictionary<std::string, Object>;

    class Enumerator {
      public:
        enum class EnumeratorMode : int32_t { KEY_MODE, VALUE_MODE, ENTRY_MODE };
        Enumerator(const SmallerHashtable& host, EnumeratorMode mode);
        bool MoveNext();
        void Reset();
        const Object& Key() const;
        const Object& Value() const;
        SmallerHashtable::Entry Entry() const;
        Object Current() const;  // the key, value or entry, depending on the mode

      private:
        void FailFast() const;
        void CheckCurrent() const;
        const SmallerHashtable* host;
        int32_t stamp;
        int32_t pos = -1;
        int32_t size;
        EnumeratorMode mode;
        Object currentKey, currentValue;
    };

    // The keys or the values of a table, always up to date.
    class View {
      public:
        // Copies nothing from the table, so making a view costs the same for a table of any size.
        View(const SmallerHashtable& host, Enumerator::EnumeratorMode mode) : host(&host), m_mode(mode) {}
        int32_t Count() const { return host->Count(); }
        Enumerator GetEnumerator() const { return {*host, m_mode}; }
        void CopyTo(std::span<Object> array, int32_t arrayIndex) const;

      private:
        const SmallerHashtable* host;
        Enumerator::EnumeratorMode m_mode;
    };

    // `capacity` is a number of keys, not of slots, and may be 0. `loadFactor` must lie between
    // 0.1 and 1.0. Left out, the functions fall back to the key's own hash and ==.
    explicit SmallerHashtable(int32_t capacity = 0, float loadFactor = 1.0f, HashCodeProvider hcp = nullptr,
                              OrderComparer comparer = nullptr);
    // Takes hash and equality as one object, of which the table shares ownership.
    SmallerHashtable(int32_t capacity, float loadFactor, std::shared_ptr<const EqualityComparer> equalityComparer);
    explicit SmallerHashtable(std::span<const Entry> d, float loadFactor = 1.0f, HashCodeProvider hcp = nullptr,
                              OrderComparer comparer = nullptr);
    SmallerHashtable(std::span<const Entry> d, float loadFactor, std::shared_ptr<const EqualityComparer> comparer);
    SmallerHashtable(const SmallerHashtable& source);
    SmallerHashtable& operator=(const SmallerHashtable&) = delete;
    explicit SmallerHashtable(const Snapshot& info);
    virtual ~SmallerHashtable() = default;

    // Throws if the key is already there, whereas Set replaces its value. Both refuse a null key.
    virtual void Add(const Object& key, const Object& value) { PutImpl(key, value, false); }
    virtual void Clear();
    virtual std::unique_ptr<SmallerHashtable> Clone() const;
    virtual bool Contains(const Object& key) const { return Find(key) >= 0; }
    // Goes through the virtual Contains, so overriding that one changes both.
    virtual bool ContainsKey(const Object& key) const { return Contains(key); }
    virtual bool ContainsValue(const Object& value) const;
    virtual void CopyTo(std::span<Entry> array, int32_t arrayIndex) const;
    virtual Enumerator GetEnumerator() const { return {*this, Enumerator::EnumeratorMode::ENTRY_MODE}; }
    virtual void GetObjectData(Snapshot& info) const;
    virtual void Remove(const Object& key);
    // Live keys only; slots with a removal marker are not counted.
    virtual int32_t Count() const { return inUse; }
    virtual bool IsSynchronized() const { return false; }
    virtual bool IsFixedSize() const { return false; }
    virtual bool IsReadOnly() const { return false; }
    virtual const SmallerHashtable& SyncRoot() const { return *this; }
    virtual View Keys() const { return {*this, Enumerator::EnumeratorMode::KEY_MODE}; }
    virtual View Values() const { return {*this, Enumerator::EnumeratorMode::VALUE_MODE}; }
    // A stored empty Object looks the same as an absent key; ContainsKey tells them apart.
    virtual Object Get(const Object& key) const;  // none for an absent key
    virtual void Set(const Object& key, const Object& value) { PutImpl(key, value, true); }

    // The same table behind a lock for everything that changes it. The host must outlive it.
    static std::unique_ptr<SmallerHashtable> Synchronized(SmallerHashtable& table);

  protected:
    // May use all 32 bits, but bit 31 is dropped before the hash is used. An override must give
    // the same result for a key as long as it is stored.
    virtual uint32_t GetHash(const Object& key) const;
    // `item` is the key looked for and `key` the stored one. An override has to reject the removal
    // marker as well.
    virtual bool KeyEquals(const Object& item, const Object& key) const;

  private:
    friend class SyncHashtable;
    // Takes one bit from the hash, so 5 and 0x80000005 count as the same hash and KeyEquals has to
    // decide.
    static constexpr uint32_t CHAIN_MARKER = 0x80000000u;

    int32_t Find(const Object& key) const;
    void PutImpl(const Object& key, const Object& value, bool overwrite);
    void Rehash();
    // Both vectors must have the same length. The threshold is computed from it.
    void SetTable(std::vector<Entry> slots, std::vector<uint32_t> codes);
    static bool IsFree(const Entry& slot);

    int32_t inUse = 0;
    // Raised by insertions, overwrites, removals, Clear and Rehash. Removing an absent key leaves
    // it alone.
    int32_t modificationCount = 0;
    // Already multiplied by 0.75, unlike the constructors' parameter.
    float loadFactor = 0.75f;
    std::vector<Entry> table;
    // Bits 0 to 30: the hash of the key. Bit 31: another key's probe sequence passes this slot.
    std::vector<uint32_t> hashes;
    // When inUse reaches this number, the next PutImpl grows the table first.
    int32_t threshold = 0;
    HashCodeProvider hcpRef;
    OrderComparer comparerRef;
    // When set, hcpRef and comparerRef are not consulted.
    std::shared_ptr<const EqualityComparer> equalityComparer;
    // Mutable so that const operations can lock it, and recursive so that a thread holding it can
    // enter again.
    mutable std::recursive_mutex m_lock;  // of Synchronized tables
};

}  // namespace game
