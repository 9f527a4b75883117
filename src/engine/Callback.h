#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "engine/Ref.h"

namespace engine {

// A callback that is known by its owner and its operation, so that it can be found again and removed. If the owner is a
// Referable, the callback does nothing once the owner is gone.
//
//     Callback<> done = Bind<&Shop::OnClosed>(this);
//     Callback<int> picked{this, [this](int index) { Pick(index); }};   // the same lambda expression is the same
//     operation
template <class... Args>
class Callback {
  public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    template <class Owner, class Function>
        requires std::is_invocable_v<Function&, Args...>
    Callback(Owner* owner, Function function) : Callback(owner, &OPERATION<Function>, std::move(function)) {}

    // Without an owner: equal only to callbacks made by the same expression.
    template <class Function>
        requires(std::is_invocable_v<Function&, Args...> && !std::is_same_v<std::decay_t<Function>, Callback>)
    Callback(Function function) : m_operation(&OPERATION<Function>), m_function(std::move(function)) {}

    // A callback without arguments converts to one with any arguments, and the result compares equal to the original.
    template <class Plain>
        requires(std::is_same_v<Plain, Callback<>> && sizeof...(Args) > 0)
    Callback(const Plain& plain)
        : m_owner(plain.m_owner), m_operation(plain.m_operation), m_alive(plain.m_alive), m_checked(plain.m_checked) {
        if (plain.m_function) m_function = [function = plain.m_function](Args...) { function(); };
    }

    template <class Owner>
    Callback(Owner* owner, const void* operation, std::function<void(Args...)> function)
        : m_owner(owner), m_operation(operation), m_function(std::move(function)) {
        if constexpr (std::is_base_of_v<Referable, Owner>) {
            m_alive = static_cast<Referable*>(const_cast<std::remove_const_t<Owner>*>(owner));
            m_checked = true;
        }
    }

    explicit operator bool() const { return m_function && (!m_checked || m_alive); }
    // Runs a copy of the function: it may replace or destroy this very callback.
    void operator()(Args... args) const {
        if (!*this) return;
        const auto function = m_function;
        function(args...);
    }
    friend bool operator==(const Callback& a, const Callback& b) {
        return a.m_owner == b.m_owner && a.m_operation == b.m_operation && a.m_alive.Id() == b.m_alive.Id();
    }
    const void* Owner() const { return m_owner; }

  private:
    template <class...>
    friend class Callback;
    template <class Function>
    static inline char OPERATION = 0;  // its address names the operation

    const void* m_owner = nullptr;
    const void* m_operation = nullptr;
    std::function<void(Args...)> m_function;
    Ref<Referable> m_alive;
    bool m_checked = false;
};

namespace detail {
template <auto Method>
inline char METHOD_KEY = 0;

template <class>
struct MethodTraits;
template <class R, class C, class... Args>
struct MethodTraits<R (C::*)(Args...)> {
    template <auto Method, class Owner>
    static Callback<Args...> Bind(Owner* owner) {
        return Callback<Args...>(owner, &METHOD_KEY<Method>, [owner](Args... args) { (owner->*Method)(args...); });
    }
};
template <class R, class C, class... Args>
struct MethodTraits<R (C::*)(Args...) const> : MethodTraits<R (C::*)(Args...)> {};
}  // namespace detail

template <auto Method, class Owner>
auto Bind(Owner* owner) {
    return detail::MethodTraits<decltype(Method)>::template Bind<Method>(owner);
}

// An ordered list of callbacks. They may add and remove callbacks while they run: what was removed is no longer called,
// what was added is called from the next time on.
template <class... Args>
class Event {
  public:
    void Add(Callback<Args...> callback) { Change().push_back(std::move(callback)); }
    void AddOnce(Callback<Args...> callback) {
        if (!Contains(callback)) Add(std::move(callback));
    }
    bool Remove(const Callback<Args...>& callback) {
        if (!Contains(callback)) return false;
        List& callbacks = Change();
        callbacks.erase(std::find(callbacks.begin(), callbacks.end(), callback));
        return true;
    }
    void RemoveOwner(const void* owner) {
        if (m_callbacks) std::erase_if(Change(), [owner](const auto& callback) { return callback.Owner() == owner; });
    }
    bool Contains(const Callback<Args...>& callback) const {
        return m_callbacks && std::find(m_callbacks->begin(), m_callbacks->end(), callback) != m_callbacks->end();
    }
    void Clear() { m_callbacks.reset(); }
    bool IsEmpty() const { return Count() == 0; }
    size_t Count() const { return m_callbacks ? m_callbacks->size() : 0; }

    void operator()(Args... args) const {
        const std::shared_ptr<const List> snapshot = m_callbacks;
        if (!snapshot) return;
        for (const auto& callback : *snapshot) {
            if (snapshot->size() == 1 || snapshot == m_callbacks || Contains(callback)) callback(args...);
        }
    }

  private:
    using List = std::vector<Callback<Args...>>;

    // Copies the list before a change if it is shared: calls in progress and copies of the event keep the old one.
    List& Change() {
        if (m_callbacks.use_count() != 1) m_callbacks = std::make_shared<List>(m_callbacks ? *m_callbacks : List());
        return *m_callbacks;
    }

    std::shared_ptr<List> m_callbacks;
};

}  // namespace engine
