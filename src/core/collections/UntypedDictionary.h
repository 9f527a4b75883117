/*
 * Lets code that does not know the key and value types work on a typed dictionary through Object.
 * Arguments are converted to K and V and handed to the map, and what comes back is wrapped in
 * Objects again. Set and Add throw on a wrong type, while Get, Contains and Remove treat a key of
 * another type as absent. The adapter keeps no entries itself, so a change made through it is made
 * in the map.
 */
#pragma once

#include <memory>
#include <span>
#include <string>
#include <utility>

#include "core/Object.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/TypeName.h"

namespace game {

// Any kind of dictionary, with keys and values of any type.
class IDictionary {
  public:
    using Entry = std::pair<Object, Object>;
    // Walks the entries in the dictionary's order, and fails once that has changed.
    struct Enumerator {
        virtual ~Enumerator() = default;
        virtual bool MoveNext() = 0;
        // The return type is qualified because the method itself has the name Entry.
        virtual IDictionary::Entry Entry() const = 0;
        virtual void Reset() = 0;
    };

    virtual ~IDictionary() = default;
    virtual int32_t Count() const = 0;
    virtual Object Get(const Object& key) const = 0;  // none for an absent key, and for one of another type
    virtual void Set(const Object& key, const Object& value) = 0;
    virtual void Add(const Object& key, const Object& value) = 0;
    virtual bool Contains(const Object& key) const = 0;
    virtual void Remove(const Object& key) = 0;
    virtual void Clear() = 0;
    virtual void CopyTo(std::span<Entry> array, int32_t index) const = 0;
    virtual std::unique_ptr<Enumerator> GetEnumerator() const = 0;
};

// Wraps a SmallerDictionary as an IDictionary. The map must outlive it.
template <class K, class V, class Comparer = KeyComparer<K>>
class UntypedDictionary final : public IDictionary {
  public:
    explicit UntypedDictionary(SmallerDictionary<K, V, Comparer>& map) : m_map(&map) {}

    int32_t Count() const override { return m_map->Count(); }
    Object Get(const Object& key) const override {
        const K* const typed = key.As<K>();
        const V* const value = typed ? m_map->Find(*typed) : nullptr;
        return value ? Object(*value) : Object();
    }
    // Both conversions finish before the map is called, so an argument of the wrong type leaves it
    // unchanged.
    void Set(const Object& key, const Object& value) override { m_map->Set(ToTKey(key), ToTValue(value)); }
    void Add(const Object& key, const Object& value) override { m_map->Add(ToTKey(key), ToTValue(value)); }
    bool Contains(const Object& key) const override {
        if (!key) ThrowArgumentNull("key");
        const K* const typed = key.As<K>();
        return typed && m_map->ContainsKey(*typed);
    }
    void Remove(const Object& key) override {
        if (!key) ThrowArgumentNull("key");
        if (const K* const typed = key.As<K>()) m_map->Remove(*typed);
    }
    void Clear() override { m_map->Clear(); }
    void CopyTo(std::span<Entry> array, int32_t index) const override {
        // The loop below has no bounds check of its own and relies on this call to refuse a bad
        // index or too little room.
        m_map->CopyToCheck(array.size(), index);
        for (auto& [key, value] : std::as_const(*m_map))
            array[static_cast<size_t>(index++)] = {Object(key), Object(value)};
    }

    std::unique_ptr<Enumerator> GetEnumerator() const override { return std::make_unique<ShimEnumerator>(*m_map); }

  private:
    using Map = SmallerDictionary<K, V, Comparer>;
    struct ShimEnumerator final : Enumerator {
        explicit ShimEnumerator(const Map& map) : host_enumerator(map) {}
        bool MoveNext() override { return host_enumerator.MoveNext(); }
        IDictionary::Entry Entry() const override {
            return {Object(host_enumerator.CurrentKey()), Object(host_enumerator.CurrentValue())};
        }
        void Reset() override { host_enumerator.Reset(); }
        DictionaryEnumerator<const Map> host_enumerator;
    };
    template <class T>
    static const T& Typed(const Object& object, const char* name) {
        const T* const typed = object.As<T>();
        // The name tells the caller which argument failed: a wrong key gives "key: not of type: "
        // and the name of K.
        if (!typed) throw ArgumentError(std::string(name) + ": not of type: " + std::string(TypeName<T>()));
        return *typed;
    }
    static const K& ToTKey(const Object& key) {
        if (!key) ThrowArgumentNull("key");
        return Typed<K>(key, "key");
    }
    static V ToTValue(const Object& value) {
        // Null becomes V() only where IsReferenceKey<V> holds; for other types it goes on to Typed
        // like any value. The result is returned by value, since V() leaves nothing to refer to.
        if constexpr (IsReferenceKey<V>)
            if (!value) return V();
        return Typed<V>(value, "value");
    }
    Map* m_map;
};

}  // namespace game
