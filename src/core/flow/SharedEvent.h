#pragma once

#include <memory>
#include <mutex>

#include "engine/Callback.h"

namespace game {

// A list of listeners that any thread may change. Raising reads the list once and holds no lock while listeners run.
template <class... Args>
class SharedEvent {
  public:
    void Add(engine::Callback<Args...> listener) {
        std::lock_guard guard(m_lock);
        auto listeners = std::make_shared<engine::Event<Args...>>(*m_listeners);
        listeners->Add(std::move(listener));
        m_listeners = std::move(listeners);
    }
    bool Remove(const engine::Callback<Args...>& listener) {
        std::lock_guard guard(m_lock);
        auto listeners = std::make_shared<engine::Event<Args...>>(*m_listeners);
        if (!listeners->Remove(listener)) return false;
        m_listeners = std::move(listeners);
        return true;
    }
    void operator()(Args... args) const {
        std::shared_ptr<const engine::Event<Args...>> listeners;
        {
            std::lock_guard guard(m_lock);
            listeners = m_listeners;
        }
        (*listeners)(args...);
    }

  private:
    mutable std::mutex m_lock;
    std::shared_ptr<const engine::Event<Args...>> m_listeners = std::make_shared<engine::Event<Args...>>();
};

}  // namespace game
