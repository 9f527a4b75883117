#pragma once

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <memory>
#include <string_view>

#include "engine/Ref.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/AnalyticsCall.h"

namespace game {

// Base of the typed events. An event is open from the first Analytics::GetEvent of its class, and of its owner if it
// has one, until one of its steps ends it. All its steps send the same record, with what the earlier ones have set.
//
//     Analytics::GetEvent<MuseumActionEvent>().Reroll(artifact);
//     Analytics::GetEvent<DialogEvent>(this).ChangeTab("rewards");
class AnalyticsEvent {
  public:
    explicit AnalyticsEvent(std::string_view callType) : Call(callType) {}
    virtual ~AnalyticsEvent() = default;
    AnalyticsEvent(const AnalyticsEvent&) = delete;

  protected:
    using Parameters = std::initializer_list<OmniataCall::Parameter>;

    void AddStandardPlayerInfo();
    // These set the parameters, add who plays, and send.
    void Step(Parameters parameters, AnalyticsFlags flags = {});
    void Finish(Parameters parameters, AnalyticsFlags flags = {});  // the last step: the object is gone afterwards
    void FinishWithoutPlayer(Parameters parameters, AnalyticsFlags flags = {});  // the same, without the player's data

    OmniataCall Call;
};

template <size_t N>
struct AnalyticsEventName {
    char text[N];
    consteval AnalyticsEventName(const char (&name)[N]) { std::copy_n(name, N, text); }
};

// A typed event of this name at the collector.
template <AnalyticsEventName Name>
class AnalyticsEventOf : public AnalyticsEvent {
  public:
    static constexpr std::string_view CallType = Name.text;
    AnalyticsEventOf() : AnalyticsEvent(CallType) {}
};

template <class Event>
Event& Analytics::GetEvent(const engine::Referable* owner) {
    const auto open = []() -> std::unique_ptr<AnalyticsEvent> { return std::make_unique<Event>(); };
    return static_cast<Event&>(FindOrOpen(Event::CallType, owner, open));
}

template <class Event>
bool Analytics::IsInProgress(const engine::Referable* owner) {
    return IsOpen(Event::CallType, owner);
}

}  // namespace game
