/*
 * Stores keys and values in one flat table and resolves collisions by double hashing. Find,
 * PutImpl and Rehash follow the same HashtableProbe sequence, which makes a key placed by one
 * reachable by the others. `hashes` runs parallel to `table`: its low 31 bits spare most key
 * comparisons, and its top bit says that a probe has to go on past the slot. Remove therefore
 * leaves a marker in a slot that other keys' sequences pass, and PutImpl can fill it again.
 */
#include "core/collections/SmallerHashtable.h"

#include <limits>

#include "core/collections/Primes.h"
#include "core/log/Errors.h"

namespace game {
namespace {

// Marks a slot whose key was removed, but which the probe sequences of other keys pass.
struct KeyMarker {
    static const Object Removed;
};
const Object KeyMarker::Removed{KeyMarker()};

// The probe sequence of a key.
class HashtableProbe {
  public:
    // The step lies between 1 and size - 1, so with a prime size the sequence reaches every slot
    // once before it repeats. Hash 100 in 11 slots starts at 1 with step (3 + 1) % 10 + 1 = 5 and
    // goes on to 6, 0, 5 and so forth. The size must be at least 2.
    HashtableProbe(uint32_t hash, size_t size)
        : m_size(static_cast<uint32_t>(size)), m_slot(hash % m_size), m_step(((hash >> 5) + 1) % (m_size - 1) + 1) {}
    size_t Slot() const { return m_slot; }
    // The sum is formed in 64 bits because slot plus step may not fit into 32.
    void Next() { m_slot = static_cast<uint32_t>((uint64_t{m_slot} + m_step) % m_size); }

