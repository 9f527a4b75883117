#include "player/EventMgr.h"

namespace game {

void EventMgr::AddListener(std::string_view event, const void* listener, std::function<void()> callback) {
    // The address of this allocation identifies the callback, because an object may listen twice with the same
    // function.
    const auto kept = std::make_shared<std::function<void()>>(std::move(callback));
    Callback named(listener, static_cast<const void*>(kept.get()), [kept] { (*kept)(); });
    m_callbacksByObj.Set(listener, named);
    m_events.GetOrAdd(std::string(event)).Add(std::move(named));
}

void EventMgr::RemoveListener(std::string_view event, const void* listener) {
    const Callback* found = m_callbacksByObj.Find(listener);
    if (!found) return;
    const Callback callback = *found;
    m_callbacksByObj.Remove(listener);
    if (engine::Event<>* listeners = m_events.Find(event)) listeners->Remove(callback);
}

void EventMgr::Dispatch(std::string_view event) const {
    if (const engine::Event<>* listeners = m_events.Find(event)) (*listeners)();
}

}  // namespace game
