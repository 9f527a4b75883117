/*
 * Holds a value of any copyable type behind one shared pointer to a constant box. The box
 * remembers the type and answers for equality, hash and text through virtual methods, so callers
 * needn't know what is inside. Whether these go by the value or by the box's identity is settled
 * at compile time by IS_KEY, the same way for equality and hash, so that equal Objects hash alike.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <typeinfo>
#include <utility>

#include "core/collections/KeyComparer.h"

namespace game {

// A value of any type, for code that treats all kinds of containers alike. Copies share the value, which never changes;
// an Object without one converts to false.
class Object {
  public:
    Object() = default;
    // Without the constraint, copying a non-const Object would pick this constructor and box the
    // Object itself.
    template <class T>
        requires(!std::is_same_v<std::remove_cvref_t<T>, Object>)
    explicit Object(T&& value) : m_box(std::make_shared<const BoxOf<std::decay_t<T>>>(std::forward<T>(value))) {}
    // Stored as a std::string, so it compares by content and As<std::string>() finds it.
    explicit Object(const char* text) : Object(std::string(text)) {}

    explicit operator bool() const { return m_box != nullptr; }
    // Null when the value is of another type.
    template <class T>
    const T* As() const {
        // The type must match exactly: an Object made from an int gives null for As<int64_t>().
        // The pointer holds as long as some Object shares the box.
        return m_box && m_box->Type() == typeid(T) ? &static_cast<const BoxOf<T>*>(m_box.get())->value : nullptr;
    }
    bool IsSame(const Object& other) const { return m_box == other.m_box; }
    friend bool operator==(const Object& a, const Object& b) {
        // Types are compared first because Equals casts without checking. Two Objects without a
        // value are equal.
        return a.m_box == b.m_box ||
               (a.m_box && b.m_box && a.m_box->Type() == b.m_box->Type() && a.m_box->Equals(*b.m_box));
    }
    uint32_t GetHashCode() const { return m_box ? m_box->Hash() : 0; }
    friend std::string ToText(const Object& object) { return object.m_box ? object.m_box->Text() : std::string(); }

  private:
    struct Box {
        virtual ~Box() = default;
        virtual const std::type_info& Type() const = 0;
        virtual bool Equals(const Box& other) const = 0;
        virtual uint32_t Hash() const = 0;
        virtual std::string Text() const = 0;
    };
    // A type that can't be compared or hashed is compared by identity.
    template <class T>
    struct BoxOf final : Box {
        template <class Value>
        explicit BoxOf(Value&& value) : value(std::forward<Value>(value)) {}
        const std::type_info& Type() const override { return typeid(T); }
        bool Equals(const Box& other) const override {
            if constexpr (IS_KEY)
                return value == static_cast<const BoxOf&>(other).value;
            else
                return this == &other;
        }
        uint32_t Hash() const override {
            if constexpr (IS_KEY)
                return HashKey(value);
            else
                return HashKey(static_cast<const void*>(this));
        }
        std::string Text() const override {
            if constexpr (IS_KEY)
                return DescribeKey(value);
            else
                return typeid(T).name();
        }
        // Besides scalars and strings, a type needs both == and a GetHashCode member; a free
        // GetHashCode function isn't enough.
        static constexpr bool IS_KEY = std::is_scalar_v<T> || std::is_same_v<T, std::string> || requires(const T& v) {
            v == v;
            v.GetHashCode();
        };
        T value;
    };
    std::shared_ptr<const Box> m_box;
};

}  // namespace game
