/*
 * Reads a hashtable's slots in slot order, to copy them out, walk them or write them to a
 * snapshot, and rebuilds a table from such a snapshot. The table's own copy reads the slots
 * directly, while view copies and snapshots go through Enumerator, which skips free slots and
 * holds the current pair in itself. An enumerator notes modificationCount when it is made;
 * MoveNext, Reset, Key and Value throw once the table's count differs. MoveNext must have returned
 * true before a key or value is asked for.
 */
#include <limits>

#include "core/collections/Primes.h"
#include "core/collections/SmallerHashtable.h"
#include "core/log/Errors.h"

// Walking, copying and describing a table.
namespace game {

void SmallerHashtable::CopyTo(std::span<Entry> array, int32_t arrayIndex) const {
    if (arrayIndex < 0) ThrowArgumentOutOfRange("arrayIndex");
    auto index = static_cast<size_t>(arrayIndex);
    // An empty array passes this test; the next one then refuses it unless arrayIndex and inUse
    // are both 0.
    if (!array.empty() && index >= array.size()) ThrowArgument("arrayIndex is equal to or greater than array.Length");
    // With 10 places, arrayIndex 7 and 4 entries, 7 + 4 = 11 exceeds 10, so it throws before
    // anything is written.
    if (index + static_cast<size_t>(inUse) > array.size())
        ThrowArgument("Not enough room from arrayIndex to end of array for this Hashtable");
    for (const Entry& slot : table)
        if (!IsFree(slot)) array[index++] = slot;
}

void SmallerHashtable::View::CopyTo(std::span<Object> array, int32_t arrayIndex) const {
    if (arrayIndex < 0) ThrowArgumentOutOfRange("arrayIndex");
    auto index = static_cast<size_t>(arrayIndex);
    if (index + static_cast<size_t>(Count()) > array.size()) ThrowArgument("not enough space");
    for (Enumerator entry = GetEnumerator(); entry.MoveNext();) array[index++] = entry.Current();
}

void SmallerHashtable::GetObjectData(Snapshot& info) const {
    std::vector<Object> keys, values;
    // One walk fills both lists, so that keys[i] and values[i] belong together, as the snapshot
    // constructor expects.
    for (Enumerator entry(*this, Enumerator::EnumeratorMode::ENTRY_MODE); entry.MoveNext();) {
        keys.push_back(entry.Key());
        values.push_back(entry.Value());
    }
    info.Set("LoadFactor", Object(loadFactor));
    info.Set("Version", Object(modificationCount));
    if (equalityComparer)
        info.Set("KeyComparer", Object(equalityComparer));
    else
        info.Set("Comparer", Object(comparerRef));
    if (hcpRef) info.Set("HashCodeProvider", Object(hcpRef));
    info.Set("HashSize", Object(static_cast<int32_t>(table.size())));
    info.Set("Keys", Object(std::move(keys)));
    info.Set("Values", Object(std::move(values)));
    info.Set("equalityComparer", Object(equalityComparer));
}

SmallerHashtable::SmallerHashtable(const Snapshot& info) {
    // Leaves value as it was and answers false when the name is absent or holds another type. A
    // field is optional where that answer does not lead to a throw.
    const auto read = [&info]<class T>(const char* name, T& value) {
        const Object* const stored = info.Find(name);
        const T* const typed = stored ? stored->As<T>() : nullptr;
        if (typed) value = *typed;
        return typed != nullptr;
    };
    int32_t size = 0;
    std::vector<Object> keys, values;
    if (!read("LoadFactor", loadFactor) || !read("HashSize", size) || !read("Keys", keys) || !read("Values", values))
        ThrowArgument("the snapshot lacks a value");
    if (keys.size() != values.size()) ThrowArgument("Keys and values of uneven size");
    if (!read("KeyComparer", equalityComparer)) read("Comparer", comparerRef);
    read("HashCodeProvider", hcpRef);
    const auto slots = static_cast<size_t>(ToPrime(size));
    SetTable(std::vector<Entry>(slots), std::vector<uint32_t>(slots));
    for (size_t i = 0; i < keys.size(); ++i) PutImpl(keys[i], values[i], false);
    // Read last, so that a saved count replaces whatever the insertions above left in it.
    read("Version", modificationCount);
}

SmallerHashtable::Enumerator::Enumerator(const SmallerHashtable& host, EnumeratorMode mode)
    : host(&host), stamp(host.modificationCount), size(static_cast<int32_t>(host.table.size())), mode(mode) {}

void SmallerHashtable::Enumerator::FailFast() const {
    if (stamp != host->modificationCount) ThrowInvalidOperation("Hashtable.Enumerator: snapshot out of sync.");
}

void SmallerHashtable::Enumerator::CheckCurrent() const {
    if (!currentKey) ThrowInvalidOperation("the enumerator stands on no entry");
}

bool SmallerHashtable::Enumerator::MoveNext() {
    FailFast();
    // With size 3, pos goes from -1 through 0, 1 and 2 to 3; the first test then keeps it at 3 on
    // later calls.
    while (pos < size && ++pos < size) {
        const SmallerHashtable::Entry& slot = host->table[static_cast<size_t>(pos)];
        if (IsFree(slot)) continue;
        currentKey = slot.Key;
        currentValue = slot.Value;
        return true;
    }
    currentKey = currentValue = Object();
    return false;
}

void SmallerHashtable::Enumerator::Reset() {
    FailFast();
    pos = -1;
    currentKey = currentValue = Object();
}

const Object& SmallerHashtable::Enumerator::Key() const {
    CheckCurrent();
    FailFast();
    return currentKey;
}

const Object& SmallerHashtable::Enumerator::Value() const {
    CheckCurrent();
    FailFast();
    return currentValue;
}

SmallerHashtable::Entry SmallerHashtable::Enumerator::Entry() const {
    return {Key(), Value()};
}

Object SmallerHashtable::Enumerator::Current() const {
    // There is no FailFast here: Current answers from the held pair, even after the table has
    // changed.
    CheckCurrent();
    switch (mode) {
        case EnumeratorMode::KEY_MODE:
            return currentKey;
        case EnumeratorMode::VALUE_MODE:
            return currentValue;
        case EnumeratorMode::ENTRY_MODE:
            return Object(SmallerHashtable::Entry{currentKey, currentValue});
    }
    ThrowInvalidOperation("should never happen");
}

}  // namespace game
