#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/collections/SmallerDictionary.h"
#include "engine/Callback.h"

namespace game {

// Named events. Listeners may come and go while one is dispatched.
class EventMgr {
  public:
    using Callback = engine::Callback<>;

    void AddListener(std::string_view event, const void* listener, std::function<void()> callback);
    void RemoveListener(std::string_view event, const void* listener);  // removes the callback that it added last
    void Dispatch(std::string_view event) const;

  private:
    SmallerDictionary<std::string, engine::Event<>> m_events;
    SmallerDictionary<const void*, Callback> m_callbacksByObj;
};

}  // namespace game