  private:
    uint32_t m_size, m_slot, m_step;
};

void CheckHashtableKey(const Object& key) {
    if (!key) throw ArgumentNullError("key: null key:");
}

}  // namespace

// The member is the given load factor times 0.75, so the default of 1.0 fills at most three
// quarters of the slots. In the body the plain name means the parameter, and `this->loadFactor`
// the scaled member.
SmallerHashtable::SmallerHashtable(int32_t capacity, float loadFactor, HashCodeProvider hcp, OrderComparer comparer)
    : loadFactor(0.75f * loadFactor), hcpRef(std::move(hcp)), comparerRef(std::move(comparer)) {
    if (capacity < 0) throw ArgumentOutOfRangeError("capacity", "negative capacity");
    // Written as a negation so that NaN is refused too.
    if (!(loadFactor >= 0.1f && loadFactor <= 1.0f)) throw ArgumentOutOfRangeError("loadFactor", "load factor");
    const float size = static_cast<float>(capacity ? capacity : 1) / this->loadFactor;
    if (size >= static_cast<float>(std::numeric_limits<int32_t>::max())) ThrowArgument("Size is too big");
    const auto slots = static_cast<size_t>(ToPrime(static_cast<int32_t>(size)));
    SetTable(std::vector<Entry>(slots), std::vector<uint32_t>(slots));
}

SmallerHashtable::SmallerHashtable(int32_t capacity, float loadFactor,
                                   std::shared_ptr<const EqualityComparer> equalityComparer)
    : SmallerHashtable(capacity, loadFactor) {
    // The delegated constructor stores no keys, so nothing has been hashed before the comparer is
    // in place.
    this->equalityComparer = std::move(equalityComparer);
}

SmallerHashtable::SmallerHashtable(std::span<const Entry> d, float loadFactor, HashCodeProvider hcp,
                                   OrderComparer comparer)
    : SmallerHashtable(static_cast<int32_t>(d.size()), loadFactor, std::move(hcp), std::move(comparer)) {
    // A key that occurs twice throws. GetHash and KeyEquals are virtual, but during construction
    // the versions of this class run, not those of a derived one.
    for (const Entry& entry : d) PutImpl(entry.Key, entry.Value, false);
}

SmallerHashtable::SmallerHashtable(std::span<const Entry> d, float loadFactor,
                                   std::shared_ptr<const EqualityComparer> comparer)
    : SmallerHashtable(static_cast<int32_t>(d.size()), loadFactor, std::move(comparer)) {
    for (const Entry& entry : d) PutImpl(entry.Key, entry.Value, false);
}

// Written out because the mutex cannot be copied. The copy gets its own lock and its
// modificationCount starts at 0.
SmallerHashtable::SmallerHashtable(const SmallerHashtable& source)
    : inUse(source.inUse),
      loadFactor(source.loadFactor),
      table(source.table),
      hashes(source.hashes),
      threshold(source.threshold),
      hcpRef(source.hcpRef),
      comparerRef(source.comparerRef),
      equalityComparer(source.equalityComparer) {}

void SmallerHashtable::SetTable(std::vector<Entry> slots, std::vector<uint32_t> codes) {
    table = std::move(slots);
    hashes = std::move(codes);
    const auto size = static_cast<int32_t>(table.size());
    // Staying below the slot count keeps at least one slot without a live key. 11 slots at 0.75
    // give 8.
    threshold = std::min(static_cast<int32_t>(static_cast<float>(size) * loadFactor), size - 1);
}

bool SmallerHashtable::IsFree(const Entry& slot) {
    return !slot.Key || slot.Key.IsSame(KeyMarker::Removed);
}

// The equality comparer takes precedence over the hash function, and that over the key's own hash.
// Callers clear bit 31 of the result.
uint32_t SmallerHashtable::GetHash(const Object& key) const {
    if (equalityComparer) return equalityComparer->GetHashCode(key);
    return hcpRef ? hcpRef(key) : key.GetHashCode();
}

bool SmallerHashtable::KeyEquals(const Object& item, const Object& key) const {
    // A removed slot has hash bits 0, so a key with hash 0 gets past the hash test. This check
    // keeps the marker from reaching the comparers.
    if (key.IsSame(KeyMarker::Removed)) return false;
    if (equalityComparer) return equalityComparer->Equals(item, key);
    return comparerRef ? comparerRef(item, key) == 0 : item == key;
}

// Returns the slot of the key or -1, and throws for a null key. The loop is bounded by the table
// size because markers can remain on slots after removals.
int32_t SmallerHashtable::Find(const Object& key) const {
    CheckHashtableKey(key);
    const uint32_t hash = GetHash(key) & ~CHAIN_MARKER;
    HashtableProbe probe(hash, table.size());
    for (size_t tried = 0; tried < table.size(); ++tried, probe.Next()) {
        const size_t slot = probe.Slot();
        const Object& stored = table[slot].Key;
        if (!stored) return -1;
        if (stored.IsSame(key) || ((hashes[slot] & ~CHAIN_MARKER) == hash && KeyEquals(key, stored)))
            return static_cast<int32_t>(slot);
        // No other key's sequence has gone past this slot, so the key cannot lie further on.
        if (!(hashes[slot] & CHAIN_MARKER)) return -1;
    }
    return -1;
}

Object SmallerHashtable::Get(const Object& key) const {
    const int32_t slot = Find(key);
    return slot >= 0 ? table[static_cast<size_t>(slot)].Value : Object();
}

void SmallerHashtable::PutImpl(const Object& key, const Object& value, bool overwrite) {
    CheckHashtableKey(key);
    // Done before probing, since a rehash moves the slots. It can happen even when the key turns
    // out to be present.
    if (inUse >= threshold) Rehash();
    const uint32_t hash = GetHash(key) & ~CHAIN_MARKER;
    constexpr size_t NONE = std::numeric_limits<size_t>::max();
    size_t free = NONE;
    HashtableProbe probe(hash, table.size());
    for (size_t tried = 0; tried < table.size(); ++tried, probe.Next()) {
        const size_t slot = probe.Slot();
        const bool onChain = hashes[slot] & CHAIN_MARKER;
        const bool removed = table[slot].Key.IsSame(KeyMarker::Removed);
        if (!table[slot].Key || (removed && !onChain)) {
            if (free == NONE) free = slot;
            break;
        }
        if (removed) {
            // Remembers the first reusable slot but keeps walking: the same key may still be
            // stored further along, and must be found before a second copy goes in.
            if (free == NONE) free = slot;
        } else if ((hashes[slot] & ~CHAIN_MARKER) == hash && KeyEquals(key, table[slot].Key)) {
            if (!overwrite) throw ArgumentError("Key duplication when adding: " + ToText(key));
            table[slot].Value = value;
            ++modificationCount;
            return;
        }
        // Marks just the slots that lie before the new key's place. Once a free slot is known, the
        // key goes there and later slots are not on its path.
        if (free == NONE) hashes[slot] |= CHAIN_MARKER;
    }
    table[free] = {key, value};
    // The free slot's hash bits are 0, so this sets the hash and keeps a chain marker that other
    // keys still need.
    hashes[free] |= hash;
    ++inUse;
    ++modificationCount;
}

void SmallerHashtable::Rehash() {
    if (table.size() > static_cast<size_t>(std::numeric_limits<int32_t>::max() / 2 - 1))
        ThrowArgument("Size is too big");
    const auto size = static_cast<size_t>(ToPrime(static_cast<int32_t>(2 * table.size() + 1)));
    std::vector<Entry> slots(size);
    std::vector<uint32_t> codes(size);
    for (size_t old = 0; old < table.size(); ++old) {
        if (!table[old].Key) continue;
        // Uses the stored hash, so neither the hash functions nor the comparers are called during
        // growth.
        const uint32_t hash = hashes[old] & ~CHAIN_MARKER;
        HashtableProbe probe(hash, size);
        // The chain markers are built anew, as each path depends on the table size.
        for (; slots[probe.Slot()].Key; probe.Next()) codes[probe.Slot()] |= CHAIN_MARKER;
        slots[probe.Slot()] = std::move(table[old]);
        codes[probe.Slot()] |= hash;
    }
    ++modificationCount;
    SetTable(std::move(slots), std::move(codes));
}

void SmallerHashtable::Remove(const Object& key) {
    const int32_t found = Find(key);
    if (found < 0) return;
    const auto slot = static_cast<size_t>(found);
    hashes[slot] &= CHAIN_MARKER;
    // If the chain bit is set, an empty slot here would cut off the keys behind it, so the marker
    // takes its place. Otherwise the slot becomes truly empty.
    table[slot] = {hashes[slot] ? KeyMarker::Removed : Object(), Object()};
    --inUse;
    ++modificationCount;
}

// The table keeps its size and threshold, so filling it again to the same count needs no rehash.
void SmallerHashtable::Clear() {
    std::fill(table.begin(), table.end(), Entry());
    std::fill(hashes.begin(), hashes.end(), 0u);
    inUse = 0;
    ++modificationCount;
}

std::unique_ptr<SmallerHashtable> SmallerHashtable::Clone() const {
    return std::make_unique<SmallerHashtable>(*this);
}

bool SmallerHashtable::ContainsValue(const Object& value) const {
    // Looks at every slot. Free ones are skipped because their empty value would otherwise match a
    // search for an empty Object.
    return std::any_of(table.begin(), table.end(),
                       [&](const Entry& slot) { return !IsFree(slot) && value == slot.Value; });
}

}  // namespace game
