/*
 * Keeps one list of the events in progress, keyed by call type and optional owner, and sends their
 * records step by step. FindOrOpen returns the matching entry or appends a new one. Step sends and
 * leaves the event in the list, while Finish and FinishWithoutPlayer send and then remove it,
 * which destroys it. Entries whose owner has died are dropped at the next search.
 */
#include "services/analytics/AnalyticsEvent.h"

#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "player/PlayerModel.h"
#include "services/analytics/AddPlayerInfo.h"

namespace game {

namespace {

// Identifies the owner by a Ref, because another object may reuse its address.
struct OpenEvent {
    std::string_view callType;
    // Tells an event opened without an owner from one whose owner has died, since the Ref is null
    // in both cases.
    bool hasOwner;
    engine::Ref<const engine::Referable> owner;
    std::unique_ptr<AnalyticsEvent> event;
};

std::vector<OpenEvent>& OpenEvents() {
    static std::vector<OpenEvent> events;
    return events;
}

auto FindOpenEvent(std::string_view callType, const engine::Referable* owner) {
    std::vector<OpenEvent>& events = OpenEvents();
    std::erase_if(events, [](const OpenEvent& open) { return open.hasOwner && !open.owner; });
    return std::ranges::find_if(events, [&](const OpenEvent& open) {
        return open.callType == callType && open.hasOwner == (owner != nullptr) && open.owner == owner;
    });
}

}  // namespace

void AddPlayerInfo(OmniataCall& call, const PlayerModel* player) {
    if (player) call.Set({{"age", player->GetAge()}, {"level", player->GetLevel()}});
}

AnalyticsEvent& Analytics::FindOrOpen(std::string_view callType, const engine::Referable* owner, Opener open) {
    if (const auto found = FindOpenEvent(callType, owner); found != OpenEvents().end()) return *found->event;
    OpenEvents().push_back({callType, owner != nullptr, {}, open()});
    if (owner) OpenEvents().back().owner = engine::Ref<const engine::Referable>::FromBase(*owner);
    // The event lives on the heap, so this reference survives growth of the list and stays valid
    // until the event is ended.
    return *OpenEvents().back().event;
}

bool Analytics::IsOpen(std::string_view callType, const engine::Referable* owner) {
    return FindOpenEvent(callType, owner) != OpenEvents().end();
}

void Analytics::EndEvent(const AnalyticsEvent& event) {
    std::erase_if(OpenEvents(), [&event](const OpenEvent& open) { return open.event.get() == &event; });
}

void Analytics::EndAllEvents() {
    OpenEvents().clear();
}

void AnalyticsEvent::AddStandardPlayerInfo() {
    AddPlayerInfo(Call, Main::pm());
    Call.Set({{"device_id", ""}, {"build", "Ost_Asia"}});
}

void AnalyticsEvent::Step(Parameters parameters, AnalyticsFlags flags) {
    Call.Set(parameters);
    AddStandardPlayerInfo();
    Call.Send(flags);
}

void AnalyticsEvent::Finish(Parameters parameters, AnalyticsFlags flags) {
    Step(parameters, flags);
    // Destroys this object, so it has to stay the last statement.
    Analytics::EndEvent(*this);
}

void AnalyticsEvent::FinishWithoutPlayer(Parameters parameters, AnalyticsFlags flags) {
    Call.Set(parameters);
    Call.Send(flags);
    Analytics::EndEvent(*this);
}

}  // namespace game
