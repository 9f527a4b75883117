#pragma once

#include <algorithm>
#include <cstdint>
#include <set>

namespace game {

enum class EventRequirement : int32_t { EVENT_PASS = 0 };

// Something that a player may only use while holding what it requires.
class IHasEventRequirements {
  public:
    virtual ~IHasEventRequirements() = default;
    virtual const std::set<EventRequirement>* requirements() const = 0;  // null: none
};

namespace Extensions {

inline bool AreEventRequirementsMet(const IHasEventRequirements& thing, const std::set<EventRequirement>& held) {
    const std::set<EventRequirement>* const required = thing.requirements();
    return !required || std::ranges::includes(held, *required);
}

}  // namespace Extensions
}  // namespace game
